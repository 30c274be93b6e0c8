using Frolix.Engine;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A text of which the first letters are shown; the others keep their places.</summary>
sealed class TypedLabel : Label
{
    int typed = int.MaxValue;
    float left;

    /// <summary>How many letters can be read.</summary>
    public int Typed
    {
        get => typed;
        set => Show(ref typed, value);
    }

    protected override void Draw(Painter painter)
    {
        left = typed >= Text.Length ? float.PositiveInfinity : typed <= 0 ? 0 : Fonts.Places(Text, FontSize, Heavy).Ends[typed - 1];
        base.Draw(painter);
    }

    protected override void DrawLine(Painter painter, TextRun line, float x, float middle, float size)
    {
        if (left <= 0)
            return;
        var count = painter.Canvas.Save();
        if (left < line.Width)
            painter.Canvas.ClipRect(new(x - size, middle - size, x + left, middle + size));
        base.DrawLine(painter, line, x, middle, size);
        painter.Canvas.RestoreToCount(count);
        left -= line.Width;
    }
}
