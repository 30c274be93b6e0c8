using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Anything with a face that can be pressed: knows how far it is pressed and pointed at, and shows the keyboard's outline.
/// </summary>
public abstract class Pressable : ScreenButton
{
    Glide press, pointed;
    bool enabled = true;

    protected Pressable(bool back = false) : base(back) => Bleed = new Edges(10, 10, 10, 10 + Theme.Ledge);

    /// <summary>Disabled, it shows so and ignores taps. Say nearby what is missing.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value)
                return;
            Show(ref enabled, value);
            press.To = 0;
            StartAnimating();
            FaceMoved();
        }
    }

    /// <summary>0 at rest, 1 held down.</summary>
    protected float Pressing => press.Eased;

    /// <summary>0 to 1 while the pointer comes over it.</summary>
    protected float Pointing => enabled ? pointed.At : 0;

    /// <summary>Called when <see cref="Pressing"/> or <see cref="Enabled"/> changed, to move children along.</summary>
    protected virtual void FaceMoved() { }

    protected override bool TakesFocus => enabled;

    protected override void OnPress(bool down)
    {
        base.OnPress(down);
        press.To = down && enabled ? 1 : 0;
        StartAnimating();
    }

    protected override void OnHover(bool over)
    {
        base.OnHover(over);
        pointed.To = over ? 1 : 0;
        StartAnimating();
    }

    protected override void OnTap()
    {
        if (!enabled)
            return;
        // A quick tap ends before the motion has begun; it must be seen all the same.
        press.Jump(1);
        press.To = 0;
        StartAnimating();
        base.OnTap();
    }

    protected override bool Animate(float seconds)
    {
        var moving = press.Step(seconds, Motion.Tap, Motion.TapUp) | pointed.Step(seconds, Motion.Quick, Motion.Quick);
        Redraw();
        FaceMoved();
        return moving;
    }

    /// <summary>Draws the outline that shows where the keyboard is, when it is here.</summary>
    /// <param name="below">How far a ledge reaches out below.</param>
    /// <param name="ring">How thick the yolk ring is that lies round the widget already. The bleed must have room for both.</param>
    protected void DrawFocus(Painter p, float radius, float below = 0, float ring = 0)
    {
        if (!this.ShowsFocus)
            return;
        var apart = 7 + ring;
        var colour = Theme.IsOnPaper(this) ? Theme.Ink : Theme.Yolk;
        p.Frame(-apart, -apart, Size.X + 2 * apart, Size.Y + below + 2 * apart, radius + apart, colour, 6);
    }
}
