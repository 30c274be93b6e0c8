using System.Buffers;
using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>
/// Writes an MP4 film. A separate thread encodes the frames.
/// Frames and sound can come from different threads, and are ignored after <see cref="Finish"/>.
/// The file gets its name when it is complete. If the film is disposed before that, no file remains.
/// </summary>
public sealed class FilmWriter : IDisposable
{
    const int MaxWaitingFrames = 4;

    /// <summary>Seconds by which the sound may differ from the film's time before it is corrected.</summary>
    const double MaxSoundDrift = .04;

    readonly FilmFormat format;
    readonly BlockingCollection<Frame> frames = new(MaxWaitingFrames);
    readonly Mp4Writer file;
    readonly AacWriter? aac;
    readonly Task encoding;
    readonly Lock gate = new();
    TimeSpan? startedAt;
    long soundLength;
    bool isClosed, isSoundAligned;
    Exception? failure;

    /// <exception cref="IOException">The file can't be created.</exception>
    public FilmWriter(string path, FilmFormat format)
    {
        format.Check();
        this.format = format;
        file = new Mp4Writer(path, format);
        if (format.HasSound)
            aac = AacWriter.Open(format.SoundRate, format.Channels, WriteSound);
        HasSound = aac != null;
        encoding = Task.Factory.StartNew(EncodeFrames, TaskCreationOptions.LongRunning);
    }

    /// <summary>False for a silent film, or if this computer can't encode sound.</summary>
    public bool HasSound { get; }

    /// <summary>How many frames of a live film were dropped because the encoder was too slow.</summary>
    public int DroppedFrameCount { get; private set; }

    /// <param name="pixels">Rows from top to bottom, without gaps. They are copied.</param>
    /// <param name="time">When the frame is shown. The film starts at the time of its first frame.</param>
    public void AddFrame(ReadOnlySpan<byte> pixels, TimeSpan time)
    {
        if (pixels.Length < format.FrameBytes)
            throw new ArgumentException("The picture is too small.");
        lock (gate)
        {
            if (isClosed || failure != null)
                return;
            startedAt ??= time;
        }

        var copy = ArrayPool<byte>.Shared.Rent(format.FrameBytes);
        pixels[..format.FrameBytes].CopyTo(copy);
        var timeout = format.IsLive ? 0 : Timeout.Infinite;
        if (frames.TryAdd(new Frame(copy, time - startedAt.Value), timeout))
            return;
        DroppedFrameCount++;
        ArrayPool<byte>.Shared.Return(copy);
    }

    /// <summary>Adds sound, and keeps it in time with the frames: gaps are filled with silence, and overlaps are cut.</summary>
    /// <param name="samples">Interleaved samples of all channels, from -1 to 1.</param>
    /// <param name="time">The time of the first sample.</param>
    public void AddSound(ReadOnlySpan<float> samples, TimeSpan time)
    {
        lock (gate)
        {
            if (isClosed || aac == null || startedAt == null)
                return;

            var count = samples.Length / format.Channels;
            var missing = (long)((time - startedAt.Value).TotalSeconds * format.SoundRate) - soundLength;
            if (!isSoundAligned || Math.Abs(missing) > format.SoundRate * MaxSoundDrift)
            {
                if (missing <= -count)
                    return;
                if (missing < 0)
                    samples = samples[(int)(-missing * format.Channels)..];
                else
                    AddSilence(missing);
                isSoundAligned = true;
            }

            aac.Write(samples);
            soundLength += samples.Length / format.Channels;
        }
    }

    /// <summary>Aligns the next sound exactly with the film's time. Call this when a recording pauses or continues.</summary>
    public void RealignSound()
    {
        lock (gate)
            isSoundAligned = false;
    }

    /// <summary>Writes the remaining frames and returns the file's path.</summary>
    /// <exception cref="IOException">The film couldn't be written, or has no frame.</exception>
    public async Task<string> Finish()
    {
        if (!Close())
            throw new InvalidOperationException("The film has ended.");
        await encoding.ConfigureAwait(false);
        try
        {
            if (failure != null || startedAt == null)
                throw new IOException("The film couldn't be written.", failure);
            return file.Finish();
        }
        finally
        {
            Free();
        }
    }

    public void Dispose()
    {
        if (!Close())
            return;
        while (frames.TryTake(out var frame))
            ArrayPool<byte>.Shared.Return(frame.Pixels);
        encoding.Wait();
        Free();
    }

    /// <summary>Stops accepting frames and sound. False if the film was already closed.</summary>
    bool Close()
    {
        lock (gate)
        {
            if (isClosed)
                return false;
            isClosed = true;
            aac?.Dispose();
        }
        frames.CompleteAdding();
        return true;
    }

    void Free()
    {
        file.Dispose();
        frames.Dispose();
    }

    void AddSilence(long count)
    {
        soundLength += count;
        var silence = new float[1024 * format.Channels];
        for (; count > 0; count -= 1024)
            aac!.Write(silence.AsSpan(0, (int)Math.Min(count, 1024) * format.Channels));
    }

    void WriteSound(ReadOnlySpan<byte> frame)
    {
        lock (file)
            file.AddSound(frame);
    }

    void EncodeFrames()
    {
        List<byte> encoded = [];
        byte[] lastPixels = [];
        // Created here because it allocates a lot of memory, and the film's creator must not wait for that.
        H264Writer? h264 = null;
        foreach (var (pixels, time) in frames.GetConsumingEnumerable())
        {
            try
            {
                if (failure == null)
                {
                    encoded.Clear();
                    h264 ??= new H264Writer(format);
                    var isKey = h264.Write(pixels, lastPixels, encoded);
                    lock (file)
                        file.AddFrame(CollectionsMarshal.AsSpan(encoded), time, isKey);
                }
            }
            catch (Exception e)
            {
                failure = e;
            }

            ArrayPool<byte>.Shared.Return(lastPixels);
            lastPixels = pixels;
        }

        ArrayPool<byte>.Shared.Return(lastPixels);
        h264?.Dispose();
    }

    readonly record struct Frame(byte[] Pixels, TimeSpan Time);
}
