using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A text that is written as large as there is room for it.</summary>
sealed class LargeLabel : Label
{
    const float Step = 4, Between = 1.2f;

    public LargeLabel()
    {
        Anchor = Anchor.Fill;
        Heavy = true;
        Align = TextAlign.Left;
        LineHeight = Between;
        MayBeCut = true;
    }

    protected override void SizeChanged() => Fit();

    public void Fit()
    {
        var size = Theme.H1;
        while (size > Theme.H3 && !Fits(size))
            size -= Step;
        FontSize = size;
        // Only a text from an odd device is longer than that.
        Lines = Math.Max(1, (int)(Size.Y / (size * Between)));
    }

    bool Fits(float size) =>
        TextLayout.Fit(Text, size, true, Size.X, 0, least: 1) is { BreaksWords: false } fit && fit.Height(Between) <= Size.Y;
}
