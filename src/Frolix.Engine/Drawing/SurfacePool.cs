using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// The surfaces for widgets that fade as one picture, if the processor draws instead of a graphics card.
/// The canvas's own layers would need new memory in every frame, which takes longer than the drawing.
/// </summary>
sealed class SurfacePool
{
    readonly Stack<SKSurface> freeSurfaces = new();
    bool wasUsed;

    /// <summary>An empty surface of at least this size. Drawing outside of the size is cut off.</summary>
    public SKSurface Take(SKSizeI size)
    {
        wasUsed = true;
        if (!freeSurfaces.TryPop(out var surface) || !IsLargeEnough(surface))
        {
            surface?.Dispose();
            // Rounded up, so that a growing widget doesn't need a new surface in every frame.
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

    /// <summary>Called after each picture. Frees the memory if no widget has faded in this picture.</summary>
    public void FreeUnused()
    {
        while (!wasUsed && freeSurfaces.TryPop(out var surface))
            surface.Dispose();
        wasUsed = false;
    }
}
