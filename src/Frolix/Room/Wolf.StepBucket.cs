using System.Buffers.Binary;
using Frolix.Framework;

namespace Frolix.Room;

partial class Wolf
{
    /// <summary>
    /// Drawing steps, packed for sending.
    /// Contains the number of steps (4 bytes), the time of the first one (8 bytes) and 18 bytes for each step.
    /// </summary>
    public sealed class StepBucket
    {
        const int CountSize = 4, TimeSize = 8;

        public List<Drawable.Step> steps = [];

        public byte[] marshal()
        {
            var start = steps.Count == 0 ? 0 : (long)steps[0].time;
            var bytes = new byte[CountSize + TimeSize + steps.Count * Step_Marshalled.Size];
            BinaryPrimitives.WriteInt32LittleEndian(bytes, steps.Count);
            BinaryPrimitives.WriteInt64LittleEndian(bytes.AsSpan(CountSize), start);
            for (var i = 0; i < steps.Count; i++)
                Step_Marshalled.FromStep(steps[i], start).Write(bytes.AsSpan(CountSize + TimeSize + i * Step_Marshalled.Size));
            return bytes;
        }

        /// <exception cref="InvalidDataException">The bytes contain fewer steps than their count.</exception>
        public static StepBucket unmarshal(byte[] bytes) => unmarshal(-1, bytes);

        /// <param name="readCount">
        /// The number of steps, if the bytes don't begin with it, for example in downloads. Otherwise -1.
        /// </param>
        /// <exception cref="InvalidDataException">The bytes contain fewer steps than the count.</exception>
        public static StepBucket unmarshal(int readCount, byte[] bytes)
        {
            var remainingBytes = bytes.AsSpan();
            if (readCount == -1 && remainingBytes.Length >= CountSize)
            {
                readCount = BinaryPrimitives.ReadInt32LittleEndian(remainingBytes);
                remainingBytes = remainingBytes[CountSize..];
            }
            if (readCount < 0 || GetRemainingBytesCountFromReadCount(readCount) > remainingBytes.Length)
                throw new InvalidDataException($"{readCount} steps in {bytes.Length} bytes");

            var start = BinaryPrimitives.ReadInt64LittleEndian(remainingBytes);
            var bucket = new StepBucket { steps = new(readCount) };
            for (var i = 0; i < readCount; i++)
                bucket.steps.Add(Step_Marshalled.Read(remainingBytes[(TimeSize + i * Step_Marshalled.Size)..]).ToStep(start));
            return bucket;
        }

        /// <summary>The size of a bucket without its count.</summary>
        public static long GetRemainingBytesCountFromReadCount(int readCount) =>
            TimeSize + (long)readCount * Step_Marshalled.Size;

        /// <summary>
        /// Merges the buckets of a drawing into one, and sets the replay times of its steps.
        /// Pauses between two buckets are shortened to the given maximum. Null if there are no buckets.
        /// </summary>
        /// <param name="readCounts">The number of steps in each bucket, if the buckets don't begin with it.</param>
        /// <exception cref="InvalidDataException">A bucket is damaged.</exception>
        public static StepBucket? Merge(List<int>? readCounts, List<byte[]> buckets, double ms_maxAllowedInterval)
        {
            if (buckets.Count == 0)
                return null;
            var merged = new StepBucket();
            for (var i = 0; i < buckets.Count; i++)
            {
                var steps = unmarshal(readCounts?[i] ?? -1, buckets[i]).steps;
                if (steps.Count == 0)
                    continue;
                var firstTime = steps[0].time;
                var replayStart = merged.steps.Count == 0
                    ? firstTime
                    : merged.steps[^1].replayTime + Math.Clamp(firstTime - merged.steps[^1].time, 0, ms_maxAllowedInterval);
                foreach (var step in steps)
                {
                    var replayTime = replayStart + step.time - firstTime;
                    if (merged.steps.Count > 0)
                        replayTime = Math.Max(replayTime, merged.steps[^1].replayTime);
                    merged.steps.Add(step with { replayTime = replayTime });
                }
            }
            return merged;
        }

        public double DurationMS() => steps.Count == 0 ? 0 : steps[^1].time - steps[0].time;

        public double ReplayDurationMS() => steps.Count == 0 ? 0 : steps[^1].replayTime - steps[0].replayTime;
    }

    /// <summary>A packed step. Each value keeps only the bits that fit.</summary>
    public struct Step_Marshalled
    {
        public const int Size = 18;

        public ushort x, y;
        public short x2, y2;
        public byte w, r, g, b;

        /// <summary>Milliseconds since the first step of the bucket.</summary>
        public ushort time;

        public short stroke;

        public static Step_Marshalled FromStep(Drawable.Step step, long startTime) => unchecked(new()
        {
            x = (ushort)step.x,
            y = (ushort)step.y,
            x2 = (short)step.x2,
            y2 = (short)step.y2,
            w = (byte)step.w,
            r = (byte)(int)(step.r * 255),
            g = (byte)(int)(step.g * 255),
            b = (byte)(int)(step.b * 255),
            time = (ushort)(long)(step.time - startTime),
            stroke = (short)step.stroke,
        });

        public readonly Drawable.Step ToStep(long startTime) => new()
        {
            x = x,
            y = y,
            x2 = x2,
            y2 = y2,
            w = w,
            r = r / 255f,
            g = g / 255f,
            b = b / 255f,
            time = startTime + time,
            stroke = stroke,
        };

        internal readonly void Write(Span<byte> bytes)
        {
            BinaryPrimitives.WriteUInt16LittleEndian(bytes, x);
            BinaryPrimitives.WriteUInt16LittleEndian(bytes[2..], y);
            BinaryPrimitives.WriteInt16LittleEndian(bytes[4..], x2);
            BinaryPrimitives.WriteInt16LittleEndian(bytes[6..], y2);
            bytes[8] = w;
            bytes[9] = r;
            bytes[10] = g;
            bytes[11] = b;
            // Two bytes are unused.
            BinaryPrimitives.WriteUInt16LittleEndian(bytes[14..], time);
            BinaryPrimitives.WriteInt16LittleEndian(bytes[16..], stroke);
        }

        internal static Step_Marshalled Read(ReadOnlySpan<byte> bytes) => new()
        {
            x = BinaryPrimitives.ReadUInt16LittleEndian(bytes),
            y = BinaryPrimitives.ReadUInt16LittleEndian(bytes[2..]),
            x2 = BinaryPrimitives.ReadInt16LittleEndian(bytes[4..]),
            y2 = BinaryPrimitives.ReadInt16LittleEndian(bytes[6..]),
            w = bytes[8],
            r = bytes[9],
            g = bytes[10],
            b = bytes[11],
            time = BinaryPrimitives.ReadUInt16LittleEndian(bytes[14..]),
            stroke = BinaryPrimitives.ReadInt16LittleEndian(bytes[16..]),
        };
    }
}
