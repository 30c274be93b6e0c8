using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The base of everything that looks like a button. A tap counts only on the top view and while no screen is coming or going;
/// then the click sounds, the hub hears of it, and <see cref="Widget.Tapped"/> runs.
/// </summary>
public abstract class ScreenButton : Widget
{
    /// <param name="takesBackKey">Whether the back key presses it too.</param>
    protected ScreenButton(bool takesBackKey = false)
    {
        Touchable = true;
        Btn = Add(takesBackKey ? new GenericMenuViewBackBtn() : new GenericMenuViewBtn());
    }

    /// <summary>What decides over the taps.</summary>
    public GenericMenuViewBtn Btn { get; }

    /// <summary>The name under which the hub hears of taps; "Generic" means nothing to it.</summary>
    public string Type
    {
        get => Btn.menuViewBtnType;
        set => Btn.menuViewBtnType = value;
    }

    /// <summary>A sound of its own instead of the usual click.</summary>
    public string Sfx
    {
        get => Btn.s_sfx;
        set => Btn.s_sfx = value;
    }

    /// <summary>Without the usual click.</summary>
    public bool Silent
    {
        get => Btn.b_dontPlayGenericSfx;
        set => Btn.b_dontPlayGenericSfx = value;
    }

    protected override bool TakesFocus => true;

    protected override void OnTap() => Btn.OnClick();
}
