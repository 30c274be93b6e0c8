using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A slider for a number. The user drags the knob, or uses the arrow keys or the wheel.
/// Set the colours, or override <see cref="DrawTrack"/> and <see cref="DrawKnob"/>, to change its look.
/// </summary>
public class Slider : Widget
{
    float value, minValue;
    float maxValue = 1;
    float step;
    float knobSize = 48;
    float grip, valueBeforePress;
    bool mustRestoreValue;
    WheelSteps wheel;

    public Slider()
    {
        Touchable = true;
        DragDirections = DragAxes.Horizontal;
    }

    public float MinValue
    {
        get => minValue;
        set => SetAndRedraw(ref minValue, value);
    }

    public float MaxValue
    {
        get => maxValue;
        set => SetAndRedraw(ref maxValue, value);
    }

    /// <summary>The difference between neighbouring values, counted from <see cref="MinValue"/>. 0 allows all values.</summary>
    public float Step
    {
        get => step;
        set => SetAndRedraw(ref step, value);
    }

    /// <summary>The current value. Setting it doesn't call <see cref="Changed"/>.</summary>
    public float Value
    {
        get => Math.Clamp(value, minValue, Math.Max(minValue, maxValue));
        set => SetAndRedraw(ref this.value, value);
    }

    /// <summary>The diameter of the knob. The knob is always completely inside the slider.</summary>
    public float KnobSize
    {
        get => knobSize;
        set => SetAndRelayout(ref knobSize, value);
    }

    public SKColor TrackColour { get; set; } = SKColors.Gray;
    public SKColor FillColour { get; set; } = SKColors.White;
    public SKColor KnobColour { get; set; } = SKColors.White;

    /// <summary>Called with the new value whenever the user changes it, also during a drag.</summary>
    public Action<float>? Changed;

    /// <summary>Called with the final value when the user releases the knob, or uses a key or the wheel.</summary>
    public Action<float>? Settled;

    /// <summary>Whether the user is pressing or dragging the knob.</summary>
    public bool IsHeld { get; private set; }

    /// <summary>The position of the value between <see cref="MinValue"/> and <see cref="MaxValue"/>, from 0 to 1.</summary>
    public float ValueFraction => maxValue > minValue ? (Value - minValue) / (maxValue - minValue) : 0;

    protected override Vector2 MeasureContent() => new(8 * knobSize, knobSize);

    float KnobX => knobSize / 2 + ValueFraction * (Size.X - knobSize);

    protected internal override void Draw(Painter painter)
    {
        DrawTrack(painter, KnobX);
        DrawKnob(painter, KnobX);
    }

    /// <param name="knob">The middle of the knob, from the left.</param>
    protected virtual void DrawTrack(Painter painter, float knob)
    {
        const float thick = 16;
        var y = (Size.Y - thick) / 2;
        painter.Box(0, y, Size.X, thick, thick / 2, TrackColour);
        painter.Box(0, y, knob, thick, thick / 2, FillColour);
    }

    /// <param name="x">The middle of the knob, from the left.</param>
    protected virtual void DrawKnob(Painter painter, float x) => painter.Dot(x, Size.Y / 2, knobSize / 2, KnobColour);

    /// <summary>Sets the nearest allowed value and reports the change.</summary>
    void Choose(float wanted)
    {
        if (step > 0)
            wanted = minValue + MathF.Round((wanted - minValue) / step) * step;
        wanted = Math.Clamp(wanted, minValue, Math.Max(minValue, maxValue));
        if (wanted == Value)
            return;
        Value = wanted;
        Changed?.Invoke(wanted);
    }

    void Follow(float x) => Choose(minValue + (x - knobSize / 2) / Math.Max(1, Size.X - knobSize) * (maxValue - minValue));

    float PointerX => FromWorld(Platform.Current.Input.Pointer).X + Size.X / 2;

    void Hold(bool on)
    {
        if (IsHeld == on)
            return;
        IsHeld = on;
        Redraw();
    }

    protected internal override void OnPress(bool down)
    {
        Hold(down);
        if (down)
        {
            valueBeforePress = Value;
            grip = PointerX - KnobX;
            if (MathF.Abs(grip) > knobSize / 2)
            {
                grip = 0;
                Follow(PointerX);
            }
        }
        else
        {
            // The user may only have begun to scroll a list around the slider. The old value is then restored.
            mustRestoreValue = true;
            StartAnimating();
        }
        base.OnPress(down);
    }

    protected internal override bool Animate(float seconds)
    {
        if (mustRestoreValue)
            Choose(valueBeforePress);
        mustRestoreValue = false;
        return false;
    }

    protected internal override void OnTap()
    {
        mustRestoreValue = false;
        Settled?.Invoke(Value);
        base.OnTap();
    }

    protected internal override void OnDragStart(DragStep step)
    {
        mustRestoreValue = false;
        Hold(true);
        OnDrag(step);
    }

    protected internal override void OnDrag(DragStep step)
    {
        Follow(PointerX - grip);
        base.OnDrag(step);
    }

    protected internal override void OnDragEnd(DragStep step)
    {
        Hold(false);
        Settled?.Invoke(Value);
        base.OnDragEnd(step);
    }

    private protected override void OnActiveChanged(bool active)
    {
        IsHeld = false;
        mustRestoreValue = false;
        base.OnActiveChanged(active);
    }

    // ---- keys and wheel

    protected internal override bool TakesFocus => Touchable;

    protected internal override bool OnKey(KeyPress key)
    {
        switch (key.Key)
        {
            case Key.Left or Key.Down:
                Nudge(-1);
                return true;
            case Key.Right or Key.Up:
                Nudge(1);
                return true;
            case Key.Home or Key.End:
                Choose(key.Key == Key.Home ? minValue : maxValue);
                Settled?.Invoke(Value);
                return true;
            default:
                return false;
        }
    }

    /// <summary>In a list that can scroll, the wheel scrolls the list.</summary>
    protected internal override bool OnWheel(Vector2 notches)
    {
        if (FindUp<ScrollView>() is { Overflow: not DragAxes.None })
            return false;
        var turned = MathF.Abs(notches.Y) >= MathF.Abs(notches.X) ? notches.Y : notches.X;
        var steps = wheel.Add(turned);
        if (steps != 0)
            Nudge(steps);
        return true;
    }

    void Nudge(int steps)
    {
        var notch = step > 0 ? step : (maxValue - minValue) / 20;
        Choose(Value + steps * notch);
        Settled?.Invoke(Value);
    }
}
