using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>An edge of the round table.</summary>
public enum TableSide { Top, Right, Bottom, Left }

/// <summary>
/// The table of a game with 2 to 18 players, for a screen without a counter. The seats are in a ring,
/// clockwise from the top left, with a panel in the middle. A column at the right contains the player's own card
/// and buttons. The seats are as large as the window and their number allow.
/// <code>
/// new StagePanel(hue)
/// {
///     Top = …,
///     Content = [new RoundTable { Seats = seats, Middle = [new PaperPanel { Anchor = Anchor.Fill, … }], Aside = [card] }],
/// }
/// </code>
/// </summary>
public sealed class RoundTable : Widget
{
    /// <summary>The usual width of the column at the right.</summary>
    public const float DefaultAsideWidth = 436;

    const float SeatWidth = 240, SeatHeight = 232;
    const float MaxSeatScale = 1.45f;

    /// <summary>The distances between the middle and the seats around it, and the minimum height of the middle.</summary>
    const float TopMargin = 16, BottomMargin = 22, SideMargin = 12, MinMiddleHeight = 450;

    readonly Panel ring, middle, aside;

    public RoundTable()
    {
        Anchor = Anchor.Fill;
        // The screen has no counter, so the table can be higher than the usual area for content.
        Margin = new Edges(0, -12, 0, -28);
        Add(middle = new Panel { Name = "Middle" });
        Add(aside = new Panel { Name = "Aside" });
        Add(ring = new Ring());
    }

    /// <summary>The seats of all players in their order. Seats that are set again keep their state.</summary>
    public IReadOnlyList<SceneObject> Seats
    {
        get => ring.Children;
        set
        {
            foreach (var gone in ring.Children.Except(value).ToArray())
                gone.Destroy();
            foreach (var seat in value)
                ring.Add(seat);
            Relayout();
        }
    }

    /// <summary>The content of the ring's middle, such as texts, buttons or votes. The middle is at least 450 high.</summary>
    public IReadOnlyList<SceneObject> Middle
    {
        get => middle.Children;
        init => Fill(middle, value);
    }

    /// <summary>Whether the column at the right is visible. Without it, the ring is centred.</summary>
    public bool HasAside
    {
        get => aside.Active;
        set
        {
            aside.Active = value;
            Relayout();
        }
    }

    /// <summary>The content of the column at the right.</summary>
    public IReadOnlyList<SceneObject> Aside
    {
        get => aside.Children;
        init => Fill(aside, value);
    }

    /// <summary>The width of the column at the right. The ring gets the remaining width.</summary>
    public float AsideWidth { get; init; } = DefaultAsideWidth;

    static void Fill(Panel panel, IReadOnlyList<SceneObject> children)
    {
        foreach (var child in children)
            panel.Add(child);
    }

    /// <summary>How many players sit at this edge.</summary>
    public static int SeatCountAt(TableSide side, int playerCount)
    {
        var seatsAtEachEnd = playerCount switch { < 3 => 0, < 7 => 1, _ => 2 };
        var otherSeats = playerCount - 2 * seatsAtEachEnd;
        return side switch { TableSide.Top => (otherSeats + 1) / 2, TableSide.Bottom => otherSeats / 2, _ => seatsAtEachEnd };
    }

    /// <summary>The edge at which a player sits.</summary>
    /// <param name="index">The player's index, clockwise from the top left.</param>
    /// <param name="indexAtSide">The player's index at this edge, clockwise.</param>
    public static TableSide SideOf(int index, int playerCount, out int indexAtSide)
    {
        indexAtSide = index;
        var side = TableSide.Top;
        for (; side < TableSide.Left && indexAtSide >= SeatCountAt(side, playerCount); side++)
            indexAtSide -= SeatCountAt(side, playerCount);
        return side;
    }

    protected override bool IsDrawn => false;

    /// <summary>
    /// The size of the ring, the scale of its seats, and whether the rows at the top and bottom reach the corners.
    /// </summary>
    (Vector2 Area, float Scale, bool HasCorners) RingLayout()
    {
        var area = new Vector2(Size.X - AsideWidth - Theme.PanelGap, Size.Y);
        var seatsAtTop = SeatCountAt(TableSide.Top, Seats.Count);
        var seatsAtRight = SeatCountAt(TableSide.Right, Seats.Count);
        var maxScale = Math.Min(MaxSeatScale, (area.Y - TopMargin - BottomMargin - MinMiddleHeight) / (2 * SeatHeight));
        // With few players, the rows are as long as the middle. With many, they reach the corners.
        var compactScale = Math.Min(maxScale, area.X / ((seatsAtTop + 2) * SeatWidth));
        var cornerScale = Math.Min(
            maxScale,
            Math.Min(area.X / (seatsAtTop * SeatWidth), area.Y / ((seatsAtRight + 2) * SeatHeight)));
        return (area, Math.Max(compactScale, cornerScale), cornerScale > compactScale);
    }

    protected override void ArrangeChildren()
    {
        var (area, scale, _) = RingLayout();
        PlaceChild(ring, new Vector2(HasAside ? (area.X - Size.X) / 2 : 0, 0), area);
        PlaceChild(
            middle,
            ring.Position + new Vector2(0, (BottomMargin - TopMargin) / 2),
            area - 2 * scale * new Vector2(SeatWidth, SeatHeight) - new Vector2(2 * SideMargin, TopMargin + BottomMargin));
        PlaceChild(aside, new Vector2((Size.X - AsideWidth) / 2, 0), new Vector2(AsideWidth, Size.Y));
    }

    sealed class Ring : Panel
    {
        protected override void ArrangeChildren()
        {
            var (_, scale, hasCorners) = ((RoundTable)Parent!).RingLayout();
            var size = new Vector2(SeatWidth, SeatHeight);
            for (var i = 0; i < Children.Count; i++)
            {
                if (Children[i] is Widget seat)
                {
                    seat.Zoom = scale;
                    PlaceChild(seat, PositionOf(i, size * scale, hasCorners), size);
                }
            }
        }

        Vector2 PositionOf(int index, Vector2 seatSize, bool hasCorners)
        {
            var side = SideOf(index, Children.Count, out var indexAtSide);
            var count = SeatCountAt(side, Children.Count);
            var offset = indexAtSide - (count - 1) / 2f;
            var horizontalStep = hasCorners ? (Size.X - seatSize.X) / Math.Max(1, count - 1) : (Size.X - 2 * seatSize.X) / count;
            // If the rows reach the corners, the seats at the sides share the remaining height.
            var verticalStep = hasCorners ? seatSize.Y + (Size.Y - (2 + count) * seatSize.Y) / (count + 1) : seatSize.Y * 1.08f;

            var corner = (Size - seatSize) / 2;
            return side switch
            {
                TableSide.Top => new(offset * horizontalStep, corner.Y),
                TableSide.Right => new(corner.X, -offset * verticalStep),
                TableSide.Bottom => new(-offset * horizontalStep, -corner.Y),
                _ => new(-corner.X, offset * verticalStep),
            };
        }
    }
}
