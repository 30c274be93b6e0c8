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
    float at, target, speed, pace, grip, moved;
    bool held, byHand;
    int seen;
    WheelSteps wheel;

    public ScrollSteps()
    {
        Touchable = true;
        Drags = DragAxes.Down;
        Bleed = 10;
        Add(new Stopper(this));
    }

    /// <summary>The step on which the first text stands: 1, or 0 for wheels that count from there.</summary>
    public int First { get; init; } = 1;

    /// <summary>Height of a step.</summary>
    public float per_item { get; init; } = 76;

    /// <summary>How quickly the wheel turns by itself; 8 is calm, 16 brisk.</summary>
    public float strength { get; set; } = 16;

    /// <summary>Whether the user may turn it.</summary>
    public bool ByHand { get; set; } = true;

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
        byHand = held = false;
        Turn(i - First, strength);
        if (IsActive)
            return;
        at = target;
        seen = current();
    }

    /// <summary>The step in the middle. A wheel without texts stands on 0.</summary>
    public int current() => items == 0 ? 0 : First + Math.Clamp((int)MathF.Round(at), 0, items - 1);

    /// <summary>The text in the middle; empty without texts.</summary>
    public string currentValue() => items == 0 ? "" : values[current() - First];

    /// <summary>Turns to the nearest whole step.</summary>
    public void Recenter() => ScrollTo(current());

    void Turn(float place, float pace)
    {
        target = Math.Clamp(MathF.Round(place), 0, Math.Max(0, items - 1));
        this.pace = pace;
        speed = 0;
        StartAnimating();
    }

    void TurnByHand(float place)
    {
        byHand = true;
        Turn(place, strength);
    }

    void MoveTo(float place)
    {
        Show(ref at, place);
        var now = current();
        if (now == seen)
            return;
        seen = now;
        onChange?.Invoke();
    }

    protected override bool Animate(float seconds)
    {
        if (held)
        {
            if (seconds > 0)
                speed += (moved / seconds - speed) * (1 - MathF.Exp(-40 * seconds));
            moved = 0;
            return true;
        }

        var rest = (target - at) * MathF.Exp(-pace * seconds);
        if (MathF.Abs(rest) * per_item > .4f)
        {
            MoveTo(target - rest);
            return true;
        }
        Rest();
        return false;
    }

    void Rest()
    {
        held = false;
        MoveTo(target);
        if (!byHand)
            return;
        byHand = false;
        Settled?.Invoke();
    }

    // ---- by hand

    protected override bool TakesDrag(DragAxes direction) => ByHand && items > 1 && base.TakesDrag(direction);

    protected override void OnDragStart(DragStep step)
    {
        held = byHand = true;
        speed = moved = 0;
        grip = at - Along(step);
        StartAnimating();
        base.OnDragStart(step);
    }

    /// <summary>How many steps above the middle the pointer is.</summary>
    float Along(DragStep step) => FromWorld(step.Position).Y / per_item;

    protected override void OnDrag(DragStep step)
    {
        if (!held)
            return;
        var place = grip + Along(step);
        var end = Math.Clamp(place, 0, items - 1);
        var before = at;
        // Beyond its ends the wheel hardly follows.
        MoveTo(end + Math.Clamp((place - end) * .3f, -.45f, .45f));
        moved += at - before;
        base.OnDrag(step);
    }

    protected override void OnDragEnd(DragStep step)
    {
        if (!held)
            return;
        held = false;
        var flicked = speed;
        Turn(at + flicked / Friction, strength);
        // The way to the chosen step begins at the speed of the hand.
        if ((target - at) * flicked > 0)
            pace = Math.Clamp(flicked / (target - at), Friction, strength);
        base.OnDragEnd(step);
    }

    protected override void OnTap()
    {
        var rows = MathF.Round(FromWorld(Platform.Current.Input.Pointer).Y / per_item);
        if (ByHand && rows != 0 && !this.ShowsFocus)
            TurnByHand(target - rows);
        base.OnTap();
    }

    protected override bool OnWheel(Vector2 notches)
    {
        if (!ByHand || notches.Y == 0)
            return false;
        if (wheel.Add(notches.Y) is not 0 and var steps)
            TurnByHand(target - steps);
        return true;
    }

    protected override bool TakesFocus => ByHand;

    protected override bool OnKey(KeyPress key)
    {
        float? place = key.Key switch
        {
            Key.Up => target - 1,
            Key.Down => target + 1,
            Key.Home => 0,
            Key.End => items - 1,
            _ => null,
        };
        if (place is { } wanted && ByHand)
            TurnByHand(wanted);
        return place != null;
    }

    /// <summary>
    /// A wheel that goes out of sight while turning is at its end at once, so that whoever reads it gets what was chosen.
    /// </summary>
    sealed class Stopper(ScrollSteps wheel) : Component
    {
        protected override void OnDisable()
        {
            if (wheel.held)
                wheel.target = wheel.current() - wheel.First;
            if (wheel.at != wheel.target)
                wheel.Rest();
        }
    }

    // ---- picture

    const float Pad = 8, Edge = 30;

    protected override Vector2 MeasureContent()
    {
        var widest = values.Select(v => Fonts.Width(v, Theme.Lead, heavy: true)).DefaultIfEmpty().Max();
        return new Vector2(Math.Max(120, widest + 2 * Edge), 3 * per_item);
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
        var band = SKRect.Create(Pad, (Size.Y - per_item) / 2 + 2, Size.X - 2 * Pad, per_item - 4);
        p.Box(band.Left, band.Top, band.Width, band.Height, Theme.FieldRadius - Pad + 2, Theme.HueOf(this).Field);
        p.ClipRound(band, Theme.FieldRadius - Pad + 2);
        DrawTexts(p, Theme.White);
    }

    /// <summary>As on a drum, texts further from the middle are smaller and fainter.</summary>
    void DrawTexts(Painter p, SKColor colour)
    {
        var reach = Size.Y / 2 / per_item + .5f;
        for (var i = Math.Max(0, (int)MathF.Ceiling(at - reach)); i < items && i <= at + reach; i++)
        {
            var away = MathF.Abs(i - at);
            var count = p.Canvas.Save();
            p.Canvas.Translate(Size.X / 2, Size.Y / 2 + (i - at) * per_item);
            p.Canvas.Scale(1 - .16f * Math.Min(away, 1.5f));
            var text = TextLayout.Fit(values[i], Theme.Lead, heavy: true, Size.X - 2 * Edge + 16, 1);
            p.Text(text.Lines[0], 0, 0, text.Size, Colours.Fade(colour, 1 - .2f * away), TextAlign.Centre);
            p.Canvas.RestoreToCount(count);
        }
    }
}
