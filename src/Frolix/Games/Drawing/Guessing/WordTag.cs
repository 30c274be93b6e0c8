using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>A paper tag with the word, which hangs from the awning above the sheet.</summary>
sealed class WordTag : Widget
{
    const float MaxWidth = 1300, StringHeight = 18, HoleX = 34, HoleY = 24;

    readonly Label lbl_topic = new() { FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink };

    public WordTag()
    {
        Height = 92;
        Bleed = new Edges(0, StringHeight, 0, Theme.LedgeHeight);
        Add(lbl_topic);
    }

    public string Topic
    {
        set
        {
            if (lbl_topic.Text == value)
                return;
            lbl_topic.Text = value;
            if (IsActive)
                new Sequence(this, unscaled: true).Run(Motion.Show, t => Rotation = 5 * MathF.Sin(t * 2.5f * MathF.Tau) * (1 - t));
        }
    }

    protected override Vector2 MeasureContent() => new(Math.Clamp(lbl_topic.TextWidth + 150, 300, MaxWidth), 92);

    protected override void ArrangeChildren() => PlaceChild(lbl_topic, Vector2.Zero, new Vector2(Size.X - 120, Size.Y));

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.FieldRadius, Theme.LedgeHeight, Theme.PaperLedge);
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.Paper);
        foreach (var x in (float[])[HoleX, Size.X - HoleX])
        {
            p.Dot(x, HoleY, 9, Theme.HueOf(this).Deep);
            p.Box(x - 3, -StringHeight, 6, StringHeight + HoleY + 3, 3, Theme.Wood);
        }
    }
}
