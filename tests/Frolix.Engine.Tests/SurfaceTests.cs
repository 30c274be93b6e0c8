using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class SurfaceTests
{
    static readonly SKPaint Pen = new() { Color = SKColors.Black, StrokeWidth = 8, StrokeCap = SKStrokeCap.Round, IsAntialias = true };

    [Fact]
    public void Every_move_of_a_fast_pen_is_drawn_in_the_next_frame_and_little_else_is_redrawn()
    {
        using var stage = EmptyApp.Open(1280, 720);
        using var _ = stage.Platform.Enter();
        using var surface = new Surface(1280, 720, SKColors.White)
        {
            Anchor = Anchor.Fill,
            Touchable = true, DragDirections = DragAxes.Both
        };
        stage.Scene.Root.Add(surface);

        List<double> times = [];
        var lastPixel = Vector2.Zero;
        surface.Pressed = down =>
        {
            if (down)
                stage.Platform.Input.BeginDrag(surface);
        };
        surface.DragStarted = step => lastPixel = surface.PixelAt(step.Position);
        surface.Dragged = step =>
        {
            times.Add(step.Time);
            var from = lastPixel;
            var to = surface.PixelAt(step.Position);
            lastPixel = to;

            var area = new SKRect(Math.Min(from.X, to.X), Math.Min(from.Y, to.Y), Math.Max(from.X, to.X), Math.Max(from.Y, to.Y));
            area.Inflate(5, 5);
            surface.Paint(area, canvas => canvas.DrawLine(from.X, from.Y, to.X, to.Y, Pen));
        };

        using var screen = SKSurface.Create(new SKImageInfo(1280, 720));
        var renderer = new SceneRenderer();
        renderer.Draw(stage.Scene, screen.Canvas, 1280, 720);

        stage.Platform.Input.PointerDown(Vector2.Zero);
        // Goes around a corner within one frame, in steps that are too short to turn a tap into a drag.
        for (var i = 1; i <= 10; i++)
            stage.Platform.Input.PointerMoved(new(i * 8, 0), time: i);
        for (var i = 1; i <= 10; i++)
            stage.Platform.Input.PointerMoved(new(80, i * 8), time: 10 + i);
        stage.Run(1 / 60.0);
        renderer.Draw(stage.Scene, screen.Canvas, 1280, 720);

        Assert.Equal(Enumerable.Range(1, 20).Select(i => (double)i), times);
        using var picture = screen.Snapshot();
        using var pixels = SKBitmap.FromImage(picture);
        Assert.Equal(SKColors.Black, pixels.GetPixel(640 + 22, 360));
        Assert.Equal(SKColors.Black, pixels.GetPixel(640 + 45, 360 - 30));
        Assert.Equal(SKColors.White, pixels.GetPixel(640 + 20, 360 - 20));
        Assert.True(renderer.ChangedAreas.Sum(r => r.Width * r.Height) < 80 * 80, string.Join(" ", renderer.ChangedAreas));
    }

    [Theory]
    [InlineData(600, 400)]
    [InlineData(473, 311)]
    [InlineData(900, 640)]
    public void A_stretched_surface_has_no_seams_and_a_partial_redraw_looks_like_a_full_one(int width, int height)
    {
        using var stage = EmptyApp.Open(1280, 720);
        using var _ = stage.Platform.Enter();
        using var surface = new Surface(600, 400, SKColors.SteelBlue) { Width = width * 1280 / 720f, Height = height * 1280 / 720f };
        stage.Scene.Root.Add(surface);
        using var partialSurface = SKSurface.Create(new SKImageInfo(1280, 720));
        var renderer = new SceneRenderer();
        renderer.Draw(stage.Scene, partialSurface.Canvas, 1280, 720);
        AssertSingleColour(
            partialSurface,
            new SKRectI(640 - width / 2 + 2, 360 - height / 2 + 2, 640 + width / 2 - 2, 360 + height / 2 - 2));

        surface.Paint(SKRect.Create(200, 100, 120, 160), canvas => canvas.DrawLine(210, 110, 310, 250, Pen));
        surface.Paint(SKRect.Create(256, 0, 10, 50), canvas => canvas.Clear(SKColors.Red));
        renderer.Draw(stage.Scene, partialSurface.Canvas, 1280, 720);

        using var completeSurface = SKSurface.Create(new SKImageInfo(1280, 720));
        stage.Scene.DamageAll();
        new SceneRenderer().Draw(stage.Scene, completeSurface.Canvas, 1280, 720);
        using SKImage a = partialSurface.Snapshot(), b = completeSurface.Snapshot();
        using SKBitmap partial = SKBitmap.FromImage(a), complete = SKBitmap.FromImage(b);
        // Pictures are stretched in steps of 1/16 pixel, counted from the edge of the redrawn area.
        // This causes small differences.
        Assert.InRange(partial.Bytes.Zip(complete.Bytes, (p, c) => Math.Abs(p - c)).Max(), 0, 16);
    }

    [Fact]
    public void A_disposed_surface_ignores_strokes_and_does_not_disturb_its_scene()
    {
        using var stage = EmptyApp.Open(320, 180);
        using var _ = stage.Platform.Enter();
        var surface = new Surface(600, 400, SKColors.SteelBlue) { Anchor = Anchor.Fill };
        stage.Scene.Root.Add(surface);
        stage.Picture().Dispose();

        surface.Dispose();
        surface.Dispose();
        surface.Paint(SKRect.Create(600, 400), canvas => canvas.Clear(SKColors.Red));
        surface.MakeReady();
        surface.Wipe();

        stage.Scene.DamageAll();
        stage.Picture().Dispose();
        Assert.Throws<ObjectDisposedException>(surface.Copy);
    }

    static void AssertSingleColour(SKSurface surface, SKRectI area)
    {
        using var image = surface.Snapshot();
        using var pixels = SKBitmap.FromImage(image);
        for (var y = area.Top; y < area.Bottom; y++)
            for (var x = area.Left; x < area.Right; x++)
                if (pixels.GetPixel(x, y) != SKColors.SteelBlue)
                    Assert.Fail($"{pixels.GetPixel(x, y)} at {x}, {y}");
    }
}
