using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A text that can be typed: with caret, selection, clipboard, history and the input methods of Chinese. It has no frame; what a
/// field looks like around its text is drawn by overriding <see cref="DrawBack"/>. Without a width it is as wide as its text.
/// </summary>
public partial class TextField : Widget
{
    readonly TextEditor editor = new();
    readonly CaretMark caret = new();
    Edges padding;
    float fontSize = 38;
    int visibleLines = 1;
    bool? enterSubmits;
    SKColor colour = SKColors.White;
    TextAlign align = TextAlign.Left;
    string composedText = "";
    int composedCaret;
    Vector2 scroll;
    TextFlow? flow;
    (string, float, float) flowArguments;

    public TextField()
    {
        Touchable = true;
        DragDirections = DragAxes.Horizontal;
        Add(Placeholder);
        Add(caret);
    }

    /// <summary>Setting it raises nothing, is not filtered and ends the history.</summary>
    public string Text
    {
        get => editor.Text;
        set
        {
            if (value == editor.Text && composedText.Length == 0)
                return;
            DiscardComposition();
            editor.Text = value;
            scroll = Vector2.Zero;
            Update(resized: true);
        }
    }

    /// <summary>Shown while the field is empty; give it a key.</summary>
    public Label Placeholder { get; } = new() { FontSize = 38, Align = TextAlign.Left, Colour = SKColors.Gray };

    public float FontSize
    {
        get => fontSize;
        set
        {
            Placeholder.FontSize = value;
            SetAndRelayout(ref fontSize, value);
        }
    }

    public SKColor Colour
    {
        get => colour;
        set => SetAndRedraw(ref colour, value);
    }

    public SKColor SelectionColour { get; set; } = new(46, 155, 224, 110);

    public SKColor CaretColour
    {
        get => caret.Colour;
        set => caret.Colour = value;
    }

    public TextAlign Align
    {
        get => align;
        set
        {
            Placeholder.Align = value;
            SetAndRelayout(ref align, value);
        }
    }

    /// <summary>Space between the field's edges and its text.</summary>
    public Edges Padding
    {
        get => padding;
        set => SetAndRelayout(ref padding, value);
    }

    /// <summary>
    /// How many lines the field shows; with more than one it breaks lines, takes line breaks and scrolls when there are more.
    /// </summary>
    public int VisibleLines
    {
        get => visibleLines;
        set
        {
            SetAndRelayout(ref visibleLines, Math.Max(1, value));
            editor.IsMultiline = visibleLines > 1;
        }
    }

    /// <summary>The most that can be typed, in UTF-16 units; 0 for any length.</summary>
    public int MaxLength
    {
        get => editor.MaxLength;
        set => editor.MaxLength = value;
    }

    /// <summary>Changes or empties a piece of text before it goes in, such as <see cref="DigitsOnly"/>.</summary>
    public Func<string, string>? Filter
    {
        get => editor.Filter;
        set => editor.Filter = value;
    }

    /// <summary>For codes and numbers: a key types what stands on it, whatever input method is on.</summary>
    public bool IgnoresInputMethod { get; set; }

    /// <summary>
    /// Whether Enter submits; else it begins a new line, and submits with Control. By default it submits in a field of one line.
    /// </summary>
    public bool EnterSubmits
    {
        get => enterSubmits ?? visibleLines == 1;
        set => enterSubmits = value;
    }

    /// <summary>The user changed the text.</summary>
    public Action<string>? Changed;

    /// <summary>
    /// A text that the user hasn't written. While it stands there,
    /// a tap that brings the keyboard marks it whole, so that typing replaces it.
    /// </summary>
    public string Suggestion { get; set; } = "";

    /// <summary>
    /// The user pressed Enter. The field keeps the keyboard.
    /// Where nobody listens, Enter leads to the next field of the list, or ends the typing.
    /// </summary>
    public Action<string>? Submitted;

    /// <summary>The keyboard came to the field (true) or left it.</summary>
    public Action<bool>? FocusChanged;

    public bool IsFocused => Platform.Current.Input.Focused == this;

    /// <summary>Takes the keyboard, as a tap does.</summary>
    public void Focus() => Platform.Current.Input.Focus(this);

    public void SelectAll()
    {
        editor.Select(0, Text.Length);
        Update();
    }

    /// <summary>A filter: the digits 0 to 9, also when they were typed in full width.</summary>
    public static string DigitsOnly(string typed) =>
        string.Concat(typed.Select(c => c is >= '０' and <= '９' ? (char)(c - '０' + '0') : c).Where(char.IsAsciiDigit));

