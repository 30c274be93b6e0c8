using System.Globalization;

namespace Frolix.Engine;

/// <summary>A text without fixed line breaks. It is measured only once, even if several font sizes are then tried.</summary>
public sealed class Paragraph
{
    /// <summary>The placeholder in a text for something else, such as a player's picture and name.</summary>
    public const char ObjectPlaceholder = '\uFFFC';

    /// <summary>The cost of a line break inside a word.</summary>
    const float InWordBreakCost = 1;

    readonly string text;
    readonly float[] begins, ends;
    readonly List<int> starts = [];
    readonly List<LinePiece> pieces = [];

    /// <param name="letterPositions">The left and right end of each UTF-16 unit if the text is on one line.</param>
    public Paragraph(string text, (float[] Begins, float[] Ends) letterPositions)
    {
        this.text = text;
        (begins, ends) = letterPositions;
        var breaks = LineBreaks.Find(text);
        for (var i = 0; i < breaks.Count; i++)
        {
            var end = i + 1 < breaks.Count ? breaks[i + 1].Start : text.Length;
            Add(breaks[i].Start, end, breaks[i].BreakCost);
        }
    }

    public float Width => pieces[^1].Right;

    public float WidestPieceWidth => pieces.Max(p => p.Right - p.Left);

    void Add(int start, int end, float breakCost)
    {
        var last = start + text.AsSpan(start, end - start).TrimEnd().Length - 1;
        starts.Add(start);
        var left = start < text.Length ? begins[start] : 0;
        var right = last < 0 ? 0 : ends[last];
        pieces.Add(new LinePiece(left, right, breakCost));
    }

    /// <summary>Allows line breaks inside words that are wider than a line.</summary>
    public void BreakWords(float maxWidth)
    {
        var oldStarts = starts.ToArray();
        var oldPieces = pieces.ToArray();
        starts.Clear();
        pieces.Clear();
        for (var i = 0; i < oldStarts.Length; i++)
        {
            var end = i + 1 < oldStarts.Length ? oldStarts[i + 1] : text.Length;
            if (end == oldStarts[i] || oldPieces[i].Right - oldPieces[i].Left <= maxWidth)
            {
                Add(oldStarts[i], end, oldPieces[i].BreakCost);
                continue;
            }
            for (int index = oldStarts[i], next; index < end; index = next)
            {
                next = Math.Min(end, index + StringInfo.GetNextTextElementLength(text, index));
                Add(index, next, index == oldStarts[i] ? oldPieces[i].BreakCost : InWordBreakCost);
            }
        }
    }

    public int CountLines(float maxWidth) => LineBreaks.FillLines(pieces, maxWidth).Count;

    /// <summary>The range of each line, with the best line breaks.</summary>
    public IEnumerable<Range> BalanceLines(float maxWidth) => RangesOf(LineBreaks.BalanceLines(pieces, maxWidth));

    /// <summary>The text of each line, with the best line breaks.</summary>
    public IEnumerable<string> BalancedTexts(float maxWidth) => BalanceLines(maxWidth).Select(line => text[line]);

    /// <summary>Lines that are as full as possible. TextFromLine is the line and all text after it.</summary>
    public IEnumerable<(string Line, string TextFromLine)> FillLines(float maxWidth) =>
        RangesOf(LineBreaks.FillLines(pieces, maxWidth)).Select(line => (text[line], text[line.Start..]));

    IEnumerable<Range> RangesOf(List<int> lines)
    {
        for (var i = 0; i < lines.Count; i++)
        {
            var start = starts[lines[i]];
            var end = i + 1 < lines.Count ? starts[lines[i + 1]] : text.Length;
            yield return start..(start + text.AsSpan(start, end - start).TrimEnd().Length);
        }
    }
}
