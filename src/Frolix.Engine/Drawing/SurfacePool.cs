using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Where the processor draws what fades as one picture.
/// The canvas's own layers would ask the system for new memory in every frame, which takes longer than the drawing.
/// </summary>
sealed class SurfacePool
{
    readonly Stack<SKSurface> freeSurfaces = new();
    bool wasUsed;

    /// <summary>An empty sheet of at least this size, whose canvas is cut to it.</summary>
    public SKSurface Take(SKSizeI size)
    {
        wasUsed = true;
        if (!freeSurfaces.TryPop(out var surface) || !IsLargeEnough(surface))
        {
            surface?.Dispose();
            // What grows needs no new one in each frame.
            const int step = 256;
            var width = (size.Width / step + 1) * step;
            var height = (size.Height / step + 1) * step;
            surface = SKSurface.Create(new SKImageInfo(width, height, SKImageInfo.PlatformColorType, SKAlphaType.Premul));
        }

        surface.Canvas.Save();
        surface.Canvas.ClipRect(SKRect.Create(size.Width, size.Height));
        surface.Canvas.Clear();
        return surface;

        bool IsLargeEnough(SKSurface old)
        {
            var bounds = old.Canvas.DeviceClipBounds;
            return bounds.Width >= size.Width && bounds.Height >= size.Height;
        }
    }

    public void Return(SKSurface surface)
    {
        surface.Canvas.RestoreToCount(1);
        surface.Canvas.ResetMatrix();
        freeSurfaces.Push(surface);
    }

    /// <summary>Called after each picture: when nothing fades any more, the memory goes back.</summary>
    public void FreeUnused()
    {
        while (!wasUsed && freeSurfaces.TryPop(out var surface))
            surface.Dispose();
        wasUsed = false;
    }
}
