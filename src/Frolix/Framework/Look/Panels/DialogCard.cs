using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>The panel in the middle of a dialog. By default it is as high as its content.</summary>
sealed class DialogCard : Widget, ISurface, ICrew
{
    const float SidePadding = 56, ButtonHeight = 104, TopPadding = 76, BottomPadding = 40, LedgeHeight = 12, ShadowBlur = 70;
    const float DefaultWidth = 1080, TitleFontSize = Theme.H1 - 12;

    /// <summary>Free space around the card, and above it for the animal that looks over the edge.</summary>
    const float WindowMargin = 48, PeekerHeight = 276;

    readonly PlayerText question;
    IReadOnlyList<Button> buttons = [];
    float peekProgress;

    public DialogCard()
    {
        Width = DefaultWidth;
        FadesAsOne = true;
        Bleed = new Edges(2 * ShadowBlur, 300, 2 * ShadowBlur, 2 * ShadowBlur + 26);
        Add(Title = new Label { FontSize = TitleFontSize, Heavy = true });
        Add(question = new PlayerText { Active = false, Anchor = Anchor.FillMiddle });
        Add(Message = new Label { FontSize = Theme.Lead, MaxLines = 0, LineHeight = 1.42f, Anchor = Anchor.FillMiddle });
    }

    public (float Width, float Height, float FontSize)? RequestedSize
    {
        get;
        set => SetAndRelayout(ref field, value);
    }

    /// <summary>
    /// Chooses the card's size and font sizes for this window. Each font size is calculated first and set only once,
    /// because setting it triggers a new layout, which calls this method again.
    /// </summary>
    public void FitInto(Vector2 window)
    {
        var maxHeight = window.Y - PeekerHeight - WindowMargin;
        Width = Math.Min(RequestedSize?.Width ?? DefaultWidth, window.X - 2 * WindowMargin);
        Height = RequestedSize is { } requested ? Math.Min(requested.Height, maxHeight) : float.NaN;

        // If the title is too long for one line, it gets two smaller lines.
        var wouldBeCut = TextLayout.Fit(Title.Text, TitleFontSize, Title.Heavy, float.PositiveInfinity, 1).Width * .8f > ContentWidth;
        Title.MaxLines = wouldBeCut ? 2 : 1;
        Title.FontSize = wouldBeCut ? Theme.H2 - 4 : TitleFontSize;
        // As large as possible with two lines.
        question.FontSize = question.Active ? QuestionFontSize() : Theme.H2;
        Message.FontSize = MessageFontSize((IsHeightSet ? Height : maxHeight) - (ContentHeight - MessageHeight));

        Y = Math.Min(-32, (window.Y - Height) / 2 - PeekerHeight);
    }

    float MessageFontSize(float availableHeight)
    {
        var size = RequestedSize?.FontSize ?? (HasTitle ? Theme.Lead : Theme.H3);
        while (Message.Text.Length > 0 && size > Theme.MinFontSize && HeightAt(size) > availableHeight)
            size--;
        return size;

        float HeightAt(float fontSize) =>
            TextLayout.Fit(Message.Text, fontSize, Message.Heavy, ContentWidth, Message.MaxLines).Height(Message.LineHeight);
    }

    float QuestionFontSize()
    {
        var size = Theme.H2;
        while (size > Theme.H3 - 4 && question.HeightAt(size, ContentWidth) > size * 4.5f)
            size -= 4;
        return size;
    }

    public Label Title { get; }
    public Label Message { get; }
    public AvatarLook PeekerLook { get; set; }

    IEnumerable<int> ICrew.Heads => [PeekerLook.Head];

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

    /// <summary>How far the animal is visible above the edge, from 0 to 1.</summary>
    public float PeekProgress
    {
        get => peekProgress;
        set => SetAndRedraw(ref peekProgress, value);
    }

    public bool IsPaper => !Theme.HueOf(this).IsNight;

    /// <summary>
    /// Sets the values for "$1" to "$5" in the title.
    /// If there are players among them, the title becomes a sentence with player tags.
    /// </summary>
    public void SetArguments(object?[] arguments)
    {
        Title.Arguments = arguments;
        question.Active = arguments.Any(a => a is PlayerFace or IEnumerable<PlayerFace>);
        Title.Active = !question.Active;
        question.Key = Title.Key;
        question.Arguments = arguments;
    }

    /// <summary>Whether there is a title. Without it, the message is larger.</summary>
    bool HasTitle => Title.Text.Length > 0;

    float ContentWidth => Width - 2 * SidePadding;

    float MessageHeight => Message.Text.Length == 0 ? 0 : MeasureChild(Message, ContentWidth).Y;

    float TitleHeight =>
        question.Active ? MeasureChild(question, ContentWidth).Y
        : Title.Text.Length == 0 ? 0
        : Title.MaxLines == 1 ? 107
        : 172;

