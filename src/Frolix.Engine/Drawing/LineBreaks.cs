namespace Frolix.Engine;

/// <summary>A piece of a text without a possible line break.</summary>
/// <param name="Left">The left end if the whole text is on one line.</param>
/// <param name="Right">The right end if the whole text is on one line, without trailing spaces.</param>
/// <param name="BreakCost">
/// How bad a line break before this piece is: from 0 after most punctuation marks to 1 inside a word.
/// </param>
readonly record struct LinePiece(float Left, float Right, float BreakCost);

/// <summary>Finds the possible line breaks of a text and chooses the best ones.</summary>
static class LineBreaks
{
    /// <summary>Characters that can't begin a line, and characters that can't end one.</summary>
    const string
        NotFirst = "，。！？、：；）」』》】〉〕…—～·,.!?:;)]%”’",
        NotLast = "（「『《【〈〔(［[“‘";

    const string Pauses = "，。！？：；…—,.!?:;";

    /// <summary>Chinese particles that belong to the word before them.</summary>
    const string Trailing = "的了嗎呢吧啊喔囉啦著過們時得地嘅咗啲喇㗎嘢";

    /// <summary>Chinese measure words, which are between a number and a noun.</summary>
    const string Counting = "個位名人次張分秒局輪題隻顆種首晚";

    /// <summary>Chinese words that belong to the word after them.</summary>
    const string Leading = "不沒未無第每這那最很更太再請被把讓給和與或在從向對為就並";

    /// <summary>Known Chinese words, because Chinese is written without spaces.</summary>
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

    const int MaxWordLength = 4;

    /// <summary>
    /// The index of each piece between two possible line breaks, with the cost of a break before it.
    /// Pieces are words, or single Chinese characters with their punctuation marks.
    /// </summary>
    public static List<(int Start, float BreakCost)> Find(string text)
    {
        List<(int, float)> found = [(0, 0)];
        var wordEnd = 0;
        for (var i = 0; i < text.Length; i++)
        {
            if (i < wordEnd)
                continue;
            if (IsWide(text[i]))
                wordEnd = i + WordLengthAt(text.AsSpan(i));
            if (i > 0 && CanBreak(text[i - 1], text[i]))
                found.Add((i, BreakCostAt(text, i)));
        }
        return found;

        static bool CanBreak(char previous, char next)
        {
            if (char.IsLowSurrogate(next) || next is ' ' or '\u200D' or '\uFE0F' || previous == '\u200D')
                return false;
            if (previous != ' ' && !IsWide(previous) && !IsWide(next))
                return false;
            return !NotFirst.Contains(next) && !NotLast.Contains(previous);
        }
    }

    /// <summary>The length of the longest known word at the beginning of a text. 0 if there is none.</summary>
    static int WordLengthAt(ReadOnlySpan<char> text)
    {
        for (var length = Math.Min(MaxWordLength, text.Length); length > 1; length--)
            if (Words.Value.Contains(text[..length]))
                return length;
        return 0;
    }

    static float BreakCostAt(string text, int index)
    {
        var last = index - 1;
        while (last > 0 && IsSkipped(text[last]))
            last--;
        char previous = text[last], next = text[index];
        if (Pauses.Contains(previous))
            return previous == ',' ? .12f : 0;
        if (previous is '、' or Paragraph.ObjectPlaceholder || next == Paragraph.ObjectPlaceholder || NotLast.Contains(next))
            return .2f;
        // The break is after a space, or after a mark such as a closing bracket.
        if (last < index - 1)
            return .3f;
        // Keeps numbers with their measure words, and particles with the words that they belong to.
        if (!IsWide(previous) || Trailing.Contains(next) || Counting.Contains(next) || Leading.Contains(previous))
            return .7f;
        // Avoids a single character between a line break and a punctuation mark.
        if (IsPause(text, index + 1) || IsPause(text, last - 1))
            return .7f;
        return Trailing.Contains(previous) || Leading.Contains(next) || !IsWide(next) ? .2f : .4f;

        static bool IsSkipped(char c) => c == ' ' || NotFirst.Contains(c) && !Pauses.Contains(c) && c != '、';
    }

    static bool IsPause(string text, int index) => index >= 0 && index < text.Length && Pauses.Contains(text[index]);

    static bool IsWide(char c) => c >= 0x2E80;

    /// <summary>
    /// The index of each line's first piece.
    /// This uses as few lines as possible, makes them similar in width, prefers breaks at punctuation marks,
    /// and avoids a very short last line. A piece that is wider than the line gets its own line.
    /// </summary>
    public static List<int> BalanceLines(IReadOnlyList<LinePiece> pieces, float maxWidth)
    {
        var filled = FillLines(pieces, maxWidth);
        if (filled.Count == 1)
            return filled;
        var target = Math.Min(maxWidth, (pieces[^1].Right - pieces[0].Left) / filled.Count);

        // For each number of pieces, the best way to break them:
        // how many lines they need, the cost, and the first piece of the last line.
        var best = new (int Lines, float Cost, int From)[pieces.Count + 1];
        for (var end = 1; end <= pieces.Count; end++)
        {
            best[end] = (int.MaxValue, 0, end - 1);
            for (var from = end - 1; from >= 0; from--)
            {
                var width = pieces[end - 1].Right - pieces[from].Left;
                if (width > maxWidth && from < end - 1)
                    break;
                var deviation = (width - target) / maxWidth;
                var cost = best[from].Cost + deviation * deviation + .35f * pieces[from].BreakCost;
                if (end == pieces.Count && width < maxWidth / 3)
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

    /// <summary>The index of each line's first piece if each line takes as many pieces as fit.</summary>
    public static List<int> FillLines(IReadOnlyList<LinePiece> pieces, float maxWidth)
    {
        List<int> lines = [0];
        for (var i = 1; i < pieces.Count; i++)
            if (pieces[i].Right - pieces[lines[^1]].Left > maxWidth)
                lines.Add(i);
        return lines;
    }
}
