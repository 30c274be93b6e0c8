using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>The paper of a dialog, as high as what it holds.</summary>
sealed class DialogCard : Widget, ISurface, ICrew
{
    const float Side = 56, ButtonHeight = 104, Above = 76, Below = 40, Ledge = 12, Blur = 70;
    const float Usual = 1080, TitleSize = Theme.H1 - 12;

    /// <summary>Free space round the card; above it somebody looks over the edge.</summary>
    const float Around = 48, Head = 276;

    readonly PlayerText question;
    IReadOnlyList<Button> buttons = [];
    float up;

    public DialogCard()
    {
        Width = Usual;
        FadesAsOne = true;
        Bleed = new Edges(2 * Blur, 300, 2 * Blur, 2 * Blur + 26);
        Add(Title = new Label { FontSize = TitleSize, Heavy = true });
        Add(question = new PlayerText { Active = false, Anchor = Anchor.FillMiddle });
        Add(Message = new Label { FontSize = Theme.Lead, Lines = 0, LineHeight = 1.42f, Anchor = Anchor.FillMiddle });
    }

    public (float Width, float Height, float FontSize)? Wants
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>
    /// Takes the size that is wanted, or what the window has room for. Each size of letters is found first and then set once:
    /// what changes has all laid out again, and that asks here again.
    /// </summary>
    public void FitInto(Vector2 window)
    {
        Width = Math.Min(Wants?.Width ?? Usual, window.X - 2 * Around);
        Height = Wants is { } wants ? Math.Min(wants.Height, window.Y - Head - Around) : float.NaN;
        // A title that would be cut has two smaller lines instead.
        Title.Lines = TextLayout.Fit(Title.Text, TitleSize, Title.Heavy, float.PositiveInfinity, 1).Width * .8f > Room ? 2 : 1;
        Title.FontSize = Title.Lines == 2 ? Theme.H2 - 4 : TitleSize;
        // As large as two lines allow.
        question.FontSize = question.Active ? QuestionSize() : Theme.H2;
        Message.FontSize = MessageSize((HasHeight ? Height : window.Y - Head - Around) - (Needs - MessageHeight));
        Y = Math.Min(-32, (window.Y - Height) / 2 - Head);
    }

    float MessageSize(float room)
    {
        var size = Wants?.FontSize ?? (IsTitled ? Theme.Lead : Theme.H3);
        while (Message.Text.Length > 0 && size > Theme.Least && TextLayout.Fit(Message.Text, size, Message.Heavy, Room, Message.Lines).Height(Message.LineHeight) > room)
            size--;
        return size;
    }

    float QuestionSize()
    {
        var size = Theme.H2;
        while (size > Theme.H3 - 4 && question.HeightAt(size, Room) > size * 4.5f)
            size -= 4;
        return size;
    }

    public Label Title { get; }
    public Label Message { get; }
    public AvatarLook Peeks { get; set; }

    IEnumerable<int> ICrew.Heads => [Peeks.Head];

    public Widget? Extra
    {
        get;
        set
        {
            field = value;
            if (value != null)
                Add(value);
        }
    }

    public Widget? Corner
    {
        get;
        set
        {
            field = value;
            if (value != null)
                Add(value);
        }
    }

    public IReadOnlyList<Button> Buttons
    {
        get => buttons;
        set
        {
            buttons = value;
            foreach (var button in value)
            {
                button.Height = ButtonHeight;
                button.FontSize = button == value[^1] ? Theme.H3 : Theme.Lead + 2;
                Add(button);
            }
        }
    }

    /// <summary>How far the crew member has come up.</summary>
    public float Up
    {
        get => up;
        set => Show(ref up, value);
    }

    public bool IsPaper => !Theme.HueOf(this).IsNight;

    /// <summary>Fills the title in; with players in it, it becomes a sentence with their tags.</summary>
    public void Ask(object?[] arguments)
    {
        Title.Arguments = arguments;
        question.Active = arguments.Any(a => a is PlayerFace or IEnumerable<PlayerFace>);
        Title.Active = !question.Active;
        (question.Key, question.Arguments) = (Title.Key, arguments);
    }

    /// <summary>A message without a title is what the dialog is about.</summary>
    bool IsTitled => Title.Text.Length > 0;

    float Room => Width - 2 * Side;

    float MessageHeight => Message.Text.Length == 0 ? 0 : MeasureChild(Message, Room).Y;

    float TitleHeight =>
        question.Active ? MeasureChild(question, Room).Y
        : Title.Text.Length == 0 ? 0
        : Title.Lines == 1 ? 107
        : 172;

    protected override Vector2 MeasureContent() => new(Width, Needs);

