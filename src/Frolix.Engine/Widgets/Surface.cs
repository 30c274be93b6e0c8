using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A picture on which strokes are drawn while the app runs.
/// Only the changed parts are drawn again, so a large picture is as fast as a small one,
/// and a blank one needs no memory. The creator disposes it. After that, it ignores strokes and shows nothing.
/// </summary>
public sealed class Surface : Widget, IDisposable
{
    /// <summary>
    /// The size of the tiles in which the picture is shown. Only changed tiles are copied to the graphics card again.
    /// </summary>
    const int TileSize = 256;

    /// <summary>Null until something is drawn.</summary>
    SKSurface? picture;
    Task<SKSurface>? pendingPicture;
    readonly SKColor background;
    readonly SKImage?[,] tiles;
    bool isDisposed;

    /// <param name="pixelWidth">
    /// The width of the picture in pixels. <see cref="Widget.Width"/> and Height are its size on the screen.
    /// </param>
    /// <param name="background">The colour of the blank picture. Transparent by default.</param>
    public Surface(int pixelWidth, int pixelHeight, SKColor background = default)
    {
        PixelSize = new SKSizeI(pixelWidth, pixelHeight);
        this.background = background;
        tiles = new SKImage?[(pixelWidth + TileSize - 1) / TileSize, (pixelHeight + TileSize - 1) / TileSize];
    }

    public SKSizeI PixelSize { get; }

    /// <summary>Draws on the picture, in its own pixels, y down.</summary>
    /// <param name="area">The area that changes. Drawing outside of it is cut off.</param>
    public void Paint(SKRect area, Action<SKCanvas> paint)
    {
        var pixels = SKRectI.Intersect(SKRectI.Ceiling(area, outwards: true), SKRectI.Create(PixelSize));
        if (isDisposed || pixels.IsEmpty)
            return;

        picture ??= TakeBlankPicture();
        var count = picture.Canvas.Save();
        picture.Canvas.ClipRect(pixels);
        paint(picture.Canvas);
        picture.Canvas.RestoreToCount(count);

        // The tiles next to the area also contain its edge.
        ForEachTile(SKRectI.Intersect(SKRectI.Inflate(pixels, 1, 1), SKRectI.Create(PixelSize)), (x, y) =>
        {
            tiles[x, y]?.Dispose();
            tiles[x, y] = null;
        });

        var scale = Size / new Vector2(PixelSize.Width, PixelSize.Height);
        RedrawPart(new SKRect(
            (pixels.Left - 1) * scale.X, (pixels.Top - 1) * scale.Y,
            (pixels.Right + 1) * scale.X, (pixels.Bottom + 1) * scale.Y));
    }

    /// <summary>Creates the blank picture on a worker thread, so that the first stroke doesn't have to wait for it.</summary>
    public void MakeReady()
    {
        if (picture == null && !isDisposed)
            pendingPicture ??= Task.Run(CreateBlankPicture);
    }

    SKSurface TakeBlankPicture()
    {
        var blank = pendingPicture?.GetAwaiter().GetResult() ?? CreateBlankPicture();
        pendingPicture = null;
        return blank;
    }

    SKSurface CreateBlankPicture()
    {
        var info = new SKImageInfo(PixelSize.Width, PixelSize.Height, SKImageInfo.PlatformColorType, SKAlphaType.Premul);
        var blank = SKSurface.Create(info);
        blank.Canvas.Clear(background);
        return blank;
    }

    /// <summary>Makes the whole picture blank.</summary>
    public void Wipe()
    {
        if (picture != null)
            Paint(SKRect.Create(PixelSize), canvas => canvas.Clear(background));
    }

    /// <summary>Makes the picture blank and frees its memory until something is drawn again.</summary>
    public void Release()
    {
        if (picture != null)
            Redraw();
        _ = pendingPicture?.ContinueWith(static made => made.Result.Dispose(), TaskScheduler.Default);
        picture?.Dispose();
        picture = null;
        pendingPicture = null;
        foreach (var tile in tiles)
            tile?.Dispose();
        Array.Clear(tiles);
    }

    /// <summary>The pixel at a point of the scene, for example below the pointer.</summary>
    public Vector2 PixelAt(Vector2 scenePoint)
    {
        var localPoint = FromWorld(scenePoint);
        return new Vector2(localPoint.X / Size.X + .5f, .5f - localPoint.Y / Size.Y)
            * new Vector2(PixelSize.Width, PixelSize.Height);
    }

    /// <summary>A copy of the current picture. The caller disposes it.</summary>
    public SKImage Copy()
    {
        ObjectDisposedException.ThrowIf(isDisposed, this);
        using var pixels = (picture ??= TakeBlankPicture()).PeekPixels();
        return SKImage.FromPixelCopy(pixels);
    }

    protected internal override bool IsOpaque => background.Alpha == 255;

    protected internal override void Draw(Painter painter)
    {
        if (picture == null)
        {
            if (!isDisposed)
                painter.TileBackground(Size.X, Size.Y, background);
            return;
        }

        if (painter.IsOnProcessor && painter.PixelScale * Size.X >= PixelSize.Width / 2f)
        {
            // The processor can read the whole picture without copying it.
            using var pixels = picture.PeekPixels();
            using var whole = SKImage.FromPixels(pixels);
            painter.Tile(whole, SKRect.Create(PixelSize), SKRect.Create(Size.X, Size.Y));
            return;
        }

        var scale = new Vector2(PixelSize.Width, PixelSize.Height) / Size;
        var visibleArea = painter.Canvas.LocalClipBounds;
        var visiblePixels = new SKRect(
            visibleArea.Left * scale.X, visibleArea.Top * scale.Y,
            visibleArea.Right * scale.X, visibleArea.Bottom * scale.Y);
        var area = SKRectI.Intersect(SKRectI.Create(PixelSize), SKRectI.Ceiling(visiblePixels, outwards: true));
        if (area.IsEmpty)
            return;

        ForEachTile(area, (x, y) =>
        {
            var tile = SKRectI.Intersect(SKRectI.Create(x * TileSize, y * TileSize, TileSize, TileSize), SKRectI.Create(PixelSize));
            var image = tiles[x, y] ??= CopyTile(tile);
            var from = SKRect.Create(x == 0 ? 0 : 1, y == 0 ? 0 : 1, tile.Width, tile.Height);
            var into = new SKRect(tile.Left / scale.X, tile.Top / scale.Y, tile.Right / scale.X, tile.Bottom / scale.Y);
            painter.Tile(image, from, into);
        });
    }

    /// <summary>
    /// Copies a tile with one more pixel on each side, so that no seam is visible when the picture is enlarged.
    /// </summary>
    SKImage CopyTile(SKRectI tile)
    {
        var part = SKRectI.Intersect(SKRectI.Inflate(tile, 1, 1), SKRectI.Create(PixelSize));
        var info = new SKImageInfo(part.Width, part.Height, SKImageInfo.PlatformColorType, SKAlphaType.Premul);
        // Reads only the pixels of the tile. A copy of a part of the surface would contain whole rows.
        using var pixels = SKData.Create(info.BytesSize);
        picture!.ReadPixels(info, pixels.Data, info.RowBytes, part.Left, part.Top);
        return SKImage.FromPixels(info, pixels, info.RowBytes);
    }

    static void ForEachTile(SKRectI pixels, Action<int, int> action)
    {
        for (var y = pixels.Top / TileSize; y * TileSize < pixels.Bottom; y++)
            for (var x = pixels.Left / TileSize; x * TileSize < pixels.Right; x++)
                action(x, y);
    }

    public void Dispose()
    {
        isDisposed = true;
        Release();
    }
}
