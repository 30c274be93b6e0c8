using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Asks or tells something: dims the screen, and a member of the crew looks over the edge. It comes in by itself whenever it becomes
/// active. The safe choice is the last button, yolk; the other one Soft.
/// <code>
/// new DialogPanel("Lobby_quit_ask")
/// {
///     Message = { Key = "…" },
///     Buttons = [new SoftButton("common_btn_leave", "leave") { Tapped = Leave }, new PrimaryButton("common_btn_stay") { Tapped = () => dialog.Close() }],
/// }
/// </code>
/// </summary>
public sealed class DialogPanel : Widget, ICaptioned
{
    readonly DialogCard card;
    float shown, peeking;
    bool closing;
    Action? then;

    /// <param name="key">Key of the title.</param>
    public DialogPanel(string key = "")
    {
        Anchor = Anchor.Fill;
        // What lies below can't be touched.
        Touchable = true;
        Add(card = new DialogCard());
        Add(new WhenShown(Arrive));
        Add(new EnterKey(this));
        if (key.Length > 0)
            Label.Key = key;
    }

    public Label Label => card.Title;

    /// <summary>The text below the title.</summary>
    public Label Message => card.Message;

    /// <summary>Makes the card this large instead of as high as what it holds, and the message this large unless it needs to be smaller.</summary>
    public void Resize(float width, float height, float fontSize) => card.Wants = (width, height, fontSize);

    /// <summary>As high as what it holds.</summary>
    public void Resize() => card.Wants = null;

    /// <summary>Something between text and buttons: a field, a checkbox, a picture.</summary>
    public Widget? Extra
    {
        get => card.Extra;
        init => card.Extra = value;
    }

    /// <summary>A small button in the upper right corner.</summary>
    public Widget? Corner
    {
        get => card.Corner;
        init => card.Corner = value;
    }

    /// <summary>One to three, from left to right.</summary>
    public IReadOnlyList<Button> Buttons
    {
        get => card.Buttons;
        init => card.Buttons = value;
    }

    protected override void ArrangeChildren()
    {
        card.FitInto(Size);
        base.ArrangeChildren();
    }

    /// <summary>Moves out, switches itself off and then runs the action.</summary>
    public void Close(Action? then)
    {
        this.then = then;
        closing = true;
        StartAnimating();
    }

    public void Close() => Close(null);

    void Arrive()
    {
        (shown, peeking, closing, then) = (0, 0, false, null);
        // Nothing below hears the keyboard any more.
        Platform.Current.Input.Focus(null);
        card.Peeks = Peeker.Choose(Scene!);
        Pose();
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        if (closing)
        {
            shown = Math.Max(0, shown - seconds / Motion.SceneOut);
            Pose();
            if (shown > 0)
                return true;
            closing = false;
            Active = false;
            then?.Invoke();
            return false;
        }
        shown = Math.Min(1, shown + seconds / Motion.Scene);
        if (shown > .5f)
            peeking = Math.Min(1, peeking + seconds / Motion.Scene);
        Pose();
        return peeking < 1;
    }

    void Pose()
    {
        Redraw();
        card.Alpha = Math.Min(1, shown * 2.5f);
        card.Zoom = closing ? .94f + .06f * Ease.Out(shown) : .86f + .14f * Ease.Pop(shown);
        card.Up = Ease.Pop(peeking);
    }

    protected override void Draw(Painter p) => p.Box(0, 0, Size.X, Size.Y, 0, Colours.Fade(Theme.Dimmer, Math.Min(1, shown * 2.5f)));

    /// <summary>Presses the yolk button, unless another dialog covers it.</summary>
    sealed class EnterKey(DialogPanel dialog) : Component
    {
        protected override void OnEnable() => Platform.Current.Input.KeyLeftOver += Press;

        protected override void OnDisable() => Platform.Current.Input.KeyLeftOver -= Press;

        void Press(KeyPress key)
        {
            if (key is { Key: Key.Enter, Repeat: false } && dialog.Buttons.LastOrDefault(b => b.Active) is { Kind: ButtonKind.Primary, Enabled: true, Btn.IsInReach: true } button)
                button.Btn.clicked();
        }
    }
}

