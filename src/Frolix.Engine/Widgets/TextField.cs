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
    Edges inset;
    float fontSize = 38;
    int lines = 1;
    bool? enterSubmits;
    SKColor colour = SKColors.White;
    TextAlign align = TextAlign.Left;
    string composed = "";
    int composedCaret;
    Vector2 scroll;
    TextFlow? flow;
    (string, float, float) flowing;

    public TextField()
    {
        Touchable = true;
        Drags = DragAxes.Across;
        Add(Placeholder);
        Add(caret);
    }

    /// <summary>Setting it raises nothing, is not filtered and ends the history.</summary>
    public string Text
    {
        get => editor.Text;
        set
        {
            if (value == editor.Text && composed.Length == 0)
                return;
            ForgetComposed();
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
            Change(ref fontSize, value);
        }
    }

    public SKColor Colour
    {
        get => colour;
        set => Show(ref colour, value);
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
            Change(ref align, value);
        }
    }

    /// <summary>Space between the field's edges and its text.</summary>
    public Edges Inset
    {
        get => inset;
        set => Change(ref inset, value);
    }

    /// <summary>
    /// How many lines the field shows; with more than one it breaks lines, takes line breaks and scrolls when there are more.
    /// </summary>
    public int Lines
    {
        get => lines;
        set
        {
            Change(ref lines, Math.Max(1, value));
            editor.HasLines = lines > 1;
        }
    }

    /// <summary>The most that can be typed, in UTF-16 units; 0 for any length.</summary>
    public int MostLength
    {
        get => editor.MostLength;
        set => editor.MostLength = value;
    }

    /// <summary>Changes or empties a piece of text before it goes in, such as <see cref="Digits"/>.</summary>
    public Func<string, string>? Filter
    {
        get => editor.Filter;
        set => editor.Filter = value;
    }

    /// <summary>For codes and numbers: a key types what stands on it, whatever input method is on.</summary>
    public bool HasPlainKeys { get; set; }

    /// <summary>
    /// Whether Enter submits; else it begins a new line, and submits with Control. By default it submits in a field of one line.
    /// </summary>
    public bool EnterSubmits
    {
        get => enterSubmits ?? lines == 1;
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
    public static string Digits(string typed) =>
        string.Concat(typed.Select(c => c is >= '０' and <= '９' ? (char)(c - '０' + '0') : c).Where(char.IsAsciiDigit));

    // ---- layout

    float LineHeight => fontSize * TextLayout.LineHeight;

    Vector2 Room => Vector2.Max(Vector2.Zero, Size - new Vector2(inset.Across, inset.Down));

    /// <summary>The text with what is being composed in its place.</summary>
    internal string Shown => composed.Length == 0 ? editor.Text : editor.Text.Insert(editor.Caret, composed);

    int ShownCaret => editor.Caret + (composed.Length > 0 ? Math.Min(composedCaret, composed.Length) : 0);

    TextFlow Flow
    {
        get
        {
            var wanted = (Text: Shown, Size: fontSize, Room: lines > 1 ? Room.X : float.PositiveInfinity);
            if (flow == null || wanted != flowing)
                flow = new TextFlow(wanted.Text, wanted.Size, wanted.Room, LineHeight);
            flowing = wanted;
            return flow;
        }
    }

    protected override Vector2 MeasureContent()
    {
        var widest = new TextFlow(Shown, fontSize, float.PositiveInfinity, LineHeight).Size.X;
        if (Shown.Length == 0)
            widest = Placeholder.TextWidth;
        return new Vector2(widest + caret.Thickness + inset.Across, HeightFor(0));
    }

    protected override float HeightFor(float width) => lines * LineHeight + inset.Down;

    protected override void ArrangeChildren()
    {
        for (var i = 0; i < Children.Count; i++)
            if (Children[i] != caret && Children[i] != Placeholder && Children[i].Active)
                Children[i].Place(Size);
        Placeholder.PutIn(
            new Vector2((inset.Left - inset.Right) / 2, Size.Y / 2 - Top - LineHeight / 2),
            new Vector2(Room.X, LineHeight));
        PlaceCaret();
    }

    /// <summary>Where the first line begins, before any scrolling: a single one is in the middle.</summary>
    float Top => inset.Top + (lines == 1 ? (Room.Y - LineHeight) / 2 : 0);

    /// <summary>Where the text's top left corner is, in drawing space.</summary>
    Vector2 Origin => new Vector2(inset.Left, Top) - scroll;

    /// <summary>
    /// The width in which lines are aligned. Text that is wider than the field begins at the left, however it is aligned.
    /// </summary>
    float AlignRoom => lines == 1 ? Math.Max(Room.X, Flow.Size.X + caret.Thickness) : Room.X;

    /// <summary>To be called after anything about the text or the caret has changed.</summary>
    void Update(bool resized = false)
    {
        Redraw();
        Placeholder.Active = Shown.Length == 0;
        if (resized && !HasWidth)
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
        var (top, bottom) = lines == 1 ? (0, Size.Y) : (inset.Top, Size.Y - inset.Bottom);
        // Letters may lean out a little.
        canvas.ClipRect(new SKRect(inset.Left - 3, top, Size.X - inset.Right + 3, bottom));

        var origin = Origin;
        var room = AlignRoom;
        if (IsFocused && editor.Start != editor.End)
        {
            Flow.Spans(editor.Start, editor.End, room, align, (from, to, middle) =>
                painter.Box(origin.X + from, origin.Y + middle - LineHeight / 2, to - from, LineHeight, 4, SelectionColour));
        }
        Flow.Draw(painter, origin, room, align, scroll.Y, scroll.Y + Room.Y, colour);
        if (composed.Length > 0)
        {
            Flow.Spans(editor.Caret, editor.Caret + composed.Length, room, align, (from, to, middle) =>
                painter.Box(origin.X + from + 1, origin.Y + middle + fontSize * .52f, to - from - 2, 3, 1.5f, colour));
        }
        canvas.RestoreToCount(count);
    }

    /// <summary>Draws what lies under the text: a frame, a ground.</summary>
    protected virtual void DrawBack(Painter painter) { }
}
