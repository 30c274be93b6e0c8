using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Vector art as images, made once for each size in pixels: drawing the vectors every frame would cost about ten times as
/// much. The least recently used ones go when the store is full.
/// </summary>
static class Pictures
{
    const long MostBytes = 192 << 20;
    static readonly Lock Gate = new();
    static readonly Dictionary<(string, int, int, SKRect), Entry> Made = [];
    static readonly Dictionary<string, SKPath?> Icons = [];
    static long bytes, turn;

    sealed class Entry(SKImage image)
    {
        public readonly SKImage Image = image;
        public long LastUse;
    }

    /// <summary>This part of the art, in the coordinates of its box, drawn to fill an image of this size.</summary>
    public static SKImage? Image(string name, int width, int height, SKRect part)
    {
        if (width <= 0 || height <= 0 || VectorArt.Get(name) is not { } art)
            return null;
        return Cached(name, width, height, part, canvas =>
        {
            canvas.Scale(width / part.Width, height / part.Height);
            canvas.Translate(-part.Left, -part.Top);
            canvas.DrawPicture(art.Picture);
        });
    }

    /// <summary>An icon of this many pixels that takes on the colour of the paint it is drawn with.</summary>
    public static SKImage? Stencil(string icon, int size) => Icon(icon) is not { } path ? null : Cached("stencil " + icon, size, size, SKRect.Empty, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true };
        canvas.Scale(size / 256f);
        canvas.DrawPath(path, paint);
    }, SKColorType.Alpha8);

    /// <summary>An image that is painted once for this name and size.</summary>
    public static SKImage Cached(string name, int width, int height, SKRect part, Action<SKCanvas> paint, SKColorType? colours = null)
    {
        lock (Gate)
        {
            if (!Made.TryGetValue((name, width, height, part), out var entry))
            {
                using var surface = SKSurface.Create(new SKImageInfo(width, height, colours ?? SKImageInfo.PlatformColorType, SKAlphaType.Premul));
                paint(surface.Canvas);
                entry = new Entry(surface.Snapshot());
                bytes += (long)width * height * 4;
                if (bytes > MostBytes)
                    Trim();
                Made[(name, width, height, part)] = entry;
            }
            entry.LastUse = ++turn;
            return entry.Image;
        }
    }

    static void Trim()
    {
        foreach (var (key, entry) in Made.OrderBy(m => m.Value.LastUse).ToList())
        {
            if (bytes < MostBytes / 2)
                return;
            Made.Remove(key);
            bytes -= (long)key.Item2 * key.Item3 * 4;
            // Whoever asks for an image draws it at once, and the canvas keeps what it draws.
            entry.Image.Dispose();
        }
    }

    /// <summary>The icon's one path, in a box of 256 × 256.</summary>
    public static SKPath? Icon(string name)
    {
        lock (Gate)
        {
            if (!Icons.TryGetValue(name, out var path))
                Icons[name] = path = VectorArt.FirstPath("icon/" + name);
            if (path == null)
                Assets.ReportMissing("icon", name);
            return path;
        }
    }
}
