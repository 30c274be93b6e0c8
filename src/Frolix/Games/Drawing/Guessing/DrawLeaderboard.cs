using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The points of all players, highest first. If they don't fit on one page, several pages take turns.</summary>
sealed class DrawLeaderboard : Widget
{
    const float MinRowDistance = 96, MaxRowDistance = 144, Gap = 12, PageDotSize = 14;

    /// <summary>How many seconds a page is shown.</summary>
    const double PageTime = 5;

    readonly Dictionary<string, DrawPlayingItem> items = [];
    string[] ranking = [];
    int shownPage;
    int rowsPerPage = 8;
    double startedAt;

    public DrawLeaderboard() => Anchor = Anchor.FillRight;

    static WolfRoom room => user.room;

    static DrawRules rules => new(room);

    /// <summary>The distance from one row to the next. With few players, the rows are higher.</summary>
    float RowDistance => Math.Clamp((Size.Y + Gap) / Math.Max(1, ranking.Length), MinRowDistance, MaxRowDistance);

    int PageCount => (ranking.Length + rowsPerPage - 1) / rowsPerPage;

    int DuePage => PageCount < 2 ? 0 : (int)(Math.Max(0, Clocks.RealTime - startedAt) / PageTime) % PageCount;

    public void Init()
    {
        foreach (var item in items.Values)
            item.Destroy();
        items.Clear();
        ranking = [];
        shownPage = 0;
    }

    /// <summary>Call this when the leaderboard becomes visible, so that the first page is shown for its full time.</summary>
    public void StartPaging() => startedAt = Clocks.RealTime;

    /// <summary>The ids of all players who take part or have points.</summary>
    static IEnumerable<string> Players => KnownPlayers.GamePlayers
        .Concat(room.roomStatus.answers.SelectMany(answer => (string?[])[answer.uid, answer.target]))
        .Where(uid => !string.IsNullOrEmpty(uid))
        .Distinct()!;

    /// <param name="drawer">The player whose turn it is; empty if there is none.</param>
    public void Show(string drawer = "")
    {
        foreach (var uid in Players)
        {
            if (!items.TryGetValue(uid, out var item))
                Add(items[uid] = item = new DrawPlayingItem());
            item.SetProfile(KnownPlayers.Find(uid));
            item.SetScore(rules.ScoreOf(uid));
            item.SetPlay(uid == drawer);
        }

        string[] order = [.. items.Keys.OrderByDescending(rules.ScoreOf)];
        if (!order.SequenceEqual(ranking))
            Arrange(order);
    }

    /// <summary>Shows the next page when it is due.</summary>
    public void UpdatePage()
    {
        if (shownPage == DuePage)
            return;
        shownPage = DuePage;
        Arrange(ranking);
    }

    /// <summary>Shows the players in this order. Rows move to their new positions.</summary>
    void Arrange(string[] order)
    {
        var oldPositions = items
            .Where(item => item.Value.IsActive && item.Value.Size.Y > 0)
            .ToDictionary(item => item.Key, item => item.Value.Position);

        ranking = order;
        for (var i = 0; i < order.Length; i++)
        {
            var item = items[order[i]];
            item.Active = i / rowsPerPage == shownPage;
            if (item.Active && oldPositions.TryGetValue(order[i], out var from) && from != PositionOf(i))
                Tween.Shift(item, from - PositionOf(i), Vector2.Zero, Motion.Scene).Play();
        }
        Relayout();
    }

    Vector2 PositionOf(int rank) => new(0, Size.Y / 2 - RowDistance * (rank % rowsPerPage) - (RowDistance - Gap) / 2);

    protected override void ArrangeChildren()
    {
        // The dots for the pages need space too.
        var rowsWithoutDots = Math.Max(1, (int)((Size.Y + Gap) / MinRowDistance));
        var maxRows = ranking.Length > rowsWithoutDots
            ? Math.Max(1, (int)((Size.Y - 2 * PageDotSize) / MinRowDistance))
            : rowsWithoutDots;
        if (maxRows != rowsPerPage)
        {
            rowsPerPage = maxRows;
            shownPage = DuePage;
            for (var i = 0; i < ranking.Length; i++)
                items[ranking[i]].Active = i / rowsPerPage == shownPage;
        }

        for (var i = 0; i < ranking.Length; i++)
            PlaceChild(items[ranking[i]], PositionOf(i), new Vector2(Size.X, RowDistance - Gap));
        Redraw();
    }

    protected override void Draw(Painter p)
    {
        if (PageCount < 2)
            return;
        for (var i = 0; i < PageCount; i++)
        {
            p.Dot(
                Size.X / 2 + (i - (PageCount - 1) / 2f) * 2.2f * PageDotSize, Size.Y - PageDotSize / 2, PageDotSize / 2,
                i == shownPage ? Theme.White : Theme.Veil);
        }
    }
}
