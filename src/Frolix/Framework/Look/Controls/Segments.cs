/*
 * Draws a row of equally wide options with a mark behind the selected one. Taps and the left and
 * right keys both end in Choose, which sets Selected and only then calls Changed, so a handler
 * already sees the new index. Selected moves at once, while markPosition follows it in Animate and
 * is what Draw uses.
 */
using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Several options side by side. One of them is selected.</summary>
public sealed class Segments : Pressable
{
    const float Padding = 6;
    float markPosition;
    int selected;

    /// <param name="keys">The text keys of the options.</param>
    public Segments(params ReadOnlySpan<string> keys)
    {
        Height = 76;
        foreach (var key in keys)
            Add(new Label(key) { FontSize = Theme.Body });
        UpdateColours();
        Tapped = () =>
        {
            // A tap while the focus shows can come from the Enter key, and then the pointer's
            // place says nothing about the option wanted.
            if (!this.ShowsFocus)
                Choose(IndexAt(FromWorld(Platform.Current.Input.Pointer).X));
        };
    }

    /// <summary>Sets options whose texts aren't in the text table.</summary>
    public IReadOnlyList<string> Texts
    {
        init
        {
            foreach (var text in value)
                Add(new Label { Text = text, FontSize = Theme.Body });
            // The constructor has already run when this is set, so the new labels still need their
            // colours.
            UpdateColours();
        }
    }

    /// <summary>The index of the selected option. -1 for none. Setting it doesn't call <see cref="Changed"/>.</summary>
    public int Selected
    {
        get => selected;
        set
        {
            if (selected == value)
                return;
            // The mark slides only between two real options. From or to -1 it jumps, or it would
            // slide across the left edge.
            var moves = IsActive && selected >= 0 && value >= 0;
            SetAndRedraw(ref selected, value);
            if (moves)
                StartAnimating();
            else
                markPosition = value;
            UpdateColours();
        }
    }

    /// <summary>Called when the player has selected another option.</summary>
    public Action<int>? Changed;

    float SegmentWidth => (Size.X - 2 * Padding) / Math.Max(1, Children.Count);

    /// <summary>
    /// x counts from the middle of the control. With a width of 312 and three options, a segment is
    /// 100 wide, and x = 60 gives (60 + 156 - 6) / 100 = 2.1, so index 2. The clamp catches taps on
    /// the padding.
    /// </summary>
    int IndexAt(float x) => Math.Clamp((int)((x + Size.X / 2 - Padding) / SegmentWidth), 0, Children.Count - 1);

    void Choose(int wanted)
    {
        if (wanted == selected)
            return;
        Selected = wanted;
        Changed?.Invoke(wanted);
    }

    void UpdateColours()
    {
        var unselected = Enabled ? Theme.Ink : Theme.OffText;
        for (var i = 0; i < Children.Count; i++)
            if (Children[i] is Label label)
                (label.Colour, label.Heavy) = i == selected ? (Theme.White, true) : (unselected, false);
    }

    protected override void OnAppearanceChanged() => UpdateColours();

    protected override bool OnKey(KeyPress key)
    {
        if (!Enabled || key.Key is not (Key.Left or Key.Right))
            return false;
        // From -1, either key selects option 0. At the ends the index stays the same and Choose
        // does nothing.
        Choose(Math.Clamp(selected + (key.Key == Key.Left ? -1 : 1), 0, Children.Count - 1));
        return true;
    }

    protected override bool Animate(float seconds)
    {
        // The mark takes the same time for any distance.
        markPosition += (selected - markPosition) * Math.Min(1, seconds / Motion.Quick * 2.5f);
        // Each step covers only a part of what is left, so without this snap the animation would
        // go on long after the mark seems to rest.
        if (MathF.Abs(selected - markPosition) < .004f)
            markPosition = selected;
        return base.Animate(seconds) | markPosition != selected;
    }

    protected override Vector2 MeasureContent()
    {
        // DefaultIfEmpty gives 0 without labels, where Max alone would throw.
        var widest = Children.OfType<Label>().Select(l => l.TextWidth).DefaultIfEmpty().Max();
        return new Vector2(widest * Children.Count + 44 * Children.Count + 2 * Padding, 76);
    }

    protected override void ArrangeChildren()
    {
        for (var i = 0; i < Children.Count; i++)
        {
            var middle = Padding + (i + .5f) * SegmentWidth - Size.X / 2;
            PlaceChild((Widget)Children[i], new Vector2(middle, 0), new Vector2(SegmentWidth - 12, Size.Y));
        }
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.Paper2);
        if (markPosition >= 0)
        {
            p.Box(
                Padding + markPosition * SegmentWidth, Padding, SegmentWidth, Size.Y - 2 * Padding, 15,
                Enabled ? Theme.HueOf(this).Field : Theme.OffText);
        }
        DrawFocus(p, Theme.FieldRadius);
    }
}
