namespace Frolix.Engine;

/// <summary>The two parameter sets, which tell a video player how the frames are encoded.</summary>
static class H264Parameters
{
    /// <summary>The picture parameter set (PPS). It is the same for all films.</summary>
    public static readonly byte[] PictureParameters = CreateUnit(static bits =>
    {
        bits.Write(0x68, 8);
        bits.WriteUnsigned(0);
        bits.WriteUnsigned(0);
        bits.Write(0, 2);
        bits.WriteUnsigned(0);
        bits.WriteUnsigned(0);
        bits.WriteUnsigned(0);
        bits.Write(0, 3);
        bits.WriteSigned(0);
        bits.WriteSigned(0);
        bits.WriteSigned(0);
        bits.Write(0b100, 3); // the deblocking filter can be switched off
    });

    public static byte[] CreateSequenceParameters(FilmFormat format) => CreateUnit(bits =>
    {
        var columns = (format.Width + 15) / 16;
        var rows = (format.Height + 15) / 16;
        bits.Write(0x67, 8);
        bits.Write(66, 8); // Baseline profile
        bits.Write(0xC0, 8); // constrained
        bits.Write(LevelFor(columns * rows, format.FrameRate), 8);
        bits.WriteUnsigned(0);
        bits.WriteUnsigned(0); // frame numbers have 4 bits
        bits.WriteUnsigned(2); // frames are shown in the order in which they are written
        bits.WriteUnsigned(1); // one reference frame
        bits.Write(0, 1);

        bits.WriteUnsigned(columns - 1);
        bits.WriteUnsigned(rows - 1);
        bits.Write(3, 2);
        var croppedRight = (columns * 16 - format.Width) / 2;
        var croppedBottom = (rows * 16 - format.Height) / 2;
        var isCropped = croppedRight + croppedBottom > 0;
        bits.Write(isCropped ? 1u : 0, 1);
        if (isCropped)
        {
            bits.WriteUnsigned(0);
            bits.WriteUnsigned(croppedRight);
            bits.WriteUnsigned(0);
            bits.WriteUnsigned(croppedBottom);
        }

        bits.Write(0b1_00_1_101_0_1, 9);
        bits.Write(0x010101, 24); // BT.709 colours
        bits.Write(0b00000_1_1, 7);
        bits.WriteUnsigned(0);
        bits.WriteUnsigned(0);
        bits.WriteUnsigned(10);
        bits.WriteUnsigned(10);
        bits.WriteUnsigned(0); // no reordered frames
        bits.WriteUnsigned(1);
    });

    /// <summary>Returns the size of the frames.</summary>
    /// <exception cref="NotSupportedException">The film was not written by <see cref="H264Writer"/>.</exception>
    public static (int Width, int Height) Read(ReadOnlySpan<byte> sequence, ReadOnlySpan<byte> picture)
    {
        var bits = new BitReader(sequence);
        bits.Skip(8);
        Require(picture.SequenceEqual(PictureParameters) && bits.Read(8) == 66 && bits.Read(8) == 0xC0);
        bits.Skip(8);
        Require(bits.ReadUnsigned() == 0 && bits.ReadUnsigned() == 0 && bits.ReadUnsigned() == 2 && bits.ReadUnsigned() == 1);
        bits.Skip(1);

        var columns = bits.ReadUnsigned() + 1;
        var rows = bits.ReadUnsigned() + 1;
        Require(columns <= FilmFormat.MaxSidePixels / 16 && rows <= FilmFormat.MaxSidePixels / 16 && bits.Read(2) == 3);
        int croppedRight = 0, croppedBottom = 0;
        if (bits.Read(1) == 1)
        {
            Require(bits.ReadUnsigned() == 0);
            croppedRight = bits.ReadUnsigned();
            Require(bits.ReadUnsigned() == 0);
            croppedBottom = bits.ReadUnsigned();
        }
        Require(croppedRight < 8 && croppedBottom < 8);
        return (columns * 16 - 2 * croppedRight, rows * 16 - 2 * croppedBottom);

        static void Require(bool isSupported)
        {
            if (!isSupported)
                throw new NotSupportedException("Only films of the app's own can be read.");
        }
    }

    /// <summary>The H.264 level: how fast a video player must be to show the film.</summary>
    static uint LevelFor(int macroblocks, double frameRate) => (macroblocks, macroblocks * frameRate) switch
    {
        ( <= 1620, <= 40500) => 30,
        ( <= 3600, <= 108000) => 31,
        ( <= 5120, <= 216000) => 32,
        ( <= 8192, <= 245760) => 40,
        ( <= 8704, <= 522240) => 42,
        _ => 51,
    };

    static byte[] CreateUnit(Action<BitWriter> write)
    {
        var bits = new BitWriter();
        write(bits);
        List<byte> unit = [];
        bits.FinishUnit(unit);
        return [.. unit.Skip(4)];
    }
}
