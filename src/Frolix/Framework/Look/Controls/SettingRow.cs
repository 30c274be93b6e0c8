using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A row in a settings panel with an icon, a text, and a value or a control at the right.
/// If the control is a switch, a tap on the row switches it.
/// </summary>
public sealed class SettingRow : Pressable, ICaptioned
{
    const float IconBoxSize = 54, TextLeft = 74;
    readonly string icon;
    Widget? control;

    /// <param name="key">The text's key.</param>
    /// <param name="icon">The icon's name. Empty for none.</param>
    public SettingRow(string key = "", string icon = "")
    {
        this.icon = icon;
        Height = 96;
        Anchor = Anchor.FillMiddle;
        Add(Label = new Label { FontSize = Theme.Body, Colour = Theme.Ink, Align = TextAlign.Left });
        Add(Value = new Label { FontSize = Theme.Body, Colour = Theme.Ink, Heavy = true, Align = TextAlign.Right });
        if (key.Length > 0)
            Label.Key = key;
    }

    public Label Label { get; }

    /// <summary>The value at the right: <c>Value = { Text = "80" }</c>.</summary>
    public Label Value { get; }

    /// <summary>A control at the right instead of a value, for example a switch or a stepper.</summary>
    public Widget? Control
    {
        get => control;
        init
        {
            control = value;
            if (value != null)
                Add(value);
        }
    }

    /// <summary>Whether there is a line below the row. Set it to false for the last row.</summary>
    public bool HasLine { get; init; } = true;

    bool HasChevron => control == null && Tapped != null && Enabled;

    bool IsTappable => Enabled && (Tapped != null || control is Switch);

    protected override bool TakesFocus => Enabled && Tapped != null;

    protected override void OnTap()
    {
        if (control is Switch toggle && Tapped == null)
            toggle.Press();
        else if (IsTappable)
            base.OnTap();
    }

    protected override void OnAppearanceChanged()
    {
        Label.Colour = Enabled ? Theme.Ink : Theme.OffText;
        Value.Colour = Label.Colour;
    }

    protected override void ArrangeChildren()
    {
        var half = Size.X / 2;
        var right = half - (HasChevron ? 38 : 0);
        var left = icon.Length == 0 ? 0 : TextLeft;

        var rightWidth = 0f;
        if (control != null)
        {
            rightWidth = control.Width;
            PlaceChild(control, new Vector2(half - rightWidth / 2, 0), new Vector2(rightWidth, control.Height));
        }
        else if (Value.Text.Length > 0)
        {
            rightWidth = Math.Min(MathF.Ceiling(Value.TextWidth), Size.X * .6f);
            PlaceChild(Value, new Vector2(right - rightWidth / 2, 0), new Vector2(rightWidth, Size.Y));
        }

        var labelWidth = Math.Max(0, right - rightWidth - (rightWidth > 0 ? Theme.Gap3 : 0) + half - left);
        PlaceChild(Label, new Vector2(left - half + labelWidth / 2, 0), new Vector2(labelWidth, Size.Y));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var middle = Size.Y / 2;
        if (IsTappable && HoverProgress + PressProgress > 0)
        {
            var face = Colours.Mix(Theme.Paper, Theme.Paper2, Math.Max(PressProgress, .5f * HoverProgress));
            p.Box(-12, 5, Size.X + 24, Size.Y - 10, Theme.FieldRadius, face);
        }
        if (icon.Length > 0)
        {
            p.Box(0, middle - IconBoxSize / 2, IconBoxSize, IconBoxSize, 16, hue.Tint);
            p.Icon(icon, IconBoxSize / 2, middle, 32, hue.Field);
        }
        if (HasChevron)
            p.Icon("next", Size.X - 14, middle, 26, Theme.Ink2);

        var left = icon.Length == 0 ? 0 : TextLeft;
        if (HasLine)
            p.Box(left, Size.Y - 2, Size.X - left, 3, 0, Theme.RowLine);
        DrawFocus(p, Theme.FieldRadius);
    }
}
