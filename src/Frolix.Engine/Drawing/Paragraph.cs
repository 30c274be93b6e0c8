using System.Globalization;

namespace Frolix.Engine;

/// <summary>A text without line breaks of its own, measured once for all sizes.</summary>
public sealed class Paragraph
{
    /// <summary>Stands in a text for something that isn't text, such as a player's tag.</summary>
    public const char Insert = '\uFFFC';

    /// <summary>The strain of breaking inside a word.</summary>
    const float InWord = 1;

    readonly string text;
    readonly float[] begins, ends;
    readonly List<int> starts = [];
    readonly List<LinePiece> pieces = [];

    /// <param name="places">Where each of its characters begins and ends when it stands on one line.</param>
    public Paragraph(string text, (float[] Begins, float[] Ends) places)
    {
        this.text = text;
        (begins, ends) = places;
        var found = LineBreaks.Find(text);
        for (var i = 0; i < found.Count; i++)
        {
            var end = i + 1 < found.Count ? found[i + 1].Start : text.Length;
            Add(found[i].Start, end, found[i].Strain);
        }
    }

    public float Width => pieces[^1].Right;

    public float Widest => pieces.Max(p => p.Right - p.Left);

    void Add(int start, int end, float strain)
    {
        var last = start + text.AsSpan(start, end - start).TrimEnd().Length - 1;
        starts.Add(start);
        var left = start < text.Length ? begins[start] : 0;
        var right = last < 0 ? 0 : ends[last];
        pieces.Add(new LinePiece(left, right, strain));
    }

    /// <summary>Lets words break anywhere that are wider than the room.</summary>
    public void BreakWords(float room)
    {
        var oldStarts = starts.ToArray();
        var oldPieces = pieces.ToArray();
        starts.Clear();
        pieces.Clear();
        for (var i = 0; i < oldStarts.Length; i++)
        {
            var end = i + 1 < oldStarts.Length ? oldStarts[i + 1] : text.Length;
            if (end == oldStarts[i] || oldPieces[i].Right - oldPieces[i].Left <= room)
            {
                Add(oldStarts[i], end, oldPieces[i].Strain);
                continue;
            }
            for (int at = oldStarts[i], next; at < end; at = next)
            {
                next = Math.Min(end, at + StringInfo.GetNextTextElementLength(text, at));
                Add(at, next, at == oldStarts[i] ? oldPieces[i].Strain : InWord);
            }
        }
    }

    public int CountLines(float room) => LineBreaks.Fill(pieces, room).Count;

    /// <summary>The lines by their first and last places, broken as well as can be.</summary>
    public IEnumerable<Range> Break(float room) => Ranges(LineBreaks.Choose(pieces, room));

    /// <summary>The same as texts.</summary>
    public IEnumerable<string> Lines(float room) => Break(room).Select(line => text[line]);

    /// <summary>Lines that each take what fits, with all that is left from their beginning on.</summary>
    public IEnumerable<(string Line, string Onward)> Filled(float room) =>
        Ranges(LineBreaks.Fill(pieces, room)).Select(line => (text[line], text[line.Start..]));

    IEnumerable<Range> Ranges(List<int> lines)
    {
        for (var i = 0; i < lines.Count; i++)
        {
            var start = starts[lines[i]];
            var end = i + 1 < lines.Count ? starts[lines[i + 1]] : text.Length;
            yield return start..(start + text.AsSpan(start, end - start).TrimEnd().Length);
        }
    }
}
