using SkiaSharp;

namespace Frolix.Engine.Tests;

static class PictureComparison
{
    /// <summary>
    /// The position of the first pixel that differs visibly; null if there is none. Both pictures must have the same size.
    /// Edges may be smoothed a little differently, so any value between those of the neighbouring pixels is accepted.
    /// </summary>
    public static string? FindDifference(SKPixmap first, SKPixmap second)
    {
        ReadOnlySpan<byte> x = first.GetPixelSpan(), y = second.GetPixelSpan();
        for (var i = 0; i < x.Length; i++)
            if (Math.Abs(x[i] - y[i]) > 40 && !(IsNearNeighbours(x[i], y, i, first.Width) && IsNearNeighbours(y[i], x, i, first.Width)))
                return $"{i / 4 % first.Width}, {i / 4 / first.Width}";
        return null;
    }

    static bool IsNearNeighbours(byte value, ReadOnlySpan<byte> picture, int index, int width)
    {
        int min = 255, max = 0;
        for (var row = -1; row <= 1; row++)
            for (var column = -1; column <= 1; column++)
            {
                var i = index + (row * width + column) * 4;
                if (i < 0 || i >= picture.Length)
                    continue;
                min = Math.Min(min, picture[i]);
                max = Math.Max(max, picture[i]);
            }
        return value >= min - 40 && value <= max + 40;
    }
}
