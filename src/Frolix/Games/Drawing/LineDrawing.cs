using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Drawing;

/// <summary>
/// A line drawing that can be shown partly drawn, with the pen's current position.
/// The lines come from a list of points, or from the first path of a picture in assets/drawing.
/// </summary>
public sealed class LineDrawing : Widget
{
    /// <summary>A moment of the animation.</summary>
    /// <param name="fill">How many points are drawn by then, over all strokes.</param>
    /// <param name="position">The pen's position, in the coordinates of the picture.</param>
    public readonly record struct AnimationFrame(int fill, Vector2 position);

    readonly List<List<Vector2>> points = [];
    readonly List<AnimationFrame> frames = [];
    readonly SKRect box;
    int lastFrame = -1;
    int lastFill;

    public LineDrawing(string name)
    {
        box = VectorArt.Get("drawing/" + name)?.ViewBox ?? SKRect.Create(0, 0, 1, 1);
        if (VectorArt.FirstPath("drawing/" + name) is { } path)
            Import(PointsAlong(path, 1), 1);
    }

    /// <param name="points">The points of all strokes, one after another, in the coordinates of the box.</param>
    /// <param name="distance">
    /// The approximate distance between two points. A gap of at least √2 times this distance begins a new stroke.
    /// </param>
    public LineDrawing(IEnumerable<Vector2> points, float distance, SKRect box)
    {
        this.box = box;
        Import(points, distance);
    }

    public SKColor Colour { get; set; } = Theme.Ink;

    /// <summary>The width of the lines, in the coordinates of the picture.</summary>
    public float Thickness { get; set; } = 5;

    public IReadOnlyList<AnimationFrame> Frames => frames;

    /// <summary>The pen's current position, from the widget's middle, y up.</summary>
    public Vector2 position => frames.Count == 0 ? Vector2.Zero : ToWidgetPosition(frames[Math.Max(0, lastFrame)].position);

    /// <summary>The position at which the drawing begins.</summary>
    public Vector2 First() => points.Count == 0 ? Vector2.Zero : ToWidgetPosition(points[0][0]);

    /// <summary>The position at which the drawing ends.</summary>
    public Vector2 Last() => points.Count == 0 ? Vector2.Zero : ToWidgetPosition(points[^1][^1]);

    static IEnumerable<Vector2> PointsAlong(SKPath path, float distance)
    {
        using var strokes = new SKPathMeasure(path);
        do
        {
            for (var length = 0f; ; length += distance)
            {
                var point = strokes.GetPosition(Math.Min(length, strokes.Length));
                yield return new Vector2(point.X, point.Y);
                if (length >= strokes.Length)
                    break;
            }
        }
        while (strokes.NextContour());
    }

    void Import(IEnumerable<Vector2> allPoints, float distance)
    {
        var count = 0;
        foreach (var point in allPoints)
        {
            if (points.Count == 0)
            {
                points.Add([]);
            }
            else if (points[^1][^1] is var last && Vector2.DistanceSquared(last, point) >= 2 * distance * distance)
            {
                // The pen moves to the next stroke at the same speed, without drawing.
                var steps = (int)MathF.Ceiling(Vector2.Distance(last, point) / distance);
                for (var i = 0; i < steps; i++)
                    frames.Add(new AnimationFrame(count, Vector2.Lerp(last, point, (float)i / steps)));
                points.Add([point]);
                count++;
                continue;
            }

            points[^1].Add(point);
            frames.Add(new AnimationFrame(count, point));
            count++;
        }
    }

    /// <summary>Shows the drawing as it is after this fraction of the time, from 0 to 1.</summary>
    /// <param name="force">Sets the moment even if it is already the current one.</param>
    public void Animate(float f, bool force)
    {
        if (frames.Count == 0)
            return;
        var frame = (int)(Math.Clamp(f, 0, 1) * (frames.Count - 1));
        if (frame == lastFrame && !force)
            return;
        lastFrame = frame;
        fillSteps(frames[frame].fill);
    }

    /// <summary>Shows this many points, over all strokes.</summary>
    public void fillSteps(int total) => SetAndRedraw(ref lastFill, total);

    float PictureScale => Math.Min(Size.X / box.Width, Size.Y / box.Height);

    Vector2 ToWidgetPosition(Vector2 point) => new Vector2(point.X - box.MidX, box.MidY - point.Y) * PictureScale;

    protected override Vector2 MeasureContent() => new(box.Width, box.Height);

    protected override void Draw(Painter p)
    {
        p.Canvas.Translate(Size.X / 2, Size.Y / 2);
        p.Canvas.Scale(PictureScale);
        p.Canvas.Translate(-box.MidX, -box.MidY);

        var remainingPoints = lastFill;
        foreach (var stroke in points)
        {
            if (remainingPoints <= 0)
                return;
            using var line = new SKPathBuilder();
            line.MoveTo(stroke[0].X, stroke[0].Y);
            for (var i = 1; i < Math.Min(remainingPoints, stroke.Count); i++)
                line.LineTo(stroke[i].X, stroke[i].Y);
            using var path = line.Detach();
            p.Canvas.DrawPath(path, p.StrokePaint(Colour, Thickness));
            remainingPoints -= stroke.Count;
        }
    }
}
