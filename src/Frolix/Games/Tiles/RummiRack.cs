using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Tiles;

/// <summary>The player's rack in the counter. It has two rows of slots, which the player can arrange freely.</summary>
sealed class RummiRack : Widget
{
    const int tile_width = 100, tile_height = 132, Gap = 4;

    int highlightedSlot = -1;

    public RummiRack() => Height = 2 * tile_height - Gap;

    public RummiSlots Arrangement { get; } = new();

    float SlotScale => Math.Min(1, (Size.X + Gap) / (tile_width * Arrangement.SlotsPerRow));

    public float TileZoom => SlotScale * (tile_width - Gap) / RummiTileInstance.CellWidth;

    /// <summary>The middle of a slot, from the rack's middle.</summary>
    public Vector2 PositionOf(int slot)
    {
        var perRow = Arrangement.SlotsPerRow;
        return SlotScale * new Vector2((slot % perRow - perRow / 2f + .5f) * tile_width, (.5f - slot / perRow) * tile_height);
    }

    /// <summary>The slot at a point; -1 outside the rack.</summary>
    public int IsIntercept(Vector2 point)
    {
        var perRow = Arrangement.SlotsPerRow;
        var position = point / SlotScale / new Vector2(tile_width, tile_height);
        var column = (int)MathF.Floor(position.X + perRow / 2f);
        var row = (int)MathF.Floor(1 - position.Y);
        if (column < 0 || column >= perRow || row is not (0 or 1))
            return -1;
        return row * perRow + column;
    }

    /// <summary>Highlights the slot that a dragged tile would get; -1 for none.</summary>
    public void Highlight(int slot) => SetAndRedraw(ref highlightedSlot, slot);

    protected override void Draw(Painter p)
    {
        var size = SlotScale * new Vector2(tile_width - Gap, tile_height - Gap);
        for (var i = 0; i < 2 * Arrangement.SlotsPerRow; i++)
        {
            var corner = new Vector2(PositionOf(i).X, -PositionOf(i).Y) + (Size - size) / 2;
            p.Box(corner.X, corner.Y, size.X, size.Y, 14 * SlotScale, Colours.Fade(Theme.White, i == highlightedSlot ? .34f : .10f));
        }
    }
}
