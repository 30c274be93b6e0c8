using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The base class of everything that works like a button. Taps only count on the top view, while no screen is moving in
/// or out. A tap plays the click sound, informs the hub and then calls <see cref="Widget.Tapped"/>.
/// </summary>
public abstract class ScreenButton : Widget
{
    /// <param name="takesBackKey">Whether the back key presses the button too.</param>
    protected ScreenButton(bool takesBackKey = false)
    {
        Touchable = true;
        Btn = Add(takesBackKey ? new GenericMenuViewBackBtn() : new GenericMenuViewBtn());
    }

    /// <summary>Decides whether taps count, and handles them.</summary>
    public GenericMenuViewBtn Btn { get; }

    /// <summary>The type of button that the hub gets with a click. The hub ignores "Generic".</summary>
    public string Type
    {
        get => Btn.menuViewBtnType;
        set => Btn.menuViewBtnType = value;
    }

    /// <summary>The name of a sound that replaces the default click.</summary>
    public string Sfx
    {
        get => Btn.s_sfx;
        set => Btn.s_sfx = value;
    }

    /// <summary>Whether the default click isn't played.</summary>
    public bool Silent
    {
        get => Btn.b_dontPlayGenericSfx;
        set => Btn.b_dontPlayGenericSfx = value;
    }

    protected override bool TakesFocus => true;

    protected override void OnTap() => Btn.OnClick();
}
