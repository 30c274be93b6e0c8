using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A wheel of texts for choosing a time or number. It always stops at one of the texts.
/// The player can turn it by dragging, flicking, the mouse wheel, the arrow keys, or a tap on a neighbouring text.
/// To change texts without turning the wheel, change <see cref="values"/> and call Redraw.
/// </summary>
public sealed class ScrollSteps : Widget
{
    /// <summary>How fast a flicked wheel slows down. A higher value stops it earlier.</summary>
    const float Friction = 5;

    /// <summary>Positions are indexes of texts. They can be between two texts.</summary>
    float scrollPosition, target, speed, approachRate, grabOffset, draggedSteps;
    bool isHeld;
    int reportedStep;
    WheelSteps wheelSteps;

    public ScrollSteps()
    {
        Touchable = true;
        DragDirections = DragAxes.Vertical;
        Bleed = 10;
        Add(new HideHandler(this));
    }

    /// <summary>The number of the first text, usually 1 or 0.</summary>
    public int FirstStep { get; init; } = 1;

    /// <summary>The height of each text's row.</summary>
    public float per_item { get; init; } = 76;

    /// <summary>How fast the wheel turns automatically. 8 is slow and 16 is fast.</summary>
    public float strength { get; set; } = 16;

    /// <summary>Whether the player can turn the wheel.</summary>
    public bool CanUserTurn { get; set; } = true;

    /// <summary>Whether the player is turning the wheel, or has turned it and it hasn't stopped yet.</summary>
    public bool IsTurnedByUser { get; private set; }

    /// <summary>Called when another text reaches the middle, also during an animated <see cref="ScrollTo"/>.</summary>
    public Action? onChange;

    /// <summary>Called when the player has turned the wheel and it has stopped.</summary>
    public Action? Settled;

    public List<string> values { get; private set; } = [];

    public int items => values.Count;

    /// <summary>Sets the texts and turns the wheel to one of them.</summary>
    public void Init(IEnumerable<string> strs, int index)
    {
        values = [.. strs];
        Relayout();
        Redraw();
        ScrollTo(index);
    }

    /// <summary>Turns the wheel to a text. Without animation if the wheel isn't visible.</summary>
    public void ScrollTo(int i)
    {
        IsTurnedByUser = isHeld = false;
        TurnTo(i - FirstStep, strength);
        if (IsActive)
            return;
        scrollPosition = target;
        reportedStep = current();
    }

    /// <summary>The number of the text in the middle. 0 if there are no texts.</summary>
    public int current() => items == 0 ? 0 : FirstStep + Math.Clamp((int)MathF.Round(scrollPosition), 0, items - 1);

    /// <summary>The text in the middle. Empty if there are no texts.</summary>
    public string currentValue() => items == 0 ? "" : values[current() - FirstStep];

    /// <summary>Turns to the nearest text.</summary>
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
        IsTurnedByUser = true;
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
        if (!IsTurnedByUser)
            return;
        IsTurnedByUser = false;
        Settled?.Invoke();
    }

    // ---- input

    protected override bool TakesDrag(DragAxes direction) => CanUserTurn && items > 1 && base.TakesDrag(direction);

    protected override void OnDragStart(DragStep step)
    {
        isHeld = IsTurnedByUser = true;
        speed = draggedSteps = 0;
        grabOffset = scrollPosition - StepsAboveMiddle(step);
        StartAnimating();
        base.OnDragStart(step);
    }

    /// <summary>How many rows the pointer is above the middle.</summary>
    float StepsAboveMiddle(DragStep step) => FromWorld(step.Position).Y / per_item;

    protected override void OnDrag(DragStep step)
    {
        if (!isHeld)
            return;
        var wanted = grabOffset + StepsAboveMiddle(step);
        var end = Math.Clamp(wanted, 0, items - 1);
        var previous = scrollPosition;
        // Beyond the first and last text, the wheel moves only a little.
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
        // The wheel continues at the speed of the flick.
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

    /// <summary>If the wheel is hidden while it turns, it jumps to its target, so that callers read the chosen value.</summary>
    sealed class HideHandler(ScrollSteps wheel) : Component
    {
        protected override void OnDisable()
        {
            if (wheel.isHeld)
                wheel.target = wheel.current() - wheel.FirstStep;
            wheel.ComeToRest();
        }
    }

    // ---- drawing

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

    /// <summary>Draws the coloured band in the middle. Texts have another colour on it.</summary>
    void DrawMiddle(Painter p)
    {
        var band = SKRect.Create(BandMargin, (Size.Y - per_item) / 2 + 2, Size.X - 2 * BandMargin, per_item - 4);
        p.Box(band.Left, band.Top, band.Width, band.Height, Theme.FieldRadius - BandMargin + 2, Theme.HueOf(this).Field);
        p.ClipRound(band, Theme.FieldRadius - BandMargin + 2);
        DrawTexts(p, Theme.White);
    }

    /// <summary>Draws the texts. The further they are from the middle, the smaller and fainter they get.</summary>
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
