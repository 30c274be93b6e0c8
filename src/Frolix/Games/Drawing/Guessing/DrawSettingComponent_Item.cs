using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>A category that can be drawn: its picture and its name, with a tick while it is in the game.</summary>
sealed class DrawSettingComponent_Item : Pressable
{
    const float Inset = 8, Ring = 7;

    readonly CategoryPicture picture;
    readonly Label lbl_title;
    readonly Badge go_selected = new(48) { Icon = "check", Fill = Theme.Jade, Active = false };
    bool isSelected;

    public DrawSettingComponent_Item(string key, string title)
    {
        Name = $"category {key}";
        Anchor = Anchor.Fill;
        Bleed = new Edges(Ring + 12);
        Add(picture = new CategoryPicture("draw") { Key = key, CornerRadius = 14 });
        Add(lbl_title = new Label
        {
            Text = title,
            FontSize = Theme.Small, Heavy = true, Colour = Theme.Ink,
            Align = TextAlign.Left, Lines = 2, LineHeight = 1.1f,
        });
        Add(go_selected);
    }

    public void Select(bool b)
    {
        if (isSelected == b)
            return;
        Show(ref isSelected, b);
        go_selected.Active = b;
        if (b && IsActive)
            Tween.Pop(go_selected, .4f, Motion.Move).Play();
    }

    float Sunk => Pressing * (Theme.Ledge - 2);

    protected override void FaceMoved()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -Sunk);
    }

    protected override void ArrangeChildren()
    {
        var height = Size.Y - 2 * Inset;
        var width = height * 1.15f;
        PlaceChild(picture, new Vector2(Inset + width / 2 - Size.X / 2, 0), new Vector2(width, height));
        var room = Size.X - width - 2 * Inset - 20;
        PlaceChild(lbl_title, new Vector2(Size.X / 2 - 8 - room / 2, 0), new Vector2(room, height));
        PlaceChild(go_selected, new Vector2(Inset + width - Size.X / 2 - 20, 24 - Size.Y / 2), new Vector2(48));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        if (isSelected)
            p.Box(-Ring, Sunk - Ring, Size.X + 2 * Ring, Size.Y + 2 * Ring, Theme.FieldRadius + Ring, Theme.Yolk);
        else if (Enabled)
            p.Ledge(Size.X, Size.Y, Theme.FieldRadius, Theme.Ledge, Theme.PaperLedge);
        p.Box(0, Sunk, Size.X, Size.Y, Theme.FieldRadius, Colours.Mix(isSelected ? hue.Tint : Theme.Paper2, hue.Tint, Pointing));
        DrawFocus(p, Theme.FieldRadius, Theme.Ledge, isSelected ? Ring : 0);
    }
}
