using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Games.Tiles;

/// <summary>
/// The result of a game: the winners, and the tiles that the others still had. It stays after the room has closed.
/// </summary>
sealed class RMLeaderboard : Widget
{
    const float Padding = 36, TitleHeight = 104, RowGap = 16;

    /// <summary>The width of a single winner, and of each of several winners if all of them fit.</summary>
    const float SingleWinnerWidth = 430, SharedWinnerWidth = 290;

    /// <summary>The maximum width of all winners together, as a fraction of the leaderboard.</summary>
    const float MaxWinnersFraction = .48f;

    /// <summary>Seconds between two players.</summary>
    const double RevealInterval = .24;

    readonly Label title = new("RM_Result_title") { FontSize = Theme.H2, Heavy = true, Align = TextAlign.Left };
    readonly Label caption = new("RM_Result_behind") { FontSize = Theme.Body, Align = TextAlign.Right };
    readonly Confetti confetti = new();
    readonly Panel confettiArea;
    readonly List<RummiWinner> winners = [];
    readonly List<RummiLeaderboardRow> rows = [];
    readonly Dictionary<int, RummiLeaderboardItem> itemsBySeat = [];
    readonly IconButton? btn_close;

    /// <param name="close">Called when the player taps the close button. Null for no button.</param>
    public RMLeaderboard(Action? close = null)
    {
        // Keeps taps from the widgets below.
        Touchable = true;
        FadesAsOne = true;
        Add(confettiArea = new Panel { Clips = true, CornerRadius = Theme.PanelRadius, Children = [confetti] });
        Add(title);
        Add(caption);
        if (close != null)
            Add(btn_close = new IconButton("close", size: 64, takesBackKey: true) { Tapped = close });
        this.Tweens["play"] = [Tween.Fade(this, 0, 1, Motion.Quick), Tween.Rise(this, 60, Motion.Scene)];
    }

    /// <summary>
    /// Shows the players in the order of the points for the tiles that they still had.
    /// Players with equal points share a place, and all players with the fewest points are winners.
    /// </summary>
    /// <param name="showProfile">Shows the player of a seat in an item.</param>
    public void UpdateElements(IReadOnlyDictionary<int, List<int>>? hands, Action<RummiLeaderboardItem, int> showProfile)
    {
        foreach (var item in itemsBySeat.Values)
            item.Destroy();
        itemsBySeat.Clear();
        winners.Clear();
        rows.Clear();

        var players = (hands ?? new Dictionary<int, List<int>>())
            .Select(hand => (Seat: hand.Key, Tiles: hand.Value ?? [], Points: Rummi.TotalValueInRack(hand.Value)))
            .OrderBy(player => player.Points)
            .ThenBy(player => player.Seat)
            .ToArray();
        foreach (var (seat, tiles, points) in players)
        {
            var rank = 1 + players.Count(other => other.Points < points);
            if (rank == 1)
                winners.Add(new RummiWinner());
            else
                rows.Add(new RummiLeaderboardRow(rank, points - players[0].Points, tiles));

            RummiLeaderboardItem item = rank == 1 ? winners[^1] : rows[^1];
            itemsBySeat[seat] = item;
            showProfile(item, seat);
            Add(item);
        }
        Relayout();
    }

    public Widget? AvatarOf(int seat) => itemsBySeat.GetValueOrDefault(seat)?.tex;

    /// <summary>Shows the players one after another, from the last to the winners.</summary>
    public void Reveal()
    {
        foreach (var (i, row) in Enumerable.Reverse(rows).Index())
        {
            row.Alpha = 0;
            new Sequence(row, unscaled: true)
                .Wait(Motion.Scene + i * RevealInterval)
                .Call(() => AudioSet.playSFX("rmPut"))
                .Run(Motion.Scene, t =>
                {
                    row.Alpha = t;
                    row.Shift = new Vector2(0, -50 * (1 - Ease.Out(t)));
                });
        }

        foreach (var winner in winners)
            winner.Alpha = 0;
        new Sequence(this, unscaled: true).Wait(Motion.Scene + (rows.Count + 1) * RevealInterval).Call(() =>
        {
            foreach (var winner in winners)
            {
                winner.Alpha = 1;
                Tween.Pop(winner).Play();
                winner.Cheer();
            }
            confetti.Burst();
        });
    }

    float AllWinnersWidth => rows.Count == 0 ? Size.X - 2 * Padding
        : Math.Max(SingleWinnerWidth, Math.Min(winners.Count * SharedWinnerWidth, Size.X * MaxWinnersFraction));

