namespace Frolix.Engine;

/// <summary>
/// Writes an MP4 file. The frames and the sound are written as they arrive.
/// At the end, the index with their positions is put before them, so that a browser can play the film while it loads.
/// </summary>
sealed class Mp4Writer : IDisposable
{
    /// <summary>Units of time per second, for the film and for its video track.</summary>
    const int FilmTimeScale = 1000, VideoTimeScale = 90000;

    /// <summary>The position of the index. Until the film is finished, the box with the frames begins here.</summary>
    const int IndexPosition = 28;

    readonly string path, unfinishedPath;
    readonly FilmFormat format;
    readonly FileStream file;
    readonly List<Sample> frames = [], soundFrames = [];
    bool isFinished;

    public Mp4Writer(string path, FilmFormat format)
    {
        this.path = path;
        unfinishedPath = path + ".part";
        this.format = format;
        file = new FileStream(unfinishedPath, FileMode.Create, FileAccess.ReadWrite, FileShare.Read, 1 << 16);

        var boxes = new Mp4Boxes();
        boxes.WriteBox("ftyp", () =>
        {
            boxes.WriteText("isom");
            boxes.WriteInt(512);
            boxes.WriteText("isomavc1mp41");
        });
        WriteFrameBoxHeader(boxes, 0);
        file.Write(boxes.Bytes);
    }

    /// <param name="time">The time since the first frame.</param>
    public void AddFrame(ReadOnlySpan<byte> data, TimeSpan time, bool isKey)
    {
        var frameTime = (long)Math.Round(time.TotalSeconds * VideoTimeScale);
        Add(frames, data, frames.Count == 0 ? frameTime : Math.Max(frameTime, frames[^1].Time + 1), isKey);
    }

    /// <summary>Adds an AAC frame, which has 1024 samples per channel.</summary>
    public void AddSound(ReadOnlySpan<byte> data) => Add(soundFrames, data, soundFrames.Count * AacWriter.FrameSamples, true);

    /// <summary>Completes the file and gives it its final name.</summary>
    public string Finish()
    {
        var frameBoxLength = file.Position - IndexPosition;
        var indexLength = CreateIndex(0).Bytes.Length;
        MoveFrames(frameBoxLength, indexLength);

        file.Position = IndexPosition;
        file.Write(CreateIndex(indexLength).Bytes);
        var frameBox = new Mp4Boxes();
        WriteFrameBoxHeader(frameBox, frameBoxLength);
        file.Write(frameBox.Bytes);

        file.Flush(true);
        file.Dispose();
        File.Move(unfinishedPath, path, overwrite: true);
        isFinished = true;
        return path;
    }

    static void WriteFrameBoxHeader(Mp4Boxes boxes, long length)
    {
        boxes.WriteInt(1);
        boxes.WriteText("mdat");
        boxes.WriteLong(length);
    }

    /// <summary>Moves all frames towards the end of the file, beginning with the last ones.</summary>
    void MoveFrames(long length, int distance)
    {
        var part = new byte[1 << 20];
        while (length > 0)
        {
            var size = (int)Math.Min(part.Length, length);
            length -= size;
            file.Position = IndexPosition + length;
            file.ReadExactly(part, 0, size);
            file.Position = IndexPosition + length + distance;
            file.Write(part, 0, size);
        }
    }

    /// <param name="distance">
    /// By how many bytes <see cref="MoveFrames"/> moves the frames. The length of the index doesn't depend on it.
    /// </param>
    Mp4Boxes CreateIndex(int distance)
    {
        var videoLength = frames[^1].Time - frames[0].Time + FrameDuration;
        var soundLength = soundFrames.Count * (long)AacWriter.FrameSamples;
        var videoLengthInFilm = videoLength * FilmTimeScale / VideoTimeScale;
        var soundLengthInFilm = format.HasSound
            ? Math.Max(0, soundLength - AacWriter.FrameSamples) * FilmTimeScale / format.SoundRate
            : 0;

        var boxes = new Mp4Boxes();
        boxes.WriteBox("moov", () =>
        {
            boxes.WriteBox("mvhd", 0, () =>
            {
                boxes.WriteLong(0);
                boxes.WriteInt(FilmTimeScale);
                boxes.WriteInt((int)Math.Max(videoLengthInFilm, soundLengthInFilm));
                boxes.WriteInt(0x10000);
                boxes.WriteShort(0x100);
                boxes.WriteZeros(10);
                boxes.WriteIdentityMatrix();
                boxes.WriteZeros(24);
                boxes.WriteInt(3);
            });
            new Mp4Track(boxes, 1, Moved(frames), VideoTimeScale, videoLength, videoLengthInFilm).WriteVideo(format, FrameDuration);
            if (soundFrames.Count > 0)
                new Mp4Track(boxes, 2, Moved(soundFrames), format.SoundRate, soundLength, soundLengthInFilm).WriteSound(format);
        });
        return boxes;

        List<Sample> Moved(List<Sample> samples) =>
            [.. samples.Select(sample => sample with { Position = sample.Position + distance })];
    }

    public void Dispose()
    {
        file.Dispose();
        if (!isFinished)
            File.Delete(unfinishedPath);
    }

    int FrameDuration => (int)(VideoTimeScale / format.FrameRate);

    void Add(List<Sample> to, ReadOnlySpan<byte> data, long time, bool isKey)
    {
        to.Add(new Sample(file.Position, data.Length, time, isKey));
        file.Write(data);
    }

    /// <summary>A video frame or an AAC frame.</summary>
    /// <param name="Position">The position in the file.</param>
    public readonly record struct Sample(long Position, int Size, long Time, bool IsKey);
}
