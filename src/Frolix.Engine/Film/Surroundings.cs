namespace Frolix.Engine;

/// <summary>What writer and reader remember of each macroblock, as those beside it are written by it.</summary>
sealed class Surroundings(int columns, int rows)
{
    readonly Motion[] motions = new Motion[columns * rows];

    /// <summary>How many values each 4 × 4 block holds: brightness, blue, red.</summary>
    readonly byte[][] counts = [new byte[columns * rows * 16], new byte[columns * rows * 4], new byte[columns * rows * 4]];

    public int Columns => columns;

    public int Rows => rows;

    public ref Motion this[int column, int row] => ref motions[row * columns + column];

    /// <summary>The macroblocks that were written before, at the left, above, and above at the right (else left).</summary>
    /// <param name="firstRow">Nothing above it counts.</param>
    public (Motion Left, Motion Top, Motion Corner) Around(int column, int row, int firstRow)
    {
        bool hasLeft = column > 0, hasTop = row > firstRow;
        var left = hasLeft ? this[column - 1, row] : Motion.None;
        var top = hasTop ? this[column, row - 1] : Motion.None;
        var corner = !hasTop ? Motion.None
            : column < columns - 1 ? this[column + 1, row - 1]
            : hasLeft ? this[column - 1, row - 1]
            : Motion.None;
        return (left, top, corner);
    }

    /// <param name="plane">0 brightness, 1 blue, 2 red.</param>
    /// <param name="x">In blocks.</param>
    public ref byte Count(int plane, int x, int y) => ref counts[plane][y * Stride(plane) + x];

    /// <summary>The table by which a block's number of values is written.</summary>
    public int TableFor(int plane, int x, int y, bool hasLeft, bool hasTop)
    {
        var left = hasLeft ? Count(plane, x - 1, y) : 0;
        var top = hasTop ? Count(plane, x, y - 1) : 0;
        var expected = hasLeft && hasTop ? left + top + 1 >> 1 : left + top;
        return expected switch { < 2 => 0, < 4 => 1, < 8 => 2, _ => 3 };
    }

    /// <summary>Notes that a macroblock holds no values.</summary>
    public void Clear(int column, int row)
    {
        for (var plane = 0; plane < 3; plane++)
        {
            var size = plane == 0 ? 4 : 2;
            for (var i = 0; i < size; i++)
                counts[plane].AsSpan((row * size + i) * Stride(plane) + column * size, size).Clear();
        }
    }

    int Stride(int plane) => plane == 0 ? columns * 4 : columns * 2;
}