/// <summary>The paper of a dialog, as high as what it holds.</summary>
sealed class DialogCard : Widget, ISurface
{
    const float Side = 56, ButtonHeight = 104, Above = 76, Below = 40, Ledge = 12, Blur = 70, Usual = 1080;

    /// <summary>Free space round the card; above it somebody looks over the edge.</summary>
    const float Around = 48, Head = 276;

    IReadOnlyList<Button> buttons = [];
    float up;

    public DialogCard()
    {
        Width = Usual;
        FadesAsOne = true;
        Bleed = new Edges(2 * Blur, 300, 2 * Blur, 2 * Blur + 26);
        Add(Title = new Label { FontSize = Theme.H1 - 12, Heavy = true, Colour = Theme.Ink });
        Add(Message = new Label { FontSize = Theme.Lead, Colour = Theme.Ink2, Lines = 0, LineHeight = 1.42f, Anchor = Anchor.FillMiddle });
    }

    public (float Width, float Height, float FontSize)? Wants
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Takes the size that is wanted, or what the window has room for.</summary>
    public void FitInto(Vector2 window)
    {
        Width = Math.Min(Wants?.Width ?? Usual, window.X - 2 * Around);
        Height = Wants is { } wants ? Math.Min(wants.Height, window.Y - Head - Around) : float.NaN;
        Message.FontSize = Wants?.FontSize ?? Theme.Lead;
        while (Message.FontSize > Theme.Least && (HasHeight ? Height : window.Y - Head - Around) < Needs)
            Message.FontSize--;
        Y = Math.Min(-32, (window.Y - Height) / 2 - Head);
    }

    public Label Title { get; }
    public Label Message { get; }
    public AvatarLook Peeks { get; set; }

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

    public bool IsPaper => true;

    float Room => Width - 2 * Side;

    float MessageHeight => Message.Text.Length == 0 ? 0 : MeasureChild(Message, Room).Y;

    float TitleHeight => Title.Text.Length == 0 ? 0 : 107;

    protected override Vector2 MeasureContent() => new(Width, Needs);

    protected override float HeightFor(float width) => Needs;

    /// <summary>The height of all that it holds.</summary>
    float Needs => Above + TitleHeight + MessageHeight + (Extra is { Active: true } ? 27 + MeasureChild(Extra, Room).Y : 0) + (!buttons.Any(b => b.Active) ? 30 : 52 + ButtonHeight) + Below;

    protected override void ArrangeChildren()
    {
        // What a larger card has left lies above and below the message.
        var free = Math.Max(0, Size.Y - Needs) / 2;
        var y = Size.Y / 2 - Above;
        PlaceChild(Title, new Vector2(0, y - 36), new Vector2(Room, 104));
        y -= TitleHeight + free;
        Put(Message, MessageHeight);
        if (Extra is { Active: true } extra)
        {
            y -= 27;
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
        for (var i = 0; i < shown.Length; i++)
        {
            var width = natural[i] + free * (i == shown.Length - 1 ? 2 : 1) / (shown.Length + 1);
            PlaceChild(shown[i], new Vector2(x + width / 2, y), new Vector2(width, ButtonHeight));
            x += width + Theme.TileGap;
        }
    }

    protected override void Draw(Painter p)
    {
        var (size, middle) = (Size, Size.X / 2);
        const float margin = 2 * Blur;
        p.Canvas.Translate(-margin, 26 - margin);
        p.Still("dialog shadow", size.X + 2 * margin, size.Y + 2 * margin, inner =>
        {
            using var soft = new SKPaint { Color = Colours.Fade(Theme.Shade, .5f), IsAntialias = true, MaskFilter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, Blur / 2) };
            inner.Canvas.DrawRoundRect(margin, margin, size.X, size.Y, Theme.DialogRadius, Theme.DialogRadius, soft);
        });
        p.Canvas.Translate(margin, margin - 26);
        Peeker.PaintFigure(p, Peeks, middle, 0, up);
        p.Box(0, Ledge, size.X, size.Y, Theme.DialogRadius, Theme.PaperLedge);
        p.Box(0, 0, size.X, size.Y, Theme.DialogRadius, Theme.Paper);
        Peeker.PaintPaws(p, Peeks, middle, 0, up);
    }
}
