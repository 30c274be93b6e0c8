using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Vector art as images, made once for each size in pixels: drawing the vectors every frame would cost about ten times as much.
/// The least recently used ones go when the store is full.
/// </summary>
public static class Pictures
{
    static readonly Lock Gate = new();
    static readonly Dictionary<(string, int, int, SKRect), Entry> Entries = [];
    static readonly Dictionary<string, SKPath?> Icons = [];
    static long maxBytes = 160 << 20;
    static long usedBytes, useCount;

    /// <summary>Where this thread notes what is still to be painted, instead of painting it; null when it needs the pictures now.</summary>
    [ThreadStatic]
    static List<Action>? postponed;

    /// <summary>Whether this thread is inside a picture that is painted later.</summary>
    [ThreadStatic]
    static bool isRecording;

    /// <param name="paint">Makes the image. Whoever needs it first does so, and others wait for that one image only.</param>
    sealed class Entry(Func<SKImage> paint)
    {
        readonly Lazy<SKImage> image = new(paint);
        public long LastUse;

        public SKImage Image => image.Value;

        public bool IsPainted => image.IsValueCreated;
    }

    /// <summary>Gives the store room for a street of screens in a window of this size.</summary>
    public static void SetMemoryLimit(int windowWidth, int windowHeight)
    {
        lock (Gate)
            maxBytes = Math.Clamp((64L << 20) + 12L * 4 * windowWidth * windowHeight, 160L << 20, 512L << 20);
    }

    /// <summary>Whether more can be kept without anything having to go soon.</summary>
    public static bool HasSpareMemory
    {
        get
        {
            lock (Gate)
                return usedBytes < maxBytes * 2 / 3;
        }
    }

    /// <summary>The art that is kept as images, with the bytes that these take in all their sizes.</summary>
    public static IReadOnlyDictionary<string, long> MemoryByName
    {
        get
        {
            lock (Gate)
                return Entries.Keys.GroupBy(key => key.Item1).ToDictionary(sizes => sizes.Key, sizes => sizes.Sum(MemoryOf));
        }
    }

    /// <summary>
    /// Lets go of the images of all art whose names begin so, such as "role/".
    /// They are painted again when they are needed.
    /// </summary>
    public static void Release(string prefix)
    {
        lock (Gate)
        {
            var released = Entries.Where(made => made.Value.IsPainted && made.Key.Item1.StartsWith(prefix, StringComparison.Ordinal));
            foreach (var (key, entry) in released.ToList())
                Remove(key, entry);
        }
    }

    static long MemoryOf((string, int Width, int Height, SKRect) key) => (long)key.Width * key.Height * 4;

    static void Remove((string, int, int, SKRect) key, Entry entry)
    {
        Entries.Remove(key);
        usedBytes -= MemoryOf(key);
        // Whoever asks for an image draws it at once, and the canvas keeps what it draws.
        entry.Image.Dispose();
    }

    /// <summary>Runs drawing code that nobody sees, and returns what has to be painted for it: work for any thread.</summary>
    public static List<Action> CollectWork(Action draw)
    {
        postponed = [];
        try
        {
            draw();
            return postponed;
        }
        finally
        {
            postponed = null;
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
    public static SKImage Cached(string name, int width, int height, SKRect part, Action<SKCanvas> paint, SKColorType? colourType = null)
    {
        var key = (name, width, height, part);
        Entry? entry;
        lock (Gate)
            if (Entries.TryGetValue(key, out entry))
                entry.LastUse = ++useCount;

        // Stencils are quickly made, and can't be put off: an image that is yet to be painted has colours.
        if (postponed == null || colourType != null)
        {
            try
            {
                entry ??= AddEntry(key, new Entry(() => Paint(width, height, colourType, paint)));
                return entry.Image;
            }
            catch
            {
                // The next one to ask tries again.
                lock (Gate)
                    if (Entries.Remove(key))
                        usedBytes -= (long)width * height * 4;
                throw;
            }
        }

        if (entry is { IsPainted: true })
            return entry.Image;
        return Postpone(key, paint, isKnown: entry != null);
    }

    /// <summary>What <see cref="Cached"/> has painted before; null when it has not, or while others paint.</summary>
    public static SKImage? Find(string name, int width, int height)
    {
        if (postponed != null)
            return null;
        lock (Gate)
            return Entries.TryGetValue((name, width, height, SKRect.Empty), out var entry) && entry.IsPainted ? entry.Image : null;
    }

    /// <summary>
    /// A part of a larger picture that is painted once and used several times there.
    /// Painted ahead, others lay its strokes on, too.
    /// </summary>
    public static SKImage CreatePart(int width, int height, Action<SKCanvas> paint) => postponed == null
        ? Paint(width, height, null, paint)
        : SKImage.FromPicture(RecordStrokes(width, height, paint), new SKSizeI(width, height));

    static Entry AddEntry((string, int Width, int Height, SKRect) key, Entry entry)
    {
        lock (Gate)
        {
            if (Entries.TryGetValue(key, out var existing))
                return existing;
            usedBytes += MemoryOf(key);
            if (usedBytes > maxBytes)
                Trim();
            entry.LastUse = ++useCount;
            return Entries[key] = entry;
        }
    }

    static SKImage Paint(int width, int height, SKColorType? colourType, Action<SKCanvas> paint)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height, colourType ?? SKImageInfo.PlatformColorType, SKAlphaType.Premul));
        paint(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>
    /// Notes the strokes only, which is quick, and leaves it to others to lay them on.
    /// What is returned for now can be drawn into another picture of this kind.
    /// </summary>
    static SKImage Postpone((string, int Width, int Height, SKRect) key, Action<SKCanvas> paint, bool isKnown)
    {
        var wasRecording = isRecording;
        if (isKnown && !wasRecording)
            return EmptyImage;

        SKPicture strokes;
        isRecording = true;
        try
        {
            strokes = RecordStrokes(key.Width, key.Height, paint);
        }
        finally
        {
            isRecording = wasRecording;
        }

        if (wasRecording)
            return SKImage.FromPicture(strokes, new SKSizeI(key.Width, key.Height));
        var entry = AddEntry(key, new Entry(() =>
        {
            using (strokes)
                return Paint(key.Width, key.Height, null, canvas => canvas.DrawPicture(strokes));
        }));
        postponed!.Add(() => _ = entry.Image);
        return EmptyImage;
    }

    static SKPicture RecordStrokes(int width, int height, Action<SKCanvas> paint)
    {
        using var recorder = new SKPictureRecorder();
        paint(recorder.BeginRecording(SKRect.Create(width, height)));
        return recorder.EndRecording();
    }

    static readonly SKImage EmptyImage = SKImage.Create(new SKImageInfo(1, 1));

    static void Trim()
    {
        foreach (var (key, entry) in Entries.Where(m => m.Value.IsPainted).OrderBy(m => m.Value.LastUse).ToList())
        {
            if (usedBytes < maxBytes / 2)
                return;
            Remove(key, entry);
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