    protected override void ArrangeChildren()
    {
        PlaceChildByAnchor(confettiArea, Size);
        PlaceChild(title, new Vector2(0, Size.Y / 2 - TitleHeight / 2 - 8), new Vector2(Size.X - 2 * Padding, 90));
        var captionMargin = btn_close == null ? Padding + 24 : 2 * Padding + 64;
        PlaceChild(caption, new Vector2(Size.X / 4 - captionMargin, Size.Y / 2 - TitleHeight / 2 - 8), new Vector2(Size.X / 2, 60));
        if (btn_close != null)
            PlaceChild(btn_close, new Vector2(Size.X / 2 - Padding - 24, Size.Y / 2 - TitleHeight / 2 - 4), new Vector2(64));
        var winnerWidth = AllWinnersWidth / Math.Max(1, winners.Count);
        foreach (var (i, winner) in winners.Index())
        {
            PlaceChild(
                winner,
                new Vector2(Padding + (i + .5f) * winnerWidth - Size.X / 2, -TitleHeight / 2),
                new Vector2(winnerWidth, Size.Y - TitleHeight));
        }

        var left = Padding + AllWinnersWidth + Padding;
        var area = new Vector2(Size.X - left - Padding, Size.Y - TitleHeight - Padding);
        var height = Math.Min(164, (area.Y + RowGap) / Math.Max(1, rows.Count) - RowGap);
        var top = Size.Y / 2 - TitleHeight - (area.Y - rows.Count * (height + RowGap) + RowGap) / 2;
        for (var i = 0; i < rows.Count; i++)
            PlaceChild(rows[i], new Vector2((left - Padding) / 2, top - (i + .5f) * height - i * RowGap), new Vector2(area.X, height));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        p.DrawCached($"tiles counted {hue.Id} {AllWinnersWidth}", Size.X, Size.Y, inner =>
        {
            inner.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.PanelRadius);
            inner.Box(0, 0, Size.X, Size.Y, 0, hue.Deep);
            inner.Glow(Padding + AllWinnersWidth / 2, Size.Y * .5f, Size.Y * .8f, hue.Bright, .5f);
        });
    }
}

/// <summary>A player on the leaderboard.</summary>
abstract class RummiLeaderboardItem : Widget
{
    public readonly Avatar tex = new();
    protected readonly Label lbl_name;
    readonly PlayerPicture picture = new();

    protected RummiLeaderboardItem(Label name)
    {
        lbl_name = name;
        name.Heavy = true;
        name.AllowsTruncation = true;
        tex.Add(picture);
        Add(tex);
        Add(name);
    }

    public void SetProfile(Wolf.Player player)
    {
        picture.Show(player);
        lbl_name.Text = player.name;
    }

    /// <summary>Shows the name and picture that were stored with the game.</summary>
    public void SetProfile(Wolf.WolfHistoryEntry_PlayerProfile profile)
    {
        picture.Show(new Wolf.Player { profile_icon = profile.profile_icon });
        tex.Photo = profile.texture2D;
        lbl_name.Text = profile.name ?? "";
    }
}

/// <summary>A winner, with a crown.</summary>
sealed class RummiWinner : RummiLeaderboardItem
{
    const float MaxAvatarSize = 264;
    const float CheerTime = 2.6f;

    readonly Icon crown = new("crown", 110) { Colour = Theme.Yolk };
    readonly Chip chip = new(ChipKind.Now, "RM_Result_winner", "star", Theme.Lead);
    float cheerElapsed = CheerTime;

    public RummiWinner() : base(new UIAdvLabel { effectList = UIAdvLabel.WinnerEffects(Theme.Game("tiles")) })
    {
        lbl_name.FontSize = Theme.H2;
        Add(crown);
        Add(chip);
    }

    public void Cheer()
    {
        cheerElapsed = 0;
        StartAnimating();
    }

    protected override bool IsDrawn => false;

    protected override bool Animate(float seconds)
    {
        cheerElapsed = Math.Min(CheerTime, cheerElapsed + seconds);
        var jumpHeight = MathF.Abs(MathF.Sin(cheerElapsed * 6)) * 40 * (1 - cheerElapsed / CheerTime);
        tex.Shift = new Vector2(0, jumpHeight);
        crown.Shift = new Vector2(0, 1.35f * jumpHeight);
        return cheerElapsed < CheerTime;
    }

