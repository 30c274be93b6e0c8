using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Anything with a face that can be pressed: knows how far it is pressed and pointed at, and shows the keyboard's outline.
/// </summary>
public abstract class Pressable : ScreenButton
{
    AnimatedValue pressValue, hoverValue;
    bool enabled = true;

    protected Pressable(bool takesBackKey = false) : base(takesBackKey) => Bleed = new Edges(10, 10, 10, 10 + Theme.LedgeHeight);

    /// <summary>Disabled, it shows so and ignores taps. Say nearby what is missing.</summary>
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

    /// <summary>0 at rest, 1 held down.</summary>
    protected float PressProgress => pressValue.EasedValue;

    /// <summary>0 to 1 while the pointer comes over it.</summary>
    protected float HoverProgress => enabled ? hoverValue.Value : 0;

    /// <summary>Called when <see cref="PressProgress"/> or <see cref="Enabled"/> changed, to move children along.</summary>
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
        // A quick tap ends before the motion has begun; it must be seen all the same.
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

    /// <summary>Draws the outline that shows where the keyboard is, when it is here.</summary>
    /// <param name="ledgeHeight">How far a ledge reaches out below.</param>
    /// <param name="ringWidth">How thick the yolk ring is that lies round the widget already. The bleed must have room for both.</param>
    protected void DrawFocus(Painter p, float radius, float ledgeHeight = 0, float ringWidth = 0)
    {
        if (!this.ShowsFocus)
            return;
        var distance = 7 + ringWidth;
        var colour = Theme.IsOnPaper(this) ? Theme.Ink : Theme.Yolk;
        p.Frame(-distance, -distance, Size.X + 2 * distance, Size.Y + ledgeHeight + 2 * distance, radius + distance, colour, 6);
    }
}
