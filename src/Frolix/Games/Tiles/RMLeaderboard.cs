using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Games.Tiles;

/// <summary>
/// How a game ended: the winner, and what the others still had in their hands.
/// Keeps what it shows, whatever becomes of the room.
/// </summary>
sealed class RMLeaderboard : Widget
{
    const float Inside = 36, Title = 104, Winner = 430, Gap = 16;

    /// <summary>Seconds from one player to the next.</summary>
    const double Step = .24;

    readonly Label title = new("RM_Result_title") { FontSize = Theme.H2, Heavy = true, Align = TextAlign.Left };
    readonly Label caption = new("RM_Result_behind") { FontSize = Theme.Body, Align = TextAlign.Right };
    readonly Confetti confetti = new();
    readonly Panel sky;
    readonly RummiWinner item_1 = new();
    readonly List<RummiLeaderboardItem> rows = [];
    readonly Dictionary<int, RummiLeaderboardItem> seats = [];
    readonly IconButton? btn_close;

    /// <param name="close">Called when the player has seen enough; null when it can't be closed.</param>
    public RMLeaderboard(Action? close = null)
    {
        // What lies below can't be touched.
        Touchable = true;
        FadesAsOne = true;
        Add(sky = new Panel { Clips = true, CornerRadius = Theme.PanelRadius, Children = [confetti] });
        Add(title);
        Add(caption);
        Add(item_1);
        if (close != null)
            Add(btn_close = new IconButton("close", size: 64, back: true) { Tapped = close });
        this.Tweens["play"] = [Tween.Fade(this, 0, 1, Motion.Quick), Tween.Rise(this, 60, Motion.Scene)];
    }

    /// <summary>Shows these hands by seat; without any there are no rows.</summary>
    /// <param name="profile">Shows who has the seat.</param>
    public void UpdateElements(IReadOnlyDictionary<int, List<int>>? hands, Action<RummiLeaderboardItem, int> profile)
    {
        foreach (var row in rows)
            row.Destroy();
        rows.Clear();
        seats.Clear();

        var order = (hands ?? new Dictionary<int, List<int>>())
            .OrderBy(hand => Rummi.TotalValueInRack(hand.Value))
            .ThenBy(hand => hand.Key)
            .ToArray();
        item_1.Active = order.Length > 0;
        foreach (var (place, (seat, hand)) in order.Index())
        {
            RummiLeaderboardItem item = place == 0 ? item_1 : new RummiRanked();
            seats[seat] = item;
            profile(item, seat);
            if (item is not RummiRanked row)
                continue;
            row.Set(place + 1, Rummi.TotalValueInRack(order[0].Value) - Rummi.TotalValueInRack(hand), hand ?? []);
            rows.Add(row);
            Add(row);
        }
        Relayout();
    }

    /// <summary>The picture of who has this seat.</summary>
    public Widget? Face(int seat) => seats.GetValueOrDefault(seat)?.tex;

    /// <summary>Tells it from the last to the winner.</summary>
    public void Reveal()
    {
        foreach (var (i, row) in Enumerable.Reverse(rows).Index())
        {
            row.Alpha = 0;
            new Sequence(row, unscaled: true)
                .Wait(Motion.Scene + i * Step)
                .Call(() => AudioSet.playSFX("rmPut"))
                .Run(Motion.Scene, t =>
                {
                    row.Alpha = t;
                    row.Shift = new Vector2(0, -50 * (1 - Ease.Out(t)));
                });
        }

        item_1.Alpha = 0;
        new Sequence(item_1, unscaled: true).Wait(Motion.Scene + (rows.Count + 1) * Step).Call(() =>
        {
            item_1.Alpha = 1;
            Tween.Pop(item_1).Play();
            confetti.Burst();
            item_1.Cheer();
        });
    }

    protected override void ArrangeChildren()
    {
        HangChild(sky, Size);
        PlaceChild(title, new Vector2(0, Size.Y / 2 - Title / 2 - 8), new Vector2(Size.X - 2 * Inside, 90));
        var beside = btn_close == null ? Inside + 24 : 2 * Inside + 64;
        PlaceChild(caption, new Vector2(Size.X / 4 - beside, Size.Y / 2 - Title / 2 - 8), new Vector2(Size.X / 2, 60));
        if (btn_close != null)
            PlaceChild(btn_close, new Vector2(Size.X / 2 - Inside - 24, Size.Y / 2 - Title / 2 - 4), new Vector2(64));
        PlaceChild(item_1, new Vector2(Inside + Winner / 2 - Size.X / 2, -Title / 2), new Vector2(Winner, Size.Y - Title));

        var left = Inside + Winner + Inside;
        var area = new Vector2(Size.X - left - Inside, Size.Y - Title - Inside);
        var height = Math.Min(164, (area.Y + Gap) / Math.Max(1, rows.Count) - Gap);
        var top = Size.Y / 2 - Title - (area.Y - rows.Count * (height + Gap) + Gap) / 2;
        for (var i = 0; i < rows.Count; i++)
            PlaceChild(rows[i], new Vector2((left - Inside) / 2, top - (i + .5f) * height - i * Gap), new Vector2(area.X, height));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        p.Still($"tiles counted {hue.Id}", Size.X, Size.Y, inner =>
        {
            inner.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.PanelRadius);
            inner.Box(0, 0, Size.X, Size.Y, 0, hue.Deep);
            inner.Glow(Inside + Winner / 2, Size.Y * .5f, Size.Y * .8f, hue.Bright, .5f);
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
        name.MayBeCut = true;
        tex.Add(picture);
        Add(tex);
        Add(name);
    }

    public void SetProfile(Wolf.Player player)
    {
        picture.Show(player);
        lbl_name.Text = player.name;
    }

    /// <summary>As the player looked when the game was stored.</summary>
    public void SetProfile(Wolf.WolfHistoryEntry_PlayerProfile profile)
    {
        picture.Show(new Wolf.Player { profile_icon = profile.profile_icon });
        tex.Photo = profile.texture2D;
        lbl_name.Text = profile.name ?? "";
    }
}

/// <summary>The winner, with a crown.</summary>
sealed class RummiWinner : RummiLeaderboardItem
{
    const float Largest = 264;
    const float Hops = 2.6f;

