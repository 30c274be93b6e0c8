using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>
/// Shows a setting to players who can't change it: only the answer, without anything that looks like a button.
/// </summary>
public sealed class AnswerPill : Widget
{
    public AnswerPill()
    {
        Height = 72;
        Add(Label = new Label { FontSize = Theme.Lead, Heavy = true });
    }

    public Label Label { get; }

    protected override Vector2 MeasureContent() => new(Label.TextWidth + 72, 72);

    protected override void ArrangeChildren() => PlaceChild(Label, Vector2.Zero, new Vector2(Size.X - 48, Size.Y));

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        Label.Colour = hue.Field;
        p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, hue.Tint);
    }
}
