using System.Collections.Concurrent;
using System.Diagnostics;
using System.Globalization;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Shows any kind of film with the program ffmpeg, if it is installed.
/// The frames are scaled to fit the given size. To play the film's sound, use a <see cref="SoundClip"/>.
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
        process = Process.Start(
            new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true, CreateNoWindow = true })!;
        Task.Factory.StartNew(ReadFrames, TaskCreationOptions.LongRunning);
    }

    /// <summary>Null if the film can't be shown.</summary>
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

    /// <summary>
    /// Returns the frame at this time of the film, in seconds. The caller must dispose it.
    /// Null if there is no new frame since the last call.
    /// </summary>
    public SKImage? TakeFrame(double time)
    {
        byte[]? last = null;
        for (var targetFrame = (long)((time - startTime) * FrameRate);
            takenFrames <= targetFrame && frames.TryTake(out var next);
            takenFrames++)
        {
            last = next;
        }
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
            // The film was disposed.
        }
        process.Dispose();
    }

    public void Dispose()
    {
        // Wakes ReadFrames if it is waiting for space.
        frames.CompleteAdding();
        try
        {
            process.Kill();
        }
        catch (InvalidOperationException)
        {
            // The process has already ended.
        }
    }
}
