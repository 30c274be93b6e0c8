using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>A picture of the computer that the players pass around.</summary>
sealed class ComputerPicture : Widget
{
    public ComputerPicture(float width)
    {
        Width = width;
        Height = width * .72f;
    }

    protected override void Draw(Painter p) => p.DrawCached("machine", Size.X, Size.Y, inner =>
    {
        float w = Size.X, h = Size.Y;
        var rim = w * .04f;
        var screen = h * .86f;
        inner.Box(w * .1f, 0, w * .8f, screen, w * .06f, Theme.Ink);
        inner.Box(w * .1f + rim, rim, w * .8f - 2 * rim, screen - 2 * rim, w * .03f, Theme.Yolk);
        inner.Art("ui/face", SKRect.Create(w * .3f, screen * .14f, w * .4f, screen * .7f));
        inner.Box(0, screen, w, h - screen, (h - screen) / 2, Theme.Ink);
        inner.Box(w * .38f, screen, w * .24f, (h - screen) * .4f, (h - screen) * .2f, Theme.Ink2);
    });
}
