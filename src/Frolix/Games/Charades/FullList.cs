using System.Numerics;
using Frolix.Engine;

namespace Frolix.Games.Charades;

/// <summary>A list whose lines are as high as the room allows, within limits. What doesn't fit then can be scrolled to.</summary>
sealed class FullList : ScrollView
{
    public FullList() => Add(Grid);

    public UIGrid Grid { get; } = new() { Columns = 1, Anchor = Anchor.FillTop, Align = Anchor.TopLeft };

    /// <summary>How low and how high a line may be.</summary>
    public (float Least, float Most) Lines
    {
        get;
        set => Change(ref field, value);
    }

    protected override void ArrangeChildren()
    {
        var lines = Math.Max(1, (Grid.Children.Count + Grid.Columns - 1) / Grid.Columns);
        var room = Size.Y - Padding.Top - Padding.Bottom + Grid.Y;
        Grid.Cell = new Vector2(0, Math.Clamp((room + Grid.LineGap) / lines - Grid.LineGap, Lines.Least, Lines.Most));
        base.ArrangeChildren();
    }
}
