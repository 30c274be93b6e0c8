using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The base class of widgets that can be pressed. It animates pressing and hovering, and shows the keyboard focus.
/// </summary>
public abstract class Pressable : ScreenButton
{
    AnimatedValue pressValue, hoverValue;
    bool enabled = true;

    protected Pressable(bool takesBackKey = false) : base(takesBackKey) => Bleed = new Edges(10, 10, 10, 10 + Theme.LedgeHeight);

    /// <summary>Whether the widget reacts to taps. A disabled widget looks disabled. Show the reason near it.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value)
                return;
            SetAndRedraw(ref enabled, value);
            pressValue.Target = 0;
            StartAnimating();
            OnAppearanceChanged();
        }
    }

    /// <summary>From 0 if released to 1 if held down.</summary>
    protected float PressProgress => pressValue.EasedValue;

    /// <summary>From 0 to 1 while the pointer is over the widget.</summary>
    protected float HoverProgress => enabled ? hoverValue.Value : 0;

    /// <summary>
    /// Called when <see cref="PressProgress"/>, <see cref="HoverProgress"/> or <see cref="Enabled"/> has changed.
    /// Override it to move or recolour children.
    /// </summary>
    protected virtual void OnAppearanceChanged() { }

    protected override bool TakesFocus => enabled;

    protected override void OnPress(bool down)
    {
        base.OnPress(down);
        pressValue.Target = down && enabled ? 1 : 0;
        StartAnimating();
    }

    protected override void OnHover(bool over)
    {
        base.OnHover(over);
        hoverValue.Target = over ? 1 : 0;
        StartAnimating();
    }

    protected override void OnTap()
    {
        if (!enabled)
            return;
        // A quick tap ends before the animation starts, so it starts fully pressed.
        pressValue.SnapTo(1);
        pressValue.Target = 0;
        StartAnimating();
        base.OnTap();
    }

    protected override bool Animate(float seconds)
    {
        var moving = pressValue.Step(seconds, Motion.Tap, Motion.TapUp) | hoverValue.Step(seconds, Motion.Quick, Motion.Quick);
        Redraw();
        OnAppearanceChanged();
        return moving;
    }

    /// <summary>Draws an outline if the widget has the keyboard focus.</summary>
    /// <param name="ledgeHeight">The height of a ledge below the widget, which the outline includes.</param>
    /// <param name="ringWidth">
    /// The width of a yellow ring that is already around the widget.
    /// The bleed must be large enough for the ring and the outline.
    /// </param>
    protected void DrawFocus(Painter p, float radius, float ledgeHeight = 0, float ringWidth = 0)
    {
        if (!this.ShowsFocus)
            return;
        var distance = 7 + ringWidth;
        var colour = Theme.IsOnPaper(this) ? Theme.Ink : Theme.Yolk;
        p.Frame(-distance, -distance, Size.X + 2 * distance, Size.Y + ledgeHeight + 2 * distance, radius + distance, colour, 6);
    }
}
