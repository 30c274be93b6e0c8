using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A player in the grid. A player who is out turns grey and gets a stamp with the role.</summary>
public abstract class CoverTile : Pressable
{
    const float PicturePadding = 10;
    readonly Label lbl_name = new() { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, AllowsTruncation = true };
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

    /// <summary>Whether this is the player on this device, in an online game.</summary>
    public bool IsMe
    {
        get => isMe;
        set => SetAndRedraw(ref isMe, value);
    }

    /// <summary>Whether the player was voted out.</summary>
    public bool IsOut
    {
        get => isOut;
        set
        {
            SetAndRedraw(ref isOut, value);
            Picture.IsGrey = value;
            lbl_name.Colour = value ? Theme.Ink2 : Theme.Ink;
        }
    }

    /// <summary>The role on the stamp; null if there is no stamp.</summary>
    public CoverGame.Role? Role => stamp?.Role;

    /// <param name="animate">Whether the stamp comes down with an animation.</param>
    private protected void SetRole(CoverGame.Role? role, bool animate)
    {
        if (role == Role)
            return;
        stamp?.Destroy();
        stamp = null;
        if (role == null)
            return;

        Add(stamp = new Stamp(role.Value));
        if (animate && IsActive)
            stamp.Slam();
    }

    protected override void OnAppearanceChanged() => Picture.Shift = lbl_name.Shift = new Vector2(0, -5 * PressProgress);

    /// <summary>The position of the picture's middle, from the tile's middle, and the picture's size.</summary>
    protected (Vector2 Middle, Vector2 Size) PictureArea =>
        (
            new Vector2(0, (NameHeight - PicturePadding) / 2),
            new Vector2(Size.X - 2 * PicturePadding, Size.Y - PicturePadding - NameHeight)
        );

    float NameHeight => Math.Clamp(Size.Y * .2f, 46, 76);

    protected override void ArrangeChildren()
    {
        var (middle, pictureSize) = PictureArea;
        lbl_name.FontSize = Math.Clamp(NameHeight * .68f, Theme.Body + 1, Theme.H3);
        PlaceChild(Picture, middle, pictureSize);
        PlaceChild(lbl_name, new Vector2(0, (NameHeight - Size.Y) / 2), new Vector2(pictureSize.X, NameHeight));
        if (stamp == null)
            return;
        var (stampPosition, stampSize) = Stamp.PlacementIn(pictureSize);
        PlaceChild(stamp, middle + stampPosition, stampSize);
    }

    protected override void Draw(Painter p)
    {
        var pressDepth = 5 * PressProgress;
        p.Box(0, Theme.PanelLedgeHeight, Size.X, Size.Y, Theme.PanelRadius - 4, Theme.PanelLedgeColour);
        if (isMe)
            p.Box(-8, pressDepth - 8, Size.X + 16, Size.Y + 16, Theme.PanelRadius + 4, Theme.Yolk);
        var paper = isOut ? Theme.Paper2 : Colours.Mix(Theme.Paper, Theme.Light, .6f * HoverProgress);
        p.Box(0, pressDepth, Size.X, Size.Y, Theme.PanelRadius - 4, paper);
        DrawFocus(p, Theme.PanelRadius - 4);
    }
}