    readonly Icon crown = new("crown", 110) { Colour = Theme.Yolk };
    readonly Chip chip = new(ChipKind.Now, "RM_Result_winner", "star", Theme.Lead);
    float hop = Hops;

    public RummiWinner() : base(new UIAdvLabel { effectList = UIAdvLabel.Triumph(Theme.Game("tiles")) })
    {
        lbl_name.FontSize = Theme.H2;
        Add(crown);
        Add(chip);
    }

    public void Cheer()
    {
        hop = 0;
        StartAnimating();
    }

    protected override bool IsDrawn => false;

    protected override bool Animate(float seconds)
    {
        hop = Math.Min(Hops, hop + seconds);
        var up = MathF.Abs(MathF.Sin(hop * 6)) * 40 * (1 - hop / Hops);
        tex.Shift = new Vector2(0, up);
        crown.Shift = new Vector2(0, 1.35f * up);
        return hop < Hops;
    }

    protected override void ArrangeChildren()
    {
        var side = Math.Min(Largest, Size.X - 80);
        PlaceChild(tex, new Vector2(0, 30), new Vector2(side));
        PlaceChild(crown, new Vector2(0, 30 + side / 2 + 44), new Vector2(110));
        PlaceChild(lbl_name, new Vector2(0, -side / 2 - 22), new Vector2(Size.X, 86));
        PlaceChild(chip, new Vector2(0, -side / 2 - 100), MeasureChild(chip, Size.X));
    }
}

/// <summary>Everybody else: rank, what the hand costs, and the hand.</summary>
sealed class RummiRanked : RummiLeaderboardItem
{
    const float Rank = 74, Person = 366, Score = 130;
    const float Largest = 1.1f;

    readonly Label lbl_rank = new() { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink };
    readonly Label lbl_score = new() { FontSize = Theme.H3, Heavy = true, Align = TextAlign.Right };
    IReadOnlyList<int> hand = [];

    public RummiRanked() : base(new Label())
    {
        Bleed = new Edges(0, 0, 0, 8);
        lbl_name.FontSize = Theme.Lead;
        lbl_name.Colour = Theme.Ink;
        lbl_name.Align = TextAlign.Left;
        Add(lbl_rank);
        Add(lbl_score);
    }

    public void Set(int rank, int score, IReadOnlyList<int> hand)
    {
        lbl_rank.Text = $"{rank}";
        lbl_score.Text = score < 0 ? $"−{-score}" : "0";
        this.hand = hand;
        lbl_score.Colour = score < 0 ? Theme.RedDeep : Theme.Ink;
        Redraw();
    }

    float Face => Math.Min(96, Size.Y - 24);

    protected override void ArrangeChildren()
    {
        Put(lbl_rank, Rank / 2 + 4, Rank);
        PlaceChild(tex, new Vector2(Rank + Face / 2 - Size.X / 2, 0), new Vector2(Face));
        Put(lbl_name, Rank + Face + 20 + (Person - Face - 20) / 2, Person - Face - 20);
        Put(lbl_score, Size.X - 24 - Score / 2, Score);

        void Put(Label label, float x, float width) => PlaceChild(label, new Vector2(x - Size.X / 2, 0), new Vector2(width, 64));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 8, Size.X, Size.Y, Theme.ButtonRadius, Theme.PanelLedge);
        p.Box(0, 0, Size.X, Size.Y, Theme.ButtonRadius, Theme.Paper);
        if (hand.Count == 0)
            return;

        // In one line or two, as large as they fit.
        var width = Size.X - Rank - Person - Score - 60;
        var cell = RummiTileInstance.CellWidth;
        var tall = RummiTileInstance.FaceHeight + RummiTileInstance.Thick + 6;
        var lines = 1;
        while (lines < 4 && Zoom(lines) < Zoom(lines + 1))
            lines++;
        var perLine = PerLine(lines);
        var zoom = Zoom(lines);

        p.Box(Rank + Person + 4, 8, width + 32, Size.Y - 16, Theme.FieldRadius, Theme.HueOf(this).Field);
        var count = p.Canvas.Save();
        p.Canvas.Translate(Rank + Person + 20, (Size.Y - lines * tall * zoom) / 2);
        foreach (var (i, id) in hand.OrderBy(Rummi.IsJoker).ThenBy(Rummi.Color).ThenBy(Rummi.Value).Index())
        {
            var place = p.Canvas.Save();
            p.Canvas.Translate(i % perLine * cell * zoom, i / perLine * tall * zoom);
            RummiFace.Draw(p, id, zoom: zoom);
            p.Canvas.RestoreToCount(place);
        }
        p.Canvas.RestoreToCount(count);

        int PerLine(int lines) => (hand.Count + lines - 1) / lines;
        float Zoom(int lines) => Math.Min(Largest, Math.Min(width / (PerLine(lines) * cell), (Size.Y - 20) / (lines * tall)));
    }
}
