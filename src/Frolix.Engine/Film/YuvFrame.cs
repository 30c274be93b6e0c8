using System.Runtime.CompilerServices;

namespace Frolix.Engine;

/// <summary>
/// A frame in YUV 4:2:0: one luma value per pixel, and two chroma values per four pixels.
/// The size is rounded up to whole macroblocks.
/// </summary>
sealed unsafe class YuvFrame : IDisposable
{
    /// <summary>Luma (Y), and chroma for blue (U) and red (V).</summary>
    public readonly byte* Y, U, V;

    /// <summary>Bytes from one row of luma to the next. Chroma has half of that.</summary>
    public readonly int Stride;

    public readonly int Height;

    /// <summary>Managed memory, because the C library doesn't return freed memory to the system.</summary>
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

    /// <summary>The offset of a pixel in the Y plane.</summary>
    public int LumaOffsetAt(int x, int y) => y * Stride + x;

    public int ChromaOffsetAt(int x, int y) => y / 2 * (Stride / 2) + x / 2;

    /// <summary>The garbage collector must not free the pixels before this call.</summary>
    public void Dispose() => GC.KeepAlive(bytes);
}

/// <summary>The offset from a macroblock to its source in the last frame, in whole pixels.</summary>
/// <param name="IsInter">Whether the macroblock is predicted from the last frame. False for intra prediction.</param>
/// <param name="IsAvailable">False outside of the slice.</param>
readonly record struct MotionVector(short X, short Y, bool IsInter = true, bool IsAvailable = true)
{
    public static readonly MotionVector Unavailable = new(0, 0, false, false), Intra = new(0, 0, false);

    public bool IsStill => IsInter && (X | Y) == 0;

    /// <summary>Predicts a motion vector from the neighbours. Films store only the difference from this prediction.</summary>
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

    /// <summary>The motion vector of a skipped macroblock, for which the film stores nothing.</summary>
    public static (int X, int Y) PredictSkipped(MotionVector left, MotionVector top, MotionVector corner) =>
        !left.IsAvailable || !top.IsAvailable || left.IsStill || top.IsStill
            ? (0, 0)
            : Predict(left, top, corner);
}
