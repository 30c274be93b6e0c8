using Frolix.Framework;
using SkiaSharp;
using Step = Frolix.Framework.Drawable.Step;

namespace Frolix.Tests.Games;

public sealed class DrawableTests
{
    static readonly SKPointI Middle = new(20, 20);

    /// <summary>A tap draws a disc with the width of the pen. A line ends in such a disc on both sides.</summary>
    [Fact]
    public void The_pencil_draws_these_pixels()
    {
        Assert.Equal(["#"], DrawnPixels(0, Middle, Middle));
        Assert.Equal([".#####.", ".#####.", ".#####.", "#######", ".#####.", ".#####.", ".#####."], DrawnPixels(3, Middle, Middle));
        Assert.Equal(7, DrawnPixels(3, Middle, new(50, 20)).Count(row => row[15] == '#'));
        Assert.Equal(7, DrawnPixels(3, Middle, new(20, 45))[12].Count(pixel => pixel == '#'));
        Assert.Equal(DrawnPixels(5, Middle, new(33, 27)), DrawnPixels(5, new(33, 27), Middle));
    }

    [Theory]
    [InlineData(20, 30, 3)]
    [InlineData(31, 20, 4)]
    [InlineData(35, 29, 6)]
    [InlineData(21, 3, 1)]
    public void A_line_segment_is_a_rectangle_with_round_ends(int x, int y, int radius)
    {
        var drawing = new Drawable(60, 50) { Pen_Width = radius, Pen_Colour = SKColors.Black };
        drawing.PenBrush(Middle, new(x, y));

        var dx = x - Middle.X;
        var dy = y - Middle.Y;
        var length = MathF.Sqrt(dx * dx + dy * dy);
        for (var row = 0; row < 50; row++)
            for (var column = 0; column < 60; column++)
            {
                float fromX = column - Middle.X;
                float fromY = row - Middle.Y;
                var distanceAlong = Math.Clamp((fromX * dx + fromY * dy) / length, 0, length);
                var distance = MathF.Sqrt(
                    MathF.Pow(fromX - distanceAlong * dx / length, 2)
                    + MathF.Pow(fromY - distanceAlong * dy / length, 2));
                if (distance < radius - .01f)
                    Assert.Equal(SKColors.Black, drawing[column, row]);
                else if (distance > radius + 1.01f)
                    Assert.Equal(SKColors.White, drawing[column, row]);
            }
    }

    [Fact]
    public void Replayed_steps_give_the_same_pixels()
    {
        var random = new Random(3);
        var drawer = new Drawable(300, 200);
        var watcher = new Drawable(300, 200);
        var sentCount = 0;
        for (var i = 0; i < 400; i++)
        {
            drawer.Pen_Width = random.Next(12);
            drawer.Pen_Colour = new SKColor((uint)random.Next() | 0xFF000000);
            drawer.PenBrush(new(random.Next(300), random.Next(200)), new(random.Next(300), random.Next(200)));
            if (random.Next(4) == 0)
                drawer.NewStroke();
            if (random.Next(9) == 0)
                drawer.UndoLastStroke();

            if (random.Next(5) > 0)
                continue;
            watcher.ReplaySteps([.. drawer.steps.Skip(sentCount)], skipUndo: false);
            sentCount = drawer.steps.Count;
            AssertSame(drawer, watcher);
        }

        foreach (var skipUndo in (bool[])[false, true])
        {
            var lateWatcher = new Drawable(300, 200);
            lateWatcher.ReplaySteps(drawer.steps, skipUndo);
            AssertSame(drawer, lateWatcher);
            Assert.Equal(drawer.LastStroke(), lateWatcher.LastStroke());
        }
    }

    [Fact]
    public void A_stroke_after_an_undo_gets_a_new_number()
    {
        var drawing = new Drawable(40, 40);
        drawing.PenBrush(Middle, Middle);
        drawing.NewStroke();
        drawing.PenBrush(new(5, 5), new(5, 5));
        drawing.UndoLastStroke();
        drawing.UndoLastStroke();
        Assert.Null(drawing.UndoLastStroke());
        Assert.Equal(SKColors.White, drawing[20, 20]);

        drawing.PenBrush(Middle, Middle);
        Assert.Equal([1, 2, -2, -1, 3], drawing.steps.Select(step => step.stroke));

        drawing.ReplaySteps([new() { stroke = short.MaxValue }], skipUndo: false);
        drawing.NewStroke();
        Assert.Equal(short.MaxValue, drawing.stroke);
        Assert.Null(drawing.UndoLastStroke());

        drawing.ResetCanvas();
        Assert.Equal((1, 0, SKColors.White), (drawing.stroke, drawing.steps.Count, drawing[20, 20]));
    }

    /// <summary>Other devices may send any numbers.</summary>
    [Fact]
    public async Task Steps_far_outside_of_the_drawing_take_little_time()
    {
        var drawing = new Drawable(200, 100);
        Step[] distant = [.. Enumerable.Range(1, 20_000).Select(i => new Step
        {
            x = 65535, y = 65535,
            x2 = i % 2 == 0 ? -32768 : 32767, y2 = -32768,
            w = 255, stroke = i,
        })];
        // Drawing these lines pixel by pixel would take much longer.
        await Task.Run(() => drawing.ReplaySteps(distant, skipUndo: false)).WaitAsync(TimeSpan.FromMinutes(2));

        drawing.ReplaySteps(
            [
                new() { x = -5, y = 50, x2 = 300, w = 2, stroke = 1 },
                new() { x = int.MaxValue - 10, y = 3, w = -7, stroke = 2 },
                new(),
                new() { stroke = int.MinValue },
            ],
            skipUndo: true);
        Assert.Equal((SKColors.Black, SKColors.Black, SKColors.White), (drawing[0, 50], drawing[199, 52], drawing[100, 53]));
    }

    /// <summary>The drawn part as text, from the top row to the bottom row. # is black.</summary>
    static string[] DrawnPixels(int radius, SKPointI from, SKPointI to)
    {
        var drawing = new Drawable(60, 50) { Pen_Width = radius, Pen_Colour = SKColors.Black };
        drawing.PenBrush(from, to);
        var inkedPixels = (from x in Enumerable.Range(0, 60)
                           from y in Enumerable.Range(0, 50)
                           where drawing[x, y] == SKColors.Black
                           select (x, y)).ToArray();
        var left = inkedPixels.Min(p => p.x);
        var right = inkedPixels.Max(p => p.x);
        var bottom = inkedPixels.Min(p => p.y);
        var top = inkedPixels.Max(p => p.y);
        return [.. Enumerable.Range(0, top - bottom + 1).Select(row => Row(top - row))];

        string Row(int y) =>
            string.Concat(Enumerable.Range(left, right - left + 1).Select(x => drawing[x, y] == SKColors.Black ? '#' : '.'));
    }

    static void AssertSame(Drawable a, Drawable b)
    {
        using SKImage one = a.Copy(), other = b.Copy();
        using SKBitmap first = SKBitmap.FromImage(one), second = SKBitmap.FromImage(other);
        Assert.True(first.GetPixelSpan().SequenceEqual(second.GetPixelSpan()));
    }
}
