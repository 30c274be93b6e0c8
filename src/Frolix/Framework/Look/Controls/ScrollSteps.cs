using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A wheel of texts that always comes to rest on one of them: for times and numbers.
/// It is turned by dragging, flicking, the mouse's wheel, the arrow keys, or a tap on a neighbour.
/// To change texts without turning it, change <see cref="values"/> and call Redraw.
/// </summary>
public sealed class ScrollSteps : Widget
{
    /// <summary>How quickly a flicked wheel slows down, a second.</summary>
    const float Friction = 5;

    /// <summary>Places count texts from 0; the wheel may stand between two.</summary>
    float scrollPosition, target, speed, approachRate, grabOffset, draggedSteps;
    bool isHeld, isTurnedByUser;
    int reportedStep;
    WheelSteps wheelSteps;

    public ScrollSteps()
    {
        Touchable = true;
        DragDirections = DragAxes.Vertical;
        Bleed = 10;
        Add(new HideHandler(this));
    }

    /// <summary>The step on which the first text stands: 1, or 0 for wheels that count from there.</summary>
    public int FirstStep { get; init; } = 1;

    /// <summary>Height of a step.</summary>
    public float per_item { get; init; } = 76;

    /// <summary>How quickly the wheel turns by itself; 8 is calm, 16 brisk.</summary>
    public float strength { get; set; } = 16;

    /// <summary>Whether the user may turn it.</summary>
    public bool CanUserTurn { get; set; } = true;

    /// <summary>Another step has come to the middle; also on the way of an animated <see cref="ScrollTo"/>.</summary>
    public Action? onChange;

    /// <summary>The user has turned the wheel and it has come to rest.</summary>
    public Action? Settled;

    public List<string> values { get; private set; } = [];

    public int items => values.Count;

    /// <summary>Fills the wheel and turns it to a step.</summary>
    public void Init(IEnumerable<string> strs, int index)
    {
        values = [.. strs];
        Relayout();
        Redraw();
        ScrollTo(index);
    }

    /// <summary>Turns to a step; at once while the wheel is not on the screen.</summary>
    public void ScrollTo(int i)
    {
        isTurnedByUser = isHeld = false;
        TurnTo(i - FirstStep, strength);
        if (IsActive)
            return;
        scrollPosition = target;
        reportedStep = current();
    }

    /// <summary>The step in the middle. A wheel without texts stands on 0.</summary>
    public int current() => items == 0 ? 0 : FirstStep + Math.Clamp((int)MathF.Round(scrollPosition), 0, items - 1);

    /// <summary>The text in the middle; empty without texts.</summary>
    public string currentValue() => items == 0 ? "" : values[current() - FirstStep];

    /// <summary>Turns to the nearest whole step.</summary>
    public void Recenter() => ScrollTo(current());

    void TurnTo(float position, float approachRate)
    {
        target = Math.Clamp(MathF.Round(position), 0, Math.Max(0, items - 1));
        this.approachRate = approachRate;
        speed = 0;
        StartAnimating();
    }

    void TurnByUser(float position)
    {
        isTurnedByUser = true;
        TurnTo(position, strength);
    }

    void MoveTo(float position)
    {
        SetAndRedraw(ref scrollPosition, position);
        var step = current();
        if (step == reportedStep)
            return;
        reportedStep = step;
        onChange?.Invoke();
    }

    protected override bool Animate(float seconds)
    {
        if (isHeld)
        {
            if (seconds > 0)
                speed += (draggedSteps / seconds - speed) * (1 - MathF.Exp(-40 * seconds));
            draggedSteps = 0;
            return true;
        }

        var remaining = (target - scrollPosition) * MathF.Exp(-approachRate * seconds);
        if (MathF.Abs(remaining) * per_item > .4f)
        {
            MoveTo(target - remaining);
            return true;
        }
        ComeToRest();
        return false;
    }

    void ComeToRest()
    {
        isHeld = false;
        MoveTo(target);
        if (!isTurnedByUser)
            return;
        isTurnedByUser = false;
        Settled?.Invoke();
    }

    // ---- by hand

    protected override bool TakesDrag(DragAxes direction) => CanUserTurn && items > 1 && base.TakesDrag(direction);

    protected override void OnDragStart(DragStep step)
    {
        isHeld = isTurnedByUser = true;
        speed = draggedSteps = 0;
        grabOffset = scrollPosition - StepsAboveMiddle(step);
        StartAnimating();
        base.OnDragStart(step);
    }

    /// <summary>How many steps above the middle the pointer is.</summary>
    float StepsAboveMiddle(DragStep step) => FromWorld(step.Position).Y / per_item;

