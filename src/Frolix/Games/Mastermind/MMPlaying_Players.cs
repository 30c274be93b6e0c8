using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Mastermind;

/// <summary>The other players, six at a time. With more of them the pages turn by themselves.</summary>
sealed class MMPlaying_Players : PaperPanel
{
    const int PerPage = 6;
    const float Top = 96, Gap = 12, Beside = 20, Tallest = 146, PageMark = 14;

    /// <summary>Seconds that a page stays.</summary>
    const float intv_pageturn = 5;

    readonly MMPlaying_PlayerItem[] l_players = [.. Enumerable.Range(0, PerPage).Select(_ => new MMPlaying_PlayerItem())];
    readonly Label title = new("MM_Playing_others") { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left };
    readonly Label lbl_solved = new("MM_Playing_solved_count") { FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Right };
    int pages = 1;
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

    /// <summary>By seat, without the own one.</summary>
    static Wolf.PlayerInfo[] Others =>
        [.. room.d_playerInfos.Values.Where(info => info.pid > 0 && info.uid != room.self_uid).OrderBy(info => info.pid)];

    public void Init() => current_page = page_players;

    /// <summary>The final ranking tells all that there is, and has this room.</summary>
    public bool IsTold
    {
        set => Active = !value && Others.Length > 0;
    }

    /// <summary>The page to show now; the same on every device.</summary>
    int page_players => (int)(Math.Max(0, room.TimeElasped_s) / intv_pageturn) % pages;

    public void UpdateBotPlayers(bool animate)
    {
        var others = Others;
        Show(ref pages, Math.Max(1, (others.Length + PerPage - 1) / PerPage));
        current_page %= pages;

        var solved = others.Count(info => rules.Mastermind_HasWon(info.uid));
        lbl_solved.Active = solved > 0;
        lbl_solved.Arguments = [solved];

        var code = MMCode.Read(rules.CurrentTopic());
        for (var i = 0; i < PerPage; i++)
        {
            var at = current_page * PerPage + i;
            l_players[i].Active = at < others.Length;
            if (at < others.Length)
                l_players[i].Show(room.Player(others[at].uid), others[at], code, animate);
        }
    }

    /// <summary>Turns the page when it is time.</summary>
    public void Step()
    {
        if (pages == 1 || page_players == current_page)
            return;

        Redraw();
        current_page = page_players;
        Stop();
        UpdateBotPlayers(animate: false);

        new Sequence(this, unscaled: true).Run(Motion.Move, t =>
        {
            foreach (var item in l_players)
                item.Shift = new Vector2(40 * (1 - Ease.Out(t)), 0);
        });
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

        var shown = l_players.Count(item => item.Active);
        var room = Size.Y - Top - (pages > 1 ? Beside + 2 * PageMark : Beside);
        var height = Math.Min(Tallest, (room + Gap) / (pages > 1 ? PerPage : Math.Max(1, shown)) - Gap);
        for (var i = 0; i < PerPage; i++)
        {
            var middle = Size.Y / 2 - Top - i * (height + Gap) - height / 2;
            PlaceChild(l_players[i], new Vector2(0, middle), new Vector2(Size.X - 2 * Beside, height));
        }
    }

    protected override void Draw(Painter p)
    {
        base.Draw(p);
        if (pages == 1)
            return;
        for (var i = 0; i < pages; i++)
        {
            var x = Size.X / 2 + (i - (pages - 1) / 2f) * 2.2f * PageMark;
            p.Dot(x, Size.Y - Beside - 2, PageMark / 2, i == current_page ? Theme.Ink : Theme.Line);
        }
    }
}
