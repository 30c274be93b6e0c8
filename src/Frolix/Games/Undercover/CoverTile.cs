using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A player on the table. Who is out turns grey and is stamped with their role.</summary>
public abstract class CoverTile : Pressable
{
    const float Inset = 10;
    readonly Label lbl_name = new() { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, MayBeCut = true };
    Stamp? stamp;
    bool isOut, isMe;

    protected CoverTile()
    {
        Add(Picture);
        Add(lbl_name);
    }

    protected Avatar Picture { get; } = new();

    protected string PlayerName
    {
        set => lbl_name.Text = value;
    }

    /// <summary>The player at this machine, when everybody has their own.</summary>
    public bool IsMe
    {
        get => isMe;
        set => Show(ref isMe, value);
    }

    /// <summary>Voted out.</summary>
    public bool IsOut
    {
        get => isOut;
        set
        {
            Show(ref isOut, value);
            Picture.Grey = value;
            lbl_name.Colour = value ? Theme.Ink2 : Theme.Ink;
        }
    }

    /// <summary>The role that is stamped on the picture; null for none.</summary>
    public CoverGame.Role? Role => stamp?.Role;

    /// <param name="slams">The stamp comes down before everybody's eyes.</param>
    private protected void SetRole(CoverGame.Role? role, bool slams)
    {
        if (role == Role)
            return;
        stamp?.Destroy();
        stamp = null;
        if (role == null)
            return;

        Add(stamp = new Stamp(role.Value));
        if (slams && IsActive)
            stamp.Slam();
    }

    protected override void FaceMoved() => Picture.Shift = lbl_name.Shift = new Vector2(0, -5 * Pressing);

    /// <summary>Where the picture lies, from the middle, and its size.</summary>
    protected (Vector2 Middle, Vector2 Size) Window =>
        (new Vector2(0, (Plate - Inset) / 2), new Vector2(Size.X - 2 * Inset, Size.Y - Inset - Plate));

    float Plate => Math.Clamp(Size.Y * .2f, 46, 76);

    protected override void ArrangeChildren()
    {
        var (middle, room) = Window;
        lbl_name.FontSize = Math.Clamp(Plate * .68f, Theme.Body + 1, Theme.H3);
        PlaceChild(Picture, middle, room);
        PlaceChild(lbl_name, new Vector2(0, (Plate - Size.Y) / 2), new Vector2(room.X, Plate));
        if (stamp == null)
            return;
        var (at, size) = Stamp.Within(room);
        PlaceChild(stamp, middle + at, size);
    }

    protected override void Draw(Painter p)
    {
        var sunk = 5 * Pressing;
        p.Box(0, Theme.PanelLedgeHeight, Size.X, Size.Y, Theme.PanelRadius - 4, Theme.PanelLedge);
        if (isMe)
            p.Box(-8, sunk - 8, Size.X + 16, Size.Y + 16, Theme.PanelRadius + 4, Theme.Yolk);
        var paper = isOut ? Theme.Paper2 : Colours.Mix(Theme.Paper, Theme.Light, .6f * Pointing);
        p.Box(0, sunk, Size.X, Size.Y, Theme.PanelRadius - 4, paper);
        DrawFocus(p, Theme.PanelRadius - 4);
    }
}
