using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Who voted for whom: each who got votes, and behind them the faces of those who gave them.
/// The most wanted come first, then whoever abstained. Who has most stands above the others, and larger.
/// Earlier rounds follow below, fainter. It is as large as there is room for.
/// </summary>
sealed class VoteGraph : Widget
{
    /// <summary>Seconds in which all votes of a round set out, the longest from one to the next, and how long each flies.</summary>
    const float Counting = 2.8f, Apart = .34f, Flight = .45f;

    /// <summary>The least at which faces can still be told apart, and numbers read.</summary>
    const float Smallest = .62f, Legible = .9f;

    readonly ScrollView scroll;
    readonly VoteFlow flow;
    readonly Panel air = new();
    List<Dictionary<string, List<int>>> rounds = [];

    public VoteGraph()
    {
        Anchor = Anchor.Fill;
        Add(scroll = new ScrollView { Children = [flow = new VoteFlow { Anchor = Anchor.FillTop }] });
        Add(air);
    }

    /// <summary>Where on the screen a seat is, from which its vote comes flying.</summary>
    public Func<int, Vector2>? SeatOf { get; set; }

    /// <summary>Key of what stands between the rounds.</summary>
    public string Divider { get; init; } = "wolf_txt_wolf_resolve";

    /// <summary>How large faces may become, in a panel with much room.</summary>
    public float Largest { get; init; } = 1.5f;

    /// <summary>Where there is little room, only those who have most show their voters.</summary>
    public bool MayBeBrief { get; init; }

    /// <summary>The vote is over: who has most is much larger than the others. Set it before the votes are shown.</summary>
    public bool IsDecided { get; set; } = true;

    /// <summary>All rounds matter alike. They come in the order in which they were.</summary>
    public bool IsRecord { get; init; }

    /// <summary>Votes begin at the left edge.</summary>
    public bool IsLeft
    {
        set => flow.IsLeft = value;
    }

    /// <summary>Runs for each vote that is counted.</summary>
    public Action? Counted { get; set; }

    /// <summary>Runs when other votes are shown than before.</summary>
    public Action? Changed { get; set; }

    /// <summary>Nobody has voted.</summary>
    public bool IsEmpty => rounds.All(round => round.Count == 0);

    /// <summary>Shows the rounds, the current one first; the same ones again change nothing.</summary>
    /// <param name="d_graphs">For each round the seats of the voters by whom they chose.</param>
    /// <param name="animate">Counts the votes one by one before it says who has most.</param>
    public void Show(List<Dictionary<string, List<int>>> d_graphs, bool animate)
    {
        if (!animate && IsSame(rounds, d_graphs))
            return;

        rounds = d_graphs;
        Platform.Current.Scene.Sequences.Kill(this);
        flow.Clear();
        air.Clear();
        for (var r = 0; r < d_graphs.Count; r++)
        {
            if (r > 0)
                flow.Add(new VoteFlow.Break(Divider));
            var matters = r == 0 || IsRecord;
            VoteItem[] items = [.. InOrder(d_graphs[r]).Select(vote => new VoteItem(vote.Key, vote.Value)
            {
                Alpha = matters ? 1 : .55f,
                IsLarge = matters && IsDecided,
            })];
            foreach (var item in items)
                flow.Add(item);
            if (!animate)
                Lead(items);
        }

        scroll.ScrollTo(default(Vector2), animated: false);
        Changed?.Invoke();
        if (animate)
            Count();
    }

    /// <summary>Abstentions come after everybody who was named.</summary>
    internal static IEnumerable<KeyValuePair<string, List<int>>> InOrder(Dictionary<string, List<int>> round) =>
        round.OrderBy(v => !VoteItem.IsPlayer(v.Key)).ThenByDescending(v => v.Value.Count);

    static bool IsSame(List<Dictionary<string, List<int>>> a, List<Dictionary<string, List<int>>> b)
    {
        return a.Count == b.Count && a.Zip(b).All(rounds => IsSameRound(rounds.First, rounds.Second));

        static bool IsSameRound(Dictionary<string, List<int>> a, Dictionary<string, List<int>> b) =>
            a.Count == b.Count
            && a.All(vote => b.TryGetValue(vote.Key, out var voters) && voters.SequenceEqual(vote.Value));
    }

    /// <summary>Nobody has more.</summary>
    static void Lead(VoteItem[] items)
    {
        var most = items.Where(item => item.IsForPlayer).Select(item => item.Voters.Count).DefaultIfEmpty().Max();
        foreach (var item in items)
            item.IsLeading = item.IsForPlayer && item.Voters.Count == most;
    }

    void Count()
    {
        VoteItem[] sorted = [.. flow.Children.OfType<VoteItem>()];
        // At first the order tells nothing.
        flow.Sort(sorted.OrderBy(item => item.Seat), glide: false);
        foreach (var item in sorted)
            item.Hide();

        // Everybody gets their first vote, then their second, so that it stays open for as long as it can.
        var votes = sorted
            .SelectMany(item => item.Voters.Order().Select((pid, nth) => (Pid: pid, Item: item, Nth: nth)))
            .OrderBy(vote => vote.Nth)
            .ThenBy(vote => vote.Item.Seat)
            .ToArray();
        var apart = Math.Min(Apart, Counting / Math.Max(1, votes.Length));
        for (var i = 0; i < votes.Length; i++)
        {
            var (pid, item, _) = votes[i];
            SeatFace? flier = null;
            new Sequence(this, unscaled: true)
                .Wait(i * apart)
                .Call(() => flier = Fly(pid, item))
                .Wait(Flight)
                .Call(() =>
                {
                    flier?.Destroy();
                    item.Count(pid);
                    Counted?.Invoke();
                });
        }

        new Sequence(this, unscaled: true)
            .Wait(votes.Length * apart + Flight)
            .Call(() =>
            {
                Lead(sorted);
                flow.Sort(sorted, glide: true);
            });
    }

    SeatFace? Fly(int pid, VoteItem item)
    {
        if (SeatOf == null || !IsActive)
            return null;
        var flier = new SeatFace(user.room.Player(user.room.UID(pid)).Face(pid), 96);
        air.Add(flier);
        Tween.Move(flier, air.FromWorld(SeatOf(pid)), air.FromWorld(item.PlaceOf(pid)), Flight).Play();
        return flier;
    }

    protected override void ArrangeChildren()
    {
        var scale = Fit(brief: false);
        var brief = MayBeBrief
            && scale < Legible
            && flow.Children.OfType<VoteItem>().Any(item => item.IsLeading)
            && Fit(brief: true) > scale + .1f;
        if (brief)
            scale = Fit(brief);
        flow.Fit = (scale, brief);
        scroll.Margin = new Edges(0, Math.Max(0, (Size.Y - flow.HeightAt(Size.X, (scale, brief))) / 2), 0, 0);
        base.ArrangeChildren();
    }

    float Fit(bool brief)
    {
        var scale = Largest;
        while (scale > Smallest && flow.HeightAt(Size.X, (scale, brief)) > Size.Y)
            scale -= .04f;
        return scale;
    }
}