    protected override void OnDrag(DragStep step)
    {
        if (!isHeld)
            return;
        var wanted = grabOffset + StepsAboveMiddle(step);
        var end = Math.Clamp(wanted, 0, items - 1);
        var previous = scrollPosition;
        // Beyond its ends the wheel hardly follows.
        MoveTo(end + Math.Clamp((wanted - end) * .3f, -.45f, .45f));
        draggedSteps += scrollPosition - previous;
        base.OnDrag(step);
    }

    protected override void OnDragEnd(DragStep step)
    {
        if (!isHeld)
            return;
        isHeld = false;
        var flicked = speed;
        TurnTo(scrollPosition + flicked / Friction, strength);
        // The way to the chosen step begins at the speed of the hand.
        if ((target - scrollPosition) * flicked > 0)
            approachRate = Math.Clamp(flicked / (target - scrollPosition), Friction, strength);
        base.OnDragEnd(step);
    }

    protected override void OnTap()
    {
        var rows = MathF.Round(FromWorld(Platform.Current.Input.Pointer).Y / per_item);
        if (CanUserTurn && rows != 0 && !this.ShowsFocus)
            TurnByUser(target - rows);
        base.OnTap();
    }

    protected override bool OnWheel(Vector2 notches)
    {
        if (!CanUserTurn || notches.Y == 0)
            return false;
        if (wheelSteps.Add(notches.Y) is not 0 and var steps)
            TurnByUser(target - steps);
        return true;
    }

    protected override bool TakesFocus => CanUserTurn;

    protected override bool OnKey(KeyPress key)
    {
        float? wanted = key.Key switch
        {
            Key.Up => target - 1,
            Key.Down => target + 1,
            Key.Home => 0,
            Key.End => items - 1,
            _ => null,
        };
        if (wanted is { } position && CanUserTurn)
            TurnByUser(position);
        return wanted != null;
    }

    /// <summary>
    /// A wheel that goes out of sight while turning is at its end at once, so that whoever reads it gets what was chosen.
    /// </summary>
    sealed class HideHandler(ScrollSteps wheel) : Component
    {
        protected override void OnDisable()
        {
            if (wheel.isHeld)
                wheel.target = wheel.current() - wheel.FirstStep;
            if (wheel.scrollPosition != wheel.target)
                wheel.ComeToRest();
        }
    }

    // ---- picture

    const float BandMargin = 8, SidePadding = 30;

    protected override Vector2 MeasureContent()
    {
        var widest = values.Select(v => Fonts.MeasureWidth(v, Theme.Lead, heavy: true)).DefaultIfEmpty().Max();
        return new Vector2(Math.Max(120, widest + 2 * SidePadding), 3 * per_item);
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.Paper2);

        var canvas = p.Canvas;
        var count = canvas.Save();
        p.ClipRound(SKRect.Create(0, 0, Size.X, Size.Y), Theme.FieldRadius);
        DrawTexts(p, Theme.Ink2);
        if (items > 0)
            DrawMiddle(p);
        canvas.RestoreToCount(count);

        if (this.ShowsFocus)
            p.Frame(-7, -7, Size.X + 14, Size.Y + 14, Theme.FieldRadius + 7, Theme.IsOnPaper(this) ? Theme.Ink : Theme.Yolk, 6);
    }

    /// <summary>The chosen step's field; the texts change their colour as they pass under its edges.</summary>
    void DrawMiddle(Painter p)
    {
        var band = SKRect.Create(BandMargin, (Size.Y - per_item) / 2 + 2, Size.X - 2 * BandMargin, per_item - 4);
        p.Box(band.Left, band.Top, band.Width, band.Height, Theme.FieldRadius - BandMargin + 2, Theme.HueOf(this).Field);
        p.ClipRound(band, Theme.FieldRadius - BandMargin + 2);
        DrawTexts(p, Theme.White);
    }

    /// <summary>As on a drum, texts further from the middle are smaller and fainter.</summary>
    void DrawTexts(Painter p, SKColor colour)
    {
        var reach = Size.Y / 2 / per_item + .5f;
        for (var i = Math.Max(0, (int)MathF.Ceiling(scrollPosition - reach)); i < items && i <= scrollPosition + reach; i++)
        {
            var distance = MathF.Abs(i - scrollPosition);
            var count = p.Canvas.Save();
            p.Canvas.Translate(Size.X / 2, Size.Y / 2 + (i - scrollPosition) * per_item);
            p.Canvas.Scale(1 - .16f * Math.Min(distance, 1.5f));
            var text = TextLayout.Fit(values[i], Theme.Lead, heavy: true, Size.X - 2 * SidePadding + 16, 1);
            p.Text(text.Lines[0], 0, 0, text.Size, Colours.Fade(colour, 1 - .2f * distance), TextAlign.Centre);
            p.Canvas.RestoreToCount(count);
        }
    }
}
