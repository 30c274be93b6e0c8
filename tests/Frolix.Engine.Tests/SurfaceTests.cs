using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class SurfaceTests
{
    static readonly SKPaint Pen = new() { Color = SKColors.Black, StrokeWidth = 8, StrokeCap = SKStrokeCap.Round, IsAntialias = true };

    [Fact]
    public void Every_move_of_a_fast_pen_shows_in_the_next_picture_and_little_else_is_drawn()
    {
        using var stage = EmptyApp.Open(1280, 720);
        using var _ = stage.Platform.Enter();
        using var sheet = new Surface(1280, 720, SKColors.White) { Anchor = Anchor.Fill, Touchable = true, Drags = DragAxes.Both };
        stage.Scene.Root.Add(sheet);

        List<double> times = [];
        var last = Vector2.Zero;
        sheet.Pressed = down =>
        {
            if (down)
                stage.Platform.Input.BeginDrag(sheet);
        };
        sheet.DragStarted = step => last = sheet.PixelAt(step.Position);
        sheet.Dragged = step =>
        {
            times.Add(step.Time);
            var from = last;
            var to = sheet.PixelAt(step.Position);
            last = to;

            var area = new SKRect(Math.Min(from.X, to.X), Math.Min(from.Y, to.Y), Math.Max(from.X, to.X), Math.Max(from.Y, to.Y));
            area.Inflate(5, 5);
            sheet.Paint(area, canvas => canvas.DrawLine(from.X, from.Y, to.X, to.Y, Pen));
        };

        using var kept = SKSurface.Create(new SKImageInfo(1280, 720));
        var renderer = new SceneRenderer();
        renderer.Draw(stage.Scene, kept.Canvas, 1280, 720);

        stage.Platform.Input.PointerDown(Vector2.Zero);
        // Round a corner within one frame, in steps smaller than what makes a tap a drag.
        for (var i = 1; i <= 10; i++)
            stage.Platform.Input.PointerMoved(new(i * 8, 0), time: i);
        for (var i = 1; i <= 10; i++)
            stage.Platform.Input.PointerMoved(new(80, i * 8), time: 10 + i);
        stage.Run(1 / 60.0);
        renderer.Draw(stage.Scene, kept.Canvas, 1280, 720);

        Assert.Equal(Enumerable.Range(1, 20).Select(i => (double)i), times);
        using var picture = kept.Snapshot();
        using var pixels = SKBitmap.FromImage(picture);
        Assert.Equal(SKColors.Black, pixels.GetPixel(640 + 22, 360));
        Assert.Equal(SKColors.Black, pixels.GetPixel(640 + 45, 360 - 30));
        Assert.Equal(SKColors.White, pixels.GetPixel(640 + 20, 360 - 20));
        Assert.True(renderer.Changed.Sum(r => r.Width * r.Height) < 80 * 80, string.Join(" ", renderer.Changed));
    }

    [Theory]
    [InlineData(600, 400)]
    [InlineData(473, 311)]
    [InlineData(900, 640)]
    public void A_stretched_picture_has_no_seams_and_a_partial_one_equals_a_whole_one(int width, int height)
    {
        using var stage = EmptyApp.Open(1280, 720);
        using var _ = stage.Platform.Enter();
        using var sheet = new Surface(600, 400, SKColors.SteelBlue) { Width = width * 1280 / 720f, Height = height * 1280 / 720f };
        stage.Scene.Root.Add(sheet);
        using var kept = SKSurface.Create(new SKImageInfo(1280, 720));
        var renderer = new SceneRenderer();
        renderer.Draw(stage.Scene, kept.Canvas, 1280, 720);
        AssertPlain(kept, new SKRectI(640 - width / 2 + 2, 360 - height / 2 + 2, 640 + width / 2 - 2, 360 + height / 2 - 2));

        sheet.Paint(SKRect.Create(200, 100, 120, 160), canvas => canvas.DrawLine(210, 110, 310, 250, Pen));
        sheet.Paint(SKRect.Create(256, 0, 10, 50), canvas => canvas.Clear(SKColors.Red));
        renderer.Draw(stage.Scene, kept.Canvas, 1280, 720);

        using var whole = SKSurface.Create(new SKImageInfo(1280, 720));
        stage.Scene.DamageAll();
        new SceneRenderer().Draw(stage.Scene, whole.Canvas, 1280, 720);
        using SKImage a = kept.Snapshot(), b = whole.Snapshot();
        using SKBitmap partial = SKBitmap.FromImage(a), complete = SKBitmap.FromImage(b);
        // A picture is stretched in sixteenths of a pixel, counted from where the drawing begins.
        Assert.InRange(partial.Bytes.Zip(complete.Bytes, (p, c) => Math.Abs(p - c)).Max(), 0, 16);
    }

    [Fact]
    public void A_sheet_that_is_gone_takes_no_strokes_and_breaks_nothing()
    {
        using var stage = EmptyApp.Open(320, 180);
        using var _ = stage.Platform.Enter();
        var sheet = new Surface(600, 400, SKColors.SteelBlue) { Anchor = Anchor.Fill };
        stage.Scene.Root.Add(sheet);
        stage.Picture().Dispose();

        sheet.Dispose();
        sheet.Dispose();
        sheet.Paint(SKRect.Create(600, 400), canvas => canvas.Clear(SKColors.Red));
        sheet.MakeReady();
        sheet.Wipe();

        stage.Scene.DamageAll();
        stage.Picture().Dispose();
        Assert.Throws<ObjectDisposedException>(sheet.Copy);
    }

    static void AssertPlain(SKSurface surface, SKRectI area)
    {
        using var image = surface.Snapshot();
        using var pixels = SKBitmap.FromImage(image);
        for (var y = area.Top; y < area.Bottom; y++)
            for (var x = area.Left; x < area.Right; x++)
                if (pixels.GetPixel(x, y) != SKColors.SteelBlue)
                    Assert.Fail($"{pixels.GetPixel(x, y)} at {x}, {y}");
    }
}
