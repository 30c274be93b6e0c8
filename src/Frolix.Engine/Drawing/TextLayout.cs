using System.Globalization;

namespace Frolix.Engine;

/// <summary>
/// Breaks a text into lines and fits them into a width.
/// If the text is too long, it shrinks a little and is then cut off with "…".
/// </summary>
public sealed class TextLayout
{
    public const float LineHeight = 1.45f;

    /// <summary>UTF-16 units, more than any screen can show. They limit the work for long texts from outside.</summary>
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

    /// <summary>The font size after shrinking.</summary>
    public float Size { get; }

    /// <summary>Whether a part of the text was cut off.</summary>
    public bool IsTruncated { get; }

    /// <summary>Whether a word continues on the next line, because it is wider than a line.</summary>
    public bool BreaksWords { get; }

    public float Width { get; }

    public float Height(float lineHeight = LineHeight) => Lines.Count * Size * lineHeight;

    /// <param name="maxWidth">The available width. Infinite for no limit.</param>
    /// <param name="maxLines">The maximum number of lines. 0 for no limit.</param>
    /// <param name="minScale">The smallest allowed font size, as a fraction of <paramref name="size"/>.</param>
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

        // Words are only broken if even the smallest font size doesn't help.
        for (var breaksWords = false; ; breaksWords = true)
        {
            // In steps, so that labels can share lines of the same size.
            for (var scale = 1f; scale >= minScale - .001f; scale -= .05f)
                if (Fits(maxWidth / scale))
                {
                    return new(
                        [
                            .. paragraphs
                                .SelectMany(p => p.BalancedTexts(maxWidth / scale))
                                .Select(line => Fonts.ShapeText(line, size * scale, heavy)),
                        ],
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
        // In our fonts, "…" is at half the letters' height, as in Chinese. Behind Latin letters it would look like a dash.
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