    protected override Vector2 MeasureContent() => new(Width, ContentHeight);

    protected override float HeightFor(float width) => ContentHeight;

    /// <summary>The height that the content needs.</summary>
    float ContentHeight =>
        TopPadding + TitleHeight + MessageHeight
        + (Extra is { Active: true } ? 27 + MeasureChild(Extra, ContentWidth).Y : 0)
        + (buttons.Any(b => b.Active) ? 52 + ButtonHeight : 30)
        + BottomPadding;

    protected override void ArrangeChildren()
    {
        // If the card is higher than its content, the free space is above and below the message, and below the extra widget.
        var free = Math.Max(0, Size.Y - ContentHeight) / (Extra is { Active: true } ? 3 : 2);
        var y = Size.Y / 2 - TopPadding;

        // The title and the question have the same place. Only one of them is visible.
        var titleHeight = TitleHeight;
        PlaceChild(Title, new Vector2(0, y + 16 - titleHeight / 2), new Vector2(ContentWidth, titleHeight));
        PlaceChild(question, new Vector2(0, y + 16 - titleHeight / 2), new Vector2(ContentWidth, titleHeight));
        y -= titleHeight + free;

        var messageHeight = MessageHeight;
        PlaceChild(Message, new Vector2(0, y - messageHeight / 2), new Vector2(ContentWidth, messageHeight));
        y -= messageHeight;

        if (Extra is { Active: true } extra)
        {
            y -= 27 + free;
            var size = MeasureChild(extra, ContentWidth);
            PlaceChild(extra, new Vector2(0, y - size.Y / 2), size);
        }
        if (Corner is { Active: true } corner)
        {
            var size = MeasureChild(corner, ContentWidth);
            PlaceChild(corner, (Size - size) / 2 - new Vector2(24), size);
        }
        ArrangeButtons(-Size.Y / 2 + BottomPadding + ButtonHeight / 2);
    }

    /// <summary>Distributes the remaining width. The last button gets twice as much of it as each of the others.</summary>
    void ArrangeButtons(float y)
    {
        var shown = buttons.Where(b => b.Active).ToArray();
        if (shown.Length == 0)
            return;

        var natural = shown.Select(b => b.Measure().X).ToArray();
        var gaps = Theme.TileGap * (shown.Length - 1);
        var free = ContentWidth - gaps - natural.Sum();
        if (shown.Length == 1)
            free = Math.Max(0, 536 - natural[0]);
        var row = shown.Select((button, i) =>
        {
            var shares = i == shown.Length - 1 ? 2 : 1;
            return (button, Width: natural[i] + free * shares / (shown.Length + 1));
        }).ToArray();
        Button.ShrinkTogether(row);

        var x = -(natural.Sum() + free + gaps) / 2;
        foreach (var (button, width) in row)
        {
            PlaceChild(button, new Vector2(x + width / 2, y), new Vector2(width, ButtonHeight));
            x += width + Theme.TileGap;
        }
    }

    /// <summary>Paints the shadow of a dialog or similar panel. The widget needs a bleed of 170.</summary>
    public static void PaintShadow(Painter p, Vector2 size, float radius)
    {
        const float margin = 2 * ShadowBlur;
        p.Canvas.Translate(-margin, 26 - margin);
        p.DrawCached($"dialog shadow {radius}", size.X + 2 * margin, size.Y + 2 * margin, inner =>
        {
            // A soft shadow looks the same with fewer pixels.
            const float pixelSize = 4;
            var width = size.X + 2 * margin;
            var height = size.Y + 2 * margin;
            var scale = inner.PixelScale / pixelSize;

            using var soft = new SKPaint
            {
                Color = Colours.Fade(Theme.Shade, .5f), IsAntialias = true,
                MaskFilter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, ShadowBlur / 2),
            };
            using var image = Pictures.CreatePart((int)MathF.Ceiling(width * scale), (int)MathF.Ceiling(height * scale), canvas =>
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
        Title.Colour = Theme.TextOn(Title);
        Message.Colour = Theme.TextOn(Message, isSecondary: HasTitle);

        var middle = Size.X / 2;
        PaintShadow(p, Size, Theme.DialogRadius);
        Peeker.PaintFigure(p, PeekerLook, middle, 0, peekProgress);
        p.Box(0, LedgeHeight, Size.X, Size.Y, Theme.DialogRadius, IsPaper ? Theme.PaperLedge : Theme.HueOf(this).Deep);
        p.Box(0, 0, Size.X, Size.Y, Theme.DialogRadius, Theme.HueOf(this).Paper);
        Peeker.PaintPaws(p, PeekerLook, middle, 0, peekProgress);
    }
}
