namespace Frolix.Engine;

/// <summary>
/// The motion vectors and the numbers of coefficients of a frame's macroblocks.
/// They determine how neighbouring macroblocks are encoded.
/// </summary>
sealed class MacroblockGrid(int columns, int rows)
{
    readonly MotionVector[] motionVectors = new MotionVector[columns * rows];

    /// <summary>The number of coefficients in each 4 × 4 block, for Y, U and V.</summary>
    readonly byte[][] coefficientCounts =
        [new byte[columns * rows * 16], new byte[columns * rows * 4], new byte[columns * rows * 4]];

    public int Columns => columns;

    public int Rows => rows;

    public ref MotionVector this[int column, int row] => ref motionVectors[row * columns + column];

    /// <summary>
    /// The neighbours that determine the prediction: left, above, and above right.
    /// At the right edge, the third neighbour is above left.
    /// </summary>
    /// <param name="firstRow">The first row of the slice. Rows above it are not used.</param>
    public (MotionVector Left, MotionVector Top, MotionVector Corner) NeighboursOf(int column, int row, int firstRow)
    {
        bool hasLeft = column > 0, hasTop = row > firstRow;
        var left = hasLeft ? this[column - 1, row] : MotionVector.Unavailable;
        var top = hasTop ? this[column, row - 1] : MotionVector.Unavailable;
        var corner = !hasTop ? MotionVector.Unavailable
            : column < columns - 1 ? this[column + 1, row - 1]
            : hasLeft ? this[column - 1, row - 1]
            : MotionVector.Unavailable;
        return (left, top, corner);
    }

    /// <param name="plane">0 for Y, 1 for U, 2 for V.</param>
    /// <param name="x">The column of the 4 × 4 block.</param>
    public ref byte CoefficientCount(int plane, int x, int y) => ref coefficientCounts[plane][y * BlocksPerRow(plane) + x];

    /// <summary>
    /// The index in <see cref="H264Tables.CoefficientTokens"/> for a block,
    /// from its neighbours' numbers of coefficients.
    /// </summary>
    public int TokenTableFor(int plane, int x, int y, bool hasLeft, bool hasTop)
    {
        var left = hasLeft ? CoefficientCount(plane, x - 1, y) : 0;
        var top = hasTop ? CoefficientCount(plane, x, y - 1) : 0;
        var expected = hasLeft && hasTop ? left + top + 1 >> 1 : left + top;
        return expected switch { < 2 => 0, < 4 => 1, < 8 => 2, _ => 3 };
    }

    /// <summary>Remembers that a macroblock has no coefficients.</summary>
    public void ClearCounts(int column, int row)
    {
        for (var plane = 0; plane < 3; plane++)
        {
            var size = plane == 0 ? 4 : 2;
            for (var i = 0; i < size; i++)
                coefficientCounts[plane].AsSpan((row * size + i) * BlocksPerRow(plane) + column * size, size).Clear();
        }
    }

    int BlocksPerRow(int plane) => plane == 0 ? columns * 4 : columns * 2;
}
