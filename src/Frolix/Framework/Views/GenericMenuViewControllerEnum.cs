using System.Collections;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The view stack with enumerations instead of names. The names of <typeparamref name="TView"/> are the views,
/// and those of <typeparamref name="TBtn"/> are the types of buttons.
/// </summary>
public abstract partial class GenericMenuViewControllerEnum<TView, TBtn> : Service
    where TView : struct, Enum
    where TBtn : struct, Enum
{
    public event Action<TView>?
        OnAddedView, OnRemovedView, OnUpdatedView,
        OnBeginShowView, OnEnterView, OnFinishedShowView,
        OnBeginHideView, OnFinishedHideView;
    public event Action<TBtn>? OnClick;
    public event Action<TBtn, object>? OnClickArg;
    public event Action<string>? OnBeginShowComponent, OnFinishedShowComponent, OnBeginHideComponent, OnFinishedHideComponent;
    public event Action<GenericMenuTweenHelper>? OnBGChange;
    public event Action? OnFinishedTweening;

    public GenericMenuViewController viewController = null!;

    /// <summary>Whether no events are raised.</summary>
    public bool b_blockCallbacks;

    readonly List<Action> OnFinishedTweeningCallbacks = [];
    readonly List<Func<TBtn, bool>> m_l_clickDelegate = [];
    readonly List<Func<TBtn, object, bool>> m_l_clickArgDelegate = [];
    readonly List<Sequence> m_l_onFinishedTwns = [];

    // ---- views

    public string? currentView => viewController.currentGameView;
    public string? currentBaseView => viewController.currentBaseGameView;
    public string? lastView => viewController.lastGameView;
    public string? lastBaseView => viewController.lastBaseGameView;

    /// <summary>The top view. The enumeration's 0 if the stack is empty.</summary>
    public TView currentViewEnum => currentView is { } view ? GetViewEnum(view) : default;

    /// <summary>The top view that isn't only an overlay. 0 if there is none.</summary>
    public TView currentBaseViewEnum => currentBaseView is { } view ? GetViewEnum(view) : default;

    public TView lastViewEnum => lastView is { } view ? GetViewEnum(view) : currentViewEnum;
    public TView lastBaseViewEnum => lastBaseView is { } view ? GetViewEnum(view) : currentBaseViewEnum;

    public void AddViewOnTop(TView _bm, bool _hidePrevious, bool _hideAll) =>
        viewController.AddViewOnTop(Name(_bm), _hidePrevious, _hideAll);

    public void SwitchView(TView _bm, bool _popAllPrevious, bool _hidePrevious, bool _hideAll) =>
        viewController.SwitchView(Name(_bm), _popAllPrevious, _hidePrevious, _hideAll);

    public void RemoveViewOnTop() => viewController.RemoveViewOnTop(true);

    public void RemoveAllViews(TView _bm) => viewController.RemoveAllViews(Name(_bm));

    public void RemoveAllViews() => viewController.RemoveAllViews();

    public void SyncViews(bool _simultaneous) => viewController.SyncView(_simultaneous);

    public bool HasView(TView _v) => viewController.ContainsView(Name(_v));

    /// <summary>The screen with this name. Creates it when it is first needed. Null if there is no such screen.</summary>
    public GenericMenuViewComponent? GetViewComponent(string _comp)
    {
        var screen = viewController.GetComponent(_comp);
        if (screen == null)
            DebugLog.LogError("component not found: " + _comp);
        return screen;
    }

    // ---- names and values of the enumerations

    static readonly Dictionary<string, TView> Views = Enum.GetNames<TView>().ToDictionary(n => n, Enum.Parse<TView>);
    static readonly Dictionary<string, TBtn> Btns = Enum.GetNames<TBtn>().ToDictionary(n => n, Enum.Parse<TBtn>);

    static string Name(TView value) => Enum.GetName(value) ?? "";

    static bool TryFind<T>(Dictionary<string, T> values, string _s, out T? value)
    {
        if (values.TryGetValue(_s, out value))
            return true;
        DebugLog.LogError(_s + " is not defined");
        return false;
    }

    public static bool ViewEnumCheck(string _s) => TryFind(Views, _s, out _);

    public static bool BtnEnumCheck(string _s) => TryFind(Btns, _s, out _);

    /// <summary>The value with this name. 0 if there is none.</summary>
    public static TView GetViewEnum(string _s) => TryFind(Views, _s, out var value) ? value : default;

    public static TBtn GetBtnEnum(string _s) => TryFind(Btns, _s, out var value) ? value : default;

    // ---- clicks

    /// <summary>Whether clicks raise events at the moment.</summary>
    protected virtual bool CanClick() => true;

    /// <summary>Called for a click, unless a click delegate has returned true for it.</summary>
    protected virtual void onClicked(TBtn _btn)
    {
        if (!b_blockCallbacks)
            OnClick?.Invoke(_btn);
    }

    protected virtual void onClickedArg(TBtn _btn, object _arg)
    {
        if (!b_blockCallbacks)
            OnClickArg?.Invoke(_btn, _arg);
    }

    /// <summary>Clicks a button of this type from code.</summary>
    public void Clicked(TBtn _btn)
    {
        if (viewController.CanClickDelegate?.Invoke() != false)
            onClickedWithDelegate(_btn);
    }

    public void ClickedArg(TBtn _btn, object _arg)
    {
        if (viewController.CanClickDelegate?.Invoke() != false)
            onClickedArgWithDelegate(_btn, _arg);
    }

    void onClickedWithDelegate(TBtn _btn)
    {
        if (!b_blockCallbacks && !m_l_clickDelegate.ToArray().Any(f => f(_btn)))
            onClicked(_btn);
    }

    void onClickedArgWithDelegate(TBtn _btn, object _arg)
    {
        if (!b_blockCallbacks && !m_l_clickArgDelegate.ToArray().Any(f => f(_btn, _arg)))
            onClickedArg(_btn, _arg);
    }

    /// <summary>
    /// Adds a function that gets clicks before the events are raised. If it returns true, the click isn't passed on.
    /// </summary>
    public void AppendClickDelegate(Func<TBtn, bool> _F) => m_l_clickDelegate.Add(_F);

    public void PrependClickDelegate(Func<TBtn, bool> _F) => m_l_clickDelegate.Insert(0, _F);

    public void DeregisterClickDelegate(Func<TBtn, bool> _F) => m_l_clickDelegate.Remove(_F);

    public void AppendClickArgDelegate(Func<TBtn, object, bool> _F) => m_l_clickArgDelegate.Add(_F);

    public void PrependClickArgDelegate(Func<TBtn, object, bool> _F) => m_l_clickArgDelegate.Insert(0, _F);

    public void DeregisterClickArgDelegate(Func<TBtn, object, bool> _F) => m_l_clickArgDelegate.Remove(_F);

    // ---- waiting

    /// <summary>Runs an action once, when all transitions have ended.</summary>
    public void AfterTweening(Action _a) => OnFinishedTweeningCallbacks.Add(_a);

    /// <summary>
    /// Adds a step to a sequence. The step runs an action and pauses the sequence until all transitions have ended.
    /// </summary>
    public Sequence WaitForEndOfTween(Sequence _mainTwn, Action? _a_start) => _mainTwn.Call(() =>
    {
        _a_start?.Invoke();
        if (!viewController.b_updatedViews && !viewController.IsTweening)
            return;
        m_l_onFinishedTwns.Add(_mainTwn);
        _mainTwn.Pause();
    });

    public Sequence AddViewOnTopSequence(Sequence _mainTwn, TView _bm, bool _hidePrevious, bool _hideAll) =>
        WaitForEndOfTween(_mainTwn, () => AddViewOnTop(_bm, _hidePrevious, _hideAll));

    /// <summary>A routine that ends when a button of this type is clicked.</summary>
    public IEnumerator WaitForBtn(TBtn _btn)
    {
        var clicked = false;
        OnClick += CheckButton;
        try
        {
            while (!clicked)
                yield return null;
        }
        finally
        {
            OnClick -= CheckButton;
        }

        void CheckButton(TBtn btn) => clicked |= btn.Equals(_btn);
    }

    /// <summary>A routine that ends when all running transitions have ended.</summary>
    public IEnumerator WaitForTweenCompletion()
    {
        var ended = false;
        viewController.OnTweenCompletion(() => ended = true);
        while (!ended)
            yield return null;
    }
}
