using Frolix.Engine;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A text of which only the first letters are visible. The positions of the letters don't change.</summary>
sealed class TypedLabel : Label
{
    int visibleLetterCount = int.MaxValue;

    /// <summary>The index of the first letter in the line that is being drawn.</summary>
    int lineStart;

    public int VisibleLetterCount
    {
        get => visibleLetterCount;
        set => SetAndRedraw(ref visibleLetterCount, value);
    }

    protected override void Draw(Painter painter)
    {
        lineStart = 0;
        base.Draw(painter);
    }

    protected override void DrawLine(Painter painter, TextRun line, float x, float middle, float size)
    {
        if (visibleLetterCount >= Text.Length)
        {
            base.DrawLine(painter, line, x, middle, size);
            return;
        }
        var lastLetter = Math.Max(0, visibleLetterCount) - 1;
        while (lastLetter >= lineStart && char.IsWhiteSpace(Text[lastLetter]))
            lastLetter--;
        if (lastLetter < lineStart)
            return;

        // The positions of the letters if the whole text were on one line.
        var (begins, ends) = Fonts.MeasureLetters(Text, size, Heavy);
        var saveCount = painter.Canvas.Save();
        painter.Canvas.ClipRect(new(x - size, middle - size, x + ends[lastLetter] - begins[lineStart], middle + size));
        base.DrawLine(painter, line, x, middle, size);
        painter.Canvas.RestoreToCount(saveCount);

        var lineEnd = begins[lineStart] + line.Width + .5f;
        while (lineStart < Text.Length && (ends[lineStart] <= lineEnd || char.IsWhiteSpace(Text[lineStart])))
            lineStart++;
    }
}
