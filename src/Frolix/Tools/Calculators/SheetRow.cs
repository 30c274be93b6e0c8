/*
 * Lays out one line of a score sheet as three zones: a caption of fixed width on the left, equal
 * columns for the players, and a strip for a button on the right. Rows of the same width and
 * number of cells therefore line up as a table, whatever their cells contain. CreateHeader builds
 * the top row from NameCell, which centres a face and a name as a pair.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools.Calculators;

/// <summary>A row of a score sheet: a caption, a cell for each player, and optionally a button.</summary>
sealed class SheetRow : Widget
{
    const float CaptionWidth = 200, ButtonWidth = 90;

    readonly Widget caption;
    readonly Widget? button;
    readonly Widget[] cells;

    public SheetRow(float height, Widget caption, IEnumerable<Widget> cells, Widget? button = null)
    {
        this.caption = caption;
        // The cells are copied into an array once because CreateHeader passes a lazy query.
        // Enumerating it again would create new widgets instead of the ones added as children.
        this.cells = [.. cells];
        this.button = button;
        Anchor = Anchor.FillMiddle;
        Height = height;

        Add(caption);
        foreach (var cell in this.cells)
            Add(cell);
        if (button != null)
            Add(button);
    }

    public bool IsStriped { get; init; }

    /// <summary>Creates a row with the players' faces and names.</summary>
    public static SheetRow CreateHeader(IEnumerable<string> names) =>
        new(96, new Label(), names.Select((name, seat) => new NameCell(name, seat)));

    /// <summary>Creates a text for a cell.</summary>
    public static Label CreateText(string text, SKColor colour, float size = Theme.Lead) =>
        new() { Text = text, Colour = colour, FontSize = size, Heavy = true };

    protected override void ArrangeChildren()
    {
        var left = -Size.X / 2;
        // The button's strip is left free even in rows without a button, or their columns would
        // shift against the others. With a width of 1090 and four cells, each column is (1090 -
        // 200 - 90) / 4 = 200 wide, and the centres are at -245, -45, 155 and 355.
        var width = (Size.X - CaptionWidth - ButtonWidth) / cells.Length;
        PlaceChild(caption, new Vector2(left + CaptionWidth / 2, 0), new Vector2(CaptionWidth - 40, Size.Y));
        for (var i = 0; i < cells.Length; i++)
            PlaceChild(cells[i], new Vector2(left + CaptionWidth + (i + .5f) * width, 0), new Vector2(width - 16, Size.Y));
        if (button != null)
            PlaceChild(button, new Vector2(Size.X / 2 - ButtonWidth / 2, 0), new Vector2(button.Width, button.Height));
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
            Add(face = new Avatar { Look = SheetFaces.LookOf(seat), Radius = 20 });
            Add(name = new Label { Text = text, FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink, AllowsTruncation = true });
        }

        protected override void ArrangeChildren()
        {
            var faceSize = Size.Y - 16;
            var faceWidth = faceSize + 16;
            PlaceChild(name, new Vector2(faceWidth / 2, 0), new Vector2(Size.X - faceWidth, Size.Y));
            // The name has to be placed first, as the face is put 16 to the left of where its text
            // begins. In a header of height 96 the face is 80 wide, so the name moves right by 48,
            // half of face and gap, which keeps the pair centred.
            PlaceChild(face, new Vector2(name.Position.X + name.TextCornerAt(Anchor.Left).X - 16 - faceSize / 2, 0), new Vector2(faceSize));
        }
    }
}
