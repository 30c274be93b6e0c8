using System.Numerics;
using Frolix.Engine;

namespace Frolix.Games.Charades;

/// <summary>
/// A list that stretches its lines to fill the available height, within limits. If the lines don't fit, it scrolls.
/// </summary>
sealed class StretchedList : ScrollView
{
    public StretchedList() => Add(Grid);

    public UIGrid Grid { get; } = new() { Columns = 1, Anchor = Anchor.FillTop, Align = Anchor.TopLeft };

    /// <summary>The minimum and maximum height of a line.</summary>
    public (float Min, float Max) LineHeightRange
    {
        get;
        set => SetAndRelayout(ref field, value);
    }

    protected override void ArrangeChildren()
    {
        var lineCount = Math.Max(1, (Grid.Children.Count + Grid.Columns - 1) / Grid.Columns);
        var availableHeight = Size.Y - Padding.Top - Padding.Bottom + Grid.Y;
        Grid.CellSize = new Vector2(0, Math.Clamp(
            (availableHeight + Grid.LineGap) / lineCount - Grid.LineGap,
            LineHeightRange.Min, LineHeightRange.Max));
        base.ArrangeChildren();
    }
}
