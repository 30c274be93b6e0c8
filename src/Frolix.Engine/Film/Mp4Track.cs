/*
 * Builds one "trak" box of an MP4 index. WriteVideo and WriteSound prepare what differs between
 * the two kinds, a header, the durations and a sample description, and hand them to WriteTrack.
 * WriteTrack writes the nested boxes, calls those callbacks at their places and leaves the tables
 * to WriteSampleTable. Everything goes straight into the shared boxes, so the order of calls is
 * the order of bytes. Sample positions are written unchanged and must already be the final ones.
 */
namespace Frolix.Engine;

/// <summary>Writes the description of a film's video or sound track.</summary>
/// <param name="timeScale">The track's units of time per second.</param>
/// <param name="length">The length in the track's units.</param>
/// <param name="filmLength">The length in the film's units, which are milliseconds.</param>
sealed class Mp4Track(Mp4Boxes boxes, int number, List<Mp4Writer.Sample> samples, int timeScale, long length, long filmLength)
{
    /// <param name="lastDuration">How long the last frame is shown, in the track's units.</param>
    public void WriteVideo(FilmFormat format, int lastDuration)
    {
        var sequence = H264Parameters.CreateSequenceParameters(format);
        var picture = H264Parameters.PictureParameters;
        // A frame lasts until the next one begins, and the last has no successor. Times 0, 3000
        // and 6003 with a last duration of 3000 give 3000, 3003 and 3000.
        var durations = samples.Select((sample, i) =>
            i + 1 < samples.Count ? (int)(samples[i + 1].Time - sample.Time) : lastDuration);
        WriteTrack("vide", format.Width, format.Height, 0, WriteHeader, durations, WriteDescription);

        void WriteHeader() => boxes.WriteBox("vmhd", 1, () => boxes.WriteZeros(8));

        void WriteDescription() => boxes.WriteBox("avc1", () =>
        {
            boxes.WriteZeros(6);
            boxes.WriteShort(1);
            boxes.WriteZeros(16);
            boxes.WriteShort(format.Width);
            boxes.WriteShort(format.Height);
            // The resolution is 16.16 fixed point: 72 * 65536 = 0x480000.
            boxes.WriteInt(0x480000);
            boxes.WriteInt(0x480000);
            boxes.WriteInt(0);
            boxes.WriteShort(1);
            boxes.WriteZeros(32);
            boxes.WriteShort(24);
            boxes.WriteShort(-1);
            boxes.WriteBox("avcC", () =>
            {
                // Profile, compatibility and level repeat bytes 1 to 3 of the sequence parameters,
                // after their unit header. The low two bits of 0xFF announce four-byte unit
                // lengths in the frame data, and the low five bits of 0xE1 announce one sequence
                // parameter set.
                boxes.WriteBytes([1, sequence[1], sequence[2], sequence[3], 0xFF, 0xE1]);
                boxes.WriteShort(sequence.Length);
                boxes.WriteBytes(sequence);
                boxes.WriteBytes([1]);
                boxes.WriteShort(picture.Length);
                boxes.WriteBytes(picture);
            });
        });
    }

    public void WriteSound(FilmFormat format)
    {
        var durations = samples.Select(static _ => AacWriter.FrameSamples);
        // The first AAC frame is skipped in playback. The caller's film length must already leave
        // it out, as Mp4Writer does.
        WriteTrack("soun", 0, 0, AacWriter.FrameSamples, WriteHeader, durations, WriteDescription);

        void WriteHeader() => boxes.WriteBox("smhd", 0, () => boxes.WriteZeros(4));

        void WriteDescription() => boxes.WriteBox("mp4a", () =>
        {
            // Packs five bits of object type, four of rate index and four of channels. Index 3
            // with two channels gives 4096 + 384 + 16 = 0x1190. The rate must be in the table,
            // because its index is what players read.
            var settings = 2 << 11 | Array.IndexOf(AacWriter.SampleRates, format.SoundRate) << 7 | format.Channels << 3;
            boxes.WriteZeros(6);
            boxes.WriteShort(1);
            boxes.WriteZeros(8);
            boxes.WriteShort(format.Channels);
            boxes.WriteShort(16);
            boxes.WriteInt(0);
            boxes.WriteShort(format.SoundRate);
            boxes.WriteShort(0);
            boxes.WriteBox("esds", 0, () =>
            {
                // The second number of each descriptor is its length, so these change with the
                // contents: 17 = 5 + 8 + 4 bytes, and 25 = 3 + 2 + 17 + 3.
                boxes.WriteBytes([3, 25, 0, 2, 0, 4, 17, 0x40, 0x15, 0, 0, 0]);
                boxes.WriteZeros(8);
                boxes.WriteBytes([5, 2, (byte)(settings >> 8), (byte)settings, 6, 1, 2]);
            });
        });
    }

