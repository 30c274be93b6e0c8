using System.Collections.Concurrent;
using System.Diagnostics;
using System.Globalization;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Shows a film of any kind by the program ffmpeg, where that is installed:
/// fitted into a picture of a given size, as time goes by. Its sound is a <see cref="SoundClip"/> of its own.
/// </summary>
public sealed class ForeignFilm : IDisposable
{
    const int Rate = 30, Ahead = 6;

    static readonly Lazy<string?> Program = new(() => (Environment.GetEnvironmentVariable("PATH") ?? "")
        .Split(Path.PathSeparator, StringSplitOptions.RemoveEmptyEntries)
        .Select(folder => Path.Combine(folder, OperatingSystem.IsWindows() ? "ffmpeg.exe" : "ffmpeg"))
        .FirstOrDefault(File.Exists));

    readonly SKImageInfo format;
    readonly double from;
    readonly Process process;
    readonly BlockingCollection<byte[]> pictures = new(Ahead);
    long shown;

    ForeignFilm(string program, string path, double from, int width, int height)
    {
        format = new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        this.from = from;
        string[] arguments =
        [
            "-nostdin", "-v", "quiet",
            "-ss", from.ToString(CultureInfo.InvariantCulture), "-i", "file:" + path, "-an", "-sn",
            "-vf", $"fps={Rate},scale={width}:{height}:force_original_aspect_ratio=decrease,pad={width}:{height}:-1:-1",
            "-f", "rawvideo", "-pix_fmt", "rgba", "-",
        ];
        process = Process.Start(new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true, CreateNoWindow = true })!;
        Task.Factory.StartNew(Read, TaskCreationOptions.LongRunning);
    }

    /// <summary>Null where it can't be shown.</summary>
    /// <param name="from">Seconds.</param>
    public static ForeignFilm? Open(string path, double from, int width, int height)
    {
        try
        {
            return Program.Value is { } program ? new ForeignFilm(program, path, from, width, height) : null;
        }
        catch (Exception e) when (e is System.ComponentModel.Win32Exception or IOException)
        {
            Log.Warning($"{path} can't be shown: {e.Message}");
            return null;
        }
    }

    /// <summary>The picture at a time of the film, for the caller to dispose; null while the one before stays.</summary>
    public SKImage? Take(double time)
    {
        byte[]? last = null;
        for (var wanted = (long)((time - from) * Rate); shown <= wanted && pictures.TryTake(out var next); shown++)
            last = next;
        return last == null ? null : SKImage.FromPixelCopy(format, last, format.RowBytes);
    }

    void Read()
    {
        try
        {
            var output = process.StandardOutput.BaseStream;
            for (var isWhole = true; isWhole;)
            {
                var picture = new byte[format.BytesSize];
                isWhole = output.ReadAtLeast(picture, picture.Length, throwOnEndOfStream: false) == picture.Length;
                if (isWhole)
                    pictures.Add(picture);
            }
        }
        catch (Exception e) when (e is InvalidOperationException or IOException)
        {
            // It was stopped.
        }
        process.Dispose();
    }

    public void Dispose()
    {
        // Whoever waits for room wakes up.
        pictures.CompleteAdding();
        try
        {
            process.Kill();
        }
        catch (InvalidOperationException)
        {
            // It has ended.
        }
    }
}
