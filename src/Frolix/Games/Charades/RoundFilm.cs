using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Charades;

/// <summary>
/// Paints the frames of a film: the camera's picture, and over it the word, the time, the score and the answers.
/// </summary>
sealed class RoundFilm : IDisposable
{
    public const int Width = 1280, Height = 720;

    const float Margin = 28, WordBarHeight = 132;

    readonly SKSurface surface = SKSurface.Create(new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul));
    readonly Painter p;

    public RoundFilm() => p = Painter.CreateFor(surface.Canvas);

    public SKImage Snapshot() => surface.Snapshot();

    /// <returns>The pixels. They are valid until the next call.</returns>
    public ReadOnlySpan<byte> Paint(SKImage camera, GuessGame game)
    {
        var scale = Math.Max((float)Width / camera.Width, (float)Height / camera.Height);
        var scaledWidth = camera.Width * scale;
        var scaledHeight = camera.Height * scale;
        surface.Canvas.DrawImage(
            camera,
            SKRect.Create((Width - scaledWidth) / 2, (Height - scaledHeight) / 2, scaledWidth, scaledHeight),
            new SKSamplingOptions(SKFilterMode.Linear));

        DrawWord(game);
        var (fill, ink) = game.f_timeLeft > 11 ? (Theme.Yolk, Theme.Ink) : (Theme.Red, Theme.White);
        DrawPill(fill, ink, "timer", (int)game.f_timeLeft, Margin);
        DrawPill(Theme.Jade, Theme.White, "check", game.i_score, Width - Margin - 190);
        return surface.PeekPixels().GetPixelSpan();
    }

    void DrawWord(GuessGame game)
    {
        var answered = game.state is GuessGame.State.CONFIRM or GuessGame.State.CONFIRM_NEXT && game.l_result.Count > 0;
        var correct = answered && game.l_result[^1].b_correct;
        var (fill, ink) = !answered ? (Theme.Paper, Theme.Ink)
            : correct ? (Theme.Jade, Theme.White)
            : (Theme.Ink, Theme.White);

        var top = Height - Margin - WordBarHeight;
        p.Box(Margin, top, Width - 2 * Margin, WordBarHeight, 32, fill);
        const float maxTextWidth = Width - 2 * Margin - 220;
        var text = TextLayout.Fit(game.current, 84, heavy: true, maxTextWidth, 1, minScale: .5f);
        if (text.IsTruncated)
            text = TextLayout.Fit(game.current, 48, heavy: true, maxTextWidth, 2, minScale: .6f);
        for (var i = 0; i < text.Lines.Count; i++)
        {
            var middle = top + WordBarHeight / 2 + (i - (text.Lines.Count - 1) / 2f) * text.Size * 1.15f;
            p.Text(text.Lines[i], Width / 2, middle, text.Size, ink, TextAlign.Centre);
        }
        if (answered)
            p.Icon(correct ? "check" : "next-song", Margin + 70, top + WordBarHeight / 2, 76, ink);
    }

    void DrawPill(SKColor fill, SKColor ink, string icon, int number, float x)
    {
        p.Box(x, Margin, 190, 92, 46, fill);
        p.Icon(icon, x + 56, Margin + 46, 52, ink);
        p.Text(Math.Max(0, number).ToString(CultureInfo.InvariantCulture), x + 124, Margin + 46, 60, ink, TextAlign.Centre, heavy: true);
    }

    public void Dispose() => surface.Dispose();
}
