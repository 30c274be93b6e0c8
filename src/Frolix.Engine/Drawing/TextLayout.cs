using System.Globalization;

namespace Frolix.Engine;

/// <summary>Breaks a text into lines and fits it into a room, by the house's rules: shrink a little, then cut with "…".</summary>
public sealed class TextLayout
{
    public const float LineHeight = 1.45f;

    /// <summary>More than any screen can show, so that a text from outside costs no more than this.</summary>
    const int LongestLine = 500, Longest = 4000;

    static readonly Lock Gate = new();
    static readonly Dictionary<(string, float, bool, float, int, float), TextLayout> Made = [];

    TextLayout(List<TextRun> lines, float size, bool isCut, bool breaksWords)
    {
        Lines = lines;
        Size = size;
        IsCut = isCut;
        BreaksWords = breaksWords;
        foreach (var line in lines)
            Width = Math.Max(Width, line.Width);
    }

    public IReadOnlyList<TextRun> Lines { get; }

    /// <summary>The size after shrinking.</summary>
    public float Size { get; }

    /// <summary>Whether something had to be left out.</summary>
    public bool IsCut { get; }

    /// <summary>Whether a word goes on in the next line, as it is wider than the room.</summary>
    public bool BreaksWords { get; }

    public float Width { get; }

    public float Height(float lineHeight = LineHeight) => Lines.Count * Size * lineHeight;

    /// <param name="room">The width to fit into; infinite for none.</param>
    /// <param name="most">The most lines; 0 for any number.</param>
    /// <param name="least">The smallest size it may shrink to, as a share of <paramref name="size"/>.</param>
    public static TextLayout Fit(string text, float size, bool heavy, float room, int most, float least = .8f)
    {
        var wanted = (text, size, heavy, room, most, least);
        lock (Gate)
            if (Made.TryGetValue(wanted, out var known))
                return known;
        var made = Make(text, size, heavy, room, most, least);
        if (text.Length <= LongestLine)
            lock (Gate)
            {
                if (Made.Count > 2000)
                    Made.Clear();
                Made[wanted] = made;
            }
        return made;
    }

    static TextLayout Make(string text, float size, bool heavy, float room, int most, float least)
    {
        var longest = most == 0 ? Longest : Math.Min(Longest, most * LongestLine);
        var isCut = text.Length > longest;
        if (isCut)
            text = text[..longest] + "…";

        text = text.ReplaceLineEndings("\n");
        heavy = heavy && Fonts.HasBlack(text.Replace("\n", ""));
        string[] texts = most == 1 ? [text.Replace('\n', ' ')] : text.Split('\n');
        var paragraphs = texts.Select(t => new Paragraph(t, Fonts.Places(t, size, heavy))).ToList();
        room += .5f;

        // A word is broken only where even the smallest letters don't help.
        for (var breaksWords = false; ; breaksWords = true)
        {
            // Smaller in steps: each step's runs are shared with other labels.
            for (var share = 1f; share >= least - .001f; share -= .05f)
                if (Fits(room / share))
                {
                    return new(
                        [.. paragraphs.SelectMany(p => p.Lines(room / share)).Select(line => Fonts.Run(line, size * share, heavy))],
                        size * share, isCut, breaksWords);
                }
            if (breaksWords || most == 1)
                break;
            paragraphs.ForEach(p => p.BreakWords(room));
        }

        size *= least;
        var lines = paragraphs
            .SelectMany(p => p.Filled(most == 1 ? float.PositiveInfinity : room / least))
            .Take(most > 0 ? most : int.MaxValue)
            .ToList();
        var runs = lines.ConvertAll(line => Fonts.Run(line.Line, size, heavy));
        runs[^1] = Fonts.Run(Cut(lines[^1].Onward, size, heavy, room), size, heavy);
        return new(runs, size, true, most != 1);

        bool Fits(float wide)
        {
            if (most == 1)
                return paragraphs[0].Width <= wide;
            if (!paragraphs.TrueForAll(p => p.Widest <= wide))
                return false;
            return most == 0 || paragraphs.Sum(p => p.CountLines(wide)) <= most;
        }
    }

    static string Cut(string line, float size, bool heavy, float room)
    {
        var (_, ends) = Fonts.Places(line, size, heavy);
        // The sign for it floats at half height, as Chinese has it; behind Latin letters that looks like a rule.
        var dots = line.Length > 0 && line[0] < 0x2E80 ? "..." : "…";
        room -= Fonts.Width(dots, size, heavy);

        var fit = 0;
        while (fit < line.Length)
        {
            var next = fit + StringInfo.GetNextTextElementLength(line, fit);
            if (fit > 0 && ends[next - 1] > room)
                break;
            fit = next;
        }
        return line[..fit].TrimEnd(' ', '…', '，', '、', ',') + dots;
    }
}
