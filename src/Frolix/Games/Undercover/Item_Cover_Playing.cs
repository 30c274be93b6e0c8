using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A player on the table. Who is voted out turns grey and is stamped with their role.</summary>
public sealed class Item_Cover_Playing : Pressable
{
    const float Inset = 10;
    readonly Avatar picture = new();
    readonly Label lbl_name = new() { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink };
    Stamp? stamp;

    public Item_Cover_Playing()
    {
        Add(picture);
        Add(lbl_name);
        Active = false;
    }

    public void Init(int index, Action onClick)
    {
        var player = CoverGame.Instance!.GetPlayer(index);
        picture.Wear(player);
        lbl_name.Text = player.s_name;
        Tapped = onClick;
    }

    public void Reveal(CoverGame.Role role)
    {
        picture.Grey = true;
        lbl_name.Colour = Theme.Ink2;
        Add(stamp = new Stamp(role));
        if (IsActive)
            stamp.Slam();
    }

    protected override void FaceMoved() => picture.Shift = lbl_name.Shift = new Vector2(0, -5 * Pressing);

    protected override void ArrangeChildren()
    {
        var plate = Math.Clamp(Size.Y * .2f, 46, 76);
        lbl_name.FontSize = Math.Clamp(plate * .68f, Theme.Body + 1, Theme.H3);
        Vector2 room = new(Size.X - 2 * Inset, Size.Y - Inset - plate);
        PlaceChild(picture, new Vector2(0, (plate - Inset) / 2), room);
        PlaceChild(lbl_name, new Vector2(0, (plate - Size.Y) / 2), new Vector2(room.X, plate));
        if (stamp != null)
            PlaceChild(stamp, new Vector2(0, plate / 2 - room.Y * .2f), new Vector2(Size.X * .94f, Size.X * .26f));
    }

    protected override void Draw(Painter p)
    {
        var sunk = 5 * Pressing;
        var isOut = stamp != null;
        p.Box(0, Theme.PanelLedgeHeight, Size.X, Size.Y, Theme.PanelRadius - 4, Theme.PanelLedge);
        p.Box(0, sunk, Size.X, Size.Y, Theme.PanelRadius - 4, isOut ? Theme.Paper2 : Colours.Mix(Theme.Paper, Theme.Light, .6f * Pointing));
        DrawFocus(p, Theme.PanelRadius - 4);
    }
}
