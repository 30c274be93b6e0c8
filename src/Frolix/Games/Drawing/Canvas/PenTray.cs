using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Games.Drawing;

/// <summary>
/// The pens of the drawing games: colours, width and undo, for a counter that begins at <see cref="Theme.TrayTop"/>.
/// The selected pen stays the same from one drawing to the next.
/// </summary>
sealed class PenTray : Widget
{
    const int PensPerRow = 7;
    const float PenSize = 88, PenDistance = 108, SliderWidth = 420, UndoSize = 100;

    static readonly SKColor[] colors =
    [
        .. new uint[] { 0x17323B, 0x7C8485, 0xD9362A, 0xF2792B, 0xFFC62B, 0x5DBA68, 0x0B8460, 0x2E9BE0, 0x263E96, 0x8259CC, 0xF0629B, 0x6A3B22, 0xF7C9A0, 0xFFFFFF }
            .Select(rgb => Colours.Rgb(rgb)),
    ];

    /// <summary>The radius of the thinnest and of the widest pen, in pixels of the drawing.</summary>
    static readonly Range_Float range_thick = new(3, 44);

    readonly WolfRoom_BoardController board;
    readonly Pen[] btn_colors;
    readonly SliderBar sld_thick = new();
    readonly PenPreview spr_brush = new();
    readonly IconButton btn_undo;
    int chosenPen;

    public PenTray(WolfRoom_BoardController board)
    {
        this.board = board;
        btn_colors =
        [
            .. colors.Select((colour, i) => new Pen(colour, isEraser: i == colors.Length - 1)
            {
                Name = $"pen_{i}",
                Tapped = () => Choose(i),
            }),
        ];
        btn_undo = new IconButton("undo", ButtonKind.Paper, UndoSize) { Name = "undo", Tapped = board.Undo };
        sld_thick.Changed = _ => UpdateBrushLine();

        foreach (var child in (Widget[])[.. btn_colors, sld_thick, spr_brush, btn_undo])
            Add(child);

        Add(new KeyListener(key =>
        {
            if (key is { Key: Key.Z, Control: true, Shift: false })
                btn_undo.Btn.clicked();
        }));
        Add(new FullBoardNotice());
    }

    /// <summary>
    /// Selects the first pen, and this width from 0 to 1, for a new game.
    /// The board accepts a pen only while the player draws on it, so call <see cref="Apply"/> then.
    /// </summary>
    public void Init(float widthFraction)
    {
        chosenPen = 0;
        sld_thick.Value = widthFraction;
        Apply();
    }

    /// <summary>Gives the selected pen to the board.</summary>
    public void Apply()
    {
        var colour = colors[chosenPen];
        board.SetColor(colour.Red / 255f, colour.Green / 255f, colour.Blue / 255f, 1);
        foreach (var pen in btn_colors)
            pen.IsChosen = pen == btn_colors[chosenPen];
        UpdateBrushLine();
    }

    void Choose(int pen)
    {
        chosenPen = pen;
        Apply();
    }

    void UpdateBrushLine()
    {
        var width = (int)range_thick.Lerp(sld_thick.Value);
        board.SetWidth(width);
        spr_brush.Show(colors[chosenPen], width);
    }

    protected override bool IsDrawn => false;

    protected override Vector2 MeasureContent() =>
        new(
            (PensPerRow - 1) * PenDistance + PenSize + 56 + SliderWidth + 24 + PenPreview.PreviewSize + 28 + UndoSize,
            PenDistance + PenSize);

    protected override void ArrangeChildren()
    {
        var left = -Size.X / 2;
        for (var i = 0; i < btn_colors.Length; i++)
        {
            var position = new Vector2(
                left + PenSize / 2 + i % PensPerRow * PenDistance,
                PenDistance / 2 - i / PensPerRow * PenDistance);
            PlaceChild(btn_colors[i], position, new Vector2(PenSize));
        }

        left += (PensPerRow - 1) * PenDistance + PenSize + 56;
        PlaceNext(sld_thick, SliderWidth, sld_thick.Height, 24);
        PlaceNext(spr_brush, PenPreview.PreviewSize, PenPreview.PreviewSize, 28);
        PlaceNext(btn_undo, UndoSize, UndoSize, 0);

        void PlaceNext(Widget child, float width, float height, float gap)
        {
            PlaceChild(child, new Vector2(left + width / 2, 0), new Vector2(width, height));
            left += width + gap;
        }
    }

    /// <summary>
    /// Tells the player who draws that the server has no memory left for the drawing.
    /// Only once for each drawing, because strokes are sent several times a second.
    /// </summary>
    sealed class FullBoardNotice : Component
    {
        // Kept here, because the room service may end before the tray.
        readonly WolfRoom room = user.room;
        string reportedBoard = "";

        protected override void OnEnable() => room.OnPlayerBucketRefused += HandleRefusal;

        protected override void OnDisable() => room.OnPlayerBucketRefused -= HandleRefusal;

        void HandleRefusal(string board)
        {
            if (board != reportedBoard)
                RoomScreen.ShowToast("Draw_Playing_full");
            reportedBoard = board;
        }
    }

    /// <summary>A button for one colour. The white pen is the eraser.</summary>
    sealed class Pen : Pressable
    {
        readonly SKColor colour;
        readonly bool isEraser;
        bool isChosen;

        public Pen(SKColor colour, bool isEraser)
        {
            this.colour = colour;
            this.isEraser = isEraser;
            Silent = true;
            Bleed = new Edges(18);
            TouchMargin = new Edges((PenDistance - PenSize) / 2);
        }

        public bool IsChosen
        {
            get => isChosen;
            set => SetAndRedraw(ref isChosen, value);
        }

        protected override void Draw(Painter p)
        {
            var middle = Size.X / 2;
            var radius = middle * (1 - .08f * PressProgress + .04f * HoverProgress);
            if (isChosen)
                p.Dot(middle, middle, radius + 9, Theme.Yolk);
            p.Dot(middle, middle, radius, Theme.White);
            p.Dot(middle, middle, radius - 5, colour);
            if (isEraser)
                p.Icon("eraser", middle, middle, 48, Theme.Ink);
            DrawFocus(p, middle, ringWidth: 9);
        }
    }

    /// <summary>Shows the dot that a tap with the pen would draw.</summary>
    sealed class PenPreview : Widget
    {
        /// <summary>Large enough for the widest pen.</summary>
        public const float PreviewSize = 76;

        SKColor colour;
        int radius;

        public void Show(SKColor colour, int radius)
        {
            Redraw();
            this.colour = colour;
            this.radius = radius;
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.Paper);
            p.Dot(Size.X / 2, Size.Y / 2, (radius + .5f) * 1512 / Drawable.SheetWidth, colour == SKColors.White ? Theme.Line : colour);
        }
    }
}
