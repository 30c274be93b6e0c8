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
        // The events are read when they are raised, so that later subscribers hear them too.
        var added = View(() => OnAddedView);
        var removed = View(() => OnRemovedView);
        var updated = View(() => OnUpdatedView);
        var beginShow = View(() => OnBeginShowView);
        var enter = View(() => OnEnterView);
        var beginHide = View(() => OnBeginHideView);
        var finishedShow = View(() => OnFinishedShowView);
        var finishedHide = View(() => OnFinishedHideView);
        var beginShowScreen = Screen(() => OnBeginShowComponent);
        var beginHideScreen = Screen(() => OnBeginHideComponent);
        var finishedShowScreen = Screen(() => OnFinishedShowComponent);
        var finishedHideScreen = Screen(() => OnFinishedHideComponent);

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

    Action<string> View(Func<Action<TView>?> handlers) => name =>
    {
        if (!b_blockCallbacks && Find(Views, name, out var view))
            handlers()?.Invoke(view);
    };

    Action<string> Screen(Func<Action<string>?> handlers) => name =>
    {
        if (!b_blockCallbacks)
            handlers()?.Invoke(name);
    };

    void RelayClick(string type)
    {
        if (!b_blockCallbacks && Find(Btns, type, out var btn))
            onClickedWithDelegate(btn);
    }

    void RelayClickArg(string type, object arg)
    {
        if (!b_blockCallbacks && Find(Btns, type, out var btn))
            onClickedArgWithDelegate(btn, arg);
    }

    void RelayBGChange(GenericMenuTweenHelper step)
    {
        if (!b_blockCallbacks)
            OnBGChange?.Invoke(step);
    }

    void FinishedTweening()
    {
        // What these start may add to the lists again.
        for (var i = 0; i < m_l_onFinishedTwns.Count; i++)
            m_l_onFinishedTwns[i].Play();
        m_l_onFinishedTwns.Clear();
        for (var i = 0; i < OnFinishedTweeningCallbacks.Count; i++)
            GenericMenuViewController.Guard(OnFinishedTweeningCallbacks[i]);
        OnFinishedTweeningCallbacks.Clear();
        if (!b_blockCallbacks)
            OnFinishedTweening?.Invoke();
    }
}
