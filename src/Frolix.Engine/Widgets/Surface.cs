using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A picture that is drawn on at run time, stroke by stroke. Only what a stroke touches is drawn anew and brought to the screen,
/// so that a large sheet costs no more than a small one, and one that nobody has drawn on costs nothing.
/// Whoever made it disposes it; from then on it takes no more strokes and shows nothing.
/// </summary>
public sealed class Surface : Widget, IDisposable
{
    /// <summary>The picture is shown in tiles of this size, of which only the changed ones go to the graphics card again.</summary>
    const int TileSize = 256;

    /// <summary>Null until something is drawn.</summary>
    SKSurface? picture;
    Task<SKSurface>? pendingPicture;
    readonly SKColor background;
    readonly SKImage?[,] tiles;
    bool isDisposed;

    /// <param name="pixelWidth">The picture's own size. <see cref="Widget.Width"/> and Height say how large it is shown.</param>
    /// <param name="background">What it is filled with at first; nothing when left out.</param>
    public Surface(int pixelWidth, int pixelHeight, SKColor background = default)
    {
        PixelSize = new SKSizeI(pixelWidth, pixelHeight);
        this.background = background;
        tiles = new SKImage?[(pixelWidth + TileSize - 1) / TileSize, (pixelHeight + TileSize - 1) / TileSize];
    }

    public SKSizeI PixelSize { get; }

    /// <summary>Draws on the picture, in its own pixels, y down.</summary>
    /// <param name="area">What may change; the drawing is cut off there.</param>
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

        // The tiles beside it hold its edge.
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

    /// <summary>Has a worker make the blank picture, so that the first stroke need not wait for so much memory.</summary>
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

    /// <summary>Makes the whole picture as it was at first.</summary>
    public void Wipe()
    {
        if (picture != null)
            Paint(SKRect.Create(PixelSize), canvas => canvas.Clear(background));
    }

    /// <summary>The same, and gives its memory back until somebody draws again.</summary>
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

    /// <summary>The pixel under a point of the scene, such as a pointer's.</summary>
    public Vector2 PixelAt(Vector2 scenePoint)
    {
        var localPoint = FromWorld(scenePoint);
        return new Vector2(localPoint.X / Size.X + .5f, .5f - localPoint.Y / Size.Y) * new Vector2(PixelSize.Width, PixelSize.Height);
    }

    /// <summary>The picture as it is now; the caller disposes it.</summary>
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
            // It can read the picture where it is.
            using var pixels = picture.PeekPixels();
            using var whole = SKImage.FromPixels(pixels);
            painter.Tile(whole, SKRect.Create(PixelSize), SKRect.Create(Size.X, Size.Y));
            return;
        }

        var scale = new Vector2(PixelSize.Width, PixelSize.Height) / Size;
        var visibleArea = painter.Canvas.LocalClipBounds;
        var visiblePixels = new SKRect(visibleArea.Left * scale.X, visibleArea.Top * scale.Y, visibleArea.Right * scale.X, visibleArea.Bottom * scale.Y);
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

    /// <summary>A tile with the pixels next to it, so that no seam shows where the picture is stretched.</summary>
    SKImage CopyTile(SKRectI tile)
    {
        var part = SKRectI.Intersect(SKRectI.Inflate(tile, 1, 1), SKRectI.Create(PixelSize));
        var info = new SKImageInfo(part.Width, part.Height, SKImageInfo.PlatformColorType, SKAlphaType.Premul);
        // Its own pixels only: a copy of a part of the picture would take the whole rows along.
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
