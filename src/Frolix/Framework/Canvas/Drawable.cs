using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A drawing: its pixels, and the steps that made them.
/// It is not a widget. The same steps give the same pixels on every device.
/// Coordinates start at the bottom left corner: x to the right, y up.
/// </summary>
public sealed partial class Drawable
{
    /// <summary>The size of the drawings in all games.</summary>
    public const int SheetWidth = 2048, SheetHeight = 1024;

    /// <summary>
    /// The maximum, because stroke numbers are sent as 16-bit integers.
    /// All further strokes get this number too, and can't be undone.
    /// </summary>
    const int MaxStrokeNumber = short.MaxValue;

    public static readonly SKColor Reset_Colour = SKColors.White;

    readonly List<Step> steps_ = [];

    /// <summary>The area where the pixels don't match the current strokes. The next undo repaints it.</summary>
    SKRectI outdatedArea;

    public Drawable(int width = SheetWidth, int height = SheetHeight)
    {
        Width = width;
        Height = height;
    }

    public int Width { get; }

    public int Height { get; }

    public SKColor Pen_Colour { get; set; } = SKColors.Red;

    /// <summary>The pen's radius in pixels.</summary>
    public int Pen_Width { get; set; } = 3;

    /// <summary>The stroke to which the next segment belongs.</summary>
    public int stroke { get; private set; } = 1;

    /// <summary>All steps in order, including undone steps and steps from replays.</summary>
    public IReadOnlyList<Step> steps => steps_;

    /// <summary>Clears the pixels and the steps.</summary>
    public void ResetCanvas()
    {
        if (colours != null)
            Wipe(FullArea);
        steps_.Clear();
        stroke = 1;
        outdatedArea = SKRectI.Empty;
    }

    /// <summary>Draws a segment with the pen and records it. Its ends may be outside of the drawing.</summary>
    public Step PenBrush(SKPointI from, SKPointI to)
    {
        DrawPencil(from, to, Pen_Width, Pen_Colour, FullArea);
        Step step = new()
        {
            x = from.X, y = from.Y, x2 = to.X - from.X, y2 = to.Y - from.Y,
            w = Pen_Width,
            r = Pen_Colour.Red / 255f, g = Pen_Colour.Green / 255f, b = Pen_Colour.Blue / 255f,
            stroke = stroke,
        };
        steps_.Add(step);
        return step;
    }

    /// <summary>Starts a new stroke. Numbers are never reused: otherwise one undo would remove two strokes.</summary>
    public void NewStroke() =>
        stroke = steps_.Count == 0 ? 1 : Math.Clamp(steps_.Max(step => step.stroke) + 1, 1, MaxStrokeNumber);

    /// <summary>The number of the last stroke that wasn't undone. -1 if there is none.</summary>
    public int LastStroke() => LastStroke(steps_);

    public static int LastStroke(IReadOnlyList<Step> among)
    {
        var undoneStrokes = UndoneStrokes(among);
        return among
            .Where(step => step.stroke > 0 && !undoneStrokes.Contains(step.stroke))
            .Select(step => step.stroke)
            .DefaultIfEmpty(-1)
            .Max();
    }

    /// <summary>Undoes the last stroke and records the undo as a step. Null if no stroke can be undone.</summary>
    public Step? UndoLastStroke()
    {
        var last = LastStroke();
        if (last is < 1 or MaxStrokeNumber)
            return null;
        Undo(last);
        Step step = new() { stroke = -last };
        steps_.Add(step);
        NewStroke();
        return step;
    }

