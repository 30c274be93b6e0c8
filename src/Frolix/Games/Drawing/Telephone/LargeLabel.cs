using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A text in the largest font size that fits.</summary>
sealed class LargeLabel : Label
{
    const float FontSizeStep = 4, LineHeightRatio = 1.2f;

    public LargeLabel()
    {
        Anchor = Anchor.Fill;
        Heavy = true;
        Align = TextAlign.Left;
        LineHeight = LineHeightRatio;
        AllowsTruncation = true;
    }

    protected override void OnSizeChanged() => Fit();

    public void Fit()
    {
        var size = Theme.H1;
        while (size > Theme.H3 && !Fits(size))
            size -= FontSizeStep;
        FontSize = size;
        // Only texts that are longer than the app allows are cut.
        MaxLines = Math.Max(1, (int)(Size.Y / (size * LineHeightRatio)));
    }

    bool Fits(float size) =>
        TextLayout.Fit(Text, size, true, Size.X, 0, minScale: 1) is { BreaksWords: false } fit
        && fit.Height(LineHeightRatio) <= Size.Y;
}
