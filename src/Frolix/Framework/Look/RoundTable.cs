using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>An edge of the round table.</summary>
public enum TableSide { Top, Right, Bottom, Left }

/// <summary>
/// A game with 2 to 18 players on a screen without a counter: their seats in a ring, clockwise from the top left; a panel in its
/// middle; and at the right a column for the own card and buttons.
/// <code>
/// new StagePanel(hue) { Top = …, Content = [new RoundTable { Seats = seats, Middle = [new PaperPanel { Anchor = Anchor.Fill, … }], Aside = [card] }] }
/// </code>
/// </summary>
public sealed class RoundTable : Widget
{
    /// <summary>A seat's size, and the free space round the middle.</summary>
    const float SeatWidth = 240, SeatHeight = 232, Gap = 32;

    /// <summary>The ring holds seven seats side by side; the column is as wide as the own card.</summary>
    public const float RingWidth = 7 * SeatWidth, AsideWidth = 436;

    readonly Panel ring, middle, aside;

    public RoundTable()
    {
        Anchor = Anchor.Fill;
        Add(middle = new Panel { Name = "Middle" });
        Add(aside = new Panel { Name = "Aside" });
        Add(ring = new Ring());
    }

    /// <summary>Of all players in their order. Those that are set again stay as they are.</summary>
    public IReadOnlyList<SceneObject> Seats
    {
        get => ring.Children;
        set
        {
            foreach (var gone in ring.Children.Except(value).ToArray())
                gone.Destroy();
            foreach (var seat in value)
                ring.Add(seat);
        }
    }

    /// <summary>Hangs in the ring's middle, 1136 × 488: what happens, the buttons, or the votes.</summary>
    public IReadOnlyList<SceneObject> Middle
    {
        get => middle.Children;
        init => Fill(middle, value);
    }

    /// <summary>Without the column, the ring stands in the middle.</summary>
    public bool HasAside
    {
        get => aside.Active;
        set
        {
            aside.Active = value;
            Relayout();
        }
    }

    /// <summary>Hangs in the column at the right, 436 × 1016.</summary>
    public IReadOnlyList<SceneObject> Aside
    {
        get => aside.Children;
        init => Fill(aside, value);
    }

    /// <summary>Up to 12 players sit larger, with one at each side. That takes 92 from the middle's height.</summary>
    public bool IsRoomy { get; init; }

    bool IsEnlarged => IsRoomy && Seats.Count <= 12;

    float SeatScale => IsEnlarged ? 1.2f : 1;

    static void Fill(Panel panel, IReadOnlyList<SceneObject> children)
    {
        foreach (var child in children)
            panel.Add(child);
    }

    /// <summary>How many of this many players sit at each edge.</summary>
    /// <param name="few">One at most at the sides.</param>
    public static int SeatsAt(TableSide side, int players, bool few = false)
    {
        var beside = players < 3 ? 0 : players < 7 || few ? 1 : 2;
        var across = players - 2 * beside;
        return side switch { TableSide.Top => (across + 1) / 2, TableSide.Bottom => across / 2, _ => beside };
    }

    /// <summary>At which edge a player sits.</summary>
    /// <param name="index">From 0.</param>
    /// <param name="place">Counted clockwise along the edge, from 0.</param>
    public static TableSide SideOf(int index, int players, out int place, bool few = false)
    {
        place = index;
        var side = TableSide.Top;
        for (; side < TableSide.Left && place >= SeatsAt(side, players, few); side++)
            place -= SeatsAt(side, players, few);
        return side;
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        PlaceChild(ring, new Vector2(HasAside ? (RingWidth - Size.X) / 2 : 0, 0), new Vector2(RingWidth, Size.Y));
        PlaceChild(middle, ring.Position, new Vector2(RingWidth - 2 * (SeatWidth * SeatScale + Gap), Size.Y - 2 * (SeatHeight * SeatScale + Gap)));
        PlaceChild(aside, new Vector2((Size.X - AsideWidth) / 2, 0), new Vector2(AsideWidth, Size.Y));
    }

    sealed class Ring : Panel
    {
        protected override void ArrangeChildren()
        {
            var table = (RoundTable)Parent!;
            for (var i = 0; i < Children.Count; i++)
                if (Children[i] is Widget seat)
                {
                    seat.Zoom = table.SeatScale;
                    PlaceChild(seat, PlaceOf(i, Children.Count, new Vector2(SeatWidth, SeatHeight) * table.SeatScale, table.IsEnlarged), new Vector2(SeatWidth, SeatHeight));
                }
        }

        Vector2 PlaceOf(int index, int players, Vector2 seat, bool few)
        {
            var side = SideOf(index, players, out var place, few);
            var count = SeatsAt(side, players, few);
            var along = place - (count - 1) / 2f;
            // Fewer seats spread, up to twice as far.
            var step = Math.Min(seat.X * (2 - Math.Clamp((count - 2) / 4f, 0, 1)), (Size.X - seat.X) / Math.Max(1, count - 1));
            float right = (Size.X - seat.X) / 2, top = (Size.Y - seat.Y) / 2;
            // Those at the sides share what the rows above and below leave.
            var rise = seat.Y + (Size.Y - (2 + count) * seat.Y) / (count + 1);
            return side switch
            {
                TableSide.Top => new(along * step, top),
                TableSide.Right => new(right, -along * rise),
                TableSide.Bottom => new(-along * step, -top),
                _ => new(-right, along * rise),
            };
        }
    }
}
