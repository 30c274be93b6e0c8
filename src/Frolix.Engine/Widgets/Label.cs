using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A text. Give it a <see cref="Key"/>, so that it follows the interface's language, or a plain <see cref="Text"/> for names and
/// messages. Without a width it takes its own; with one it shrinks a little and is then cut. No markup is interpreted.
/// </summary>
public partial class Label : Widget, ILocalised, ITinted
{
    string text = "", key = "";
    object?[] arguments = [];
    float fontSize = 32;
    bool heavy;
    SKColor colour = SKColors.White;
    TextAlign align = TextAlign.Centre;
    int maxLines = 1;
    float lineHeight = TextLayout.LineHeight;
    float maxWidth = float.PositiveInfinity;
    TextLayout? layout;
    (string, float, bool, float, int) layoutArguments;

    public Label()
    {
    }

    /// <param name="key">A text key; see <see cref="Key"/>.</param>
    public Label(string key) => Key = key;

    /// <summary>A key of the text table; empty for no text. "$1" to "$5" in its text stand for the <see cref="Arguments"/>.</summary>
    public string Key
    {
        get => key;
        set
        {
            key = value;
            if (key.Length == 0)
                SetText("");
            RefreshText();
        }
    }

    public object?[] Arguments
    {
        get => arguments;
        set
        {
            arguments = value;
            RefreshText();
        }
    }

    /// <summary>What is shown. Setting it takes the label out of the text table.</summary>
    public string Text
    {
        get => text;
        set
        {
            key = "";
            SetText(value ?? "");
        }
    }

    /// <summary>Size of the letters in units, before any shrinking.</summary>
    public float FontSize
    {
        get => fontSize;
        set => Restyle(ref fontSize, value);
    }

    /// <summary>The black weight, for titles, names, buttons and numbers.</summary>
    public bool Heavy
    {
        get => heavy;
        set => Restyle(ref heavy, value);
    }

    public SKColor Colour
    {
        get => colour;
        set => SetAndRedraw(ref colour, value);
    }

    public TextAlign Align
    {
        get => align;
        set => SetAndRedraw(ref align, value);
    }

    /// <summary>The most lines it may take; 0 for any number.</summary>
    public int MaxLines
    {
        get => maxLines;
        set => Restyle(ref maxLines, value);
    }

    /// <summary>From one line's middle to the next, as a factor of the size.</summary>
    public float LineHeight
    {
        get => lineHeight;
        set => Restyle(ref lineHeight, value);
    }

    /// <summary>A label that takes its own width never gets wider than this.</summary>
    public float MaxWidth
    {
        get => maxWidth;
        set => Restyle(ref maxWidth, value);
    }

    /// <summary>Whether a cut is no fault: for names and messages that people type.</summary>
    public bool AllowsTruncation { get; set; }

    /// <summary>Whether the text did not fit and was cut.</summary>
    public bool IsTruncated => LayoutFor(Size.X).IsTruncated;

    /// <summary>The width of the text itself at its full size, on one line.</summary>
    public float TextWidth => FitOnOneLine(fontSize, float.PositiveInfinity).Width;

    /// <summary>The text as it would stand on one line in another size and room.</summary>
    public TextLayout FitOnOneLine(float size, float width) => TextLayout.Fit(text, size, heavy, width, 1);

    /// <summary>
    /// A corner of the drawn text, or the middle of a side, from the label's middle: after shrinking, cutting and aligning.
    /// </summary>
    public Vector2 TextCornerAt(Anchor corner)
    {
        var fit = LayoutFor(Size.X);
        var half = new Vector2(fit.Width, (fit.Lines.Count - 1) * fit.Size * lineHeight + fit.Size) / 2;
        var middle = align switch
        {
            TextAlign.Left => half.X - Size.X / 2,
            TextAlign.Right => Size.X / 2 - half.X,
            _ => 0,
        };
        return new Vector2(middle, 0) + corner.Point() * half;
    }

    public void RefreshText()
    {
        if (key.Length == 0)
            return;
        var found = Platform.Current.FindText(key);
        if (found == null)
        {
            Assets.ReportMissing("text", key);
            found = key;
        }
        SetText(Format(found, arguments));
    }

    [GeneratedRegex(@"\$([1-9])")]
    private static partial Regex Placeholder();

    /// <summary>
    /// Puts the arguments in the places of "$1" and so on. All are filled in one go, so that a name such as "$2" stays a name.
    /// </summary>
    public static string Format(string text, params object?[] arguments)
    {
        return arguments.Length == 0 ? text : Placeholder().Replace(text, ArgumentAt);

        string ArgumentAt(Match placeholder)
        {
            var index = placeholder.Value[1] - '1';
            if (index >= arguments.Length)
                return placeholder.Value;
            return Convert.ToString(arguments[index], CultureInfo.InvariantCulture) ?? "";
        }
    }

    void SetText(string value)
    {
        if (text == value)
            return;
        var old = maxLines == 1 && !IsWidthSet ? Measure() : default;
        MarkMoved();
        text = value;
        MeasureDirty = true;
        // Several lines may break elsewhere, even in a text of the same length.
        if (maxLines != 1 || !IsWidthSet && Measure() != old)
            Relayout();
    }

    void Restyle<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        MarkMoved();
        field = value;
        Relayout();
    }

    TextLayout LayoutFor(float width)
    {
        var newArguments = (text, fontSize, heavy, width, maxLines);
        if (layout == null || newArguments != layoutArguments)
        {
            layoutArguments = newArguments;
            layout = TextLayout.Fit(text, fontSize, heavy, width, maxLines);
        }
        return layout;
    }

    protected override Vector2 MeasureContent()
    {
        var fit = TextLayout.Fit(text, fontSize, heavy, IsWidthSet ? Width : maxWidth, maxLines);
        return new Vector2(MathF.Ceiling(fit.Width), fit.Height(lineHeight));
    }

    protected override float HeightFor(float width) => maxLines == 1 ? fontSize * lineHeight : LayoutFor(width).Height(lineHeight);

    protected internal override bool IsDrawn => text.Length > 0;

    protected internal override void Draw(Painter painter)
    {
        var fit = LayoutFor(Size.X);
        var step = fit.Size * lineHeight;
        var middle = Size.Y / 2 - (fit.Lines.Count - 1) * step / 2;
        var x = align switch { TextAlign.Left => 0, TextAlign.Right => Size.X, _ => Size.X / 2 };
        foreach (var line in fit.Lines)
        {
            DrawLine(painter, line, x, middle, fit.Size);
            middle += step;
        }
    }

    /// <summary>Draws one line; labels with effects add to it.</summary>
    protected virtual void DrawLine(Painter painter, TextRun line, float x, float middle, float size) =>
        painter.Text(line, x, middle, size, colour, align);
}
