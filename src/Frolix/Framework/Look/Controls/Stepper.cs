/*
 * Keeps a whole number that two buttons change by Step within minValue and maxValue. A tap or a
 * repeat while holding runs ChangeValue, which limits the result, stores it through Value and then
 * calls Changed. The setters that affect the display end in Refresh, which rewrites the text and
 * turns off a button at its limit; that also ends the repeating.
 */
using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A number with a minus and a plus button. Holding a button repeats it.</summary>
public sealed class Stepper : Widget, ILocalised
{
    readonly Label label;
    readonly StepButton minus, plus;
    int value, minValue;
    int maxValue = 99;
    Func<int, string>? format;

    public Stepper()
    {
        Width = 236;
        Height = 68;
        Add(label = new Label { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink });
        Add(minus = new StepButton("minus") { Tapped = () => ChangeValue(-1) });
        Add(plus = new StepButton("plus") { Tapped = () => ChangeValue(1) });
        // Refresh uses the label and both buttons, so it has to come after all three exist.
        Refresh();
    }

    /// <summary>Setting the value doesn't call <see cref="Changed"/>.</summary>
    public int Value
    {
        get => value;
        set
        {
            // The value isn't limited here. With a maximum of 99, 150 is stored and shown, plus is
            // off, and the next minus gives 99.
            this.value = value;
            Refresh();
        }
    }

    public int MinValue
    {
        get => minValue;
        set
        {
            minValue = value;
            Refresh();
        }
    }

    public int MaxValue
    {
        get => maxValue;
        set
        {
            maxValue = value;
            Refresh();
        }
    }

    public int Step { get; set; } = 1;

    /// <summary>Formats the value. Null for a plain number.</summary>
    public Func<int, string>? Format
    {
        get => format;
        set
        {
            format = value;
            Refresh();
        }
    }

    /// <summary>Called when the player has changed the value.</summary>
    public Action<int>? Changed;

    public void RefreshText() => Refresh();

    void ChangeValue(int direction)
    {
        // The last step may be shorter: 95 with a step of 10 and a maximum of 99 becomes 99.
        // Math.Max is there because Clamp throws if the minimum is above the maximum, which can
        // happen while the two are set one after the other.
        var wanted = Math.Clamp(value + direction * Step, minValue, Math.Max(minValue, maxValue));
        if (wanted == value)
            return;
        Value = wanted;
        Changed?.Invoke(wanted);
    }

    void Refresh()
    {
        // A format that returns null also falls back to the plain number.
        label.Text = format?.Invoke(value) ?? value.ToString(System.Globalization.CultureInfo.InvariantCulture);
        minus.Enabled = value > minValue;
        plus.Enabled = value < maxValue;
    }

    protected override void ArrangeChildren()
    {
        var side = Size.X / 2 - 36;
        PlaceChild(minus, new Vector2(-side, 0), new Vector2(54));
        PlaceChild(plus, new Vector2(side, 0), new Vector2(54));
        PlaceChild(label, Vector2.Zero, new Vector2(Size.X - 2 * 68, Size.Y));
    }

    protected override void Draw(Painter p) => p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.Paper2);

    sealed class StepButton : Pressable
    {
        const float RepeatDelay = .45f, RepeatInterval = .08f;
        readonly string icon;
        /// <summary>
        /// Seconds that count towards the next repeat, or -1 while the button isn't held.
        /// </summary>
        float holdElapsed = -1;
        bool hasRepeated;

        public StepButton(string icon)
        {
            this.icon = icon;
            TouchMargin = new Edges(7);
        }

        protected override void OnPress(bool down)
        {
            holdElapsed = down ? 0 : -1;
            // Letting go keeps hasRepeated, so that OnTap can still tell a long hold from a short
            // tap and doesn't add one more step.
            if (down)
                hasRepeated = false;
            base.OnPress(down);
        }

        protected override void OnTap()
        {
            // The Enter key taps without pressing first.
            if (!hasRepeated || this.ShowsFocus)
                base.OnTap();
        }

        protected override bool Animate(float seconds)
        {
            var moving = base.Animate(seconds);
            if (holdElapsed < 0 || !Enabled)
                return moving;

            holdElapsed += seconds;
            if (holdElapsed > RepeatDelay)
            {
                // Taking off only the interval makes the first repeat wait .45 seconds and later
                // ones about .08. At .46 it drops to .38 and passes the delay again after .07. A
                // frame gives one repeat at most, however long it is.
                holdElapsed -= RepeatInterval;
                hasRepeated = true;
                Tapped?.Invoke();
            }
            return true;
        }

        protected override void Draw(Painter p)
        {
            var r = Size.X / 2;
            var face = Enabled
                ? Colours.Mix(Theme.Paper, Theme.RowLine, Math.Max(PressProgress, .5f * HoverProgress))
                : Colours.Fade(Theme.Paper, .5f);
            p.Dot(r, r, r - 2 * PressProgress, face);
            p.Icon(icon, r, r, 26, Enabled ? Theme.Ink : Colours.Fade(Theme.OffText, .6f));
            DrawFocus(p, r);
        }
    }
}
