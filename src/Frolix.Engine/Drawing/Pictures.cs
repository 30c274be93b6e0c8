using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Vector art as images, painted once for each size in pixels.
/// Drawing the vectors in every frame would take about ten times as long.
/// If the memory is full, the images that haven't been used for longest are removed.
/// </summary>
public static class Pictures
{
    static readonly Lock Gate = new();
    static readonly Dictionary<(string, int, int, SKRect), Entry> Entries = [];
    static readonly Dictionary<string, SKPath?> Icons = [];
    static long maxBytes = 160 << 20;
    static long usedBytes, useCount;

    /// <summary>The images that this thread must paint later. Null if it paints them immediately.</summary>
    [ThreadStatic]
    static List<Action>? postponed;

    /// <summary>Whether this thread is recording an image that is painted later.</summary>
    [ThreadStatic]
    static bool isRecording;

    /// <param name="paint">
    /// Paints the image. The first thread that needs the image calls this, and others wait for the result.
    /// </param>
    sealed class Entry(Func<SKImage> paint)
    {
        readonly Lazy<SKImage> image = new(paint);
        public long LastUse;

        public SKImage Image => image.Value;

        public bool IsPainted => image.IsValueCreated;
    }

    /// <summary>Sets the limit for the memory of all images: enough for about 12 screens in a window of this size.</summary>
    public static void SetMemoryLimit(int windowWidth, int windowHeight)
    {
        lock (Gate)
            maxBytes = Math.Clamp((64L << 20) + 12L * 4 * windowWidth * windowHeight, 160L << 20, 512L << 20);
    }

    /// <summary>Whether images can be added without others having to be removed soon.</summary>
    public static bool HasSpareMemory
    {
        get
        {
            lock (Gate)
                return usedBytes < maxBytes * 2 / 3;
        }
    }

    /// <summary>The names of all cached images, with the memory for all their sizes in bytes.</summary>
    public static IReadOnlyDictionary<string, long> MemoryByName
    {
        get
        {
            lock (Gate)
                return Entries.Keys.GroupBy(key => key.Item1).ToDictionary(sizes => sizes.Key, sizes => sizes.Sum(MemoryOf));
        }
    }

    /// <summary>
    /// Removes the images whose names begin with this prefix, such as "role/".
    /// They are painted again when they are needed.
    /// </summary>
    public static void Release(string prefix)
    {
        lock (Gate)
        {
            var released = Entries.Where(made =>
                made.Value.IsPainted && made.Key.Item1.StartsWith(prefix, StringComparison.Ordinal));
            foreach (var (key, entry) in released.ToList())
                Remove(key, entry);
        }
    }

    static long MemoryOf((string, int Width, int Height, SKRect) key) => (long)key.Width * key.Height * 4;

    static void Remove((string, int, int, SKRect) key, Entry entry)
    {
        Entries.Remove(key);
        usedBytes -= MemoryOf(key);
        // Callers draw an image immediately, and the canvas keeps a reference, so the image can be disposed.
        entry.Image.Dispose();
    }

    /// <summary>
    /// Runs code that draws, without showing anything. Returns the work that paints the missing images, for any thread.
    /// </summary>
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

    /// <summary>
    /// An image of this size that shows a part of vector art.
    /// The part is in the coordinates of the art. Null if there is no such art.
    /// </summary>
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

    /// <summary>An icon in this size in pixels. It is drawn in the colour of the paint.</summary>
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

    /// <summary>The image with this name and size. It is painted only once.</summary>
    public static SKImage Cached(
        string name, int width, int height, SKRect part,
        Action<SKCanvas> paint, SKColorType? colourType = null)
    {
        var key = (name, width, height, part);
        Entry? entry;
        lock (Gate)
            if (Entries.TryGetValue(key, out entry))
                entry.LastUse = ++useCount;

        // Stencils are quick to paint, so they are never postponed. Postponed images always have colours.
        if (postponed == null || colourType != null)
        {
            try
            {
                entry ??= AddEntry(key, new Entry(() => Paint(width, height, colourType, paint)));
                return entry.Image;
            }
            catch
            {
                // The next caller tries again.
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

    /// <summary>
    /// The image that <see cref="Cached"/> has painted for this name and size.
    /// Null if there is none, or if this thread only collects work.
    /// </summary>
    public static SKImage? Find(string name, int width, int height)
    {
        if (postponed != null)
            return null;
        lock (Gate)
            return Entries.TryGetValue((name, width, height, SKRect.Empty), out var entry) && entry.IsPainted
                ? entry.Image
                : null;
    }

    /// <summary>
    /// An image that is used several times in a larger picture.
    /// If the picture is painted later, this is only a recording of the strokes.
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
        using var surface = SKSurface.Create(
            new SKImageInfo(width, height, colourType ?? SKImageInfo.PlatformColorType, SKAlphaType.Premul));
        paint(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>
    /// Records the strokes of an image, which is quick, so that another thread can paint them.
    /// The returned image is empty, unless it is needed for another recording.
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

    /// <summary>The path of an icon, in a square of 256 × 256. Null if there is no such icon.</summary>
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
