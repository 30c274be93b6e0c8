using System.Globalization;

namespace Frolix.Engine;

/// <summary>Breaks a text into lines and fits it into a room, by the house's rules: shrink a little, then cut with "…".</summary>
public sealed class TextLayout
{
    public const float LineHeight = 1.45f;

    /// <summary>More than any screen can show, so that a text from outside costs no more than this.</summary>
    const int MaxLineLength = 500, MaxLength = 4000;

    static readonly Lock Gate = new();
    static readonly Dictionary<(string, float, bool, float, int, float), TextLayout> Cache = [];

    TextLayout(List<TextRun> lines, float size, bool isTruncated, bool breaksWords)
    {
        Lines = lines;
        Size = size;
        IsTruncated = isTruncated;
        BreaksWords = breaksWords;
        foreach (var line in lines)
            Width = Math.Max(Width, line.Width);
    }

    public IReadOnlyList<TextRun> Lines { get; }

    /// <summary>The size after shrinking.</summary>
    public float Size { get; }

    /// <summary>Whether something had to be left out.</summary>
    public bool IsTruncated { get; }

    /// <summary>Whether a word goes on in the next line, as it is wider than the room.</summary>
    public bool BreaksWords { get; }

    public float Width { get; }

    public float Height(float lineHeight = LineHeight) => Lines.Count * Size * lineHeight;

    /// <param name="maxWidth">The width to fit into; infinite for none.</param>
    /// <param name="maxLines">The most lines; 0 for any number.</param>
    /// <param name="minScale">The smallest size it may shrink to, as a share of <paramref name="size"/>.</param>
    public static TextLayout Fit(string text, float size, bool heavy, float maxWidth, int maxLines, float minScale = .8f)
    {
        var key = (text, size, heavy, maxWidth, maxLines, minScale);
        lock (Gate)
            if (Cache.TryGetValue(key, out var cached))
                return cached;
        var layout = Create(text, size, heavy, maxWidth, maxLines, minScale);
        if (text.Length <= MaxLineLength)
            lock (Gate)
            {
                if (Cache.Count > 2000)
                    Cache.Clear();
                Cache[key] = layout;
            }
        return layout;
    }

    static TextLayout Create(string text, float size, bool heavy, float maxWidth, int maxLines, float minScale)
    {
        var maxLength = maxLines == 0 ? MaxLength : Math.Min(MaxLength, maxLines * MaxLineLength);
        var isTruncated = text.Length > maxLength;
        if (isTruncated)
            text = text[..maxLength] + "…";

        text = text.ReplaceLineEndings("\n");
        heavy = heavy && Fonts.HasBlack(text.Replace("\n", ""));
        string[] texts = maxLines == 1 ? [text.Replace('\n', ' ')] : text.Split('\n');
        var paragraphs = texts.Select(t => new Paragraph(t, Fonts.MeasureLetters(t, size, heavy))).ToList();
        maxWidth += .5f;

        // A word is broken only where even the smallest letters don't help.
        for (var breaksWords = false; ; breaksWords = true)
        {
            // Smaller in steps: each step's runs are shared with other labels.
            for (var scale = 1f; scale >= minScale - .001f; scale -= .05f)
                if (Fits(maxWidth / scale))
                {
                    return new(
                        [.. paragraphs.SelectMany(p => p.BalancedTexts(maxWidth / scale)).Select(line => Fonts.ShapeText(line, size * scale, heavy))],
                        size * scale, isTruncated, breaksWords);
                }
            if (breaksWords || maxLines == 1)
                break;
            paragraphs.ForEach(p => p.BreakWords(maxWidth));
        }

        size *= minScale;
        var lines = paragraphs
            .SelectMany(p => p.FillLines(maxLines == 1 ? float.PositiveInfinity : maxWidth / minScale))
            .Take(maxLines > 0 ? maxLines : int.MaxValue)
            .ToList();
        var runs = lines.ConvertAll(line => Fonts.ShapeText(line.Line, size, heavy));
        runs[^1] = Fonts.ShapeText(Truncate(lines[^1].TextFromLine, size, heavy, maxWidth), size, heavy);
        return new(runs, size, true, maxLines != 1);

        bool Fits(float width)
        {
            if (maxLines == 1)
                return paragraphs[0].Width <= width;
            if (!paragraphs.TrueForAll(p => p.WidestPieceWidth <= width))
                return false;
            return maxLines == 0 || paragraphs.Sum(p => p.CountLines(width)) <= maxLines;
        }
    }

    static string Truncate(string line, float size, bool heavy, float maxWidth)
    {
        var (_, ends) = Fonts.MeasureLetters(line, size, heavy);
        // The sign for it floats at half height, as Chinese has it; behind Latin letters that looks like a rule.
        var ellipsis = line.Length > 0 && line[0] < 0x2E80 ? "..." : "…";
        maxWidth -= Fonts.MeasureWidth(ellipsis, size, heavy);

        var length = 0;
        while (length < line.Length)
        {
            var next = length + StringInfo.GetNextTextElementLength(line, length);
            if (length > 0 && ends[next - 1] > maxWidth)
                break;
            length = next;
        }
        return line[..length].TrimEnd(' ', '…', '，', '、', ',') + ellipsis;
    }
}