    protected override float HeightFor(float width) => Needs;

    /// <summary>The height of all that it holds.</summary>
    float Needs =>
        Above + TitleHeight + MessageHeight
        + (Extra is { Active: true } ? 27 + MeasureChild(Extra, Room).Y : 0)
        + (!buttons.Any(b => b.Active) ? 30 : 52 + ButtonHeight)
        + Below;

    protected override void ArrangeChildren()
    {
        // What a larger card has left lies above and below the message, and below what follows it.
        var free = Math.Max(0, Size.Y - Needs) / (Extra is { Active: true } ? 3 : 2);
        var y = Size.Y / 2 - Above;
        PlaceChild(Title, new Vector2(0, y + 16 - TitleHeight / 2), new Vector2(Room, TitleHeight));
        PlaceChild(question, new Vector2(0, y + 16 - TitleHeight / 2), new Vector2(Room, TitleHeight));
        y -= TitleHeight + free;
        Put(Message, MessageHeight);
        if (Extra is { Active: true } extra)
        {
            y -= 27 + free;
            var size = MeasureChild(extra, Room);
            PlaceChild(extra, new Vector2(0, y - size.Y / 2), size);
        }
        if (Corner is { Active: true } corner)
            PlaceChild(corner, (Size - MeasureChild(corner, Room)) / 2 - new Vector2(24), MeasureChild(corner, Room));
        ArrangeButtons(-Size.Y / 2 + Below + ButtonHeight / 2);

        void Put(Widget child, float height)
        {
            PlaceChild(child, new Vector2(0, y - height / 2), new Vector2(Room, height));
            y -= height;
        }
    }

    /// <summary>The last button gets twice the share of the room that is left.</summary>
    void ArrangeButtons(float y)
    {
        var shown = buttons.Where(b => b.Active).ToArray();
        if (shown.Length == 0)
            return;

        var natural = shown.Select(b => b.Measure().X).ToArray();
        var free = Room - Theme.TileGap * (shown.Length - 1) - natural.Sum();
        if (shown.Length == 1)
            free = Math.Max(0, 536 - natural[0]);
        var x = -(natural.Sum() + free + Theme.TileGap * (shown.Length - 1)) / 2;
        var row = shown.Select((button, i) => (button, Width: natural[i] + free * (i == shown.Length - 1 ? 2 : 1) / (shown.Length + 1))).ToArray();
        Button.ShrinkTogether(row);
        foreach (var (button, width) in row)
        {
            PlaceChild(button, new Vector2(x + width / 2, y), new Vector2(width, ButtonHeight));
            x += width + Theme.TileGap;
        }
    }

    /// <summary>What lies high above everything else throws this shadow. It needs a bleed of 170.</summary>
    public static void PaintShadow(Painter p, Vector2 size, float radius)
    {
        const float margin = 2 * Blur;
        p.Canvas.Translate(-margin, 26 - margin);
        p.Still($"dialog shadow {radius}", size.X + 2 * margin, size.Y + 2 * margin, inner =>
        {
            // So soft a shadow looks the same from a quarter of the pixels each way.
            const float coarse = 4;
            var width = size.X + 2 * margin;
            var height = size.Y + 2 * margin;
            var scale = inner.PixelScale / coarse;

            using var soft = new SKPaint
            {
                Color = Colours.Fade(Theme.Shade, .5f), IsAntialias = true,
                MaskFilter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, Blur / 2),
            };
            using var image = Pictures.Part((int)MathF.Ceiling(width * scale), (int)MathF.Ceiling(height * scale), canvas =>
            {
                canvas.Scale(scale);
                canvas.DrawRoundRect(margin, margin, size.X, size.Y, radius, radius, soft);
            });
            inner.Canvas.DrawImage(
                image, SKRect.Create(image.Width / scale, image.Height / scale), new SKSamplingOptions(SKFilterMode.Linear));
        });
        p.Canvas.Translate(margin, margin - 26);
    }

    protected override void Draw(Painter p)
    {
        var (size, middle) = (Size, Size.X / 2);
        (Title.Colour, Message.Colour) = (Theme.TextOn(Title), Theme.TextOn(Message, second: IsTitled));
        PaintShadow(p, size, Theme.DialogRadius);
        Peeker.PaintFigure(p, Peeks, middle, 0, up);
        p.Box(0, Ledge, size.X, size.Y, Theme.DialogRadius, IsPaper ? Theme.PaperLedge : Theme.HueOf(this).Deep);
        p.Box(0, 0, size.X, size.Y, Theme.DialogRadius, Theme.HueOf(this).Paper);
        Peeker.PaintPaws(p, Peeks, middle, 0, up);
    }
}
