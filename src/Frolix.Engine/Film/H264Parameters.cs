namespace Frolix.Engine;

/// <summary>The two records that tell a player how a film's pictures are written.</summary>
static class H264Parameters
{
    /// <summary>Each picture is written the same way, so there is only one such record.</summary>
    public static readonly byte[] Picture = Write(static bits =>
    {
        bits.Put(0x68, 8);
        bits.Unsigned(0);
        bits.Unsigned(0);
        bits.Put(0, 2);
        bits.Unsigned(0);
        bits.Unsigned(0);
        bits.Unsigned(0);
        bits.Put(0, 3);
        bits.Signed(0);
        bits.Signed(0);
        bits.Signed(0);
        bits.Put(0b100, 3);                                             // the filter across blocks can be switched off
    });

    public static byte[] Sequence(FilmFormat format) => Write(bits =>
    {
        var columns = (format.Width + 15) / 16;
        var rows = (format.Height + 15) / 16;
        bits.Put(0x67, 8);
        bits.Put(66, 8);                                                // Baseline
        bits.Put(0xC0, 8);                                              // constrained
        bits.Put(Level(columns * rows, format.Rate), 8);
        bits.Unsigned(0);
        bits.Unsigned(0);                                               // 16 picture numbers
        bits.Unsigned(2);                                               // shown in the order in which they are written
        bits.Unsigned(1);                                               // one picture to refer to
        bits.Put(0, 1);

        bits.Unsigned(columns - 1);
        bits.Unsigned(rows - 1);
        bits.Put(3, 2);
        var right = (columns * 16 - format.Width) / 2;
        var bottom = (rows * 16 - format.Height) / 2;
        var isCut = right + bottom > 0;
        bits.Put(isCut ? 1u : 0, 1);
        if (isCut)
        {
            bits.Unsigned(0);
            bits.Unsigned(right);
            bits.Unsigned(0);
            bits.Unsigned(bottom);
        }

        bits.Put(0b1_00_1_101_0_1, 9);
        bits.Put(0x010101, 24);                                         // colours of BT.709
        bits.Put(0b00000_1_1, 7);
        bits.Unsigned(0);
        bits.Unsigned(0);
        bits.Unsigned(10);
        bits.Unsigned(10);
        bits.Unsigned(0);                                               // none comes out of order
        bits.Unsigned(1);
    });

    /// <summary>The size of the pictures.</summary>
    /// <exception cref="NotSupportedException">The film was not written by <see cref="H264Writer"/>.</exception>
    public static (int Width, int Height) Read(ReadOnlySpan<byte> sequence, ReadOnlySpan<byte> picture)
    {
        var bits = new BitReader(sequence);
        bits.Skip(8);
        Need(picture.SequenceEqual(Picture) && bits.Take(8) == 66 && bits.Take(8) == 0xC0);
        bits.Skip(8);
        Need(bits.Unsigned() == 0 && bits.Unsigned() == 0 && bits.Unsigned() == 2 && bits.Unsigned() == 1);
        bits.Skip(1);

        var columns = bits.Unsigned() + 1;
        var rows = bits.Unsigned() + 1;
        Need(columns <= FilmFormat.MostPixels / 16 && rows <= FilmFormat.MostPixels / 16 && bits.Take(2) == 3);
        int right = 0, bottom = 0;
        if (bits.Take(1) == 1)
        {
            Need(bits.Unsigned() == 0);
            right = bits.Unsigned();
            Need(bits.Unsigned() == 0);
            bottom = bits.Unsigned();
        }
        Need(right < 8 && bottom < 8);
        return (columns * 16 - 2 * right, rows * 16 - 2 * bottom);

        static void Need(bool isOwn)
        {
            if (!isOwn)
                throw new NotSupportedException("Only films of the app's own can be read.");
        }
    }

    /// <summary>What a player must be able to do, for pictures of so many macroblocks.</summary>
    static uint Level(int size, double rate) => (size, size * rate) switch
    {
        ( <= 1620, <= 40500) => 30,
        ( <= 3600, <= 108000) => 31,
        ( <= 5120, <= 216000) => 32,
        ( <= 8192, <= 245760) => 40,
        ( <= 8704, <= 522240) => 42,
        _ => 51,
    };

    static byte[] Write(Action<BitWriter> write)
    {
        var bits = new BitWriter();
        write(bits);
        List<byte> unit = [];
        bits.Finish(unit);
        return [.. unit.Skip(4)];
    }
}
