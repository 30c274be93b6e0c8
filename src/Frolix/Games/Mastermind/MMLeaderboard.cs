using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Games.Mastermind;

/// <summary>The ranking of all players who have finished: a podium for the first three, and a list of the others.</summary>
sealed class MMLeaderboard : Widget
{
    const float Padding = 28, StepGap = 14, TitleHeight = 96, MinStepWidth = 240, MaxStepWidth = 340, ListColumnWidth = 476;

    readonly UIAdvLabel title = new("MM_Playing_ranking_title")
    {
        FontSize = Theme.H2, Heavy = true, Align = TextAlign.Left,
        effectList = UIAdvLabel.WinnerEffects(Theme.Game("code")),
    };
    readonly IconButton btn_close = new("close", size: 64, takesBackKey: true);
    readonly Panel confettiArea;
    readonly MMCrowd crowd = new();
    readonly Confetti confetti = new();
    readonly MMPodiumPlace[] podium = [new(), new(), new()];
    readonly UIGrid grid = new() { Anchor = Anchor.FillTop, Columns = 1, Gap = Theme.Gap2, LineGap = Theme.Gap2 };
    readonly ScrollView list;

    public MMLeaderboard()
    {
        Active = false;
        // Keeps taps from the guesses below.
        Touchable = true;
        FadesAsOne = true;
        btn_close.Tapped = () =>
        {
            Close(false);
            AdsController.Instance.ShowInterstitialAd();
        };

        confettiArea = new Panel { Clips = true, CornerRadius = Theme.ButtonRadius, Children = [confetti] };
        list = new ScrollView { Children = [grid], CornerRadius = Theme.FieldRadius };
        foreach (var widget in (Widget[])[confettiArea, crowd, .. podium, title, btn_close, list])
            Add(widget);
        this.Tweens["play"] = [Tween.Fade(this, 0, 1, Motion.Quick), Tween.Rise(this, 60, Motion.Scene)];
    }

    public bool active { get; private set; }

    /// <summary>Called when the ranking was opened or closed.</summary>
    public Action? Changed { get; init; }

    static WolfRoom room => user.room;

    public void Open()
    {
        UpdateElements();
        active = Active = true;
        ScrollToOwnRow(animated: false);
        this.Tweens.Play("play");
        Changed?.Invoke();
    }

    public void Close(bool immediately)
    {
        if (!active)
            return;
        active = false;
        confetti.Stop();
        if (immediately)
            Active = false;
        else
            this.Tweens.Play("play", false, () => Active = active);
        Changed?.Invoke();
    }

    static int WinnerCount => room.d_playerInfos.Values.Count(info => info.won);

    /// <summary>Lets the winners and the crew jump for joy. False if no player has found the code.</summary>
    public bool Cheer()
    {
        if (WinnerCount == 0)
            return false;
        foreach (var place in podium.Take(WinnerCount))
            place.Cheer();
        crowd.Cheer();
        confetti.Burst();
        ScrollToOwnRow(animated: true);
        return true;
    }

    /// <summary>Scrolls the list to the player on this device.</summary>
    void ScrollToOwnRow(bool animated)
    {
        if (!animated && grid.Children.Count > 0)
            list.ScrollTo(grid.Children[0], animated: false);
        if (grid.Children.OfType<MMRankingRow>().FirstOrDefault(row => row.IsMe) is { } ownRow)
            list.Reveal(ownRow, animated, margin: 0);
    }

    public void UpdateElements()
    {
        // Without the room, the ranking stays as it was.
        if (room.HasLeft())
            return;
        new MMRules(room).Mastermind_RankingList(out var uids, out var ranks);
        var winnerCount = WinnerCount;
        title.Key = winnerCount > 0 ? "MM_Playing_ranking_title" : "MM_Playing_btn_ranking";

        for (var i = 0; i < podium.Length; i++)
        {
            podium[i].Active = i < uids.Count;
            if (i >= uids.Count)
                continue;
            podium[i].SetHeight(PlaceOf(i));
            Fill(podium[i], uids[i]);
        }

        var rows = Math.Max(0, uids.Count - podium.Length);
        list.Active = rows > 0;
        while (grid.Children.Count > rows)
            grid.Children[^1].Destroy();
        while (grid.Children.Count < rows)
            grid.Add(new MMRankingRow());
        for (var i = 0; i < rows; i++)
        {
            var row = (MMRankingRow)grid.Children[i];
            row.SetRank(PlaceOf(i + podium.Length));
            Fill(row, uids[i + podium.Length]);
        }

        // Players without a solution share the place after the last winner. Without a winner, there are no places.
        int PlaceOf(int index) => winnerCount == 0 ? 0 : ranks[Math.Min(index, winnerCount)];
    }

