using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A text as large as its room allows, to be read from the other end of a living room.</summary>
sealed class HugeLabel : Label
{
    const float Sample = 100;
    const float Near = 1.08f;

    string fitted = "";
    Vector2 room;

    public HugeLabel()
    {
        Heavy = true;
        LineHeight = 1.14f;
        Lines = 3;
        Anchor = Anchor.Fill;
    }

    /// <summary>The largest that its letters get.</summary>
    public float Most { get; init; } = 460;

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        if (Text.Length == 0 || Size.X <= 0)
            return;
        if (fitted == Text && room == Size)
            return;
        fitted = Text;
        room = Size;
        FontSize = LargestSize();
    }

    /// <summary>More lines only where they make it clearly larger.</summary>
    float LargestSize()
    {
        var text = Text.ReplaceLineEndings(" ");
        var paragraph = new Paragraph(text, Fonts.Places(text, Sample, Heavy));
        var best = 0f;
        for (var lines = 1; lines <= Lines; lines++)
        {
            var size = Math.Min(Sample * Size.X * .985f / Narrowest(paragraph, lines), Size.Y / (lines * LineHeight));
            if (size > best * Near)
                best = size;
        }
        return MathF.Floor(Math.Min(Most, best));
    }

    /// <summary>The width at which a text takes no more than so many lines.</summary>
    static float Narrowest(Paragraph paragraph, int lines)
    {
        var least = paragraph.Widest;
        var most = Math.Max(least, paragraph.Width);
        if (lines == 1)
            return most;
        if (paragraph.CountLines(least) <= lines)
            return least;

        while (most - least > 1)
        {
            var middle = (least + most) / 2;
            if (paragraph.CountLines(middle) <= lines)
                most = middle;
            else
                least = middle;
        }
        return most;
    }
}
