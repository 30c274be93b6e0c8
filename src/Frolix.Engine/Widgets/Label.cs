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
    int lines = 1;
    float lineHeight = TextLayout.LineHeight;
    float most = float.PositiveInfinity;
    TextLayout? layout;
    (string, float, bool, float, int) laidOut;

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
        set => Show(ref colour, value);
    }

    public TextAlign Align
    {
        get => align;
        set => Show(ref align, value);
    }

    /// <summary>The most lines it may take; 0 for any number.</summary>
    public int Lines
    {
        get => lines;
        set => Restyle(ref lines, value);
    }

    /// <summary>From one line's middle to the next, as a factor of the size.</summary>
    public float LineHeight
    {
        get => lineHeight;
        set => Restyle(ref lineHeight, value);
    }

    /// <summary>A label that takes its own width never gets wider than this.</summary>
    public float MostWidth
    {
        get => most;
        set => Restyle(ref most, value);
    }

    /// <summary>Whether a cut is no fault: for names and messages that people type.</summary>
    public bool MayBeCut { get; set; }

    /// <summary>Whether the text did not fit and was cut.</summary>
    public bool IsCut => Laid(Size.X).IsCut;

    /// <summary>The width of the text itself at its full size, on one line.</summary>
    public float TextWidth => Shrunk(fontSize, float.PositiveInfinity).Width;

    /// <summary>The text as it would stand on one line in another size and room.</summary>
    public TextLayout Shrunk(float size, float room) => TextLayout.Fit(text, size, heavy, room, 1);

    /// <summary>
    /// A corner of the drawn text, or the middle of a side, from the label's middle: after shrinking, cutting and aligning.
    /// </summary>
    public Vector2 Corner(Anchor corner)
    {
        var fit = Laid(Size.X);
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
        var found = Platform.Current.Texts(key);
        if (found == null)
        {
            Assets.ReportMissing("text", key);
            found = key;
        }
        SetText(Fill(found, arguments));
    }

    [GeneratedRegex(@"\$([1-9])")]
    private static partial Regex Placeholder();

    /// <summary>
    /// Puts the arguments in the places of "$1" and so on. All are filled in one go, so that a name such as "$2" stays a name.
    /// </summary>
    public static string Fill(string text, params object?[] arguments)
    {
        return arguments.Length == 0 ? text : Placeholder().Replace(text, ArgumentAt);

        string ArgumentAt(Match place)
        {
            var index = place.Value[1] - '1';
            if (index >= arguments.Length)
                return place.Value;
            return Convert.ToString(arguments[index], CultureInfo.InvariantCulture) ?? "";
        }
    }

    void SetText(string value)
    {
        if (text == value)
            return;
        var old = lines == 1 && !HasWidth ? Measure() : default;
        MarkMoved();
        text = value;
        MeasureDirty = true;
        // Several lines may break elsewhere, even in a text of the same length.
        if (lines != 1 || !HasWidth && Measure() != old)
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

    TextLayout Laid(float room)
    {
        var wanted = (text, fontSize, heavy, room, lines);
        if (layout == null || wanted != laidOut)
        {
            laidOut = wanted;
            layout = TextLayout.Fit(text, fontSize, heavy, room, lines);
        }
        return layout;
    }

    protected override Vector2 MeasureContent()
    {
        var fit = TextLayout.Fit(text, fontSize, heavy, HasWidth ? Width : most, lines);
        return new Vector2(MathF.Ceiling(fit.Width), fit.Height(lineHeight));
    }

    protected override float HeightFor(float width) => lines == 1 ? fontSize * lineHeight : Laid(width).Height(lineHeight);

    protected internal override bool IsDrawn => text.Length > 0;

    protected internal override void Draw(Painter painter)
    {
        var fit = Laid(Size.X);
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
