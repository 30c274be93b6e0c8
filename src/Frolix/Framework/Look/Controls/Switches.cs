using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Something that is on or off. A tap switches it, unless <see cref="Widget.Tapped"/> was set to something else.</summary>
public abstract class Switch : Pressable
{
    Glide shown;
    bool on;

    protected Switch() => Tapped = () =>
    {
        On = !on;
        Changed?.Invoke(on);
    };

    /// <summary>Setting it raises nothing.</summary>
    public bool On
    {
        get => on;
        set
        {
            if (on == value)
                return;
            Show(ref on, value);
            shown.To = value ? 1 : 0;
            if (IsActive)
                StartAnimating();
            else
                shown.Jump(shown.To);
        }
    }

    /// <summary>The user switched it.</summary>
    public Action<bool>? Changed;

    /// <summary>0 is off, 1 on.</summary>
    protected float Shown => shown.Eased;

    /// <summary>A tap that came through the row or text that belongs to the switch.</summary>
    internal void Press() => OnTap();

    protected override bool Animate(float seconds) => shown.Step(seconds, Motion.Quick, Motion.Quick) | base.Animate(seconds);
}

/// <summary>The sliding switch of settings.</summary>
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
        var x = 28 + 48 * Shown;
        var track = Enabled
            ? Colours.Mix(Colours.Mix(Theme.Rim, Theme.Jade, Shown), Theme.White, .12f * Pointing)
            : Theme.Off;
        p.Box(0, 0, Size.X, Size.Y, middle, track);

        if (Enabled)
            p.Dot(x, middle + 3, 22, Colours.Fade(Theme.Ink, .25f));
        // The knob stretches a little under the finger.
        var stretch = 6 * Pressing;
        p.Box(x - 22 - stretch * Shown, middle - 22, 44 + stretch, 44, 22, Enabled ? Theme.White : Theme.Paper2);
        if (On && Enabled)
            p.Icon("check", x - stretch / 2, middle, 24 * Shown, Theme.Jade);

        DrawFocus(p, middle);
    }
}

/// <summary>A box that can be ticked, with its text at the right.</summary>
public sealed class Checkbox : Switch, ICaptioned
{
    const float Gap = 18;
    readonly float box;

    public Checkbox(string key = "", float box = 52)
    {
        this.box = box;
        Add(Label = new Label { FontSize = Theme.Body, Colour = Theme.Ink, Align = TextAlign.Left });
        if (key.Length > 0)
            Label.Key = key;
        TouchMargin = new Edges(12);
    }

    public Label Label { get; }

    protected override Vector2 MeasureContent()
    {
        var text = Label.Text.Length == 0 ? 0 : Gap + MathF.Ceiling(Label.TextWidth);
        return new Vector2(box + text, box);
    }

    protected override void ArrangeChildren()
    {
        var width = Math.Max(0, Size.X - box - Gap);
        PlaceChild(Label, new Vector2((Size.X - width) / 2, 0), new Vector2(width, Size.Y));
    }

    protected override void Draw(Painter p)
    {
        var y = (Size.Y - box) / 2;
        p.Box(0, y, box, box, 13, Colours.Mix(Theme.White, Theme.Paper2, Pressing));
        p.Frame(2, y + 2, box - 4, box - 4, 11, Enabled ? Theme.Rim : Theme.Off, 4);

        if (Shown > 0)
        {
            var grown = box * (.6f + .4f * Ease.Pop(Shown));
            var at = (box - grown) / 2;
            p.Box(at, y + at, grown, grown, 13, Colours.Fade(Enabled ? Theme.Jade : Theme.OffText, Shown));
            p.Icon("check", box / 2, y + box / 2, grown * .68f, Colours.Fade(Theme.White, Shown));
        }
        DrawFocus(p, 13);
    }
}
