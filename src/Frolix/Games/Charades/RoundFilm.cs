using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Charades;

/// <summary>The pictures of a filmed round: what the camera sees, and over it the word, the time, the score and the answers.</summary>
sealed class RoundFilm : IDisposable
{
    public const int Width = 1280, Height = 720;

    const float Edge = 28, Bar = 132;

    readonly SKSurface surface = SKSurface.Create(new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul));
    readonly Painter p;

    public RoundFilm() => p = Painter.On(surface.Canvas);

    public SKImage Snapshot() => surface.Snapshot();

    /// <returns>The pixels, until the next picture.</returns>
    public ReadOnlySpan<byte> Paint(SKImage camera, GuessGame game)
    {
        var share = Math.Max((float)Width / camera.Width, (float)Height / camera.Height);
        var wide = camera.Width * share;
        var high = camera.Height * share;
        surface.Canvas.DrawImage(
            camera,
            SKRect.Create((Width - wide) / 2, (Height - high) / 2, wide, high),
            new SKSamplingOptions(SKFilterMode.Linear));

        DrawWord(game);
        var (fill, ink) = game.f_timeLeft > 11 ? (Theme.Yolk, Theme.Ink) : (Theme.Red, Theme.White);
        Pill(fill, ink, "timer", (int)game.f_timeLeft, Edge);
        Pill(Theme.Jade, Theme.White, "check", game.i_score, Width - Edge - 190);
        return surface.PeekPixels().GetPixelSpan();
    }

    void DrawWord(GuessGame game)
    {
        var answered = game.state is GuessGame.State.CONFIRM or GuessGame.State.CONFIRM_NEXT && game.l_result.Count > 0;
        var correct = answered && game.l_result[^1].b_correct;
        var (fill, ink) = !answered ? (Theme.Paper, Theme.Ink)
            : correct ? (Theme.Jade, Theme.White)
            : (Theme.Ink, Theme.White);

        var top = Height - Edge - Bar;
        p.Box(Edge, top, Width - 2 * Edge, Bar, 32, fill);
        var text = TextLayout.Fit(game.current, 84, heavy: true, Width - 2 * Edge - 220, 1);
        p.Text(text.Lines[0], Width / 2, top + Bar / 2, text.Size, ink, TextAlign.Centre);
        if (answered)
            p.Icon(correct ? "check" : "next-song", Edge + 70, top + Bar / 2, 76, ink);
    }

    void Pill(SKColor fill, SKColor ink, string icon, int number, float x)
    {
        p.Box(x, Edge, 190, 92, 46, fill);
        p.Icon(icon, x + 56, Edge + 46, 52, ink);
        p.Text(Math.Max(0, number).ToString(CultureInfo.InvariantCulture), x + 124, Edge + 46, 60, ink, TextAlign.Centre, heavy: true);
    }

    public void Dispose() => surface.Dispose();
}
