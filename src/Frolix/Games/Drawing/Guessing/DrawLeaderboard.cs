using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>Everybody's points, the most at the top. Where there are too many players the pages turn by themselves.</summary>
sealed class DrawLeaderboard : Widget
{
    const float Least = 96, Most = 144, Gap = 12, Dot = 14;

    /// <summary>Seconds that a page stays.</summary>
    const double PageTime = 5;

    readonly Dictionary<string, DrawPlayingItem> items = [];
    string[] ranking = [];
    int page;
    int perPage = 8;
    double begun;

    public DrawLeaderboard() => Anchor = Anchor.FillRight;

    static WolfRoom room => user.room;

    static DrawRules rules => new(room);

    /// <summary>From one line to the next. A few players get large ones.</summary>
    float Apart => Math.Clamp((Size.Y + Gap) / Math.Max(1, ranking.Length), Least, Most);

    int Pages => (ranking.Length + perPage - 1) / perPage;

    int PageNow => Pages < 2 ? 0 : (int)(Math.Max(0, Clocks.RealTime - begun) / PageTime) % Pages;

    public void Init()
    {
        foreach (var item in items.Values)
            item.Destroy();
        items.Clear();
        ranking = [];
        page = 0;
    }

    /// <summary>Somebody looks at it from now on: the first page has its whole time.</summary>
    public void Begin() => begun = Clocks.RealTime;

    /// <summary>Everybody who plays or has scored.</summary>
    static IEnumerable<string> Players => DrawCrew.Players
        .Concat(room.roomStatus.answers.SelectMany(answer => (string?[])[answer.uid, answer.target]))
        .Where(uid => !string.IsNullOrEmpty(uid))
        .Distinct()!;

    /// <param name="drawer">Whose turn it is; empty for nobody's.</param>
    public void Show(string drawer = "")
    {
        foreach (var uid in Players)
        {
            if (!items.TryGetValue(uid, out var item))
                Add(items[uid] = item = new DrawPlayingItem());
            item.SetProfile(DrawCrew.Find(uid));
            item.SetScore(rules.DrawScore(uid));
            item.SetPlay(uid == drawer);
        }

        string[] order = [.. items.Keys.OrderByDescending(rules.DrawScore)];
        if (!order.SequenceEqual(ranking))
            Arrange(order);
    }

    /// <summary>Turns the page when it is time.</summary>
    public void Step()
    {
        if (page == PageNow)
            return;
        page = PageNow;
        Arrange(ranking);
    }

    /// <summary>Those whose place changes move there.</summary>
    void Arrange(string[] order)
    {
        var before = items
            .Where(item => item.Value.IsActive && item.Value.Size.Y > 0)
            .ToDictionary(item => item.Key, item => item.Value.Position);

        ranking = order;
        for (var i = 0; i < order.Length; i++)
        {
            var item = items[order[i]];
            item.Active = i / perPage == page;
            if (item.Active && before.TryGetValue(order[i], out var from) && from != PlaceOf(i))
                Tween.Shift(item, from - PlaceOf(i), Vector2.Zero, Motion.Scene).Play();
        }
        Relayout();
    }

    Vector2 PlaceOf(int rank) => new(0, Size.Y / 2 - Apart * (rank % perPage) - (Apart - Gap) / 2);

    protected override void ArrangeChildren()
    {
        // The marks of the pages need room too.
        var fitting = Math.Max(1, (int)((Size.Y + Gap) / Least));
        var most = ranking.Length > fitting ? Math.Max(1, (int)((Size.Y - 2 * Dot) / Least)) : fitting;
        if (most != perPage)
        {
            perPage = most;
            page = PageNow;
            for (var i = 0; i < ranking.Length; i++)
                items[ranking[i]].Active = i / perPage == page;
        }

        for (var i = 0; i < ranking.Length; i++)
            PlaceChild(items[ranking[i]], PlaceOf(i), new Vector2(Size.X, Apart - Gap));
        Redraw();
    }

    protected override void Draw(Painter p)
    {
        if (Pages < 2)
            return;
        for (var i = 0; i < Pages; i++)
            p.Dot(Size.X / 2 + (i - (Pages - 1) / 2f) * 2.2f * Dot, Size.Y - Dot / 2, Dot / 2, i == page ? Theme.White : Theme.Veil);
    }
}
