using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Mastermind;

/// <summary>The other players, six on a page. The pages turn automatically.</summary>
sealed class MMPlaying_Players : PaperPanel
{
    const int PlayersPerPage = 6;
    const float HeaderHeight = 96, ItemGap = 12, EdgePadding = 20, MaxItemHeight = 146, PageDotSize = 14;

    /// <summary>Seconds that a page is shown.</summary>
    const float intv_pageturn = 5;

    readonly MMPlaying_PlayerItem[] l_players = [.. Enumerable.Range(0, PlayersPerPage).Select(_ => new MMPlaying_PlayerItem())];
    readonly Label title = new("MM_Playing_others") { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left };
    readonly Label lbl_solved = new("MM_Playing_solved_count") { FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Right };
    int pageCount = 1;
    int current_page;

    public MMPlaying_Players()
    {
        Padding = default;
        Add(title);
        Add(lbl_solved);
        foreach (var item in l_players)
            Add(item);
    }

    static WolfRoom room => user.room;

    static MMRules rules => new(room);

    /// <summary>The other players, in the order of their seats.</summary>
    static Wolf.PlayerInfo[] Others =>
        [.. room.d_playerInfos.Values.Where(info => info.pid > 0 && info.uid != room.self_uid).OrderBy(info => info.pid)];

    public void Init() => current_page = page_players;

    public static bool HasOthers => Others.Length > 0;

    /// <summary>The page for the current time. It is the same on every device.</summary>
    int page_players => (int)(Math.Max(0, room.TimeElasped_s) / intv_pageturn) % pageCount;

    public void UpdateBotPlayers(bool animate)
    {
        var others = Others;
        SetAndRedraw(ref pageCount, Math.Max(1, (others.Length + PlayersPerPage - 1) / PlayersPerPage));
        current_page %= pageCount;

        var solved = others.Count(info => rules.Mastermind_HasWon(info.uid));
        lbl_solved.Active = solved > 0;
        lbl_solved.Arguments = [solved];

        var code = MMCode.Read(rules.CurrentTopic());
        for (var i = 0; i < PlayersPerPage; i++)
        {
            var index = current_page * PlayersPerPage + i;
            l_players[i].Active = index < others.Length;
            if (index < others.Length)
                l_players[i].Show(room.Player(others[index].uid), others[index], code, animate);
        }
    }

    /// <summary>Turns to the next page when it is time.</summary>
    public void UpdatePage()
    {
        if (pageCount == 1 || page_players == current_page)
            return;

        Redraw();
        current_page = page_players;
        Stop();
        UpdateBotPlayers(animate: false);

        ShiftItems(0);
        new Sequence(this, unscaled: true).Run(Motion.Move, ShiftItems);

        void ShiftItems(float t)
        {
            foreach (var item in l_players)
                item.Shift = new Vector2(40 * (1 - Ease.Out(t)), 0);
        }
    }

    public void Stop()
    {
        foreach (var item in l_players)
            item.Stop();
    }

    protected override void ArrangeChildren()
    {
        var half = new Vector2(Size.X / 2 - 36, 60);
        PlaceChild(title, new Vector2(-half.X / 2, Size.Y / 2 - 52), half);
        PlaceChild(lbl_solved, new Vector2(half.X / 2, Size.Y / 2 - 52), half);

        var shownCount = l_players.Count(item => item.Active);
        var availableHeight = Size.Y - HeaderHeight - (pageCount > 1 ? EdgePadding + 2 * PageDotSize : EdgePadding);
        var height = Math.Min(
            MaxItemHeight,
            (availableHeight + ItemGap) / (pageCount > 1 ? PlayersPerPage : Math.Max(1, shownCount)) - ItemGap);
        for (var i = 0; i < PlayersPerPage; i++)
        {
            var middle = Size.Y / 2 - HeaderHeight - i * (height + ItemGap) - height / 2;
            PlaceChild(l_players[i], new Vector2(0, middle), new Vector2(Size.X - 2 * EdgePadding, height));
        }
    }

    protected override void Draw(Painter p)
    {
        base.Draw(p);
        if (pageCount == 1)
            return;
        for (var i = 0; i < pageCount; i++)
        {
            var x = Size.X / 2 + (i - (pageCount - 1) / 2f) * 2.2f * PageDotSize;
            p.Dot(x, Size.Y - EdgePadding - 2, PageDotSize / 2, i == current_page ? Theme.Ink : Theme.Line);
        }
    }
}
