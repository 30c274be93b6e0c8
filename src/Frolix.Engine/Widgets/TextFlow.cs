using System.Globalization;
using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// The layout of a text in a text field: its lines, and the caret's position before each character.
/// Positions are measured from the text's top left corner, y down.
/// </summary>
sealed class TextFlow
{
    readonly record struct Line(int Start, int End, float[] X);

    readonly string text;
    readonly float fontSize, lineHeight;
    readonly List<Line> lines = [];

    /// <param name="maxWidth">The width at which lines are broken. Infinite for no line breaks.</param>
    /// <param name="lineHeight">The distance from one line to the next.</param>
    public TextFlow(string text, float fontSize, float maxWidth, float lineHeight)
    {
        this.text = text;
        this.fontSize = fontSize;
        this.lineHeight = lineHeight;

        var start = 0;
        foreach (var paragraph in text.Split('\n'))
        {
            BreakLines(start, paragraph, maxWidth);
            start += paragraph.Length + 1;
        }
        Size = new Vector2(lines.Max(l => l.X[^1]), lines.Count * lineHeight);
    }

    public Vector2 Size { get; }

    void BreakLines(int start, string paragraph, float maxWidth)
    {
        var (begins, ends) = Fonts.MeasureLetters(paragraph, fontSize);
        var pieces = float.IsInfinity(maxWidth) ? [] : LineBreaks.Find(paragraph);
        int from = 0, piece = 0;
        for (int i = 0, next; i < paragraph.Length; i = next)
        {
            next = i + StringInfo.GetNextTextElementLength(paragraph, i);
            while (piece + 1 < pieces.Count && pieces[piece + 1].Start <= i)
                piece++;
            // Spaces at the end of a line may reach beyond the width.
            while (i > from && paragraph[i] != ' ' && ends[next - 1] - begins[from] > maxWidth)
                Add(pieces[piece].Start > from ? pieces[piece].Start : i);
            // The caret can't be inside a character that consists of several units.
            begins.AsSpan(i, next - i).Fill(begins[i]);
        }
        Add(paragraph.Length);

        void Add(int end)
        {
            var x = new float[end - from + 1];
            for (var i = from; i < end; i++)
                x[i - from] = begins[i] - begins[from];
            if (end > from)
                x[^1] = ends[end - 1] - begins[from];
            lines.Add(new Line(start + from, start + end, x));
            from = end;
        }
    }

    int LineOf(int index) => Math.Max(0, lines.FindLastIndex(l => l.Start <= index));

    static float StartOf(Line line, float alignWidth, TextAlign align) => align switch
    {
        TextAlign.Centre => (alignWidth - line.X[^1]) / 2,
        TextAlign.Right => alignWidth - line.X[^1],
        _ => 0,
    };

    /// <summary>The caret's position before a character: x, and the middle of the line.</summary>
    /// <param name="alignWidth">The width within which the lines are aligned.</param>
    public Vector2 PositionOf(int index, float alignWidth, TextAlign align)
    {
        var number = LineOf(index);
        var line = lines[number];
        var x = StartOf(line, alignWidth, align) + line.X[Math.Min(index, line.End) - line.Start];
        return new Vector2(x, (number + .5f) * lineHeight);
    }

    /// <summary>The index of the character that is nearest to a point.</summary>
    public int IndexAt(Vector2 point, float alignWidth, TextAlign align)
    {
        var number = Math.Clamp((int)MathF.Floor(point.Y / lineHeight), 0, lines.Count - 1);
        var line = lines[number];
        var x = point.X - StartOf(line, alignWidth, align);

        var best = 0;
        for (var i = 1; i < line.X.Length; i++)
            if (MathF.Abs(line.X[i] - x) < MathF.Abs(line.X[best] - x))
                best = i;

        // The end of a broken line has the same index as the start of the next line, so the previous character is taken.
        var isBroken = number + 1 < lines.Count && lines[number + 1].Start == line.End;
        if (best > 0 && line.Start + best == line.End && isBroken)
        {
            do
                best--;
            while (best > 0 && line.X[best] == line.X[best - 1]);
        }
        return line.Start + best;
    }

    /// <summary>
    /// Calls <paramref name="span"/> for each line of a range,
    /// with the left and right end of the selected part and the middle of the line.
    /// </summary>
    public void ForEachSpan(int from, int to, float alignWidth, TextAlign align, Action<float, float, float> span)
    {
        for (var i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            var first = Math.Max(from, line.Start);
            var last = Math.Min(to, line.End);
            // A selected line break is shown as a small space.
            var lineBreakWidth = to > line.End && i + 1 < lines.Count && lines[i + 1].Start > line.End ? fontSize * .25f : 0;
            if (first > last || first == last && lineBreakWidth == 0)
                continue;
            var start = StartOf(line, alignWidth, align);
            span(start + line.X[first - line.Start], start + line.X[last - line.Start] + lineBreakWidth, (i + .5f) * lineHeight);
        }
    }

    /// <summary>Draws the lines between <paramref name="top"/> and <paramref name="bottom"/>.</summary>
    public void Draw(
        Painter painter, Vector2 origin, float alignWidth, TextAlign align,
        float top, float bottom, SkiaSharp.SKColor colour)
    {
        for (var i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            var middle = (i + .5f) * lineHeight;
            if (middle + lineHeight < top || middle - lineHeight > bottom || line.Start == line.End)
                continue;
            painter.Text(
                Fonts.ShapeText(text[line.Start..line.End], fontSize),
                origin.X + StartOf(line, alignWidth, align), origin.Y + middle,
                fontSize, colour);
        }
    }
}
