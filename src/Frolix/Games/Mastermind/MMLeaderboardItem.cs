using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Mastermind;

/// <summary>A player on the ranking.</summary>
abstract class MMplaying_LeaderboardItem : Widget
{
    protected readonly Avatar tex_player = new();
    protected readonly Label lbl_player = new() { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, AllowsTruncation = true };
    protected readonly Label lbl_text = new() { FontSize = Theme.Body, Colour = Theme.Ink };
    protected readonly Label lbl_text2 = new() { FontSize = Theme.Small, Colour = Theme.Ink2 };
    readonly PlayerPicture picture = new();
    bool isMe;

    protected MMplaying_LeaderboardItem()
    {
        tex_player.Add(picture);
        foreach (var widget in (Widget[])[tex_player, lbl_player, lbl_text, lbl_text2])
            Add(widget);
    }

    /// <summary>Whether this is the player on this device.</summary>
    public bool IsMe => isMe;

    public void SetProfile(Wolf.Player player)
    {
        picture.Show(player);
        lbl_player.Text = player.name;
        SetAndRedraw(ref isMe, player.uid == user.room.self_uid);
    }

    public void SetLabel(string text) => lbl_text.Text = text;

    public void SetLabel2(string text) => lbl_text2.Text = text;
}

/// <summary>One of the first three players, on a step of the podium.</summary>
sealed class MMPodiumPlace : MMplaying_LeaderboardItem
{
    const float PlankHeight = 18, MinBaseHeight = 246, StepHeight = 36, MaxAvatarSize = 240;

    readonly Badge star = new(64) { Icon = "star", Fill = Theme.Ink, Colour = Theme.Yolk, Active = false };
    float cheerElapsed = CheerTime;
    int stepCount;

    /// <summary>Seconds.</summary>
    const float CheerTime = 3.2f;

    public MMPodiumPlace()
    {
        // The plank is wider than the step.
        Bleed = new Edges(8, 0);
        Add(star);
    }

    /// <param name="rank">From 1; 0 for no place.</param>
    public void SetHeight(int rank)
    {
        SetAndRelayout(ref stepCount, rank == 0 ? 0 : 4 - rank);
        star.Active = rank == 1;
    }

    /// <summary>Lets the player jump for joy.</summary>
    public void Cheer()
    {
        cheerElapsed = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        cheerElapsed = Math.Min(CheerTime, cheerElapsed + seconds);
        // Each player jumps at a different speed, with lower and lower jumps.
        var jumpHeight = MathF.Abs(MathF.Sin(cheerElapsed * (5.2f + .5f * stepCount))) * 44 * (1 - cheerElapsed / CheerTime);
        tex_player.Shift = star.Shift = new Vector2(0, jumpHeight);
        return cheerElapsed < CheerTime;
    }

    protected override bool IsDrawn => true;

    /// <summary>In a high window, half of the spare height is below the steps.</summary>
    float BaseHeight => Math.Max(MinBaseHeight, (Size.Y + MinBaseHeight - 3 * StepHeight - MaxAvatarSize) / 2);

    float TotalHeight => BaseHeight + StepHeight * stepCount;

    protected override void ArrangeChildren()
    {
        var avatarSize = Math.Min(Size.X - 60, Math.Min(MaxAvatarSize, Size.Y - BaseHeight - 3 * StepHeight - 30));
        var top = TotalHeight - Size.Y / 2;
        PlaceChild(tex_player, new Vector2(0, top + avatarSize / 2 + 4), new Vector2(avatarSize));
        PlaceChild(star, new Vector2(avatarSize / 2 - 6, top + avatarSize - 6), new Vector2(64));
        PlaceChild(lbl_player, new Vector2(0, top - PlankHeight - 40), new Vector2(Size.X - 28, 56));
        PlaceChild(lbl_text, new Vector2(0, top - PlankHeight - 86), new Vector2(Size.X - 24, 46));
        PlaceChild(lbl_text2, new Vector2(0, top - PlankHeight - 126), new Vector2(Size.X - 24, 42));
    }

    protected override void Draw(Painter p)
    {
        var top = Size.Y - TotalHeight;
        p.Box(0, top + PlankHeight / 2, Size.X, TotalHeight - PlankHeight / 2, 0, Theme.HueOf(this).Tint);
        p.Box(-8, top - 2, Size.X + 16, PlankHeight, 9, Theme.Wood);
        p.Box(-8, top - 2 + PlankHeight / 2, Size.X + 16, PlankHeight / 2, 9, Theme.WoodEdge);
        if (stepCount > 0)
        {
            // In the middle of the space below the texts.
            var middle = (top + PlankHeight + 140 + Size.Y) / 2;
            var colour = Colours.Fade(Theme.HueOf(this).Bright, .5f);
            p.Text($"{4 - stepCount}", Size.X / 2, middle, Theme.H1, colour, TextAlign.Centre, heavy: true);
        }
        if (IsMe)
            p.Frame(3, top + PlankHeight + 3, Size.X - 6, TotalHeight - PlankHeight - 6, 4, Theme.Yolk, 6);
    }
}

/// <summary>A row of the list, for players from the fourth on.</summary>
sealed class MMRankingRow : MMplaying_LeaderboardItem
{
    public const float MinHeight = 92;

    readonly Label lbl_rank = new() { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink };

    public MMRankingRow()
    {
        Anchor = Anchor.Fill;
        lbl_player.FontSize = Theme.Body;
        lbl_player.Align = lbl_text.Align = lbl_text2.Align = TextAlign.Left;
        lbl_text.FontSize = lbl_text2.FontSize = Theme.MinFontSize;
        Add(lbl_rank);
    }

    /// <param name="rank">From 1; 0 for no place.</param>
    public void SetRank(int rank) => lbl_rank.Text = rank == 0 ? "" : $"{rank}";

    protected override void ArrangeChildren()
    {
        const float avatarSize = 68, left = 62 + avatarSize + 16;
        var width = Size.X - left - 16;
        PlaceChild(lbl_rank, new Vector2(32 - Size.X / 2, 0), new Vector2(52, 56));
        PlaceChild(tex_player, new Vector2(62 + avatarSize / 2 - Size.X / 2, 0), new Vector2(avatarSize));
        PlaceChild(lbl_player, new Vector2(left + width / 2 - Size.X / 2, 18), new Vector2(width, 46));
        var textWidth = Math.Min(lbl_text.TextWidth + 1, width);
        PlaceChild(lbl_text, new Vector2(left + textWidth / 2 - Size.X / 2, -21), new Vector2(textWidth, 40));
        var remainingWidth = width - textWidth - 12;
        PlaceChild(
            lbl_text2,
            new Vector2(left + textWidth + 12 + remainingWidth / 2 - Size.X / 2, -21),
            new Vector2(Math.Max(0, remainingWidth), 40));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.Paper);
        if (IsMe)
            p.Frame(3, 3, Size.X - 6, Size.Y - 6, Theme.FieldRadius - 3, Theme.Yolk, 6);
    }
}
