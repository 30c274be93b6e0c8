using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Handles taps on its widget. If a tap counts, it plays a sound, raises the view stack's click events
/// and runs the button's actions. Every <see cref="ScreenButton"/> has one. It can also be added to other widgets.
/// </summary>
public class GenericMenuViewBtn : Component
{
    /// <summary>
    /// Plays a sound by name. <see cref="PlayGenericSFX"/> plays the default click. The sound service sets both.
    /// </summary>
    public static Action<string>? PlaySFX;
    public static Action? PlayGenericSFX;

    /// <summary>Raised before the sound of a click is played.</summary>
    public event Action<string>? OnSFX;
    public event Action? OnGenericSFX;

    /// <summary>The view stack that gets the clicks if the button doesn't belong to a screen.</summary>
    public GenericMenuViewController? menuViewController;
    public string menuViewBtnType = "Generic";
    /// <summary>If not empty, taps only count while this view is on top.</summary>
    public string belongMenuView = "";
    public object? menuViewBtnArg;
    public bool b_dontPlayGenericSfx;
    public string s_sfx = "";
    public Action? a_callback;

    /// <summary>The time of the last tap that counted, see <see cref="Clocks.RealTime"/>.</summary>
    protected double clickedAt = double.NegativeInfinity;

    GenericMenuViewComponent? owner;

    /// <summary>The screen that the button belongs to.</summary>
    public GenericMenuViewComponent? comp_belong
    {
        get => owner ??= GenericMenuViewComponent.FindScreen(Object);
        set => owner = value;
    }

    public GenericMenuViewController? menuViewController_runtime =>
        comp_belong is { } screen ? screen.menuViewController : menuViewController;

    protected override void OnCreate()
    {
        if (Object is Widget widget and not ScreenButton)
            widget.Tapped += OnClick;
    }

    /// <summary>
    /// Whether no other widget covers the button, for example a dialog.
    /// Keys don't press covered buttons, just as pointers don't.
    /// </summary>
    internal bool IsUncovered
    {
        get
        {
            if (Object is not Widget { Touchable: true } button)
                return true;
            SceneObject? top = InputState.Find(button.Scene!, button.WorldPosition);
            while (top != null && top != button)
                top = top.Parent;
            return top != null;
        }
    }

    /// <summary>Whether the back key was pressed in this frame and can press this button.</summary>
    internal bool IsBackPressed => Platform.Current.Input.BackPressed && IsUncovered;

    public void SetCallback(Action? _a_callback) => a_callback = _a_callback;

    /// <summary>For buttons that are created while the app runs.</summary>
    public void InitAfterInstantiate(GenericMenuViewController? _controller, string _menuViewBtnType, object? _menuViewBtnArg)
    {
        menuViewController = _controller;
        menuViewBtnType = _menuViewBtnType;
        menuViewBtnArg = _menuViewBtnArg;
    }

    public void OnClick() => clicked();

    public void clicked()
    {
        if (menuViewController_runtime is { } stack)
        {
            if (!CanClick(stack))
                return;
            clickedAt = Clocks.RealTime;
            PlaySound();
            if (menuViewBtnArg != null)
                stack.ClickedArg(menuViewBtnType, menuViewBtnArg);
            else
                stack.Clicked(menuViewBtnType);
        }
        else
        {
            PlaySound();
        }
        a_callback?.Invoke();
        if (Object is ScreenButton button)
            button.Tapped?.Invoke();
    }

    /// <summary>Whether a tap counts now. The button's screen must be on top, and no screen may be moving in or out.</summary>
    protected virtual bool CanClick(GenericMenuViewController stack)
    {
        if (stack.IsTweening)
            return false;
        if (comp_belong is not { } screen)
            return true;
        if (screen.IsIgnoringTaps)
            return false;
        if (belongMenuView.Length > 0 && belongMenuView != stack.currentGameView)
            return false;
        return stack.getExistingShowingComponentsOfCurrentView().Contains(screen.menuViewComponentType);
    }

    void PlaySound()
    {
        if (s_sfx.Length > 0)
        {
            OnSFX?.Invoke(s_sfx);
            PlaySFX?.Invoke(s_sfx);
        }
        else if (!b_dontPlayGenericSfx)
        {
            OnGenericSFX?.Invoke();
            PlayGenericSFX?.Invoke();
        }
    }
}

/// <summary>
/// A button that the back key can press too. If it leaves something that can't be opened again,
/// it ignores taps and keys for a second after it was covered or pressed, because they may be meant for another page.
/// </summary>
public sealed class GenericMenuViewBackBtn : GenericMenuViewBtn
{
    const double ReactionTime = 1;

    double coveredAt;

    bool LeavesForGood => Object.Parent is TopBar && comp_belong is { LeavesForGood: true };

    protected override bool CanClick(GenericMenuViewController stack) =>
        base.CanClick(stack)
        && (!LeavesForGood || Clocks.RealTime - Math.Max(coveredAt, clickedAt) >= ReactionTime);

    protected override void OnEnable() => coveredAt = Clocks.RealTime;

    protected override void OnStep()
    {
        if (IsBackPressed)
            clicked();
        if (LeavesForGood && !IsUncovered)
            coveredAt = Clocks.RealTime;
    }
}
