using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using SkiaSharp;

namespace Frolix.Devtools.Samples;

/// <summary>Simple drawings for the samples.</summary>
static class Doodle
{
    const float StepLength = 26, Speed = 1800;

    /// <summary>The steps for one of <see cref="DrawingAnimationSet.Names"/>. Each line of the drawing is a stroke.</summary>
    public static List<Drawable.Step> Of(string name, SKColor colour, int width = 9)
    {
        using var path = new SKPath(VectorArt.FirstPath($"drawing/{name}")!);
        var box = path.TightBounds;
        var scale = Math.Min(Drawable.SheetWidth * .8f / box.Width, Drawable.SheetHeight * .8f / box.Height);

        List<Drawable.Step> steps = [];
        using var lines = new SKPathMeasure(path);
        var stroke = 1;
        var length = 0f;
        do
        {
            SKPointI? previous = null;
            for (var position = 0f; position < lines.Length + StepLength / scale; position += StepLength / scale)
            {
                var point = lines.GetPosition(Math.Min(position, lines.Length));
                SKPointI to = new(
                    (int)(Drawable.SheetWidth / 2 + (point.X - box.MidX) * scale),
                    (int)(Drawable.SheetHeight / 2 - (point.Y - box.MidY) * scale));
                var from = previous ?? to;
                length += StepLength;
                steps.Add(new()
                {
                    x = from.X, y = from.Y, x2 = to.X - from.X, y2 = to.Y - from.Y,
                    w = width, stroke = stroke, time = length / Speed * 1000,
                    r = colour.Red / 255f, g = colour.Green / 255f, b = colour.Blue / 255f,
                });
                previous = to;
            }
            stroke++;
        }
        while (lines.NextContour());
        return steps;
    }
}
