using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Tests.Games;

/// <summary>Drawing on the sheet with the mouse and with fingers.</summary>
public sealed class DrawingSheetTests
{
    [Fact]
    public void The_pen_follows_every_move_and_draws_only_on_the_sheet()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Drawing/sheet" });
        stage.Run(1);
        using var _ = stage.Platform.Enter();
        var sheet = stage.Scene.Root.Tree().OfType<RemoteDrawable>().Single();
        sheet.ResetCanvas();
        var input = stage.Platform.Input;

        // Moves the pointer around a corner within one frame.
        Vector2 corner = new(100, 0), end = new(100, 60);
        input.PointerDown(ToWorld(Vector2.Zero));
        for (var i = 1; i <= 10; i++)
            input.PointerMoved(ToWorld(corner * i / 10));
        for (var i = 1; i <= 6; i++)
            input.PointerMoved(ToWorld(Vector2.Lerp(corner, end, i / 6f)));
        stage.RunFrame();
        Assert.Equal(17, sheet.Drawing.steps.Count);
        Assert.True(IsInked(corner) && IsInked(end) && !IsInked(end / 2));

        // A second finger doesn't draw, and a line ends where the pointer leaves the sheet.
        input.PointerDown(ToWorld(new(-300, -200)), 7);
        input.PointerMoved(ToWorld(new(-300, -100)), 7);
        input.PointerUp(ToWorld(new(-300, -100)), 7);
        input.PointerMoved(ToWorld(new(0, 900)));
        input.PointerMoved(ToWorld(new(300, 200)));
        input.PointerMoved(ToWorld(new(0, 900)));
        input.PointerUp(ToWorld(new(0, 900)));
        stage.RunFrame();
        Assert.Equal(18, sheet.Drawing.steps.Count);
        Assert.True(IsInked(new(300, 200)) && !IsInked(new(200, 130)) && !IsInked(new(-300, -150)));

        // A line that starts outside of the sheet, or on a locked sheet, isn't drawn.
        stage.Drag(ToWorld(new(0, 500)), ToWorld(new(0, 100)));
        sheet.locked = true;
        stage.Drag(ToWorld(new(0, 50)), ToWorld(new(0, 100)));
        sheet.UndoLastStroke();
        Assert.Equal(18, sheet.Drawing.steps.Count);
        sheet.locked = false;

        // A new line isn't connected with a line that ended outside of the sheet.
        stage.Tap("pen_2");
        stage.Tap(sheet);
        var dot = sheet.Drawing.steps[^1];
        Assert.Equal((2, 0, 0, 217 / 255f), (dot.stroke, dot.x2, dot.y2, dot.r));
        stage.Tap("undo");
        Assert.Equal(-2, sheet.Drawing.steps[^1].stroke);
        Assert.True(IsInked(corner) && IsInked(Vector2.Zero));
        stage.Press(Key.Z, control: true);
        Assert.False(IsInked(corner) || IsInked(Vector2.Zero));

        Vector2 ToWorld(Vector2 fromMiddle) => sheet.WorldPosition + fromMiddle;

        bool IsInked(Vector2 fromMiddle)
        {
            var pixel = (fromMiddle / sheet.Size + new Vector2(.5f)) * new Vector2(Drawable.SheetWidth, Drawable.SheetHeight);
            return sheet.Drawing[(int)pixel.X, (int)pixel.Y] != SKColors.White;
        }
    }

    /// <summary>The sheet gets its memory when it is shown, and releases it when it is hidden and empty.</summary>
    [Fact]
    public void A_sheet_that_was_cleared_and_reopened_shows_only_the_new_drawing()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Drawing/sheet" });
        stage.Run(1);
        using var _ = stage.Platform.Enter();
        var sheet = stage.Scene.Root.Tree().OfType<RemoteDrawable>().Single();

        Vector2[] points = [.. Enumerable.Range(0, 8).Select(i => new Vector2(-350 + 100 * i, 0))];
        Vector2 clearedPoint = new(0, 200);
        for (var round = 0; round < 8; round++)
        {
            if (round % 2 == 0)
                sheet.Active = false;
            sheet.ResetCanvas();
            if (round % 4 > 1)
            {
                sheet.ReplaySteps([Dot(clearedPoint)], skipUndo: false);
                sheet.ResetCanvas();
            }
            sheet.Active = true;
            sheet.ReplaySteps([Dot(points[round])], skipUndo: false);

            using var picture = SKBitmap.FromImage(stage.Picture());
            Assert.Equal([points[round]], points.Append(clearedPoint).Where(point => IsInked(picture, point)));
        }

        Drawable.Step Dot(Vector2 fromMiddle)
        {
            var pixel = (fromMiddle / sheet.Size + new Vector2(.5f)) * new Vector2(Drawable.SheetWidth, Drawable.SheetHeight);
            return new() { x = (int)pixel.X, y = (int)pixel.Y, w = 20, stroke = 1 };
        }

        bool IsInked(SKBitmap picture, Vector2 fromMiddle)
        {
            var position = (sheet.WorldPosition + fromMiddle) * picture.Height / Scene.Height;
            return picture.GetPixel((int)(picture.Width / 2f + position.X), (int)(picture.Height / 2f - position.Y)).Red < 50;
        }
    }
}
