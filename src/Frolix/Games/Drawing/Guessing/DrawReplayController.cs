using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// Makes a film of how a drawing was made.
/// Only one film at a time, on a background thread, as fast as the computer can.
/// </summary>
sealed class DrawReplayController
{
    const int Width = 1536, Height = 768;
    const int fps = 30;

    volatile int percent = -1;
    CancellationTokenSource? cancellation;

    /// <summary>Whether a film is being made, or a cancelled film hasn't stopped yet.</summary>
    public bool saving { get; private set; }

    /// <summary>Percent; -1 while no film is being made.</summary>
    public int progress => percent;

    /// <param name="duration">Seconds for the drawing; 0 for its original time.</param>
    /// <param name="finalPictureTime">Seconds for the finished drawing at the end.</param>
    /// <returns>The path of the film, which the caller deletes; null if the film was cancelled.</returns>
    /// <exception cref="IOException">The film couldn't be made.</exception>
    public async Task<string?> Save(Wolf.StepBucket drawing, double duration, double finalPictureTime)
    {
        if (saving)
            throw new InvalidOperationException("Another film is being made.");
        saving = true;
        using var source = cancellation = new CancellationTokenSource();
        try
        {
            percent = 0;
            return await Task.Run(() => Render(drawing, duration, finalPictureTime, source.Token));
        }
        finally
        {
            percent = -1;
            saving = false;
            cancellation = null;
        }
    }

    public void CancelSave() => cancellation?.Cancel();

    async Task<string?> Render(Wolf.StepBucket drawing, double duration, double finalPictureTime, CancellationToken cancellationToken)
    {
        var format = new FilmFormat(Width, Height) { FrameRate = fps, PixelFormat = SKColorType.Bgra8888 };
        using var film = new FilmWriter(Path.Combine(Path.GetTempPath(), $"frolix-{Guid.NewGuid():n}.mp4"), format);
        using var picture = SKSurface.Create(new SKImageInfo(Width, Height, format.PixelFormat, SKAlphaType.Opaque));
        picture.Canvas.Clear(Drawable.Reset_Colour);
        picture.Canvas.Scale((float)Width / Drawable.SheetWidth, (float)Height / Drawable.SheetHeight);
        using var pixels = picture.PeekPixels();

        var sheet = new Drawable();
        sheet.TakeChangedArea();
        var replay = new DrawingReplay(drawing, duration);
        var drawingTime = drawing.ReplayDurationMS() / 1000;
        var filmTime = (duration > 0 ? Math.Min(duration, drawingTime) : drawingTime) + finalPictureTime;

        double? finishedAt = null;
        for (var frame = 0; ; frame++)
        {
            var time = frame / (double)fps;
            if (cancellationToken.IsCancellationRequested)
                return null;
            if (time >= finishedAt + finalPictureTime)
                return await film.Finish();

            sheet.ReplaySteps(replay.TakeUntil(time), skipUndo: false);
            if (sheet.TakeChangedArea() is { IsEmpty: false } area)
                sheet.CopyTo(picture.Canvas, area, smooth: true);
            film.AddFrame(pixels.GetPixelSpan(), TimeSpan.FromSeconds(time));
            if (replay.IsOver)
                finishedAt ??= time;
            percent = (int)Math.Min(100, time / filmTime * 100);
        }
    }
}
