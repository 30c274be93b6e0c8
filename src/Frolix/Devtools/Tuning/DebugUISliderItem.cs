using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Tuning;

/// <summary>
/// A number that can be changed while the app runs.
/// It can be typed, or dragged on a bar with limits that can also be typed.
/// A value outside the limits extends them. A quick tap on the bar switches to the next way of snapping.
/// </summary>
sealed class DebugUISliderItem : Widget
{
    const float BarHeight = 64, BoundWidth = 170, RowHeight = 84, CaptionHeight = 46;
    const float MaxTapTime = .3f;
    const int MaxMarkers = 100;

    /// <summary>A way of snapping: the steps to which a value can snap.</summary>
    /// <param name="snap">Returns the value of the step to which a value snaps.</param>
    /// <param name="snapIndex">Returns the index of the step at or below a value.</param>
    /// <param name="indexValue">Returns the value of the step with this index.</param>
    public sealed record SnapEntry(string name, Func<float, float> snap, Func<float, int> snapIndex, Func<int, float> indexValue)
    {
        /// <summary>Snaps down to the multiples of a factor, plus an offset.</summary>
        public static SnapEntry LinearSnap(string name, float factor, float offset)
        {
            ArgumentOutOfRangeException.ThrowIfNegativeOrZero(factor);
            return new(name, f => factor * Index(f) + offset, Index, i => factor * i + offset);

            int Index(float f) => (int)MathF.Floor((f - offset) / factor);
        }
    }

    readonly Label lbl_name = new() { FontSize = Theme.Small, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left };
    readonly Label lbl_snap = new() { FontSize = Theme.MinFontSize, Colour = Theme.Ink2, Align = TextAlign.Right };
    readonly InputField input_from = CreateInput(), input_exact = CreateInput(), input_to = CreateInput();
    readonly Bar slider;
    readonly List<SnapEntry> l_snapEntries = [];
    readonly Func<float> getter;
    readonly Action<float> setter;
    readonly int i_decimalPlaces;
    readonly string s_format;
    int i_snapEntryIndex = -1;

    public DebugUISliderItem(string name, Func<float> getter, Action<float> setter, float from, float to, int decimalPlaces)
    {
        this.getter = getter;
        this.setter = setter;
        i_decimalPlaces = decimalPlaces;
        f_from = from;
        f_to = to;
        f_exact = getter();
        s_format = decimalPlaces <= 0 ? "N0" : "0." + new string('#', decimalPlaces);
        Anchor = Anchor.FillMiddle;
        Height = CaptionHeight + RowHeight + BarHeight + Theme.Gap2;

        slider = new Bar(this);
        foreach (var child in (Widget[])[lbl_name, lbl_snap, input_from, input_exact, input_to, slider])
            Add(child);
        lbl_name.Text = name;

        input_from.Submitted = text => Submit(text, value =>
        {
            f_from = value;
            if (value > f_exact)
                UpdateExactValue(value);
        });
        input_to.Submitted = text => Submit(text, value =>
        {
            f_to = value;
            if (value < f_exact)
                UpdateExactValue(value);
        });
        input_exact.Submitted = text => Submit(text, UpdateExactValue);

        input_exact.Text = Format(f_exact);
        f_slider = FractionOf(f_exact);
        UpdateExactValue(f_exact);
    }

    public float f_from { get; private set; }
    public float f_to { get; private set; }

    /// <summary>
    /// The value that the code receives. <see cref="f_current"/> is the value before it was rounded and snapped.
    /// </summary>
    public float f_exact { get; private set; }
    public float f_current { get; private set; }

    /// <summary>The position to which the bar was dragged, from 0 to 1.</summary>
    float f_slider;

    SnapEntry? CurrentSnap => i_snapEntryIndex < 0 ? null : l_snapEntries[i_snapEntryIndex];

    static InputField CreateInput() => new()
    {
        Height = 72, FontSize = Theme.Small, MaxLength = 20,
        Align = TextAlign.Centre, Padding = new Edges(12, 0),
    };

    /// <summary>Adds a way of snapping to the bar.</summary>
    public void AddSnapEntry(SnapEntry entry)
    {
        l_snapEntries.Add(entry);
        Refresh();
    }

    public void UpdateExactValue(float value)
    {
        f_from = Math.Min(f_from, value);
        f_to = Math.Max(f_to, value);
        f_current = value;

        var scale = MathF.Pow(10, i_decimalPlaces);
        value = JUtils.RoundToInt(scale * value) / scale;
        value = CurrentSnap?.snap(value) ?? value;
        if (value != f_exact)
        {
            f_exact = value;
            input_exact.Text = Format(value);
            setter(value);
        }
        Refresh();
    }

