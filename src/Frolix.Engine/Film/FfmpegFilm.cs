using System.Collections.Concurrent;
using System.Diagnostics;
using System.Globalization;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Shows a film of any kind by the program ffmpeg, where that is installed:
/// fitted into a picture of a given size, as time goes by. Its sound is a <see cref="SoundClip"/> of its own.
/// </summary>
public sealed class FfmpegFilm : IDisposable
{
    const int FrameRate = 30, MaxWaitingFrames = 6;

    static readonly Lazy<string?> ProgramPath = new(() => (Environment.GetEnvironmentVariable("PATH") ?? "")
        .Split(Path.PathSeparator, StringSplitOptions.RemoveEmptyEntries)
        .Select(folder => Path.Combine(folder, OperatingSystem.IsWindows() ? "ffmpeg.exe" : "ffmpeg"))
        .FirstOrDefault(File.Exists));

    readonly SKImageInfo format;
    readonly double startTime;
    readonly Process process;
    readonly BlockingCollection<byte[]> frames = new(MaxWaitingFrames);
    long takenFrames;

    FfmpegFilm(string program, string path, double startTime, int width, int height)
    {
        format = new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        this.startTime = startTime;
        string[] arguments =
        [
            "-nostdin", "-v", "quiet",
            "-ss", startTime.ToString(CultureInfo.InvariantCulture), "-i", "file:" + path, "-an", "-sn",
            "-vf", $"fps={FrameRate},scale={width}:{height}:force_original_aspect_ratio=decrease,pad={width}:{height}:-1:-1",
            "-f", "rawvideo", "-pix_fmt", "rgba", "-",
        ];
        process = Process.Start(new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true, CreateNoWindow = true })!;
        Task.Factory.StartNew(ReadFrames, TaskCreationOptions.LongRunning);
    }

    /// <summary>Null where it can't be shown.</summary>
    /// <param name="startTime">Seconds.</param>
    public static FfmpegFilm? Open(string path, double startTime, int width, int height)
    {
        try
        {
            return ProgramPath.Value is { } program ? new FfmpegFilm(program, path, startTime, width, height) : null;
        }
        catch (Exception e) when (e is System.ComponentModel.Win32Exception or IOException)
        {
            Log.Warning($"{path} can't be shown: {e.Message}");
            return null;
        }
    }

    /// <summary>The picture at a time of the film, for the caller to dispose; null while the one before stays.</summary>
    public SKImage? TakeFrame(double time)
    {
        byte[]? last = null;
        for (var targetFrame = (long)((time - startTime) * FrameRate); takenFrames <= targetFrame && frames.TryTake(out var next); takenFrames++)
            last = next;
        return last == null ? null : SKImage.FromPixelCopy(format, last, format.RowBytes);
    }

    void ReadFrames()
    {
        try
        {
            var output = process.StandardOutput.BaseStream;
            for (var isWhole = true; isWhole;)
            {
                var frame = new byte[format.BytesSize];
                isWhole = output.ReadAtLeast(frame, frame.Length, throwOnEndOfStream: false) == frame.Length;
                if (isWhole)
                    frames.Add(frame);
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
        frames.CompleteAdding();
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
