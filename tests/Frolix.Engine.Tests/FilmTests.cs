using System.Text;
using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class FilmTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-film").FullName;

    public void Dispose() => Directory.Delete(folder, true);

    [Theory]
    [InlineData(114, 98, false)]
    [InlineData(322, 178, true)]
    [InlineData(640, 1000, false)]
    public async Task A_film_shows_the_frames_that_were_added(int width, int height, bool isBlueFirst)
    {
        var format = new FilmFormat(width, height)
        {
            KeyInterval = .5,
            PixelFormat = isBlueFirst ? SKColorType.Bgra8888 : SKColorType.Rgba8888,
        };
        var path = Path.Combine(folder, "film.mp4");
        using var drawing = new GrowingDrawing(format);
        List<byte[]> frames = [];

        using (var film = new FilmWriter(path, format))
        {
            for (var i = 0; i < 40; i++)
            {
                frames.Add(drawing.Next(isNewScene: i == 25));
                film.AddFrame(frames[i], TimeSpan.FromSeconds(5 + i / 30.0));
            }
            Assert.False(File.Exists(path));
            Assert.Equal(path, await film.Finish());
            film.AddFrame(frames[0], default);
        }
        Assert.Equal([path], Directory.GetFiles(folder));
        // Browsers can play the film while it loads, because the index comes first.
        var boxes = Encoding.Latin1.GetString(File.ReadAllBytes(path));
        Assert.InRange(boxes.IndexOf("moov"), 0, boxes.IndexOf("mdat"));

        using var reader = new FilmReader(path);
        Assert.Equal((width, height, 40), (reader.Width, reader.Height, reader.FrameCount));
        var pixels = new byte[width * height * 4];
        for (var i = 0; i < 40; i++)
        {
            Assert.Equal(i / 30.0, reader.NextTime!.Value.TotalSeconds, 3);
            Assert.True(reader.Read(pixels));
            AssertSimilar(frames[i], i);
        }
        Assert.False(reader.Read(pixels));

        foreach (var i in (int[])[31, 3, 17])
        {
            reader.Seek(TimeSpan.FromSeconds((i + .5) / 30));
            Assert.True(reader.Read(pixels));
            AssertSimilar(frames[i], i);
        }

        void AssertSimilar(byte[] expected, int frame)
        {
            double sum = 0;
            for (var i = 0; i < pixels.Length; i += 4)
                for (var channel = 0; channel < 3; channel++)
                    sum += Math.Pow(pixels[i + channel] - expected[i + (isBlueFirst ? 2 - channel : channel)], 2);
            var error = Math.Sqrt(sum / (pixels.Length * .75));
            Assert.True(error < 15, $"Picture {frame} differs by {error:F1}.");
        }
    }

    [Fact]
    public async Task A_film_of_a_growing_drawing_is_small_and_has_sound()
    {
        var format = new FilmFormat(1280, 640) { SoundRate = 48000 };
        using var drawing = new GrowingDrawing(format);
        using var film = new FilmWriter(Path.Combine(folder, "film.mp4"), format);
        Assert.True(film.HasSound);

        var tone = new float[1600];
        for (var i = 0; i < tone.Length; i++)
            tone[i] = .3f * MathF.Sin(i * MathF.Tau / 100);

        for (var i = 0; i < 60; i++)
        {
            film.AddFrame(drawing.Next(), TimeSpan.FromSeconds(i / 30.0));
            film.AddSound(tone, TimeSpan.FromSeconds(i / 30.0));
        }
        var path = await film.Finish();
        Assert.InRange(new FileInfo(path).Length, 20_000, 400_000);

        // The second half of the film's sound, and the silence after it.
        var clip = Mixer.CreateExcerpt(path, 1, 2);
        await clip.Load();
        Assert.Equal(2, clip.Length, .01);
        Assert.InRange(MaxSample(4_000), 8_000, 12_000);
        Assert.InRange(MaxSample(52_000), 0, 100);

        short MaxSample(int from) => clip.Decoded!.Data.Skip(2 * from).Take(80_000).Max();
    }

    [Fact]
    public async Task A_cancelled_film_leaves_no_file_and_a_film_without_frames_fails()
    {
        var format = new FilmFormat(64, 64);
        var path = Path.Combine(folder, "film.mp4");
        using (var film = new FilmWriter(path, format))
            film.AddFrame(new byte[64 * 64 * 4], default);
        using (var film = new FilmWriter(path, format))
            await Assert.ThrowsAsync<IOException>(film.Finish);
        Assert.Empty(Directory.GetFiles(folder));

        Assert.Throws<ArgumentException>(() => new FilmWriter(path, new FilmFormat(63, 64)));
        Assert.Throws<DirectoryNotFoundException>(() => new FilmWriter(Path.Combine(folder, "none", "film.mp4"), format));
    }

    [Fact]
    public async Task A_damaged_film_causes_no_unexpected_error()
    {
        var format = new FilmFormat(160, 96);
        using var drawing = new GrowingDrawing(format);
        using var film = new FilmWriter(Path.Combine(folder, "film.mp4"), format);
        for (var i = 0; i < 10; i++)
            film.AddFrame(drawing.Next(), TimeSpan.FromSeconds(i / 30.0));
        var data = await File.ReadAllBytesAsync(await film.Finish());

        var random = new Random(3);
        var path = Path.Combine(folder, "damaged.mp4");
        var pixels = new byte[160 * 96 * 4];
        var refused = 0;
        for (var i = 0; i < 300; i++)
        {
            byte[] damaged = [.. data];
            for (var j = 0; j < 4; j++)
                damaged[random.Next(damaged.Length)] = (byte)random.Next(256);
            await File.WriteAllBytesAsync(path, i % 10 == 0 ? damaged[..random.Next(damaged.Length)] : damaged);

            try
            {
                using var reader = new FilmReader(path);
                if (reader.Width * reader.Height == 160 * 96)
                    while (reader.Read(pixels)) { }
            }
            catch (Exception e) when (e is InvalidDataException or NotSupportedException)
            {
                refused++;
            }
        }
        Assert.InRange(refused, 100, 300);
    }

    /// <summary>A drawing that gets another stroke in each frame.</summary>
    sealed class GrowingDrawing : IDisposable
    {
        readonly Random random = new(7);
        readonly SKSurface surface;
        readonly int frameBytes;
        SKPoint penPosition;

        public GrowingDrawing(FilmFormat format)
        {
            var info = new SKImageInfo(format.Width, format.Height, format.PixelFormat, SKAlphaType.Opaque);
            surface = SKSurface.Create(info);
            surface.Canvas.Clear(SKColors.White);
            frameBytes = info.BytesSize;
            penPosition = new SKPoint(format.Width / 2f, format.Height / 2f);
        }

        public byte[] Next(bool isNewScene = false)
        {
            if (isNewScene)
                surface.Canvas.Clear(SKColors.DarkGreen);
            var bounds = surface.Canvas.DeviceClipBounds;
            var from = penPosition;
            var to = new SKPoint(random.Next(bounds.Width), random.Next(bounds.Height));
            penPosition += new SKPoint((to.X - penPosition.X) / 8, (to.Y - penPosition.Y) / 8);

            using var paint = new SKPaint
            {
                Color = new SKColor((uint)random.Next() | 0xFF000000),
                StrokeWidth = 8, StrokeCap = SKStrokeCap.Round,
            };
            surface.Canvas.DrawLine(from, penPosition, paint);
            using var pixels = surface.PeekPixels();
            return pixels.GetPixelSpan()[..frameBytes].ToArray();
        }

        public void Dispose() => surface.Dispose();
    }
}