    /// <summary>Draws steps that were recorded before, and adds them to the record.</summary>
    /// <param name="skipUndo">
    /// Doesn't draw strokes that are undone later in the same steps.
    /// If an undone stroke is older than these steps, it stays visible.
    /// </param>
    public void ReplaySteps(IReadOnlyList<Step> batch, bool skipUndo)
    {
        var undoneStrokes = skipUndo ? UndoneStrokes(batch) : [];
        var firstDrawn = 0;
        if (skipUndo)
        {
            MarkOutdated(steps_, undoneStrokes);
        }
        else
        {
            // An undo repaints the strokes before it, so only the steps after the last undo are drawn one by one.
            firstDrawn = batch.Count;
            while (firstDrawn > 0 && batch[firstDrawn - 1].stroke > 0)
                firstDrawn--;
            if (firstDrawn > 0)
            {
                var undo = batch[firstDrawn - 1];
                var stepsBefore = batch.Take(firstDrawn - 1);
                steps_.AddRange(stepsBefore);
                MarkOutdated(steps_, UndoneStrokes(stepsBefore));
                MarkOutdated(stepsBefore, null);
                Undo(-undo.stroke);
                steps_.Add(undo);
            }
        }

        for (var i = firstDrawn; i < batch.Count; i++)
        {
            if (!undoneStrokes.Contains(batch[i].stroke))
                ApplyStep(batch[i], FullArea);
            steps_.Add(batch[i]);
        }
    }

    /// <summary>Repaints the drawing without this stroke, and without all strokes that have a higher number.</summary>
    void Undo(int number)
    {
        var undoneStrokes = UndoneStrokes(steps_);
        // Repaints only the area that changes.
        foreach (var step in steps_)
            if (step.stroke >= number && !undoneStrokes.Contains(step.stroke))
                outdatedArea = Union(outdatedArea, Area(step));

        var area = Intersection(outdatedArea, FullArea);
        outdatedArea = SKRectI.Empty;
        if (area.IsEmpty)
            return;

        Wipe(area);
        foreach (var step in steps_)
        {
            if (undoneStrokes.Contains(step.stroke))
                continue;
            if (step.stroke < number)
                ApplyStep(step, area);
            else if (step.stroke > number)
                outdatedArea = Union(outdatedArea, Area(step));
        }
    }

    void ApplyStep(in Step step, in SKRectI clip)
    {
        if (step.stroke <= 0)
            return;
        var from = new SKPointI(step.x, step.y);
        var to = new SKPointI(step.x + step.x2, step.y + step.y2);
        var colour = ToColour(step.r, step.g, step.b, 1); // Steps don't contain alpha.
        DrawPencil(from, to, step.w, colour, clip);
    }

    /// <summary>Converts channels from 0 to 1 into a colour.</summary>
    public static SKColor ToColour(float r, float g, float b, float a)
    {
        return new(Byte(r), Byte(g), Byte(b), Byte(a));

        static byte Byte(float value) => (byte)MathF.Round(Math.Clamp(value, 0, 1) * 255, MidpointRounding.ToEven);
    }

    static HashSet<int> UndoneStrokes(IEnumerable<Step> among) =>
        [.. among.Where(step => step.stroke < 0).Select(step => -step.stroke)];

    /// <param name="strokes">Null for all strokes.</param>
    void MarkOutdated(IEnumerable<Step> among, HashSet<int>? strokes)
    {
        if (strokes is { Count: 0 })
            return;
        foreach (var step in among)
            if (step.stroke > 0 && strokes?.Contains(step.stroke) != false)
                outdatedArea = Union(outdatedArea, Area(step));
    }

    /// <summary>An area that contains all pixels of a step.</summary>
    static SKRectI Area(in Step step) =>
        Area(new SKPointI(step.x, step.y), new SKPointI(step.x + step.x2, step.y + step.y2), step.w);

    static SKRectI Area(SKPointI from, SKPointI to, int radius) => new(
        Math.Min(from.X, to.X) - radius - 1,
        Math.Min(from.Y, to.Y) - radius - 1,
        Math.Max(from.X, to.X) + radius + 2,
        Math.Max(from.Y, to.Y) + radius + 2);

    static SKRectI Union(SKRectI a, SKRectI b)
    {
        if (a.IsEmpty)
            return b;
        return b.IsEmpty ? a : SKRectI.Union(a, b);
    }

    /// <summary>The common area of two rectangles. Empty if they only touch.</summary>
    static SKRectI Intersection(SKRectI a, SKRectI b) =>
        SKRectI.Intersect(a, b) is { Width: > 0, Height: > 0 } common ? common : SKRectI.Empty;
}
