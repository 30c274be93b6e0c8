using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A drawing: its pixels, and the record of the steps that made them. It needs no screen. Whoever replays the same steps
/// gets the same pixels, on any device. Pixels count from the bottom left corner, x to the right, y up.
/// </summary>
public sealed partial class Drawable
{
    /// <summary>The sheet of all drawing games.</summary>
    public const int SheetWidth = 2048, SheetHeight = 1024;

    /// <summary>A stroke's number has 16 bits on its way to the others. The last one goes on for ever and can't be undone.</summary>
    const int MaxStrokeNumber = short.MaxValue;

    public static readonly SKColor Reset_Colour = SKColors.White;

    readonly List<Step> steps_ = [];

    /// <summary>Where the picture shows something else than the strokes that are there.</summary>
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

    /// <summary>Everything drawn, undone or replayed, in order.</summary>
    public IReadOnlyList<Step> steps => steps_;

    /// <summary>Blank, without steps.</summary>
    public void ResetCanvas()
    {
        if (colours != null)
            Wipe(FullArea);
        steps_.Clear();
        stroke = 1;
        outdatedArea = SKRectI.Empty;
    }

    /// <summary>Draws a segment with the pen, between two pixels that may lie anywhere, and records it.</summary>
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

    /// <summary>What is drawn next is a stroke of its own. A number is never used twice, or an undo would take both.</summary>
    public void NewStroke() =>
        stroke = steps_.Count == 0 ? 1 : Math.Clamp(steps_.Max(step => step.stroke) + 1, 1, MaxStrokeNumber);

    /// <summary>The last stroke that is still there; -1 when there is none.</summary>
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

    /// <summary>Takes back the last stroke and records that. Null when there is none.</summary>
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

    /// <summary>Draws recorded steps and adds them to the record.</summary>
    /// <param name="skipUndo">
    /// Leaves out strokes that are undone later in the same steps. One of an earlier batch stays in the picture.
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
            // An undo draws the whole record anew, so what comes before the last one need not be drawn.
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

    /// <summary>Draws the picture without this stroke, and without those of higher numbers.</summary>
    void Undo(int number)
    {
        var undoneStrokes = UndoneStrokes(steps_);
        // Only what differs is drawn anew.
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
        var colour = ToColour(step.r, step.g, step.b, 1); // alpha is not recorded
        DrawPencil(from, to, step.w, colour, clip);
    }

    /// <summary>A colour from its channels, 0 to 1.</summary>
    public static SKColor ToColour(float r, float g, float b, float a)
    {
        return new(Byte(r), Byte(g), Byte(b), Byte(a));

        static byte Byte(float value) => (byte)MathF.Round(Math.Clamp(value, 0, 1) * 255, MidpointRounding.ToEven);
    }

    static HashSet<int> UndoneStrokes(IEnumerable<Step> among) =>
        [.. among.Where(step => step.stroke < 0).Select(step => -step.stroke)];

    /// <param name="strokes">Null for all.</param>
    void MarkOutdated(IEnumerable<Step> among, HashSet<int>? strokes)
    {
        if (strokes is { Count: 0 })
            return;
        foreach (var step in among)
            if (step.stroke > 0 && strokes?.Contains(step.stroke) != false)
                outdatedArea = Union(outdatedArea, Area(step));
    }

    /// <summary>All pixels that a step may touch.</summary>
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

    /// <summary>Empty as well when they only touch.</summary>
    static SKRectI Intersection(SKRectI a, SKRectI b) =>
        SKRectI.Intersect(a, b) is { Width: > 0, Height: > 0 } common ? common : SKRectI.Empty;
}
