namespace Frolix.Engine;

/// <summary>Writes the file of a film: first the pictures and the sound as they come, then where each of them lies.</summary>
sealed class Mp4Writer : IDisposable
{
    /// <summary>Units of time a second, for the film and for its pictures.</summary>
    const int FilmScale = 1000, PictureScale = 90000;

    const int SizeAt = 36;

    readonly string path, unfinished;
    readonly FilmFormat format;
    readonly bool hasSound;
    readonly FileStream file;
    readonly List<Sample> pictures = [], sounds = [];
    bool isWhole;

    public Mp4Writer(string path, FilmFormat format, bool hasSound)
    {
        this.path = path;
        unfinished = path + ".part";
        this.format = format;
        this.hasSound = hasSound;
        file = new FileStream(unfinished, FileMode.Create, FileAccess.ReadWrite, FileShare.Read, 1 << 16);

        var boxes = new Mp4Boxes();
        boxes.Put("ftyp", () =>
        {
            boxes.Text("isom");
            boxes.Int(512);
            boxes.Text("isomavc1mp41");
        });
        boxes.Int(1);
        boxes.Text("mdat");
        boxes.Long(0);
        file.Write(boxes.Bytes);
    }

    /// <param name="time">Since the first one.</param>
    public void AddPicture(ReadOnlySpan<byte> data, TimeSpan time, bool isKey)
    {
        var at = (long)Math.Round(time.TotalSeconds * PictureScale);
        Add(pictures, data, pictures.Count == 0 ? at : Math.Max(at, pictures[^1].Time + 1), isKey);
    }

    /// <summary>Adds the next 1024 samples of the sound.</summary>
    public void AddSound(ReadOnlySpan<byte> data) => Add(sounds, data, sounds.Count * AacWriter.PartSamples, true);

    /// <summary>Completes the file and gives it its name.</summary>
    public string Finish()
    {
        var end = file.Position;
        var pictureLength = pictures[^1].Time - pictures[0].Time + PictureTime;
        var soundLength = hasSound ? sounds.Count * (long)AacWriter.PartSamples : 0;
        var shown = pictureLength * FilmScale / PictureScale;
        var heard = hasSound ? Math.Max(0, soundLength - AacWriter.PartSamples) * FilmScale / format.SoundRate : 0;

        var boxes = new Mp4Boxes();
        boxes.Put("moov", () =>
        {
            boxes.Put("mvhd", 0, () =>
            {
                boxes.Long(0);
                boxes.Int(FilmScale);
                boxes.Int((int)Math.Max(shown, heard));
                boxes.Int(0x10000);
                boxes.Short(0x100);
                boxes.Zeros(10);
                boxes.Upright();
                boxes.Zeros(24);
                boxes.Int(3);
            });
            new Mp4Track(boxes, 1, pictures, PictureScale, pictureLength, shown).WritePictures(format, PictureTime);
            if (sounds.Count > 0)
                new Mp4Track(boxes, 2, sounds, format.SoundRate, soundLength, heard).WriteSound(format);
        });
        file.Write(boxes.Bytes);

        boxes = new Mp4Boxes();
        boxes.Long(end - SizeAt + 8);
        file.Position = SizeAt;
        file.Write(boxes.Bytes);

        file.Flush(true);
        file.Dispose();
        File.Move(unfinished, path, overwrite: true);
        isWhole = true;
        return path;
    }

    public void Dispose()
    {
        file.Dispose();
        if (!isWhole)
            File.Delete(unfinished);
    }

    int PictureTime => (int)(PictureScale / format.Rate);

    void Add(List<Sample> to, ReadOnlySpan<byte> data, long time, bool isKey)
    {
        to.Add(new Sample(file.Position, data.Length, time, isKey));
        file.Write(data);
    }

    /// <summary>A picture, or a part of the sound.</summary>
    /// <param name="Position">In the file.</param>
    public readonly record struct Sample(long Position, int Size, long Time, bool IsKey);
}
