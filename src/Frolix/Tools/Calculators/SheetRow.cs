using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools.Calculators;

/// <summary>A line of a score sheet: what it is about, a cell for each player, and a place at the end.</summary>
sealed class SheetRow : Widget
{
    const float First = 200, Last = 90;

    readonly Widget first;
    readonly Widget? last;
    readonly Widget[] cells;

    public SheetRow(float height, Widget first, IEnumerable<Widget> cells, Widget? last = null)
    {
        this.first = first;
        this.cells = [.. cells];
        this.last = last;
        Anchor = Anchor.FillMiddle;
        Height = height;

        Add(first);
        foreach (var cell in this.cells)
            Add(cell);
        if (last != null)
            Add(last);
    }

    public bool IsStriped { get; init; }

    /// <summary>Faces and names.</summary>
    public static SheetRow Header(IEnumerable<string> names) =>
        new(96, new Label(), names.Select((name, seat) => new NameCell(name, seat)));

    /// <summary>A text for a cell.</summary>
    public static Label Text(string text, SKColor colour, float size = Theme.Lead) =>
        new() { Text = text, Colour = colour, FontSize = size, Heavy = true };

    protected override void ArrangeChildren()
    {
        var left = -Size.X / 2;
        var width = (Size.X - First - Last) / cells.Length;
        PlaceChild(first, new Vector2(left + First / 2, 0), new Vector2(First - 40, Size.Y));
        for (var i = 0; i < cells.Length; i++)
            PlaceChild(cells[i], new Vector2(left + First + (i + .5f) * width, 0), new Vector2(width - 16, Size.Y));
        if (last != null)
            PlaceChild(last, new Vector2(Size.X / 2 - Last / 2, 0), new Vector2(last.Width, last.Height));
    }

    protected override void Draw(Painter p)
    {
        if (IsStriped)
            p.Box(0, 0, Size.X, Size.Y, Theme.Gap3, Theme.PaperStripe);
    }

    sealed class NameCell : Widget
    {
        readonly Avatar face;
        readonly Label name;

        public NameCell(string text, int seat)
        {
            Add(face = new Avatar { Look = SheetFaces.Look(seat), Radius = 20 });
            Add(name = new Label { Text = text, FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink, MayBeCut = true });
        }

        protected override void ArrangeChildren()
        {
            var side = Size.Y - 16;
            var taken = side + 16;
            PlaceChild(name, new Vector2(taken / 2, 0), new Vector2(Size.X - taken, Size.Y));
            PlaceChild(face, new Vector2(name.Position.X + name.Corner(Anchor.Left).X - 16 - side / 2, 0), new Vector2(side));
        }
    }
}
