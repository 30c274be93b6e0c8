using System.Buffers.Binary;

namespace Frolix.Engine;

/// <summary>Reads the H.264 that <see cref="H264Writer"/> makes, and refuses any other.</summary>
sealed unsafe class H264Reader : IDisposable
{
    bool hasBegun;

    /// <exception cref="NotSupportedException">The film was made by something else.</exception>
    public H264Reader(ReadOnlySpan<byte> sequence, ReadOnlySpan<byte> picture)
    {
        (Width, Height) = H264Parameters.Read(sequence, picture);
        Picture = new Planes(Width, Height);
        LastPicture = new Planes(Width, Height);
        Blocks = new Surroundings(Picture.Stride / 16, Picture.Height / 16);
    }

    public int Width { get; }

    public int Height { get; }

    internal Surroundings Blocks { get; }

    internal Planes Picture { get; private set; }

    internal Planes LastPicture { get; private set; }

    /// <summary>Reads the next picture. Only a key picture can be the first.</summary>
    /// <exception cref="InvalidDataException">The film is damaged.</exception>
    public void Read(ReadOnlySpan<byte> data)
    {
        List<byte[]> units = [];
        while (data.Length > 4)
        {
            var size = BinaryPrimitives.ReadInt32BigEndian(data);
            Need(size > 0 && size <= data.Length - 4);
            units.Add(data.Slice(4, size).ToArray());
            data = data[(4 + size)..];
        }
        Need(units.Count > 0);

        const int Kind = 31, Key = 5, Other = 1;
        var isKey = (units[0][0] & Kind) == Key;
        Need(isKey || hasBegun);
        hasBegun = true;
        (Picture, LastPicture) = (LastPicture, Picture);

        int[] starts = [.. units.Select(FirstBlock), Blocks.Columns * Blocks.Rows];
        Need(starts[0] == 0);
        var expected = isKey ? Key : Other;
        for (var i = 0; i < units.Count; i++)
            Need(starts[i] % Blocks.Columns == 0 && starts[i] < starts[i + 1] && (units[i][0] & Kind) == expected);

        try
        {
            Parallel.For(0, units.Count, i =>
                new SliceReader(this, starts[i] / Blocks.Columns, starts[i + 1] / Blocks.Columns).Read(units[i], isKey));
        }
        catch (AggregateException e)
        {
            throw new InvalidDataException("The film is damaged.", e.InnerException);
        }

        static int FirstBlock(byte[] unit)
        {
            var bits = new BitReader(unit.AsSpan(0, Math.Min(unit.Length, 16)));
            bits.Skip(8);
            return bits.Unsigned();
        }

        static void Need(bool isRight)
        {
            if (!isRight)
                throw new InvalidDataException("The film is damaged.");
        }
    }

    /// <summary>Writes the picture's pixels as red, green, blue, alpha.</summary>
    public void CopyTo(Span<byte> pixels)
    {
        if (pixels.Length < Width * Height * 4)
            throw new ArgumentException("There is no room for the picture.");
        const int Band = 32;
        fixed (byte* first = pixels)
        {
            var to = (nint)first;
            Parallel.For(0, (Height + Band - 1) / Band, band =>
            {
                for (var y = band * Band; y < Math.Min(Height, (band + 1) * Band); y++)
                    CopyRow(y, (uint*)to + (long)y * Width);
            });
        }
    }

    void CopyRow(int y, uint* row)
    {
        var brightness = Picture.Y + Picture.Luma(0, y);
        var blue = Picture.U + Picture.Chroma(0, y);
        var red = Picture.V + Picture.Chroma(0, y);
        for (var x = 0; x < Width; x++)
        {
            var light = (brightness[x] - 16) * 76309 + (1 << 15);
            var u = blue[x / 2] - 128;
            var v = red[x / 2] - 128;
            row[x] = 0xFF000000 | Byte(light + 138438 * u) << 16 | Byte(light - 13975 * u - 34925 * v) << 8 | Byte(light + 117489 * v);
        }

        static uint Byte(int value) => (uint)Math.Clamp(value >> 16, 0, 255);
    }

    public void Dispose()
    {
        Picture.Dispose();
        LastPicture.Dispose();
    }
}
