using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Where the processor draws what fades as one picture.
/// The canvas's own layers would ask the system for new memory in every frame, which takes longer than the drawing.
/// </summary>
sealed class FadingSheets
{
    readonly Stack<SKSurface> free = new();
    bool isUsed;

    /// <summary>An empty sheet of at least this size, whose canvas is cut to it.</summary>
    public SKSurface Take(SKSizeI size)
    {
        isUsed = true;
        if (!free.TryPop(out var sheet) || !HasRoom(sheet))
        {
            sheet?.Dispose();
            // What grows needs no new one in each frame.
            const int step = 256;
            var width = (size.Width / step + 1) * step;
            var height = (size.Height / step + 1) * step;
            sheet = SKSurface.Create(new SKImageInfo(width, height, SKImageInfo.PlatformColorType, SKAlphaType.Premul));
        }

        sheet.Canvas.Save();
        sheet.Canvas.ClipRect(SKRect.Create(size.Width, size.Height));
        sheet.Canvas.Clear();
        return sheet;

        bool HasRoom(SKSurface old)
        {
            var bounds = old.Canvas.DeviceClipBounds;
            return bounds.Width >= size.Width && bounds.Height >= size.Height;
        }
    }

    public void GiveBack(SKSurface sheet)
    {
        sheet.Canvas.RestoreToCount(1);
        sheet.Canvas.ResetMatrix();
        free.Push(sheet);
    }

    /// <summary>Called after each picture: when nothing fades any more, the memory goes back.</summary>
    public void Tidy()
    {
        while (!isUsed && free.TryPop(out var sheet))
            sheet.Dispose();
        isUsed = false;
    }
}
