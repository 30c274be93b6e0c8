/*
 * Turns the length-prefixed units of one frame into a YUV picture, and that into pixels. The
 * constructor gets the size from the parameter sets; after that, Read decodes a frame and CopyTo
 * converts the latest one. Read checks how the units divide the picture into slices, then gives
 * each unit to a SliceReader in parallel, all with this reader and so with the same Macroblocks,
 * Frame and LastFrame. Frames must come in their order in the film, since Read keeps the last one
 * for the next.
 */
using System.Buffers.Binary;

namespace Frolix.Engine;

/// <summary>Decodes the H.264 of <see cref="H264Writer"/>, and refuses any other.</summary>
sealed unsafe class H264Reader : IDisposable
{
    bool hasKeyFrame;

    /// <exception cref="NotSupportedException">Another program encoded the film.</exception>
    public H264Reader(ReadOnlySpan<byte> sequence, ReadOnlySpan<byte> picture)
    {
        (Width, Height) = H264Parameters.Read(sequence, picture);
        Frame = new YuvFrame(Width, Height);
        LastFrame = new YuvFrame(Width, Height);
        Macroblocks = new MacroblockGrid(Frame.Stride / 16, Frame.Height / 16);
    }

    public int Width { get; }

    public int Height { get; }

    internal MacroblockGrid Macroblocks { get; }

    internal YuvFrame Frame { get; private set; }

    /// <summary>
    /// Read swaps this with Frame before decoding, so the two buffers are reused and no picture is
    /// copied.
    /// </summary>
    internal YuvFrame LastFrame { get; private set; }

    /// <summary>Decodes the next frame. The first frame must be a key frame.</summary>
    /// <exception cref="InvalidDataException">The film is damaged.</exception>
    public void Read(ReadOnlySpan<byte> data)
    {
        // The units are copied to arrays because a lambda can't capture a span.
        List<byte[]> units = [];
        while (data.Length > 4)
        {
            var size = BinaryPrimitives.ReadInt32BigEndian(data);
            Require(size > 0 && size <= data.Length - 4);
            units.Add(data.Slice(4, size).ToArray());
            data = data[(4 + size)..];
        }
        Require(units.Count > 0);

        const int TypeMask = 31, KeySlice = 5, OtherSlice = 1;
        var isKey = (units[0][0] & TypeMask) == KeySlice;
        Require(isKey || hasKeyFrame);
        hasKeyFrame = true;
        (Frame, LastFrame) = (LastFrame, Frame);

        // The total at the end closes the last slice: with 8 columns and 10 rows, slices at 0 and
        // 40 give 0, 40, 80, thus rows 0 to 4 and 5 to 9.
        int[] starts = [.. units.Select(FirstMacroblock), Macroblocks.Columns * Macroblocks.Rows];
        Require(starts[0] == 0);
        var expectedType = isKey ? KeySlice : OtherSlice;
        for (var i = 0; i < units.Count; i++)
        {
            // Slices must begin at the left edge and ascend, so that each has at least one row and
            // no two threads get the same row.
            Require(starts[i] % Macroblocks.Columns == 0
                && starts[i] < starts[i + 1]
                && (units[i][0] & TypeMask) == expectedType);
        }

        try
        {
            Parallel.For(0, units.Count, i =>
                new SliceReader(this, starts[i] / Macroblocks.Columns, starts[i + 1] / Macroblocks.Columns).Read(units[i], isKey));
        }
        catch (AggregateException e)
        {
            throw new InvalidDataException("The film is damaged.", e.InnerException);
        }

        static int FirstMacroblock(byte[] unit)
        {
            var bits = new BitReader(unit.AsSpan(0, Math.Min(unit.Length, 16)));
            bits.Skip(8);
            return bits.ReadUnsigned();
        }

        static void Require(bool isValid)
        {
            if (!isValid)
                throw new InvalidDataException("The film is damaged.");
        }
    }

    /// <summary>Converts the frame to pixels with the bytes red, green, blue, alpha.</summary>
    public void CopyTo(Span<byte> pixels)
    {
        if (pixels.Length < Width * Height * 4)
            throw new ArgumentException("There is no room for the picture.");
        // The division rounds up: a height of 100 gives 4 bands, the last with rows 96 to 99.
        const int BandHeight = 32;
        fixed (byte* first = pixels)
        {
            // A lambda can't use a fixed pointer, so its address is passed. Parallel.For returns
            // before the pin ends.
            var to = (nint)first;
            Parallel.For(0, (Height + BandHeight - 1) / BandHeight, band =>
            {
                for (var y = band * BandHeight; y < Math.Min(Height, (band + 1) * BandHeight); y++)
                    CopyRow(y, (uint*)to + (long)y * Width);
            });
        }
    }

    void CopyRow(int y, uint* row)
    {
        var luma = Frame.Y + Frame.LumaOffsetAt(0, y);
        var blue = Frame.U + Frame.ChromaOffsetAt(0, y);
        var red = Frame.V + Frame.ChromaOffsetAt(0, y);
        for (var x = 0; x < Width; x++)
        {
            // Fixed point with 16 binary places; 1 << 15 rounds. Luma 16 becomes 0 and 235 becomes
            // 255.
            var light = (luma[x] - 16) * 76309 + (1 << 15);
            var u = blue[x / 2] - 128;
            var v = red[x / 2] - 128;
            // Red is in the lowest byte, which comes first in little-endian memory.
            row[x] = 0xFF000000 | Byte(light + 138438 * u) << 16 | Byte(light - 13975 * u - 34925 * v) << 8 | Byte(light + 117489 * v);
        }

        static uint Byte(int value) => (uint)Math.Clamp(value >> 16, 0, 255);
    }

    public void Dispose()
    {
        Frame.Dispose();
        LastFrame.Dispose();
    }
}
