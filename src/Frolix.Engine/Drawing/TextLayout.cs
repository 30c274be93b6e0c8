using System.Text;

namespace Frolix.Engine;

/// <summary>Breaks a text into lines and fits it into a room, by the house's rules: shrink a little, then cut with "…".</summary>
public sealed class TextLayout
{
    public const float LineHeight = 1.45f;

    /// <summary>Characters that never begin a line.</summary>
    const string NotFirst = "，。！？、：；）」』》】…,.!?:;)%”’";

    /// <summary>Whether a line may begin with this character.</summary>
    public static bool MayBeginLine(char c) => !NotFirst.Contains(c);

    /// <summary>Characters that never end one.</summary>
    const string NotLast = "（「『《【(“‘";

    TextLayout(List<TextRun> lines, float size, bool isCut)
    {
        Lines = lines;
        Size = size;
        IsCut = isCut;
        foreach (var line in lines)
            Width = Math.Max(Width, line.Width);
    }

    public IReadOnlyList<TextRun> Lines { get; }

    /// <summary>The size after shrinking.</summary>
    public float Size { get; }

    /// <summary>Whether something had to be left out.</summary>
    public bool IsCut { get; }

    public float Width { get; }

    public float Height(float lineHeight = LineHeight) => Lines.Count * Size * lineHeight;

    /// <param name="room">The width to fit into; infinite for none.</param>
    /// <param name="most">The most lines; 0 for any number.</param>
    /// <param name="least">The smallest size it may shrink to, as a share of <paramref name="size"/>.</param>
    public static TextLayout Fit(string text, float size, bool heavy, float room, int most, float least = .8f)
    {
        var lines = Break(text, size, heavy, most == 1 ? float.PositiveInfinity : room);
        if (Fits(lines, size))
            return Made(lines, size, false);
        // Smaller in steps: each step's runs are shared with other labels.
        for (var smaller = .95f; smaller >= least - .001f; smaller -= .05f)
        {
            var s = size * smaller;
            lines = Break(text, s, heavy, most == 1 ? float.PositiveInfinity : room);
            if (Fits(lines, s))
                return Made(lines, s, false);
        }
        size *= least;
        if (most > 0 && lines.Count > most)
        {
            lines[most - 1] += lines[most];
            lines.RemoveRange(most, lines.Count - most);
            lines[^1] += "…";
        }
        for (var i = 0; i < lines.Count; i++)
            lines[i] = Cut(lines[i], size, heavy, room);
        return Made(lines, size, true);

        bool Fits(List<string> l, float s) => (most == 0 || l.Count <= most) && l.TrueForAll(line => Fonts.Width(line, s, heavy) <= room + .5f);
        TextLayout Made(List<string> l, float s, bool cut) => new([.. l.Select(line => Fonts.Run(line, s, heavy))], s, cut);
    }

    static string Cut(string line, float size, bool heavy, float room)
    {
        if (Fonts.Width(line, size, heavy) <= room)
            return line;
        line = line.TrimEnd('…');
        while (line.Length > 1 && Fonts.Width(line + "…", size, heavy) > room)
            line = line[..(char.IsLowSurrogate(line[^1]) ? ^2 : ^1)].TrimEnd();
        return line + "…";
    }

    static List<string> Break(string text, float size, bool heavy, float room)
    {
        var lines = new List<string>();
        foreach (var paragraph in text.ReplaceLineEndings("\n").Split('\n'))
        {
            if (float.IsInfinity(room) || Fonts.Width(paragraph, size, heavy) <= room)
            {
                lines.Add(paragraph);
                continue;
            }
            var line = new StringBuilder();
            foreach (var word in Words(paragraph))
            {
                if (line.Length > 0 && Fonts.Width((line + word).TrimEnd(), size, heavy) > room)
                {
                    lines.Add(line.ToString().TrimEnd());
                    line.Clear();
                }
                line.Append(word);
                // A word without spaces that is too long for any line is broken where it must.
                while (Fonts.Width(line.ToString().TrimEnd(), size, heavy) > room && line.Length > 1)
                {
                    var fit = line.Length - 1;
                    while (fit > 1 && Fonts.Width(line.ToString(0, fit), size, heavy) > room)
                        fit--;
                    if (char.IsHighSurrogate(line[fit - 1]) && fit > 1)
                        fit--;
                    lines.Add(line.ToString(0, fit));
                    line.Remove(0, fit);
                }
            }
            lines.Add(line.ToString().TrimEnd());
        }
        return lines;
    }

    /// <summary>The pieces between which a line may break: Latin words with their spaces, single Chinese characters with their marks.</summary>
    public static IEnumerable<string> Words(string text)
    {
        var start = 0;
        for (var i = 1; i < text.Length; i++)
        {
            if (char.IsLowSurrogate(text[i]))
                continue;
            char before = text[i - 1], here = text[i];
            var may = before == ' ' || IsWide(before) || IsWide(here);
            if (!may || here == ' ' || NotFirst.Contains(here) || NotLast.Contains(before))
                continue;
            yield return text[start..i];
            start = i;
        }
        if (start < text.Length)
            yield return text[start..];
    }

    static bool IsWide(char c) => c >= 0x2E80;
}
