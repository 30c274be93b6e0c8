using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A control that is on or off. A tap switches it, unless <see cref="Widget.Tapped"/> is replaced.</summary>
public abstract class Switch : Pressable
{
    AnimatedValue switchValue;
    bool isOn;

    protected Switch() => Tapped = () =>
    {
        IsOn = !isOn;
        Changed?.Invoke(isOn);
    };

    /// <summary>Setting it doesn't call <see cref="Changed"/>.</summary>
    public bool IsOn
    {
        get => isOn;
        set
        {
            if (isOn == value)
                return;
            SetAndRedraw(ref isOn, value);
            switchValue.Target = value ? 1 : 0;
            if (IsActive)
                StartAnimating();
            else
                switchValue.SnapTo(switchValue.Target);
        }
    }

    /// <summary>Called when the player has switched it.</summary>
    public Action<bool>? Changed;

    /// <summary>From 0 if off to 1 if on.</summary>
    protected float SwitchProgress => switchValue.EasedValue;

    /// <summary>Switches it when the player taps the row or text that belongs to it.</summary>
    internal void Press() => OnTap();

    protected override bool Animate(float seconds) => switchValue.Step(seconds, Motion.Quick, Motion.Quick) | base.Animate(seconds);
}

/// <summary>A sliding switch for settings.</summary>
public sealed class Toggle : Switch
{
    public Toggle()
    {
        Width = 104;
        Height = 56;
        TouchMargin = new Edges(12);
    }

    protected override void Draw(Painter p)
    {
        var middle = Size.Y / 2;
        var x = 28 + 48 * SwitchProgress;
        var track = Enabled
            ? Colours.Mix(Colours.Mix(Theme.Rim, Theme.Jade, SwitchProgress), Theme.White, .12f * HoverProgress)
            : Theme.Off;
        p.Box(0, 0, Size.X, Size.Y, middle, track);

        if (Enabled)
            p.Dot(x, middle + 3, 22, Colours.Fade(Theme.Ink, .25f));
        // The knob stretches a little under the finger.
        var stretch = 6 * PressProgress;
        p.Box(x - 22 - stretch * SwitchProgress, middle - 22, 44 + stretch, 44, 22, Enabled ? Theme.White : Theme.Paper2);
        if (IsOn && Enabled)
            p.Icon("check", x - stretch / 2, middle, 24 * SwitchProgress, Theme.Jade);

        DrawFocus(p, middle);
    }
}

/// <summary>A box that can be ticked, with a text at the right.</summary>
public sealed class Checkbox : Switch, ICaptioned
{
    const float Gap = 18;
    readonly float boxSize;

    public Checkbox(string key = "", float boxSize = 52)
    {
        this.boxSize = boxSize;
        Add(Label = new Label { FontSize = Theme.Body, Colour = Theme.Ink, Align = TextAlign.Left });
        if (key.Length > 0)
            Label.Key = key;
        TouchMargin = new Edges(12);
    }

    public Label Label { get; }

    protected override Vector2 MeasureContent()
    {
        var text = Label.Text.Length == 0 ? 0 : Gap + MathF.Ceiling(Label.TextWidth);
        return new Vector2(boxSize + text, boxSize);
    }

    protected override void ArrangeChildren()
    {
        var width = Math.Max(0, Size.X - boxSize - Gap);
        PlaceChild(Label, new Vector2((Size.X - width) / 2, 0), new Vector2(width, Size.Y));
    }

    protected override void Draw(Painter p)
    {
        var y = (Size.Y - boxSize) / 2;
        p.Box(0, y, boxSize, boxSize, 13, Colours.Mix(Theme.White, Theme.Paper2, PressProgress));
        p.Frame(2, y + 2, boxSize - 4, boxSize - 4, 11, Enabled ? Theme.Rim : Theme.Off, 4);

        if (SwitchProgress > 0)
        {
            var filledSize = boxSize * (.6f + .4f * Ease.Pop(SwitchProgress));
            var inset = (boxSize - filledSize) / 2;
            p.Box(inset, y + inset, filledSize, filledSize, 13, Colours.Fade(Enabled ? Theme.Jade : Theme.OffText, SwitchProgress));
            p.Icon("check", boxSize / 2, y + boxSize / 2, filledSize * .68f, Colours.Fade(Theme.White, SwitchProgress));
        }
        DrawFocus(p, 13);
    }
}
