using System.Buffers;
using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>
/// Writes an MP4 film. Its pictures are coded on a thread of their own.
/// Pictures and sound may come from different threads; what comes after <see cref="Finish"/> is ignored.
/// The file appears under its name once it is whole, and never when the film is disposed before.
/// </summary>
public sealed class FilmWriter : IDisposable
{
    const int MaxWaitingFrames = 4;

    /// <summary>How far sound and clock may part, in seconds, before the sound is put right.</summary>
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

    /// <exception cref="IOException">The file can't be made.</exception>
    public FilmWriter(string path, FilmFormat format)
    {
        format.Check();
        this.format = format;
        if (format.HasSound)
            aac = AacWriter.Open(format.SoundRate, format.Channels, WriteSound);
        HasSound = aac != null;
        file = new Mp4Writer(path, format, HasSound);
        encoding = Task.Factory.StartNew(EncodeFrames, TaskCreationOptions.LongRunning);
    }

    /// <summary>False in a silent film, and where this machine can't write sound.</summary>
    public bool HasSound { get; }

    /// <summary>How many pictures of a live film were left out.</summary>
    public int DroppedFrameCount { get; private set; }

    /// <param name="pixels">Rows without gaps, from the top. They are copied.</param>
    /// <param name="time">When it is shown; the first picture's time is the film's beginning.</param>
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

    /// <summary>
    /// Adds sound. Gaps against the clock are filled with silence and overlaps cut,
    /// so that it never parts from the pictures.
    /// </summary>
    /// <param name="samples">The channels' samples by turns, from -1 to 1.</param>
    /// <param name="time">That of the first one.</param>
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

    /// <summary>For a pause: the next sound is put right to the sample.</summary>
    public void RealignSound()
    {
        lock (gate)
            isSoundAligned = false;
    }

    /// <summary>Writes what is left and gives the file's path.</summary>
    /// <exception cref="IOException">The film couldn't be written, or has no picture.</exception>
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

    /// <summary>Takes no more. False when that was so.</summary>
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
        // Its memory takes a while, and whoever begins a film must not wait for that.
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
