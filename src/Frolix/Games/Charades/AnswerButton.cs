using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>A button for an answer, half as wide as the counter. It also shows the arrow key for this answer.</summary>
sealed class AnswerButton : Pressable
{
    const float KeySize = 104, SidePadding = 40;

    readonly ButtonKind kind;
    readonly string icon;
    readonly bool isUpKey;
    readonly Label label;

    public AnswerButton(ButtonKind kind, string key, string icon, bool isUpKey)
    {
        this.kind = kind;
        this.icon = icon;
        this.isUpKey = isUpKey;
        Silent = true;
        Add(label = new Label(key) { FontSize = Theme.H1, Heavy = true, Align = TextAlign.Left });
        OnAppearanceChanged();
    }

    float PressDepth => !Enabled ? 5 : PressProgress * 8;

    protected override void OnAppearanceChanged()
    {
        label.Shift = new Vector2(0, -PressDepth);
        label.Colour = (Enabled ? ButtonColours.Of(kind) : ButtonColours.Disabled(kind)).Text;
    }

    float IconSize => Size.Y * .62f;

    /// <summary>The width for the icon and the text, beside the key.</summary>
    float AvailableWidth => Size.X - KeySize - 3 * SidePadding;

    float LabelWidth => Math.Min(MathF.Ceiling(label.TextWidth), AvailableWidth - IconSize - 24);

    float ContentLeft => 2 * SidePadding + KeySize + (AvailableWidth - IconSize - 24 - LabelWidth) / 2 - SidePadding / 2;

    protected override void ArrangeChildren() =>
        PlaceChild(
            label,
            new Vector2(ContentLeft + IconSize + 24 + LabelWidth / 2 - Size.X / 2, 0),
            new Vector2(LabelWidth, Size.Y));

    protected override void Draw(Painter p)
    {
        var colours = Enabled ? ButtonColours.Of(kind) : ButtonColours.Disabled(kind);
        var radius = Theme.PanelRadius;
        var depth = PressDepth;
        var middle = Size.Y / 2 + depth;

        if (colours.Ledge.Alpha > 0)
            p.Ledge(Size.X, Size.Y, radius, 10, colours.Ledge);
        p.Box(0, depth, Size.X, Size.Y, radius, Enabled ? colours.FaceColour(kind, HoverProgress, PressProgress) : colours.Face);
        p.Icon(icon, ContentLeft + IconSize / 2, middle, IconSize, colours.Text);

        // The key looks as on a keyboard.
        p.Box(SidePadding, middle - KeySize / 2 + 8, KeySize, KeySize, 22, Colours.Fade(colours.Text, .55f));
        p.Box(SidePadding, middle - KeySize / 2, KeySize, KeySize, 22, colours.Text);
        var count = p.Canvas.Save();
        p.Canvas.Translate(SidePadding + KeySize / 2, middle);
        if (isUpKey)
            p.Canvas.RotateDegrees(180);
        p.Icon("down", 0, 0, KeySize * .56f, colours.Face);
        p.Canvas.RestoreToCount(count);

        DrawFocus(p, radius, 10);
    }
}