    /// <param name="skippedLength">How much of the beginning is not played, in the track's units.</param>
    void WriteTrack(
        string kind, int width, int height, int skippedLength,
        Action writeHeader, IEnumerable<int> durations, Action writeDescription) =>
        boxes.WriteBox("trak", () =>
        {
            boxes.WriteBox("tkhd", 3, () =>
            {
                boxes.WriteLong(0);
                boxes.WriteInt(number);
                boxes.WriteInt(0);
                boxes.WriteInt((int)filmLength);
                boxes.WriteZeros(12);
                // Volume is 8.8 fixed point, so 0x100 is full volume. A track with a width is a
                // picture and gets none.
                boxes.WriteShort(width > 0 ? 0 : 0x100);
                boxes.WriteShort(0);
                boxes.WriteIdentityMatrix();
                boxes.WriteInt(width << 16);
                boxes.WriteInt(height << 16);
            });
            // One edit plays the track from skippedLength onwards at normal speed, 0x10000 being
            // 1.0 in fixed point.
            if (skippedLength > 0)
                boxes.WriteBox("edts", () => boxes.WriteBox("elst", 0, () => WriteInts(1, (int)filmLength, skippedLength, 0x10000)));
            boxes.WriteBox("mdia", () =>
            {
                // The length here includes any skipped beginning, unlike the film length above.
                // 0x55C4 packs the language "und" as 21, 14 and 4, in five bits each.
                boxes.WriteBox("mdhd", 0, () => WriteInts(0, 0, timeScale, (int)length, 0x55C40000));
                boxes.WriteBox("hdlr", 0, () =>
                {
                    boxes.WriteInt(0);
                    boxes.WriteText(kind);
                    boxes.WriteZeros(13);
                });
                boxes.WriteBox("minf", () =>
                {
                    writeHeader();
                    boxes.WriteBox("dinf", () => boxes.WriteBox("dref", 0, () =>
                    {
                        boxes.WriteInt(1);
                        // Flag 1 says that the samples are in the same file, so the box needs no
                        // address.
                        boxes.WriteBox("url ", 1, static () => { });
                    }));
                    boxes.WriteBox("stbl", () => WriteSampleTable(durations, writeDescription));
                });
            });
        });

    void WriteSampleTable(IEnumerable<int> durations, Action writeDescription)
    {
        boxes.WriteBox("stsd", 0, () =>
        {
            boxes.WriteInt(1);
            writeDescription();
        });

        // Equal neighbouring durations share one entry. 3000, 3000, 3003 becomes (2, 3000), (1,
        // 3003), written as 2, 2, 3000, 1, 3003.
        List<(int Count, int Duration)> runs = [];
        foreach (var duration in durations)
        {
            if (runs.Count > 0 && runs[^1].Duration == duration)
                runs[^1] = (runs[^1].Count + 1, duration);
            else
                runs.Add((1, duration));
        }
        boxes.WriteBox("stts", 0, () => WriteInts([runs.Count, .. runs.SelectMany(static run => (int[])[run.Count, run.Duration])]));

        // Samples are numbered from 1. Without this box, players take every sample for a key
        // frame, which is right for sound.
        int[] keys = [.. Enumerable.Range(1, samples.Count).Where(i => samples[i - 1].IsKey)];
        if (keys.Length < samples.Count)
            boxes.WriteBox("stss", 0, () => WriteInts([keys.Length, .. keys]));

        // One entry puts each sample in a chunk of its own, so the position table below needs
        // exactly one position per sample.
        boxes.WriteBox("stsc", 0, () => WriteInts(1, 1, 1, 1));
        boxes.WriteBox("stsz", 0, () => WriteInts([0, samples.Count, .. samples.Select(static sample => sample.Size)]));
        // Positions take eight bytes whatever their value. Mp4Writer relies on this when it
        // measures the index before it knows the final positions.
        boxes.WriteBox("co64", 0, () =>
        {
            boxes.WriteInt(samples.Count);
            foreach (var sample in samples)
                boxes.WriteLong(sample.Position);
        });
    }

    void WriteInts(params ReadOnlySpan<int> values)
    {
        foreach (var value in values)
            boxes.WriteInt(value);
    }
}
