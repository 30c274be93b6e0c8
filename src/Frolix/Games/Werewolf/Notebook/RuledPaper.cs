using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>Ruled paper. Each child has a line, and there are always at least <see cref="MinLines"/> lines.</summary>
sealed class RuledPaper : Widget
{
    public const float LineHeight = 116;
    const int MinLines = 7;

    public RuledPaper() => Anchor = Anchor.FillTop;

    int LineCount => Math.Max(MinLines, Children.Count(child => child.Active));

    protected override float HeightFor(float width) => LineCount * LineHeight;

    protected override void ArrangeChildren()
    {
        var line = 0;
        foreach (var child in Children.OfType<Widget>().Where(child => child.Active))
        {
            PlaceChild(child, new Vector2(0, Size.Y / 2 - (line + .5f) * LineHeight), new Vector2(Size.X, LineHeight));
            line++;
        }
        Redraw();
    }

    protected override void Draw(Painter p)
    {
        var lineColour = Theme.IsOnPaper(this) ? Theme.RowLine : Theme.Veil;
        for (var y = LineHeight; y <= Size.Y + 1; y += LineHeight)
            p.Box(0, y - 3, Size.X, 3, 0, lineColour);
    }
}
