using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Decides whether a tap on its widget counts, and carries it out: sound, then the view stack's click events,
/// then the screen's own action. Part of every <see cref="ScreenButton"/>; on any other widget it takes the widget's taps over.
/// </summary>
public class GenericMenuViewBtn : Component
{
    /// <summary>Plays a sound by name, and the usual click; set by the sound service.</summary>
    public static Action<string>? PlaySFX;
    public static Action? PlayGenericSFX;

    /// <summary>Raised before the click sounds.</summary>
    public event Action<string>? OnSFX;
    public event Action? OnGenericSFX;

    /// <summary>Where taps are reported when no screen owns the button.</summary>
    public GenericMenuViewController? menuViewController;
    public string menuViewBtnType = "Generic";
    /// <summary>When not empty, taps count only while this view is on top.</summary>
    public string belongMenuView = "";
    public object? menuViewBtnArg;
    public bool b_dontPlayGenericSfx;
    public string s_sfx = "";
    public Action? a_callback;

    GenericMenuViewComponent? owner;

    /// <summary>The screen that owns the button: the nearest one above it.</summary>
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

    /// <summary>What covers the button, such as a question over the screen, keeps a key from it as it does a finger.</summary>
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

    /// <summary>The back key went down in this frame, and nothing keeps it from this button.</summary>
    internal bool IsBackPressed => Platform.Current.Input.BackPressed && IsUncovered;

    public void SetCallback(Action? _a_callback) => a_callback = _a_callback;

    /// <summary>For buttons that are made at run time.</summary>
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

    /// <summary>Whether a tap counts now: the button's screen is on top, and nothing is coming or going.</summary>
    bool CanClick(GenericMenuViewController stack)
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

/// <summary>A button that the back key presses too.</summary>
public sealed class GenericMenuViewBackBtn : GenericMenuViewBtn
{
    protected override void OnStep()
    {
        if (IsBackPressed)
            clicked();
    }
}
