using System.Numerics;
using Frolix.Engine;

namespace Frolix.Games.Drawing;

/// <summary>A drawing that draws itself: a pencil moves in, traces the lines and returns to its resting position.</summary>
public sealed class DrawingAnimationSet : Widget
{
    const float PenMoveTime = .5f, TraceTime = 7;

    readonly LineDrawing line;
    readonly Sprite pen;
    bool isResting = true;

    /// <param name="name">A picture in assets/drawing.</param>
    public DrawingAnimationSet(string name)
    {
        Add(line = new LineDrawing(name) { Anchor = Anchor.Fill });
        Add(pen = new Sprite("ui/pencil"));
    }

    /// <summary>The names of all pictures that can be drawn.</summary>
    public static IReadOnlyList<string> Names { get; } = ["cat", "house", "fish", "boat", "snail", "noodles"];

    /// <summary>The resting position of the pencil's tip, from the middle, as a fraction of the widget's size, y up.</summary>
    public Vector2 pen_rest { get; init; } = new(.46f, -.1f);

    Vector2 RestPosition => pen_rest * Size;

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        pen.Height = Size.Y * .62f;
        base.ArrangeChildren();
        if (isResting)
            MovePen(RestPosition);
    }

    /// <summary>The tip is the lower left corner of the pencil's picture.</summary>
    void MovePen(Vector2 tip) => pen.Shift = tip + pen.Size / 2;

    /// <summary>Shows an empty sheet, with the pencil at rest.</summary>
    public void Reset()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        line.Animate(0, force: true);
        isResting = true;
        MovePen(RestPosition);
    }

    /// <summary>Shows the whole drawing, with the pencil at rest.</summary>
    public void Finish()
    {
        Reset();
        line.Animate(1, force: true);
    }

    /// <returns>How many seconds the animation takes.</returns>
    public float Animate()
    {
        Reset();
        new Sequence(this)
            .Run(
                PenMoveTime, t => MovePen(Vector2.Lerp(RestPosition, line.First(), 1 - MathF.Cos(t * MathF.PI / 2))),
                onBegin: () => isResting = false)
            .Run(TraceTime, t =>
            {
                line.Animate(t, force: false);
                MovePen(line.position);
            })
            .Run(PenMoveTime, t => MovePen(Vector2.Lerp(line.Last(), RestPosition, MathF.Sin(t * MathF.PI / 2))))
            .Call(() => isResting = true);
        return PenMoveTime + TraceTime + PenMoveTime;
    }
}
