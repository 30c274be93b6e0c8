using Frolix.Engine;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A text of which the first letters are shown; the others keep their places.</summary>
sealed class TypedLabel : Label
{
    int typed = int.MaxValue;

    /// <summary>The first letter of the line that is being drawn.</summary>
    int first;

    /// <summary>How many letters can be read.</summary>
    public int Typed
    {
        get => typed;
        set => Show(ref typed, value);
    }

    protected override void Draw(Painter painter)
    {
        first = 0;
        base.Draw(painter);
    }

    protected override void DrawLine(Painter painter, TextRun line, float x, float middle, float size)
    {
        if (typed >= Text.Length)
        {
            base.DrawLine(painter, line, x, middle, size);
            return;
        }
        var last = Math.Max(0, typed) - 1;
        while (last >= first && char.IsWhiteSpace(Text[last]))
            last--;
        if (last < first)
            return;

        // Where the letters are when all stand on one line.
        var (begins, ends) = Fonts.Places(Text, size, Heavy);
        var count = painter.Canvas.Save();
        painter.Canvas.ClipRect(new(x - size, middle - size, x + ends[last] - begins[first], middle + size));
        base.DrawLine(painter, line, x, middle, size);
        painter.Canvas.RestoreToCount(count);

        var end = begins[first] + line.Width + .5f;
        while (first < Text.Length && (ends[first] <= end || char.IsWhiteSpace(Text[first])))
            first++;
    }
}