    static void Fill(MMplaying_LeaderboardItem item, string uid)
    {
        var info = room.PlayerInfo(uid);
        item.SetProfile(room.Player(uid));
        if (!info.won)
        {
            item.SetLabel(user.loc("MM_Leaderboard_lost"));
            item.SetLabel2("-");
            return;
        }

        var steps = user.loc("MM_Leaderboard_steps", $"{info.steps}");
        var time = user.loc("MM_Leaderboard_time", JUtils.TimeSpanToMinString(TimeSpan.FromMilliseconds(info.finish_time)));
        var bySteps = room.settings.mastermind_win_con_steps;
        item.SetLabel(bySteps ? steps : time);
        item.SetLabel2(user.loc("MM_Leaderboard_second", bySteps ? time : steps));
    }

    /// <summary>After a change of size, the player's row has to be scrolled into view again.</summary>
    protected override void OnSizeChanged() => Platform.Current.Post(() => ScrollToOwnRow(animated: false));

    protected override void ArrangeChildren()
    {
        var top = Size.Y / 2;
        var width = Size.X - 2 * Padding;
        PlaceChild(title, new Vector2(-40, top - TitleHeight / 2 - 4), new Vector2(width - 80, 90));
        PlaceChild(btn_close, new Vector2(width / 2 - 28, top - TitleHeight / 2 - 4), new Vector2(64));

        var listHeight = Size.Y - TitleHeight - Padding - 12;
        // The rows' height is chosen so that none is cut off at the edge.
        var visibleRows = MathF.Floor((listHeight + grid.Gap) / (MMRankingRow.MinHeight + grid.Gap));
        grid.Columns = grid.Children.Count > visibleRows && width - 2 * ListColumnWidth > 3 * MinStepWidth ? 2 : 1;
        grid.CellSize = new Vector2(0, (listHeight + grid.Gap) / visibleRows - grid.Gap);
        var listWidth = list.Active ? grid.Columns * (ListColumnWidth + grid.Gap) - grid.Gap : 0;
        PlaceChild(list, new Vector2((width - listWidth) / 2, (Padding - TitleHeight) / 2 - 6), new Vector2(listWidth, listHeight));

        var podiumWidth = width - (list.Active ? listWidth + Theme.PanelGap : 0);
        var stepWidth = Math.Min(MaxStepWidth, (podiumWidth - 2 * StepGap) / 3);
        PlaceChild(
            crowd,
            new Vector2((podiumWidth - width) / 2, (MMCrowd.CrowdHeight - Size.Y) / 2),
            new Vector2(podiumWidth + 2 * Padding - 4, MMCrowd.CrowdHeight));
        // The light behind the winner moves with the podium.
        Redraw();
        PlaceChildByAnchor(confettiArea, Size);

        var placeCount = podium.Count(place => place.Active);
        var halfWidth = (placeCount * (stepWidth + StepGap) + StepGap) / 2;
        crowd.Podium = (crowd.Size.X / 2 - halfWidth, crowd.Size.X / 2 + halfWidth);
        var previousMiddle = podium[0].Position;
        for (var i = 0; i < podium.Length; i++)
        {
            // The second is at the left of the first, and the third at the right.
            var column = i switch
            {
                0 => podium[1].Active && !podium[2].Active ? .5f : 0,
                1 => podium[2].Active ? -1 : -.5f,
                _ => 1,
            };
            var x = (podiumWidth - width) / 2 + column * (stepWidth + StepGap);
            PlaceChild(podium[i], new Vector2(x, -TitleHeight / 2), new Vector2(stepWidth, Size.Y - TitleHeight));
        }

        // If another player finishes while the ranking is open, the podium glides aside.
        var distance = previousMiddle - podium[0].Position;
        if (distance == default || Alpha < 1)
            return;
        foreach (var place in podium)
            Tween.Shift(place, distance + place.Shift, default, Motion.Scene).Play();
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var lightX = podium[0].Position.X;
        p.DrawCached($"podium {hue.Id} {lightX}", Size.X, Size.Y, inner =>
        {
            inner.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.ButtonRadius);
            inner.Box(0, 0, Size.X, Size.Y, 0, hue.Deep);
            inner.Glow(Size.X / 2 + lightX, Size.Y * .42f, Size.Y * .85f, hue.Bright, .55f);
        });
    }
}
