using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A text. Set a <see cref="Key"/> for a text in the language of the interface,
/// or a <see cref="Text"/> for names and messages. Without a width, the label is as wide as its text.
/// With a width, a long text shrinks a little and is then cut off. Markup has no effect.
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

    /// <summary>
    /// The key of a text in the text table.
    /// Empty for no text. The <see cref="Arguments"/> replace "$1", "$2" and so on in the text.
    /// </summary>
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

    /// <summary>The text that is shown. Setting it clears the <see cref="Key"/>.</summary>
    public string Text
    {
        get => text;
        set
        {
            key = "";
            SetText(value ?? "");
        }
    }

    /// <summary>The size of the letters in units, before the text shrinks to fit.</summary>
    public float FontSize
    {
        get => fontSize;
        set => Restyle(ref fontSize, value);
    }

    /// <summary>Whether the text has the font's Black weight, for titles, names, buttons and numbers.</summary>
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

    /// <summary>The maximum number of lines. 0 for no limit.</summary>
    public int MaxLines
    {
        get => maxLines;
        set => Restyle(ref maxLines, value);
    }

    /// <summary>The distance from one line to the next, as a multiple of the font size.</summary>
    public float LineHeight
    {
        get => lineHeight;
        set => Restyle(ref lineHeight, value);
    }

    /// <summary>The maximum width of a label that is as wide as its text.</summary>
    public float MaxWidth
    {
        get => maxWidth;
        set => Restyle(ref maxWidth, value);
    }

    /// <summary>Whether the text may be cut off, for example because players type it.</summary>
    public bool AllowsTruncation { get; set; }

    /// <summary>Whether a part of the text doesn't fit and was cut off.</summary>
    public bool IsTruncated => LayoutFor(Size.X).IsTruncated;

    /// <summary>The width of the text on one line, in its full size.</summary>
    public float TextWidth => FitOnOneLine(fontSize, float.PositiveInfinity).Width;

    /// <summary>Fits the text into one line of another size and width.</summary>
    public TextLayout FitOnOneLine(float size, float width) => TextLayout.Fit(text, size, heavy, width, 1);

    /// <summary>A corner of the drawn text, or the middle of one of its sides, from the label's middle.</summary>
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

    /// <summary>Replaces "$1" and so on with the arguments. Arguments that contain "$2" themselves aren't changed.</summary>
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
        // With several lines, even a text of the same size may need other line breaks.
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

    protected override float HeightFor(float width) =>
        maxLines == 1 ? fontSize * lineHeight : LayoutFor(width).Height(lineHeight);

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

    /// <summary>Draws one line. Labels with effects override it.</summary>
    protected virtual void DrawLine(Painter painter, TextRun line, float x, float middle, float size) =>
        painter.Text(line, x, middle, size, colour, align);
}
