using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A text that is as large as possible in its area, so that it can be read from across a room.</summary>
sealed class HugeLabel : Label
{
    const float SampleFontSize = 100;
    const float MinGrowth = 1.08f;

    string fittedText = "";
    Vector2 fittedSize;

    public HugeLabel()
    {
        Heavy = true;
        LineHeight = 1.14f;
        MaxLines = 3;
        Anchor = Anchor.Fill;
    }

    public float MaxFontSize { get; init; } = 460;

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        if (Text.Length == 0 || Size.X <= 0)
            return;
        if (fittedText == Text && fittedSize == Size)
            return;
        fittedText = Text;
        fittedSize = Size;
        FontSize = LargestFontSize();
    }

    /// <summary>Uses more lines only if the text gets clearly larger.</summary>
    float LargestFontSize()
    {
        var text = Text.ReplaceLineEndings(" ");
        var paragraph = new Paragraph(text, Fonts.MeasureLetters(text, SampleFontSize, Heavy));
        var best = 0f;
        for (var lines = 1; lines <= MaxLines; lines++)
        {
            var size = Math.Min(SampleFontSize * Size.X * .985f / MinWidthFor(paragraph, lines), Size.Y / (lines * LineHeight));
            if (size > best * MinGrowth)
                best = size;
        }
        return MathF.Floor(Math.Min(MaxFontSize, best));
    }

    /// <summary>The minimum width at which the text needs no more than this number of lines.</summary>
    static float MinWidthFor(Paragraph paragraph, int lines)
    {
        var minWidth = paragraph.WidestPieceWidth;
        var maxWidth = Math.Max(minWidth, paragraph.Width);
        if (lines == 1)
            return maxWidth;
        if (paragraph.CountLines(minWidth) <= lines)
            return minWidth;

        while (maxWidth - minWidth > 1)
        {
            var middle = (minWidth + maxWidth) / 2;
            if (paragraph.CountLines(middle) <= lines)
                maxWidth = middle;
            else
                minWidth = middle;
        }
        return maxWidth;
    }
}
