using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Vector art as images, made once for each size in pixels: drawing the vectors every frame would cost about ten times as much.
/// The least recently used ones go when the store is full.
/// </summary>
public static class Pictures
{
    static readonly Lock Gate = new();
    static readonly Dictionary<(string, int, int, SKRect), Entry> Made = [];
    static readonly Dictionary<string, SKPath?> Icons = [];
    static long mostBytes = 160 << 20;
    static long bytes, turn;

    /// <summary>Where this thread notes what is still to be painted, instead of painting it; null when it needs the pictures now.</summary>
    [ThreadStatic]
    static List<Action>? later;

    /// <summary>Whether this thread is inside a picture that is painted later.</summary>
    [ThreadStatic]
    static bool isInside;

    /// <param name="paint">Makes the image. Whoever needs it first does so, and others wait for that one image only.</param>
    sealed class Entry(Func<SKImage> paint)
    {
        readonly Lazy<SKImage> image = new(paint);
        public long LastUse;

        public SKImage Image => image.Value;

        public bool IsMade => image.IsValueCreated;
    }

    /// <summary>Gives the store room for a street of screens in a window of this size.</summary>
    public static void MakeRoom(int width, int height)
    {
        lock (Gate)
            mostBytes = Math.Clamp((64L << 20) + 12L * 4 * width * height, 160L << 20, 512L << 20);
    }

    /// <summary>Whether more can be kept without anything having to go soon.</summary>
    public static bool HasRoom
    {
        get
        {
            lock (Gate)
                return bytes < mostBytes * 2 / 3;
        }
    }

    /// <summary>The art that is kept as images, with the bytes that these take in all their sizes.</summary>
    public static IReadOnlyDictionary<string, long> Kept
    {
        get
        {
            lock (Gate)
                return Made.Keys.GroupBy(key => key.Item1).ToDictionary(sizes => sizes.Key, sizes => sizes.Sum(Bytes));
        }
    }

    /// <summary>
    /// Lets go of the images of all art whose names begin so, such as "role/".
    /// They are painted again when they are needed.
    /// </summary>
    public static void Release(string folder)
    {
        lock (Gate)
        {
            var released = Made.Where(made => made.Value.IsMade && made.Key.Item1.StartsWith(folder, StringComparison.Ordinal));
            foreach (var (key, entry) in released.ToList())
                Drop(key, entry);
        }
    }

    static long Bytes((string, int Width, int Height, SKRect) key) => (long)key.Width * key.Height * 4;

    static void Drop((string, int, int, SKRect) key, Entry entry)
    {
        Made.Remove(key);
        bytes -= Bytes(key);
        // Whoever asks for an image draws it at once, and the canvas keeps what it draws.
        entry.Image.Dispose();
    }

    /// <summary>Runs drawing code that nobody sees, and returns what has to be painted for it: work for any thread.</summary>
    public static List<Action> Collect(Action draw)
    {
        later = [];
        try
        {
            draw();
            return later;
        }
        finally
        {
            later = null;
        }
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
    public static SKImage? Stencil(string icon, int size)
    {
        if (Icon(icon) is not { } path)
            return null;
        return Cached("stencil " + icon, size, size, SKRect.Empty, canvas =>
        {
            using var paint = new SKPaint { IsAntialias = true };
            canvas.Scale(size / 256f);
            canvas.DrawPath(path, paint);
        }, SKColorType.Alpha8);
    }

    /// <summary>An image that is painted once for this name and size.</summary>
    public static SKImage Cached(string name, int width, int height, SKRect part, Action<SKCanvas> paint, SKColorType? colours = null)
    {
        var key = (name, width, height, part);
        Entry? entry;
        lock (Gate)
            if (Made.TryGetValue(key, out entry))
                entry.LastUse = ++turn;

        // Stencils are quickly made, and can't be put off: an image that is yet to be painted has colours.
        if (later == null || colours != null)
        {
            try
            {
                entry ??= Keep(key, new Entry(() => Paint(width, height, colours, paint)));
                return entry.Image;
            }
            catch
            {
                // The next one to ask tries again.
                lock (Gate)
                    if (Made.Remove(key))
                        bytes -= (long)width * height * 4;
                throw;
            }
        }

        if (entry is { IsMade: true })
            return entry.Image;
        return Postpone(key, paint, isKnown: entry != null);
    }

    /// <summary>What <see cref="Cached"/> has painted before; null when it has not, or while others paint.</summary>
    public static SKImage? Find(string name, int width, int height)
    {
        if (later != null)
            return null;
        lock (Gate)
            return Made.TryGetValue((name, width, height, SKRect.Empty), out var entry) && entry.IsMade ? entry.Image : null;
    }

    /// <summary>
    /// A part of a larger picture that is painted once and used several times there.
    /// Painted ahead, others lay its strokes on, too.
    /// </summary>
    public static SKImage Part(int width, int height, Action<SKCanvas> paint) => later == null
        ? Paint(width, height, null, paint)
        : SKImage.FromPicture(Record(width, height, paint), new SKSizeI(width, height));

    static Entry Keep((string, int Width, int Height, SKRect) key, Entry entry)
    {
        lock (Gate)
        {
            if (Made.TryGetValue(key, out var other))
                return other;
            bytes += Bytes(key);
            if (bytes > mostBytes)
                Trim();
            entry.LastUse = ++turn;
            return Made[key] = entry;
        }
    }

    static SKImage Paint(int width, int height, SKColorType? colours, Action<SKCanvas> paint)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height, colours ?? SKImageInfo.PlatformColorType, SKAlphaType.Premul));
        paint(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>
    /// Notes the strokes only, which is quick, and leaves it to others to lay them on.
    /// What is returned for now can be drawn into another picture of this kind.
    /// </summary>
    static SKImage Postpone((string, int Width, int Height, SKRect) key, Action<SKCanvas> paint, bool isKnown)
    {
        var outer = isInside;
        if (isKnown && !outer)
            return Nothing;

        SKPicture strokes;
        isInside = true;
        try
        {
            strokes = Record(key.Width, key.Height, paint);
        }
        finally
        {
            isInside = outer;
        }

        if (outer)
            return SKImage.FromPicture(strokes, new SKSizeI(key.Width, key.Height));
        var entry = Keep(key, new Entry(() =>
        {
            using (strokes)
                return Paint(key.Width, key.Height, null, canvas => canvas.DrawPicture(strokes));
        }));
        later!.Add(() => _ = entry.Image);
        return Nothing;
    }

    static SKPicture Record(int width, int height, Action<SKCanvas> paint)
    {
        using var recorder = new SKPictureRecorder();
        paint(recorder.BeginRecording(SKRect.Create(width, height)));
        return recorder.EndRecording();
    }

    static readonly SKImage Nothing = SKImage.Create(new SKImageInfo(1, 1));

    static void Trim()
    {
        foreach (var (key, entry) in Made.Where(m => m.Value.IsMade).OrderBy(m => m.Value.LastUse).ToList())
        {
            if (bytes < mostBytes / 2)
                return;
            Drop(key, entry);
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
