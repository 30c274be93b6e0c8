using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>A player and the points so far. Who draws has a ring.</summary>
sealed class DrawPlayingItem : Widget
{
    const float Ring = 7, Jump = 12;

    readonly Avatar spr = new();
    readonly PlayerPicture tex = new();
    readonly Label lbl_name = new() { FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, MayBeCut = true };
    readonly Label lbl_score = new() { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Right };
    readonly Badge spr_play = new(44) { Icon = "pencil", Fill = Theme.Yolk, Colour = Theme.Ink, Active = false };
    readonly Label lbl_more = new() { FontSize = Theme.Body, Heavy = true, Colour = Theme.JadeDeep, Alpha = 0 };
    int score = -1;
    bool isMe, isDrawing;

    public DrawPlayingItem()
    {
        Bleed = new Edges(Ring, Ring + Jump, Ring, Ring + Theme.Ledge);
        spr.Add(tex);
        foreach (var child in (Widget[])[spr, lbl_name, lbl_score, spr_play, lbl_more])
            Add(child);
    }

    public void SetProfile(Wolf.Player player)
    {
        tex.Show(player);
        spr.Grey = user.room.IsAbsent(player.uid);
        lbl_name.Text = player.name;
        Show(ref isMe, player.uid == user.room.self_uid);
    }

    /// <summary>Whoever gets more points jumps for joy.</summary>
    public void SetScore(int value)
    {
        var more = value - score;
        if (more == 0)
            return;
        lbl_score.Text = value.ToString(CultureInfo.InvariantCulture);
        if (score >= 0 && more > 0 && IsActive)
        {
            lbl_more.Text = string.Create(CultureInfo.InvariantCulture, $"+{more}");
            new Sequence(this, unscaled: true).Run(Motion.Show, t => Shift = new Vector2(0, Jump * Ease.Swell(t)));
            new Sequence(this, unscaled: true).Run(1.6, t =>
            {
                lbl_more.Alpha = Math.Min(1, (1 - t) * 4);
                lbl_more.Zoom = Ease.Pop(Math.Min(1, t * 5));
            });
        }
        score = value;
    }

    /// <summary>The player's turn to draw.</summary>
    public void SetPlay(bool b)
    {
        Show(ref isDrawing, b);
        spr_play.Active = b;
    }

    protected override void ArrangeChildren()
    {
        const float more = 52, gap = 12, edge = 20;
        var side = Size.Y - 16;
        var isLarge = side > 90;
        lbl_name.FontSize = isLarge ? Theme.Lead : Theme.Body;
        lbl_score.FontSize = isLarge ? Theme.H2 : Theme.Lead;

        var left = -Size.X / 2;
        var points = lbl_score.TextWidth;
        var name = Size.X - 24 - side - edge - points - gap - more;
        PlaceChild(spr, new Vector2(left + 8 + side / 2, 0), new Vector2(side));
        PlaceChild(spr_play, new Vector2(left + side, -side / 2 + 12), new Vector2(44));
        PlaceChild(lbl_name, new Vector2(left + 24 + side + name / 2, 0), new Vector2(name, 60));
        PlaceChild(lbl_score, new Vector2(-left - edge - points / 2, 0), new Vector2(points, 60));
        PlaceChild(lbl_more, new Vector2(-left - edge - points - gap - more / 2, 0), new Vector2(more, 60));
    }

    protected override void Draw(Painter p)
    {
        if (isDrawing)
            p.Box(-Ring, -Ring, Size.X + 2 * Ring, Size.Y + 2 * Ring, Theme.ButtonRadius + Ring, Theme.Yolk);
        else
            p.Ledge(Size.X, Size.Y, Theme.ButtonRadius, Theme.Ledge, Theme.PanelLedge);
        p.Box(0, 0, Size.X, Size.Y, Theme.ButtonRadius, isMe ? Theme.HueOf(this).Tint : Theme.Paper);
    }
}
