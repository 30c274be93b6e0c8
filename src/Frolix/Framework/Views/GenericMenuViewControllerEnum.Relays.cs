namespace Frolix.Framework;

public abstract partial class GenericMenuViewControllerEnum<TView, TBtn>
{
    Action? unsubscribe;

    protected override void OnCreate()
    {
        base.OnCreate();
        viewController.b_blockCallbacks = b_blockCallbacks;
    }

    protected override void OnStart() => addListeners();

    protected override void OnDestroy()
    {
        removeListeners();
        base.OnDestroy();
    }

    protected virtual void addListeners()
    {
        var stack = viewController;
        // The handlers are looked up when the event is raised, so that later subscribers are called too.
        var added = RelayView(() => OnAddedView);
        var removed = RelayView(() => OnRemovedView);
        var updated = RelayView(() => OnUpdatedView);
        var beginShow = RelayView(() => OnBeginShowView);
        var enter = RelayView(() => OnEnterView);
        var beginHide = RelayView(() => OnBeginHideView);
        var finishedShow = RelayView(() => OnFinishedShowView);
        var finishedHide = RelayView(() => OnFinishedHideView);
        var beginShowScreen = RelayScreen(() => OnBeginShowComponent);
        var beginHideScreen = RelayScreen(() => OnBeginHideComponent);
        var finishedShowScreen = RelayScreen(() => OnFinishedShowComponent);
        var finishedHideScreen = RelayScreen(() => OnFinishedHideComponent);

        stack.OnAddedView += added;
        stack.OnRemovedView += removed;
        stack.OnUpdatedView += updated;
        stack.OnBeginShowView += beginShow;
        stack.OnEnterView += enter;
        stack.OnBeginHideView += beginHide;
        stack.OnFinishedShowView += finishedShow;
        stack.OnFinishedHideView += finishedHide;
        stack.OnBeginShowComponent += beginShowScreen;
        stack.OnBeginHideComponent += beginHideScreen;
        stack.OnFinishedShowComponent += finishedShowScreen;
        stack.OnFinishedHideComponent += finishedHideScreen;
        stack.OnClicked += RelayClick;
        stack.OnClickedArg += RelayClickArg;
        stack.CanClickDelegate += CanClick;
        stack.OnBGChange += RelayBGChange;
        stack.OnFinishedTweening += FinishedTweening;

        unsubscribe = () =>
        {
            stack.OnAddedView -= added;
            stack.OnRemovedView -= removed;
            stack.OnUpdatedView -= updated;
            stack.OnBeginShowView -= beginShow;
            stack.OnEnterView -= enter;
            stack.OnBeginHideView -= beginHide;
            stack.OnFinishedShowView -= finishedShow;
            stack.OnFinishedHideView -= finishedHide;
            stack.OnBeginShowComponent -= beginShowScreen;
            stack.OnBeginHideComponent -= beginHideScreen;
            stack.OnFinishedShowComponent -= finishedShowScreen;
            stack.OnFinishedHideComponent -= finishedHideScreen;
            stack.OnClicked -= RelayClick;
            stack.OnClickedArg -= RelayClickArg;
            stack.CanClickDelegate -= CanClick;
            stack.OnBGChange -= RelayBGChange;
            stack.OnFinishedTweening -= FinishedTweening;
        };
    }

    protected virtual void removeListeners()
    {
        unsubscribe?.Invoke();
        unsubscribe = null;
    }

    Action<string> RelayView(Func<Action<TView>?> handlers) => name =>
    {
        if (!b_blockCallbacks && TryFind(Views, name, out var view))
            handlers()?.Invoke(view);
    };

    Action<string> RelayScreen(Func<Action<string>?> handlers) => name =>
    {
        if (!b_blockCallbacks)
            handlers()?.Invoke(name);
    };

    void RelayClick(string type)
    {
        if (!b_blockCallbacks && TryFind(Btns, type, out var btn))
            onClickedWithDelegate(btn);
    }

    void RelayClickArg(string type, object arg)
    {
        if (!b_blockCallbacks && TryFind(Btns, type, out var btn))
            onClickedArgWithDelegate(btn, arg);
    }

    void RelayBGChange(GenericMenuTweenHelper step)
    {
        if (!b_blockCallbacks)
            OnBGChange?.Invoke(step);
    }

    void FinishedTweening()
    {
        // These callbacks may add new entries to the lists.
        for (var i = 0; i < m_l_onFinishedTwns.Count; i++)
            m_l_onFinishedTwns[i].Play();
        m_l_onFinishedTwns.Clear();
        for (var i = 0; i < OnFinishedTweeningCallbacks.Count; i++)
            GenericMenuViewController.RunSafely(OnFinishedTweeningCallbacks[i]);
        OnFinishedTweeningCallbacks.Clear();
        if (!b_blockCallbacks)
            OnFinishedTweening?.Invoke();
    }
}