    protected override void ArrangeChildren()
    {
        var avatarSize = Math.Min(MaxAvatarSize, Size.X - 80);
        PlaceChild(tex, new Vector2(0, 30), new Vector2(avatarSize));
        PlaceChild(crown, new Vector2(0, 30 + avatarSize / 2 + 44), new Vector2(110));
        PlaceChild(lbl_name, new Vector2(0, -avatarSize / 2 - 22), new Vector2(Size.X, 86));
        PlaceChild(chip, new Vector2(0, -avatarSize / 2 - 100), MeasureChild(chip, Size.X));
    }
}

/// <summary>Any other player: the rank, the points, and the tiles that were left.</summary>
sealed class RummiLeaderboardRow : RummiLeaderboardItem
{
    const float RankWidth = 74, PlayerWidth = 366, ScoreWidth = 130;
    const float MaxTileZoom = 1.1f;

    readonly Label lbl_rank = new() { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink };
    readonly Label lbl_score = new() { FontSize = Theme.H3, Heavy = true, Colour = Theme.RedDeep, Align = TextAlign.Right };
    readonly IReadOnlyList<int> hand;

    /// <param name="pointsBehind">How many more points than the winners the player has.</param>
    /// <param name="hand">The tiles that the player still had.</param>
    public RummiLeaderboardRow(int rank, int pointsBehind, IReadOnlyList<int> hand) : base(new Label())
    {
        this.hand = hand;
        lbl_rank.Text = $"{rank}";
        lbl_score.Text = $"−{pointsBehind}";
        Bleed = new Edges(0, 0, 0, 8);
        lbl_name.FontSize = Theme.Lead;
        lbl_name.Colour = Theme.Ink;
        lbl_name.Align = TextAlign.Left;
        Add(lbl_rank);
        Add(lbl_score);
    }

    float AvatarSize => Math.Min(96, Size.Y - 24);

    protected override void ArrangeChildren()
    {
        Put(lbl_rank, RankWidth / 2 + 4, RankWidth);
        PlaceChild(tex, new Vector2(RankWidth + AvatarSize / 2 - Size.X / 2, 0), new Vector2(AvatarSize));
        Put(lbl_name, RankWidth + AvatarSize + 20 + (PlayerWidth - AvatarSize - 20) / 2, PlayerWidth - AvatarSize - 20);
        Put(lbl_score, Size.X - 24 - ScoreWidth / 2, ScoreWidth);

        void Put(Label label, float x, float width) => PlaceChild(label, new Vector2(x - Size.X / 2, 0), new Vector2(width, 64));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 8, Size.X, Size.Y, Theme.ButtonRadius, Theme.PanelLedgeColour);
        p.Box(0, 0, Size.X, Size.Y, Theme.ButtonRadius, Theme.Paper);
        if (hand.Count == 0)
            return;

        // Draws the tiles on up to four lines, as large as possible.
        var width = Size.X - RankWidth - PlayerWidth - ScoreWidth - 60;
        var cellWidth = RummiTileInstance.CellWidth;
        var cellHeight = RummiTileInstance.FaceHeight + RummiTileInstance.EdgeHeight + 6;
        var lines = 1;
        while (lines < 4 && Zoom(lines) < Zoom(lines + 1))
            lines++;
        var perLine = PerLine(lines);
        var zoom = Zoom(lines);

        p.Box(RankWidth + PlayerWidth + 4, 8, width + 32, Size.Y - 16, Theme.FieldRadius, Theme.HueOf(this).Field);
        var count = p.Canvas.Save();
        p.Canvas.Translate(RankWidth + PlayerWidth + 20, (Size.Y - lines * cellHeight * zoom) / 2);
        foreach (var (i, id) in hand.OrderBy(Rummi.IsJoker).ThenBy(Rummi.Color).ThenBy(Rummi.Value).Index())
        {
            var innerCount = p.Canvas.Save();
            p.Canvas.Translate(i % perLine * cellWidth * zoom, i / perLine * cellHeight * zoom);
            RummiFace.Draw(p, id, zoom: zoom);
            p.Canvas.RestoreToCount(innerCount);
        }
        p.Canvas.RestoreToCount(count);

        int PerLine(int lines) => (hand.Count + lines - 1) / lines;
        float Zoom(int lines) => Math.Min(
            MaxTileZoom,
            Math.Min(width / (PerLine(lines) * cellWidth), (Size.Y - 20) / (lines * cellHeight)));
    }
}