    public void NextSnapEntry()
    {
        if (l_snapEntries.Count == 0)
            return;
        i_snapEntryIndex = i_snapEntryIndex + 1 == l_snapEntries.Count ? -1 : i_snapEntryIndex + 1;
        Refresh();
    }

    /// <summary>The position of a value on the bar, from 0 to 1. Always 0 if both limits are the same.</summary>
    float FractionOf(float value) => f_to > f_from ? Math.Clamp((value - f_from) / (f_to - f_from), 0, 1) : 0;

    string Format(float value) => value.ToString(s_format, CultureInfo.InvariantCulture);

    /// <summary>Ignores texts that aren't numbers.</summary>
    void Submit(string text, Action<float> onValue)
    {
        if (!float.TryParse(text, NumberStyles.Float | NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out var value)
            || !float.IsFinite(value))
        {
            return;
        }
        onValue(value);
        Refresh();
    }

    void Refresh()
    {
        input_from.Text = Format(f_from);
        input_to.Text = Format(f_to);
        lbl_snap.Text = CurrentSnap is { } snapping ? $"({snapping.name})"
            : l_snapEntries.Count == 0 ? "(swipe)"
            : "(swipe, click to snap)";
        slider.Redraw();
    }

    protected override void ArrangeChildren()
    {
        var half = Size.Y / 2;
        var row = half - CaptionHeight - RowHeight / 2;
        var exactWidth = Size.X - 2 * BoundWidth - 2 * Theme.Gap3;
        PlaceChild(lbl_name, new Vector2(-Size.X / 4, half - CaptionHeight / 2), new Vector2(Size.X / 2, CaptionHeight));
        PlaceChild(lbl_snap, new Vector2(Size.X / 4, half - CaptionHeight / 2), new Vector2(Size.X / 2, CaptionHeight));
        PlaceChild(input_from, new Vector2((BoundWidth - Size.X) / 2, row), new Vector2(BoundWidth, 72));
        PlaceChild(input_exact, new Vector2(0, row), new Vector2(exactWidth, 72));
        PlaceChild(input_to, new Vector2((Size.X - BoundWidth) / 2, row), new Vector2(BoundWidth, 72));
        PlaceChild(slider, new Vector2(0, half - CaptionHeight - RowHeight - BarHeight / 2), new Vector2(Size.X, BarHeight - Theme.Gap2));
    }

    /// <summary>
    /// A bar that follows a finger at half its speed. A swipe across the whole bar changes the value by half the range.
    /// </summary>
    sealed class Bar : Widget
    {
        readonly DebugUISliderItem item;
        double pressedAt;

        public Bar(DebugUISliderItem item)
        {
            this.item = item;
            Touchable = true;
            DragDirections = DragAxes.Horizontal;
        }

        protected override void OnPress(bool down)
        {
            base.OnPress(down);
            if (down)
                pressedAt = Clocks.UnscaledTime;
        }

        protected override void OnTap()
        {
            base.OnTap();
            if (Clocks.UnscaledTime - pressedAt <= MaxTapTime)
                item.NextSnapEntry();
        }

        protected override void OnDrag(DragStep step)
        {
            base.OnDrag(step);
            item.f_slider = Math.Clamp(item.f_slider + step.Delta.X / Size.X / 2, 0, 1);
            item.UpdateExactValue(item.f_from + (item.f_to - item.f_from) * item.f_slider);
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, 12, Theme.Paper2);
            p.Box(0, 0, Size.X * item.FractionOf(item.f_current), Size.Y, 12, Theme.Light);
            p.Box(0, Size.Y / 3, Size.X * item.FractionOf(item.f_exact), Size.Y / 3, 6, Theme.HueOf(this).Bright);
            if (item.CurrentSnap is not { } snapping)
                return;

            var first = snapping.snapIndex(item.f_from);
            var last = snapping.snapIndex(item.f_to);
            if ((long)last - first > MaxMarkers)
                return;
            for (var i = first; i <= last; i++)
            {
                var value = snapping.indexValue(i);
                if (value != item.f_from && value != item.f_to)
                    p.Box(Size.X * item.FractionOf(value) - 1.5f, 0, 3, Size.Y, 0, Theme.Ink2);
            }
        }
    }
}
