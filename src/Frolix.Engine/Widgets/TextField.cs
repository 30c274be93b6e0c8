using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A text that the user can edit, with a caret, selection, clipboard, undo and input methods, for example for Chinese.
/// It has no frame, but subclasses can draw one in <see cref="DrawBack"/>.
/// Without a width, the field is as wide as its text.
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

    /// <summary>
    /// The text. Setting it calls neither <see cref="Filter"/> nor <see cref="Changed"/>, and clears the undo steps.
    /// </summary>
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

    /// <summary>The label that is shown while the field is empty. Set its key.</summary>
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

    /// <summary>The space between the field's edges and its text.</summary>
    public Edges Padding
    {
        get => padding;
        set => SetAndRelayout(ref padding, value);
    }

    /// <summary>
    /// The number of visible lines. With more than one, long lines are broken,
    /// the user can type line breaks, and the text scrolls if it has more lines.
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

    /// <summary>The maximum length in UTF-16 units. 0 for no limit.</summary>
    public int MaxLength
    {
        get => editor.MaxLength;
        set => editor.MaxLength = value;
    }

    /// <summary>Changes text that the user enters, before it is inserted, for example <see cref="DigitsOnly"/>.</summary>
    public Func<string, string>? Filter
    {
        get => editor.Filter;
        set => editor.Filter = value;
    }

    /// <summary>
    /// Whether a key always types the character that is printed on it, even if an input method is active.
    /// For codes and numbers.
    /// </summary>
    public bool IgnoresInputMethod { get; set; }

    /// <summary>
    /// Whether Enter submits the text.
    /// If not, Enter begins a new line, and Control+Enter submits. By default, Enter submits if the field has one line.
    /// </summary>
    public bool EnterSubmits
    {
        get => enterSubmits ?? visibleLines == 1;
        set => enterSubmits = value;
    }

    /// <summary>Called when the user has changed the text.</summary>
    public Action<string>? Changed;

    /// <summary>
    /// A text that the app has suggested. While the field contains it,
    /// a tap that gives the field the focus selects the whole text, so that typing replaces it.
    /// </summary>
    public string Suggestion { get; set; } = "";

    /// <summary>
    /// Called when the user submits the text.
    /// The field keeps the focus. If this is null, the next field in the list gets the focus, or none.
    /// </summary>
    public Action<string>? Submitted;

    /// <summary>Called with true when the field gets the focus, and with false when it loses the focus.</summary>
    public Action<bool>? FocusChanged;

    public bool IsFocused => Platform.Current.Input.Focused == this;

    /// <summary>Gives the field the focus, like a tap.</summary>
    public void Focus() => Platform.Current.Input.Focus(this);

    public void SelectAll()
    {
        editor.Select(0, Text.Length);
        Update();
    }

    /// <summary>A filter that keeps only the digits 0 to 9. Full-width digits are converted.</summary>
    public static string DigitsOnly(string typed) =>
        string.Concat(typed.Select(c => c is >= '０' and <= '９' ? (char)(c - '０' + '0') : c).Where(char.IsAsciiDigit));

    // ---- layout

    float LineHeight => fontSize * TextLayout.LineHeight;

    Vector2 InnerSize => Vector2.Max(Vector2.Zero, Size - new Vector2(padding.TotalHorizontal, padding.TotalVertical));

    /// <summary>The text, including the part that the user is composing.</summary>
    internal string ShownText => composedText.Length == 0 ? editor.Text : editor.Text.Insert(editor.Caret, composedText);

    int ShownCaret => editor.Caret + (composedText.Length > 0 ? Math.Min(composedCaret, composedText.Length) : 0);

    TextFlow Flow
    {
        get
        {
            var newArguments = (Text: ShownText, Size: fontSize, MaxWidth: visibleLines > 1 ? InnerSize.X : float.PositiveInfinity);
            if (flow == null || newArguments != flowArguments)
                flow = new TextFlow(newArguments.Text, newArguments.Size, newArguments.MaxWidth, LineHeight);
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

    /// <summary>The top of the first line before scrolling. A single line is in the middle.</summary>
    float Top => padding.Top + (visibleLines == 1 ? (InnerSize.Y - LineHeight) / 2 : 0);

    /// <summary>The top left corner of the text, in drawing space.</summary>
    Vector2 Origin => new Vector2(padding.Left, Top) - scroll;

    /// <summary>
    /// The width within which lines are aligned. A text that is wider than the field always begins at the left.
    /// </summary>
    float AlignWidth => visibleLines == 1 ? Math.Max(InnerSize.X, Flow.Size.X + caret.Thickness) : InnerSize.X;

    /// <summary>Updates the picture and the caret. Call this after each change of the text or the caret.</summary>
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
        // Letters may reach a little beyond the text's edges.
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

    /// <summary>Draws the frame or background below the text.</summary>
    protected virtual void DrawBack(Painter painter) { }
}
