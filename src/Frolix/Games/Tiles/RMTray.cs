using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Tiles;

/// <summary>Arranges the rack below the board, with the sort buttons at its left and the pile at its right.</summary>
sealed class RMTray : Widget
{
    /// <summary>
    /// The width of the players beside the board and of the buttons below them, and their distance from the board.
    /// </summary>
    public const float PlayersWidth = 516, ColumnGap = Theme.PanelGap;

    const float RackSideWidth = 244, OffsetY = 15;

    readonly RummiRack rack;
    readonly Widget sortButtons, pile, controls;

    public RMTray(Widget sortButtons, RummiRack rack, Widget pile, Widget controls)
    {
        this.sortButtons = sortButtons;
        this.rack = rack;
        this.pile = pile;
        this.controls = controls;
        Anchor = Anchor.Fill;
        foreach (var widget in (Widget[])[sortButtons, rack, pile, controls])
            Add(widget);
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var board = Size.X - PlayersWidth - ColumnGap;
        Put(sortButtons, 0, RackSideWidth);
        Put(rack, RackSideWidth + Theme.Gap4, board - 2 * (RackSideWidth + Theme.Gap4));
        Put(pile, board - RackSideWidth, RackSideWidth);
        Put(controls, board + ColumnGap, PlayersWidth);

        void Put(Widget child, float left, float width) =>
            PlaceChild(child, new Vector2(left + (width - Size.X) / 2, OffsetY), new Vector2(width, rack.Height));
    }
}

/// <summary>The pile of face-down tiles, with their number.</summary>
sealed class RummiPile : Widget
{
    readonly Label lbl_left = new() { FontSize = Theme.H2, Heavy = true };
    readonly Label caption = new("RM_Playing_left") { FontSize = Theme.Small };
    int count;

    public RummiPile()
    {
        Add(lbl_left);
        Add(caption);
    }

    public void SetLeft(int left)
    {
        SetAndRedraw(ref count, left);
        lbl_left.Text = $"{left}";
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(lbl_left, new Vector2(56, 16), new Vector2(134, 80));
        PlaceChild(caption, new Vector2(56, -34), new Vector2(134, 44));
    }

    protected override void Draw(Painter p)
    {
        const float width = 84, height = 114;
        var x = Size.X / 2 - 108;
        var y = (Size.Y - height) / 2;

        // One layer for every ten tiles, up to five. This shows how long the pile will last.
        var layers = Math.Min(5, (count + 9) / 10);
        if (layers == 0)
            p.Frame(x + 2, y + 2, width - 4, height - 4, 12, Colours.Fade(Theme.White, .4f), 4, [12, 10]);
        for (var i = 0; i < layers; i++)
        {
            var top = y + 12 - 6 * i;
            p.Box(x, top + 6, width, height, 13, Theme.PaperLedge);
            p.Box(x, top, width, height, 13, Theme.Paper);
        }
        if (layers > 0)
            Peg.PaintSign(p, 0, x + width / 2, y + 18 - 6 * layers + height / 2, 22, Theme.HueOf(this).Bright);
    }
}
