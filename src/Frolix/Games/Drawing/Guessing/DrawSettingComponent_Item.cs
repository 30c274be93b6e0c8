using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// A category with its picture and name. It has a tick while it is selected, and also a ring if the player can choose.
/// </summary>
sealed class DrawSettingComponent_Item : Pressable
{
    const float PicturePadding = 8, RingWidth = 7;

    readonly CategoryPicture picture;
    readonly Label lbl_title;
    readonly Badge go_selected = new(48) { Icon = "check", Fill = Theme.Jade, Active = false };
    bool isSelected;

    public DrawSettingComponent_Item(string key, string title)
    {
        Name = $"category {key}";
        Anchor = Anchor.Fill;
        Bleed = new Edges(RingWidth + 12);
        Add(picture = new CategoryPicture("draw") { Key = key, CornerRadius = 14 });
        Add(lbl_title = new Label
        {
            Text = title,
            FontSize = Theme.Small, Heavy = true, Colour = Theme.Ink,
            Align = TextAlign.Left, MaxLines = 2, LineHeight = 1.1f,
        });
        Add(go_selected);
    }

    public void Select(bool b)
    {
        if (isSelected == b)
            return;
        SetAndRedraw(ref isSelected, b);
        go_selected.Active = b;
        if (b && IsActive)
            Tween.Pop(go_selected, .4f, Motion.Move).Play();
    }

    float PressDepth => PressProgress * (Theme.LedgeHeight - 2);

    protected override void OnAppearanceChanged()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -PressDepth);
    }

    protected override void ArrangeChildren()
    {
        var height = Size.Y - 2 * PicturePadding;
        var width = height * 1.15f;
        PlaceChild(picture, new Vector2(PicturePadding + width / 2 - Size.X / 2, 0), new Vector2(width, height));
        var textWidth = Size.X - width - 2 * PicturePadding - 20;
        PlaceChild(lbl_title, new Vector2(Size.X / 2 - 8 - textWidth / 2, 0), new Vector2(textWidth, height));
        PlaceChild(go_selected, new Vector2(PicturePadding + width - Size.X / 2 - 20, 24 - Size.Y / 2), new Vector2(48));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        if (isSelected && Enabled)
        {
            p.Box(
                -RingWidth, PressDepth - RingWidth, Size.X + 2 * RingWidth, Size.Y + 2 * RingWidth,
                Theme.FieldRadius + RingWidth, Theme.Yolk);
        }
        else if (Enabled)
        {
            p.Ledge(Size.X, Size.Y, Theme.FieldRadius, Theme.LedgeHeight, Theme.PaperLedge);
        }

        p.Box(0, PressDepth, Size.X, Size.Y, Theme.FieldRadius, Colours.Mix(isSelected ? hue.Tint : Theme.Paper2, hue.Tint, HoverProgress));
        DrawFocus(p, Theme.FieldRadius, Theme.LedgeHeight, isSelected ? RingWidth : 0);
    }
}
