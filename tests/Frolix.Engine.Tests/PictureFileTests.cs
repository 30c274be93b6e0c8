/*
 * Tests the decoding of picture files with JPEGs made in memory. CreateJpeg marks one corner in
 * red, and WithOrientation puts an Exif block right after the two bytes that begin the file.
 * Decode must turn the picture as that block demands, which the test sees from the corner where
 * the red ends up. The other test covers the limits on size and the input that yields null.
 */
using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class PictureFileTests
{
    /// <summary>White, with a red quarter at the top left.</summary>
    static byte[] CreateJpeg(int width, int height)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        surface.Canvas.Clear(SKColors.White);
        surface.Canvas.DrawRect(0, 0, width / 2f, height / 2f, new SKPaint { Color = SKColors.Red });
        using var image = surface.Snapshot();
        using var data = image.Encode(SKEncodedImageFormat.Jpeg, 95);
        return data.ToArray();
    }

    /// <summary>Adds the camera's orientation to a file, as cameras do.</summary>
    static byte[] WithOrientation(byte[] jpeg, byte orientation) =>
    [
        .. jpeg[..2],
        0xFF, 0xE1, 0, 34, .. "Exif\0\0MM\0*\0\0\0\b"u8, 0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0,
        .. jpeg[2..],
    ];

    /// <summary>
    /// Orientations 5 to 8 swap width and height. The last two numbers name the red corner: with 6,
    /// a quarter turn clockwise moves it from the top left to the top right, which is 1, 0.
    /// </summary>
    [Theory]
    [InlineData(1, 64, 32, 0, 0)]
    [InlineData(2, 64, 32, 1, 0)]
    [InlineData(3, 64, 32, 1, 1)]
    [InlineData(4, 64, 32, 0, 1)]
    [InlineData(5, 32, 64, 0, 0)]
    [InlineData(6, 32, 64, 1, 0)]
    [InlineData(7, 32, 64, 1, 1)]
    [InlineData(8, 32, 64, 0, 1)]
    public void A_photo_stands_upright_however_the_camera_was_held(byte orientation, int width, int height, int right, int bottom)
    {
        using var image = PictureFile.Decode(WithOrientation(CreateJpeg(64, 32), orientation), 1000)!;
        Assert.Equal((width, height), (image.Width, image.Height));
        using var pixels = SKBitmap.FromImage(image);
        for (var x = 0; x < 2; x++)
            for (var y = 0; y < 2; y++)
            {
                // Looks at the middle of each quarter, for a width of 64 at 16 and 48, far from
                // the edges that JPEG blurs.
                var quarter = pixels.GetPixel(width / 4 + x * width / 2, height / 4 + y * height / 2);
                // Red has almost no green and white has 255, so 128 separates them despite the
                // lossy compression.
                Assert.Equal((x, y) == (right, bottom), quarter.Green < 128);
            }
    }

    [Fact]
    public void Large_pictures_are_scaled_down_and_huge_or_damaged_ones_are_refused()
    {
        var bytes = CreateJpeg(1000, 500);
        // The longer side is brought down to 100 and the other follows in proportion.
        using (var image = PictureFile.Decode(bytes, 100)!)
            Assert.Equal((100, 50), (image.Width, image.Height));
        // The picture has 1000 * 500 = 500,000 pixels, just one more than allowed.
        Assert.Null(PictureFile.Decode(bytes, 100, maxPixels: 499_999));
        Assert.Null(PictureFile.Decode([1, 2, 3], 100));
        Assert.Null(PictureFile.Decode([], 100));
    }
}
