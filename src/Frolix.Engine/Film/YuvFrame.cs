using System.Runtime.CompilerServices;

namespace Frolix.Engine;

/// <summary>
/// A picture as films hold it: brightness for each pixel, two colours for each four.
/// Its size is rounded up to whole macroblocks.
/// </summary>
sealed unsafe class YuvFrame : IDisposable
{
    /// <summary>Brightness, and how much blue and red differ from it.</summary>
    public readonly byte* Y, U, V;

    /// <summary>From one row to the next; half of that for colours.</summary>
    public readonly int Stride;

    public readonly int Height;

    /// <summary>The collector's memory: the C library would keep what is given back to it.</summary>
    readonly byte[] bytes;

    public YuvFrame(int width, int height)
    {
        Stride = width + 15 & ~15;
        Height = height + 15 & ~15;
        var size = Stride * Height;
        const int align = 64;
        bytes = GC.AllocateUninitializedArray<byte>(size * 3 / 2 + 2 * align, pinned: true);
        Y = (byte*)((nint)Unsafe.AsPointer(ref bytes[0]) + align - 1 & -align);
        U = Y + size;
        V = U + size / 4;
        new Span<byte>(Y, size * 3 / 2).Fill(128);
    }

    /// <summary>The place of a macroblock's first pixel in brightness and colours.</summary>
    public int Luma(int x, int y) => y * Stride + x;

    public int Chroma(int x, int y) => y / 2 * (Stride / 2) + x / 2;

    /// <summary>Until here its pixels are there.</summary>
    public void Dispose() => GC.KeepAlive(bytes);
}

/// <summary>Where a macroblock comes from in the last picture, in whole pixels.</summary>
/// <param name="IsInter">Not drawn anew.</param>
/// <param name="IsAvailable">False beyond the picture's edge.</param>
readonly record struct MotionVector(short X, short Y, bool IsInter = true, bool IsAvailable = true)
{
    public static readonly MotionVector Unavailable = new(0, 0, false, false), Intra = new(0, 0, false);

    public bool IsStill => IsInter && (X | Y) == 0;

    /// <summary>What is expected of a macroblock, by those at its left, above, and above at the right.</summary>
    public static (int X, int Y) Predict(MotionVector left, MotionVector top, MotionVector corner)
    {
        if (!top.IsAvailable && !corner.IsAvailable && left.IsAvailable)
            return (left.X, left.Y);
        return (left.IsInter, top.IsInter, corner.IsInter) switch
        {
            (true, false, false) => (left.X, left.Y),
            (false, true, false) => (top.X, top.Y),
            (false, false, true) => (corner.X, corner.Y),
            _ => (Median(left.X, top.X, corner.X), Median(left.Y, top.Y, corner.Y)),
        };

        static int Median(int a, int b, int c) => Math.Max(Math.Min(a, b), Math.Min(Math.Max(a, b), c));
    }

    /// <summary>Where a macroblock comes from of which nothing is written.</summary>
    public static (int X, int Y) PredictSkipped(MotionVector left, MotionVector top, MotionVector corner) =>
        !left.IsAvailable || !top.IsAvailable || left.IsStill || top.IsStill
            ? (0, 0)
            : Predict(left, top, corner);
}
