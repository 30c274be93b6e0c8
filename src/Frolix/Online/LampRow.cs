using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>A lamp for each player, hanging from the counter's edge. The lamps of players who are ready are lit.</summary>
sealed class LampRow : Widget
{
    const float DefaultLampSize = 88, LampDistance = 74;
    const float TwoRowScale = .62f;

    /// <summary>More lamps hang in two rows.</summary>
    const int MaxLampsForOneRow = 10;

    protected override bool IsDrawn => false;

    /// <param name="ready">Whether each player is ready.</param>
    public void Show(IReadOnlyList<bool> ready)
    {
        while (Children.Count > ready.Count)
            Children[^1].Destroy();
        while (Children.Count < ready.Count)
            Add(new Lamp(DefaultLampSize));
        for (var i = 0; i < ready.Count; i++)
            ((Lamp)Children[i]).IsOn = ready[i];
    }

    int RowCount => Children.Count > MaxLampsForOneRow ? 2 : 1;

    int ColumnCount => Math.Max(1, (Children.Count + RowCount - 1) / RowCount);

    protected override Vector2 MeasureContent() =>
        new(LampDistance * ColumnCount * (RowCount == 2 ? TwoRowScale : 1), DefaultLampSize);

    protected override void ArrangeChildren()
    {
        var rows = RowCount;
        var columns = ColumnCount;
        var distance = Math.Min(LampDistance, Size.X / columns);
        var zoom = Math.Min(distance / LampDistance, rows == 2 ? TwoRowScale : 1);
        for (var i = 0; i < Children.Count; i++)
        {
            var lamp = (Lamp)Children[i];
            lamp.Zoom = zoom;
            var x = distance * (i % columns + .5f) - Size.X / 2;
            var y = Size.Y / 2 - lamp.Height * zoom * (i / columns + .5f);
            PlaceChild(lamp, new Vector2(x, y), new Vector2(lamp.Width, lamp.Height));
        }
    }
}
