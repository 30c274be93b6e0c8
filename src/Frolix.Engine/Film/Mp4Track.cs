namespace Frolix.Engine;

/// <summary>Writes what a player must know of a film's pictures, or of its sound.</summary>
/// <param name="scale">Units of its time a second.</param>
/// <param name="length">In these units.</param>
/// <param name="shown">Its length in those of the film.</param>
sealed class Mp4Track(Mp4Boxes boxes, int number, List<Mp4Writer.Sample> samples, int scale, long length, long shown)
{
    /// <param name="lastTime">How long the last picture is shown.</param>
    public void WritePictures(FilmFormat format, int lastTime)
    {
        var sequence = H264Parameters.Sequence(format);
        var picture = H264Parameters.Picture;
        var times = samples.Select((sample, i) => i + 1 < samples.Count ? (int)(samples[i + 1].Time - sample.Time) : lastTime);
        Write("vide", format.Width, format.Height, 0, WriteHeader, times, WriteDescription);

        void WriteHeader() => boxes.Put("vmhd", 1, () => boxes.Zeros(8));

        void WriteDescription() => boxes.Put("avc1", () =>
        {
            boxes.Zeros(6);
            boxes.Short(1);
            boxes.Zeros(16);
            boxes.Short(format.Width);
            boxes.Short(format.Height);
            boxes.Int(0x480000);
            boxes.Int(0x480000);
            boxes.Int(0);
            boxes.Short(1);
            boxes.Zeros(32);
            boxes.Short(24);
            boxes.Short(-1);
            boxes.Put("avcC", () =>
            {
                boxes.Raw([1, sequence[1], sequence[2], sequence[3], 0xFF, 0xE1]);
                boxes.Short(sequence.Length);
                boxes.Raw(sequence);
                boxes.Raw([1]);
                boxes.Short(picture.Length);
                boxes.Raw(picture);
            });
        });
    }

    public void WriteSound(FilmFormat format)
    {
        var times = samples.Select(static _ => AacWriter.PartSamples);
        Write("soun", 0, 0, AacWriter.PartSamples, WriteHeader, times, WriteDescription);

        void WriteHeader() => boxes.Put("smhd", 0, () => boxes.Zeros(4));

        void WriteDescription() => boxes.Put("mp4a", () =>
        {
            var settings = 2 << 11 | Array.IndexOf(AacWriter.Rates, format.SoundRate) << 7 | format.Channels << 3;
            boxes.Zeros(6);
            boxes.Short(1);
            boxes.Zeros(8);
            boxes.Short(format.Channels);
            boxes.Short(16);
            boxes.Int(0);
            boxes.Short(format.SoundRate);
            boxes.Short(0);
            boxes.Put("esds", 0, () =>
            {
                boxes.Raw([3, 25, 0, 2, 0, 4, 17, 0x40, 0x15, 0, 0, 0]);
                boxes.Zeros(8);
                boxes.Raw([5, 2, (byte)(settings >> 8), (byte)settings, 6, 1, 2]);
            });
        });
    }

    /// <param name="skip">How much of the beginning is left out.</param>
    void Write(string kind, int width, int height, int skip, Action header, IEnumerable<int> times, Action description) =>
        boxes.Put("trak", () =>
        {
            boxes.Put("tkhd", 3, () =>
            {
                boxes.Long(0);
                boxes.Int(number);
                boxes.Int(0);
                boxes.Int((int)shown);
                boxes.Zeros(12);
                boxes.Short(width > 0 ? 0 : 0x100);
                boxes.Short(0);
                boxes.Upright();
                boxes.Int(width << 16);
                boxes.Int(height << 16);
            });
            if (skip > 0)
                boxes.Put("edts", () => boxes.Put("elst", 0, () => Ints(1, (int)shown, skip, 0x10000)));
            boxes.Put("mdia", () =>
            {
                boxes.Put("mdhd", 0, () => Ints(0, 0, scale, (int)length, 0x55C40000));
                boxes.Put("hdlr", 0, () =>
                {
                    boxes.Int(0);
                    boxes.Text(kind);
                    boxes.Zeros(13);
                });
                boxes.Put("minf", () =>
                {
                    header();
                    boxes.Put("dinf", () => boxes.Put("dref", 0, () =>
                    {
                        boxes.Int(1);
                        boxes.Put("url ", 1, static () => { });
                    }));
                    boxes.Put("stbl", () => WriteSamples(times, description));
                });
            });
        });

    void WriteSamples(IEnumerable<int> times, Action description)
    {
        boxes.Put("stsd", 0, () =>
        {
            boxes.Int(1);
            description();
        });

        List<(int Count, int Time)> runs = [];
        foreach (var time in times)
        {
            if (runs.Count > 0 && runs[^1].Time == time)
                runs[^1] = (runs[^1].Count + 1, time);
            else
                runs.Add((1, time));
        }
        boxes.Put("stts", 0, () => Ints([runs.Count, .. runs.SelectMany(static run => (int[])[run.Count, run.Time])]));

        int[] keys = [.. Enumerable.Range(1, samples.Count).Where(i => samples[i - 1].IsKey)];
        if (keys.Length < samples.Count)
            boxes.Put("stss", 0, () => Ints([keys.Length, .. keys]));

        boxes.Put("stsc", 0, () => Ints(1, 1, 1, 1));
        boxes.Put("stsz", 0, () => Ints([0, samples.Count, .. samples.Select(static sample => sample.Size)]));
        boxes.Put("co64", 0, () =>
        {
            boxes.Int(samples.Count);
            foreach (var sample in samples)
                boxes.Long(sample.Position);
        });
    }

    void Ints(params ReadOnlySpan<int> values)
    {
        foreach (var value in values)
            boxes.Int(value);
    }
}