    // ---- layout

    float LineHeight => fontSize * TextLayout.LineHeight;

    Vector2 InnerSize => Vector2.Max(Vector2.Zero, Size - new Vector2(padding.TotalHorizontal, padding.TotalVertical));

    /// <summary>The text with what is being composed in its place.</summary>
    internal string ShownText => composedText.Length == 0 ? editor.Text : editor.Text.Insert(editor.Caret, composedText);

    int ShownCaret => editor.Caret + (composedText.Length > 0 ? Math.Min(composedCaret, composedText.Length) : 0);

    TextFlow Flow
    {
        get
        {
            var newArguments = (Text: ShownText, Size: fontSize, Room: visibleLines > 1 ? InnerSize.X : float.PositiveInfinity);
            if (flow == null || newArguments != flowArguments)
                flow = new TextFlow(newArguments.Text, newArguments.Size, newArguments.Room, LineHeight);
            flowArguments = newArguments;
            return flow;
        }
    }

    protected override Vector2 MeasureContent()
    {
        var widest = new TextFlow(ShownText, fontSize, float.PositiveInfinity, LineHeight).Size.X;
        if (ShownText.Length == 0)
            widest = Placeholder.TextWidth;
        return new Vector2(widest + caret.Thickness + padding.TotalHorizontal, HeightFor(0));
    }

    protected override float HeightFor(float width) => visibleLines * LineHeight + padding.TotalVertical;

    protected override void ArrangeChildren()
    {
        for (var i = 0; i < Children.Count; i++)
            if (Children[i] != caret && Children[i] != Placeholder && Children[i].Active)
                Children[i].Place(Size);
        Placeholder.PlaceWithSize(
            new Vector2((padding.Left - padding.Right) / 2, Size.Y / 2 - Top - LineHeight / 2),
            new Vector2(InnerSize.X, LineHeight));
        PlaceCaret();
    }

    /// <summary>Where the first line begins, before any scrolling: a single one is in the middle.</summary>
    float Top => padding.Top + (visibleLines == 1 ? (InnerSize.Y - LineHeight) / 2 : 0);

    /// <summary>Where the text's top left corner is, in drawing space.</summary>
    Vector2 Origin => new Vector2(padding.Left, Top) - scroll;

    /// <summary>
    /// The width in which lines are aligned. Text that is wider than the field begins at the left, however it is aligned.
    /// </summary>
    float AlignWidth => visibleLines == 1 ? Math.Max(InnerSize.X, Flow.Size.X + caret.Thickness) : InnerSize.X;

    /// <summary>To be called after anything about the text or the caret has changed.</summary>
    void Update(bool resized = false)
    {
        Redraw();
        Placeholder.Active = ShownText.Length == 0;
        if (resized && !IsWidthSet)
            Relayout();
        PlaceCaret();
        caret.Restart();
        if (Scene != null)
            Platform.Current.Input.CaretMoved(this);
    }

    // ---- picture

    protected internal override void Draw(Painter painter)
    {
        DrawBack(painter);

        var canvas = painter.Canvas;
        var count = canvas.Save();
        var (top, bottom) = visibleLines == 1 ? (0, Size.Y) : (padding.Top, Size.Y - padding.Bottom);
        // Letters may lean out a little.
        canvas.ClipRect(new SKRect(padding.Left - 3, top, Size.X - padding.Right + 3, bottom));

        var origin = Origin;
        var alignWidth = AlignWidth;
        if (IsFocused && editor.Start != editor.End)
        {
            Flow.ForEachSpan(editor.Start, editor.End, alignWidth, align, (from, to, middle) =>
                painter.Box(origin.X + from, origin.Y + middle - LineHeight / 2, to - from, LineHeight, 4, SelectionColour));
        }
        Flow.Draw(painter, origin, alignWidth, align, scroll.Y, scroll.Y + InnerSize.Y, colour);
        if (composedText.Length > 0)
        {
            Flow.ForEachSpan(editor.Caret, editor.Caret + composedText.Length, alignWidth, align, (from, to, middle) =>
                painter.Box(origin.X + from + 1, origin.Y + middle + fontSize * .52f, to - from - 2, 3, 1.5f, colour));
        }
        canvas.RestoreToCount(count);
    }

    /// <summary>Draws what lies under the text: a frame, a ground.</summary>
    protected virtual void DrawBack(Painter painter) { }
}
