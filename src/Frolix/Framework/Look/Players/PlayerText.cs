using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A sentence with player tags. <see cref="Arguments"/> contains the values for "$1" to "$5" in its text:
/// players, lists of players, or any other values, which are converted to text.
/// </summary>
public sealed partial class PlayerText : Widget, ILocalised
{
    const float TagGap = 8;
    string key = "", text = "";
    object?[] arguments = [];
    float normalFontSize = Theme.H3;
    float currentFontSize;
    float arrangedWidth = -1;
    SKColor? colour;
    TextAlign align = TextAlign.Centre;

    public PlayerText(string key = "") => Key = key;

    public string Key
    {
        get => key;
        set
        {
            key = value;
            RefreshText();
        }
    }

    /// <summary>A text that isn't in the text table.</summary>
    public string Text
    {
        get => text;
        set
        {
            key = "";
            text = value;
            DiscardLayout();
        }
    }

    public object?[] Arguments
    {
        get => arguments;
        set
        {
            arguments = value;
            DiscardLayout();
        }
    }

    public float FontSize
    {
        get => normalFontSize;
        set
        {
            if (normalFontSize == value)
                return;
            normalFontSize = value;
            DiscardLayout();
        }
    }

    /// <summary>The font size for a sentence that doesn't fit on one line. 0 for the normal size.</summary>
    public float WrappedFontSize { get; init; }

    /// <summary>The colour of the words. Null for a colour that is readable on the background.</summary>
    public SKColor? Colour
    {
        get => colour;
        set
        {
            colour = value;
            DiscardLayout();
        }
    }

    public TextAlign Align
    {
        get => align;
        set
        {
            align = value;
            DiscardLayout();
        }
    }

    public void RefreshText()
    {
        if (key.Length == 0)
            return;
        // Label finds the text and reports missing keys.
        text = new Label(key).Text;
        DiscardLayout();
    }

    void DiscardLayout()
    {
        arrangedWidth = -1;
        Relayout();
    }

    /// <summary>Lines with player tags are higher.</summary>
    float LineHeight
    {
        get
        {
            var hasTags = text.Contains('$') && arguments.Any(a => a is PlayerFace or IEnumerable<PlayerFace>);
            return currentFontSize * (hasTags ? 2.05f : 1.45f);
        }
    }

    /// <summary>The whole sentence, with a placeholder character for each player.</summary>
    (string Text, List<PlayerFace> Players) Compose()
    {
        List<PlayerFace> players = [];
        var sentence = Placeholder().Replace(text.Replace(Paragraph.ObjectPlaceholder, ' '), Fill);
        return (sentence, players);

        string Fill(Match placeholder)
        {
            var index = placeholder.Value[1] - '1';
            if (index >= arguments.Length)
                return placeholder.Value;

            var before = players.Count;
            if (arguments[index] is PlayerFace one)
                players.Add(one);
            else if (arguments[index] is IEnumerable<PlayerFace> several)
                players.AddRange(several);
            else
                return Convert.ToString(arguments[index], CultureInfo.InvariantCulture)?.Replace(Paragraph.ObjectPlaceholder, ' ') ?? "";
            return new string(Paragraph.ObjectPlaceholder, players.Count - before);
        }
    }

    [GeneratedRegex(@"\$([1-9])")]
    private static partial Regex Placeholder();

    /// <summary>A player, or the words between two players.</summary>
    sealed record Run(object Content, float X, float Width);

    /// <summary>Breaks the sentence into lines and chooses the font size.</summary>
    List<List<Run>> BreakLines(float width)
    {
        currentFontSize = normalFontSize;
        var lines = LayOutLines(width);
        if (lines.Count == 1 || WrappedFontSize == 0)
            return lines;
        currentFontSize = WrappedFontSize;
        return LayOutLines(width);
    }

    List<List<Run>> LayOutLines(float width)
    {
        var (sentence, players) = Compose();
        List<List<Run>> lines = [];
        var next = 0;

        foreach (var text in sentence.ReplaceLineEndings("\n").Split('\n'))
        {
            var (begins, ends) = MeasurePositions(text, players, next);
            foreach (var line in new Paragraph(text, (begins, ends)).BalanceLines(width + 1))
            {
                lines.Add([]);
                for (int from = line.Start.Value, to; from < line.End.Value; from = to)
                {
                    var isPlayer = text[from] == Paragraph.ObjectPlaceholder;
                    to = from + 1;
                    while (!isPlayer && to < line.End.Value && text[to] != Paragraph.ObjectPlaceholder)
                        to++;
                    object content = isPlayer ? players[next++] : text[from..to];
                    lines[^1].Add(new Run(content, begins[from] - begins[line.Start], ends[to - 1] - begins[from]));
                }
            }
        }
        return lines;
    }

    /// <summary>The start and end of each character if the text is on one line.</summary>
    (float[] Begins, float[] Ends) MeasurePositions(string text, List<PlayerFace> players, int next)
    {
        var begins = new float[text.Length];
        var ends = new float[text.Length];
        var x = 0f;
        for (int from = 0, to; from < text.Length; from = to + 1)
        {
            to = text.IndexOf(Paragraph.ObjectPlaceholder, from);
            if (to < 0)
                to = text.Length;
            var words = Fonts.MeasureLetters(text[from..to], currentFontSize);
            for (var i = from; i < to; i++)
            {
                begins[i] = x + words.Begins[i - from];
                ends[i] = x + words.Ends[i - from];
            }
            if (to > from)
                x = ends[to - 1];
            if (to == text.Length)
                break;

            var tag = new PlayerTag(players[next++], currentFontSize);
            var isBeforeSign = to + 1 < text.Length && ",.?!:".Contains(text[to + 1]);
            begins[to] = x;
            ends[to] = x + tag.Measure().X + (isBeforeSign ? TagGap : 2 * TagGap);
            x = ends[to];
        }
        return (begins, ends);
    }

    protected override Vector2 MeasureContent()
    {
        var lines = BreakLines(IsWidthSet ? Width : float.PositiveInfinity);
        return new Vector2(lines.Max(l => l.Count == 0 ? 0 : l[^1].X + l[^1].Width), lines.Count * LineHeight);
    }

    protected override float HeightFor(float width) => BreakLines(width).Count * LineHeight;

    /// <summary>The height of the sentence with this font size and width.</summary>
    public float HeightAt(float fontSize, float width)
    {
        var previousSize = normalFontSize;
        normalFontSize = fontSize;
        var height = HeightFor(width);
        normalFontSize = previousSize;
        return height;
    }

    protected override void ArrangeChildren()
    {
        if (arrangedWidth == Size.X)
            return;
        arrangedWidth = Size.X;
        Clear();

        var lines = BreakLines(Size.X);
        for (var i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            var free = Size.X - (line.Count == 0 ? 0 : line[^1].X + line[^1].Width);
            var left = -Size.X / 2 + align switch { TextAlign.Left => 0, TextAlign.Right => free, _ => free / 2 };
            foreach (var run in line)
            {
                var player = run.Content as PlayerFace;
                Widget part = player != null
                    ? new PlayerTag(player, currentFontSize)
                    : new SurfaceLabel
                    {
                        Text = (string)run.Content, FontSize = currentFontSize,
                        FixedColour = colour, Align = TextAlign.Left,
                    };
                var inner = player != null ? part.Measure().X : run.Width;
                var gap = player != null ? TagGap : 0;
                part.X = left + run.X + (gap + inner / 2);
                part.Y = ((lines.Count - 1) / 2f - i) * LineHeight;
                part.Width = inner + .5f;
                Add(part);
            }
        }
        base.ArrangeChildren();
    }
}
