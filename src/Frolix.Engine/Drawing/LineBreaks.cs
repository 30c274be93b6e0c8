namespace Frolix.Engine;

/// <summary>A piece of a text that stays on one line.</summary>
/// <param name="Left">Where it begins if everything stands on one line.</param>
/// <param name="Right">Where it ends there, without spaces behind it.</param>
/// <param name="Strain">What it costs to begin a line with it: 0 where the text pauses, 1 in the middle of a word.</param>
readonly record struct LinePiece(float Left, float Right, float Strain);

/// <summary>Where a text may break, and where it does so best.</summary>
static class LineBreaks
{
    /// <summary>Characters that never begin a line, and those that never end one.</summary>
    const string
        NotFirst = "，。！？、：；）」』》】〉〕…—～·,.!?:;)]%”’",
        NotLast = "（「『《【〈〔(［[“‘";

    const string Pauses = "，。！？：；…—,.!?:;";

    /// <summary>Small words that belong to what stands before them.</summary>
    const string Trailing = "的了嗎呢吧啊喔囉啦著過們時得地嘅咗啲喇㗎嘢";

    /// <summary>Small words between a number and what is counted.</summary>
    const string Counting = "個位名人次張分秒局輪題隻顆種首晚";

    /// <summary>Small words that belong to what follows.</summary>
    const string Leading = "不沒未無第每這那最很更太再請被把讓給和與或在從向對為就並";

    /// <summary>Chinese words, which nothing else tells from what stands around them.</summary>
    static readonly Lazy<HashSet<string>.AlternateLookup<ReadOnlySpan<char>>> Words = new(() =>
    {
        var path = Assets.Find("texts/words.txt");
        if (path == null)
            Assets.ReportMissing("word list", "texts/words.txt");
        HashSet<string> words = path == null
            ? []
            : [.. File.ReadAllText(path).Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)];
        return words.GetAlternateLookup<ReadOnlySpan<char>>();
    });

    const int LongestWord = 4;

    /// <summary>
    /// Where the pieces begin between which a line may break,
    /// with the strain of each: words, and single Chinese characters with their marks.
    /// </summary>
    public static List<(int Start, float Strain)> Find(string text)
    {
        List<(int, float)> found = [(0, 0)];
        var wordEnd = 0;
        for (var i = 0; i < text.Length; i++)
        {
            if (i < wordEnd)
                continue;
            if (IsWide(text[i]))
                wordEnd = i + WordAt(text.AsSpan(i));
            if (i > 0 && MayBreak(text[i - 1], text[i]))
                found.Add((i, Strain(text, i)));
        }
        return found;

        static bool MayBreak(char before, char here)
        {
            if (char.IsLowSurrogate(here) || here is ' ' or '\u200D' or '\uFE0F' || before == '\u200D')
                return false;
            if (before != ' ' && !IsWide(before) && !IsWide(here))
                return false;
            return !NotFirst.Contains(here) && !NotLast.Contains(before);
        }
    }

    /// <summary>The length of the longest known word that a text begins with; 0 for none.</summary>
    static int WordAt(ReadOnlySpan<char> text)
    {
        for (var length = Math.Min(LongestWord, text.Length); length > 1; length--)
            if (Words.Value.Contains(text[..length]))
                return length;
        return 0;
    }

    static float Strain(string text, int at)
    {
        var last = at - 1;
        while (last > 0 && IsPassedOver(text[last]))
            last--;
        char before = text[last], here = text[at];
        if (Pauses.Contains(before))
            return before == ',' ? .12f : 0;
        if (before == '、' || before == Paragraph.Insert || here == Paragraph.Insert || NotLast.Contains(here))
            return .2f;
        // Between two Latin words.
        if (last < at - 1)
            return .3f;
        // A number stays with what it counts.
        if (!IsWide(before) || Trailing.Contains(here) || Counting.Contains(here) || Leading.Contains(before))
            return .7f;
        // No character is alone between a line's end and a pause.
        if (IsPause(text, at + 1) || IsPause(text, last - 1))
            return .7f;
        return Trailing.Contains(before) || Leading.Contains(here) || !IsWide(here) ? .2f : .4f;

        static bool IsPassedOver(char c) => c == ' ' || NotFirst.Contains(c) && !Pauses.Contains(c) && c != '、';
    }

    static bool IsPause(string text, int at) => at >= 0 && at < text.Length && Pauses.Contains(text[at]);

    static bool IsWide(char c) => c >= 0x2E80;

    /// <summary>
    /// The first piece of each line: of all ways to need the fewest lines the one whose lines are the most alike,
    /// that breaks where the text pauses, and that leaves no scrap for the last line.
    /// A piece that is wider than the room has a line of its own.
    /// </summary>
    public static List<int> Choose(IReadOnlyList<LinePiece> pieces, float room)
    {
        var fewest = Fill(pieces, room);
        if (fewest.Count == 1)
            return fewest;
        var target = Math.Min(room, (pieces[^1].Right - pieces[0].Left) / fewest.Count);

        // For the pieces before each place: how few lines they take,
        // what that costs at best, and where the last of these lines begins.
        var best = new (int Lines, float Cost, int From)[pieces.Count + 1];
        for (var end = 1; end <= pieces.Count; end++)
        {
            best[end] = (int.MaxValue, 0, end - 1);
            for (var from = end - 1; from >= 0; from--)
            {
                var width = pieces[end - 1].Right - pieces[from].Left;
                if (width > room && from < end - 1)
                    break;
                var off = (width - target) / room;
                var cost = best[from].Cost + off * off + .35f * pieces[from].Strain;
                if (end == pieces.Count && width < room / 3)
                    cost += 1;
                if ((best[from].Lines + 1, cost).CompareTo((best[end].Lines, best[end].Cost)) < 0)
                    best[end] = (best[from].Lines + 1, cost, from);
            }
        }

        List<int> lines = [];
        for (var end = pieces.Count; end > 0; end = best[end].From)
            lines.Add(best[end].From);
        lines.Reverse();
        return lines;
    }

    /// <summary>The first piece of each line when each takes what fits.</summary>
    public static List<int> Fill(IReadOnlyList<LinePiece> pieces, float room)
    {
        List<int> lines = [0];
        for (var i = 1; i < pieces.Count; i++)
            if (pieces[i].Right - pieces[lines[^1]].Left > room)
                lines.Add(i);
        return lines;
    }
}
