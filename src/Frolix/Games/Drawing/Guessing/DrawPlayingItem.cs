using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>A player and their points. The player who draws has a ring.</summary>
sealed class DrawPlayingItem : Widget
{
    const float RingWidth = 7, JumpHeight = 12;

    readonly Avatar spr = new();
    readonly PlayerPicture tex = new();
    readonly Label lbl_name =
        new() { FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, AllowsTruncation = true };
    readonly Label lbl_score = new() { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Right };
    readonly Badge spr_play = new(44) { Icon = "pencil", Fill = Theme.Yolk, Colour = Theme.Ink, Active = false };
    readonly Label lbl_gain = new() { FontSize = Theme.Body, Heavy = true, Colour = Theme.JadeDeep, Alpha = 0 };
    int score = -1;
    bool isMe, isDrawing;

    public DrawPlayingItem()
    {
        Bleed = new Edges(RingWidth, RingWidth, RingWidth, RingWidth + Theme.LedgeHeight);
        spr.Add(tex);
        foreach (var child in (Widget[])[spr, lbl_name, lbl_score, spr_play, lbl_gain])
            Add(child);
    }

    public void SetProfile(Wolf.Player player)
    {
        tex.Show(player);
        spr.IsGrey = user.room.IsAbsent(player.uid);
        lbl_name.Text = player.name;
        SetAndRedraw(ref isMe, player.uid == user.room.self_uid);
    }

    /// <summary>Shows the points. Players who get more points jump for joy.</summary>
    public void SetScore(int value)
    {
        var gain = value - score;
        if (gain == 0)
            return;
        lbl_score.Text = value.ToString(CultureInfo.InvariantCulture);
        if (score >= 0 && gain > 0 && IsActive)
        {
            lbl_gain.Text = string.Create(CultureInfo.InvariantCulture, $"+{gain}");
            // The leaderboard may be moving the whole row.
            new Sequence(this, unscaled: true).Run(
                Motion.Show,
                t => spr.Shift = spr_play.Shift = new Vector2(0, JumpHeight * Ease.Swell(t)));
            new Sequence(this, unscaled: true).Run(1.6, t =>
            {
                lbl_gain.Alpha = Math.Min(1, (1 - t) * 4);
                lbl_gain.Zoom = Ease.Pop(Math.Min(1, t * 5));
            });
        }
        score = value;
    }

    /// <summary>Marks the player whose turn it is to draw.</summary>
    public void SetPlay(bool b)
    {
        SetAndRedraw(ref isDrawing, b);
        spr_play.Active = b;
    }

    protected override void ArrangeChildren()
    {
        const float gainWidth = 52, gap = 12, margin = 20;
        var avatarSize = Size.Y - 16;
        var isLarge = avatarSize > 90;
        lbl_name.FontSize = isLarge ? Theme.Lead : Theme.Body;
        lbl_score.FontSize = isLarge ? Theme.H2 : Theme.Lead;

        var left = -Size.X / 2;
        var scoreWidth = lbl_score.TextWidth;
        var nameWidth = Size.X - 24 - avatarSize - margin - scoreWidth - gap - gainWidth;
        PlaceChild(spr, new Vector2(left + 8 + avatarSize / 2, 0), new Vector2(avatarSize));
        PlaceChild(spr_play, new Vector2(left + avatarSize, -avatarSize / 2 + 12), new Vector2(44));
        PlaceChild(lbl_name, new Vector2(left + 24 + avatarSize + nameWidth / 2, 0), new Vector2(nameWidth, 60));
        PlaceChild(lbl_score, new Vector2(-left - margin - scoreWidth / 2, 0), new Vector2(scoreWidth, 60));
        PlaceChild(lbl_gain, new Vector2(-left - margin - scoreWidth - gap - gainWidth / 2, 0), new Vector2(gainWidth, 60));
    }

    protected override void Draw(Painter p)
    {
        if (isDrawing)
            p.Box(-RingWidth, -RingWidth, Size.X + 2 * RingWidth, Size.Y + 2 * RingWidth, Theme.ButtonRadius + RingWidth, Theme.Yolk);
        else
            p.Ledge(Size.X, Size.Y, Theme.ButtonRadius, Theme.LedgeHeight, Theme.PanelLedgeColour);
        p.Box(0, 0, Size.X, Size.Y, Theme.ButtonRadius, isMe ? Theme.HueOf(this).Tint : Theme.Paper);
    }
}
