using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>Half the counter: an answer, and the arrow key that gives it too.</summary>
sealed class AnswerButton : Pressable
{
    const float Key = 104, Side = 40;

    readonly ButtonKind kind;
    readonly string icon;
    readonly bool up;
    readonly Label label;

    public AnswerButton(ButtonKind kind, string key, string icon, bool up)
    {
        this.kind = kind;
        this.icon = icon;
        this.up = up;
        Silent = true;
        Add(label = new Label(key) { FontSize = Theme.H1, Heavy = true, Align = TextAlign.Left });
        FaceMoved();
    }

    float Sunk => !Enabled ? 5 : Pressing * 8;

    protected override void FaceMoved()
    {
        label.Shift = new Vector2(0, -Sunk);
        label.Colour = (Enabled ? ButtonColours.Of(kind) : ButtonColours.Disabled(kind)).Text;
    }

    float IconSize => Size.Y * .62f;

    /// <summary>What icon and text take up together, beside the key.</summary>
    float Room => Size.X - Key - 3 * Side;

    float TextRoom => Math.Min(MathF.Ceiling(label.TextWidth), Room - IconSize - 24);

    float ContentLeft => 2 * Side + Key + (Room - IconSize - 24 - TextRoom) / 2 - Side / 2;

    protected override void ArrangeChildren() =>
        PlaceChild(label, new Vector2(ContentLeft + IconSize + 24 + TextRoom / 2 - Size.X / 2, 0), new Vector2(TextRoom, Size.Y));

    protected override void Draw(Painter p)
    {
        var colours = Enabled ? ButtonColours.Of(kind) : ButtonColours.Disabled(kind);
        var radius = Theme.PanelRadius;
        var sunk = Sunk;
        var middle = Size.Y / 2 + sunk;

        if (colours.Ledge.Alpha > 0)
            p.Ledge(Size.X, Size.Y, radius, 10, colours.Ledge);
        p.Box(0, sunk, Size.X, Size.Y, radius, Enabled ? colours.Shown(kind, Pointing, Pressing) : colours.Face);
        p.Icon(icon, ContentLeft + IconSize / 2, middle, IconSize, colours.Text);

        // The key, as it looks on a keyboard.
        p.Box(Side, middle - Key / 2 + 8, Key, Key, 22, Colours.Fade(colours.Text, .55f));
        p.Box(Side, middle - Key / 2, Key, Key, 22, colours.Text);
        var count = p.Canvas.Save();
        p.Canvas.Translate(Side + Key / 2, middle);
        if (up)
            p.Canvas.RotateDegrees(180);
        p.Icon("down", 0, 0, Key * .56f, colours.Face);
        p.Canvas.RestoreToCount(count);

        DrawFocus(p, radius, 10);
    }
}
