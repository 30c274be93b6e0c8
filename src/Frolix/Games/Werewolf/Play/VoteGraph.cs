using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Shows each choice that got votes, with the faces of the voters. The choices with the most votes are at the top
/// and larger, and abstentions are last. Earlier rounds are below, and paler. Everything is as large as possible.
/// </summary>
sealed class VoteGraph : Widget
{
    /// <summary>
    /// Seconds. All votes start within <see cref="MaxLaunchTime"/>, and each vote flies for <see cref="FlightTime"/>.
    /// </summary>
    const float MaxLaunchTime = 2.8f, MaxVoteInterval = .34f, FlightTime = .45f;

    /// <summary>The smallest scales at which faces can be told apart, and at which numbers can be read.</summary>
    const float MinScale = .62f, LegibleScale = .9f;

    readonly ScrollView scroll;
    readonly VoteFlow flow;
    readonly Panel flyingFaces = new();
    List<Dictionary<string, List<int>>> rounds = [];

    public VoteGraph()
    {
        Anchor = Anchor.Fill;
        Add(scroll = new ScrollView { Children = [flow = new VoteFlow { Anchor = Anchor.FillTop }] });
        Add(flyingFaces);
    }

    /// <summary>Returns the position of a seat on the screen, from which its vote flies.</summary>
    public Func<int, Vector2>? PositionOfSeat { get; set; }

    /// <summary>Key of the text between two rounds.</summary>
    public string DividerKey { get; init; } = "wolf_txt_wolf_resolve";

    /// <summary>The maximum scale of the faces.</summary>
    public float MaxScale { get; init; } = 1.5f;

    /// <summary>Whether only the players with the most votes show their voters if there is little space.</summary>
    public bool AllowsHidingVoters { get; init; }

    /// <summary>
    /// Whether the vote is over.
    /// Then the player with the most votes is much larger. Set this before <see cref="Show"/>.
    /// </summary>
    public bool IsDecided { get; set; } = true;

    /// <summary>Whether all rounds are equally important. If not, earlier rounds are paler.</summary>
    public bool IsVoteRecord { get; init; }

    /// <summary>Whether the votes begin at the left edge.</summary>
    public bool IsLeftAligned
    {
        set => flow.IsLeftAligned = value;
    }

    /// <summary>Called for each vote that is counted.</summary>
    public Action? Counted { get; set; }

    /// <summary>Called when the votes have changed.</summary>
    public Action? Changed { get; set; }

    /// <summary>Whether there are no votes.</summary>
    public bool IsEmpty => rounds.All(round => round.Count == 0);

    /// <summary>Shows the rounds in this order. Without an animation, it does nothing if the votes haven't changed.</summary>
    /// <param name="d_graphs">For each round, the seats of the voters by their choice.</param>
    /// <param name="animate">Whether to count the votes one by one before the result is shown.</param>
    public void Show(List<Dictionary<string, List<int>>> d_graphs, bool animate)
    {
        if (!animate && IsSame(rounds, d_graphs))
            return;

        rounds = d_graphs;
        Platform.Current.Scene.Sequences.Kill(this);
        flow.Clear();
        flyingFaces.Clear();
        for (var r = 0; r < d_graphs.Count; r++)
        {
            if (r > 0)
                flow.Add(new VoteFlow.Divider(DividerKey));
            var matters = r == 0 || IsVoteRecord;
            VoteItem[] items = [.. InOrder(d_graphs[r]).Select(vote => new VoteItem(vote.Key, vote.Value)
            {
                Alpha = matters ? 1 : .55f,
                IsLarge = matters && IsDecided,
            })];
            foreach (var item in items)
                flow.Add(item);
            if (!animate)
                MarkLeaders(items);
        }

        scroll.ScrollTo(default(Vector2), animated: false);
        Changed?.Invoke();
        if (animate)
            CountOneByOne();
    }

    /// <summary>The choices with the most votes are first. Abstentions are last.</summary>
    internal static IEnumerable<KeyValuePair<string, List<int>>> InOrder(Dictionary<string, List<int>> round) =>
        round.OrderBy(v => VoteItem.IsAbstention(v.Key))
            .ThenByDescending(v => v.Value.Count)
            .ThenBy(v => !VoteItem.IsPlayer(v.Key));

    static bool IsSame(List<Dictionary<string, List<int>>> a, List<Dictionary<string, List<int>>> b)
    {
        return a.Count == b.Count && a.Zip(b).All(rounds => IsSameRound(rounds.First, rounds.Second));

        static bool IsSameRound(Dictionary<string, List<int>> a, Dictionary<string, List<int>> b) =>
            a.Count == b.Count
            && a.All(vote => b.TryGetValue(vote.Key, out var voters) && voters.SequenceEqual(vote.Value));
    }

    /// <summary>Marks the choices with the most votes.</summary>
    static void MarkLeaders(VoteItem[] items)
    {
        var most = items.Where(item => item.CanLead).Select(item => item.Voters.Count).DefaultIfEmpty().Max();
        foreach (var item in items)
            item.IsLeading = item.CanLead && item.Voters.Count == most;
    }

    void CountOneByOne()
    {
        VoteItem[] sorted = [.. flow.Children.OfType<VoteItem>()];
        // The first order must not reveal the result.
        flow.Sort(sorted.OrderBy(item => item.Seat), glide: false);
        foreach (var item in sorted)
            item.ResetCount();

        // Each player gets a first vote, then each a second one, and so on.
        // This way, the result stays open for as long as possible.
        var votes = sorted
            .SelectMany(item => item.Voters.Order().Select((pid, nth) => (Pid: pid, Item: item, Nth: nth)))
            .OrderBy(vote => vote.Nth)
            .ThenBy(vote => vote.Item.Seat)
            .ToArray();
        var interval = Math.Min(MaxVoteInterval, MaxLaunchTime / Math.Max(1, votes.Length));
        for (var i = 0; i < votes.Length; i++)
        {
            var (pid, item, _) = votes[i];
            SeatFace? flyingFace = null;
            new Sequence(this, unscaled: true)
                .Wait(i * interval)
                .Call(() => flyingFace = StartFlight(pid, item))
                .Wait(FlightTime)
                .Call(() =>
                {
                    flyingFace?.Destroy();
                    item.AddVote(pid);
                    Counted?.Invoke();
                });
        }

        new Sequence(this, unscaled: true)
            .Wait(votes.Length * interval + FlightTime)
            .Call(() =>
            {
                MarkLeaders(sorted);
                flow.Sort(sorted, glide: true);
            });
    }

    SeatFace? StartFlight(int pid, VoteItem item)
    {
        if (PositionOfSeat == null || !IsActive)
            return null;
        var flyingFace = new SeatFace(user.room.Player(user.room.UID(pid)).Face(pid), 96);
        flyingFaces.Add(flyingFace);
        Tween.Move(
            flyingFace,
            flyingFaces.FromWorld(PositionOfSeat(pid)),
            flyingFaces.FromWorld(item.PositionOfVoter(pid)),
            FlightTime).Play();
        return flyingFace;
    }

    protected override void ArrangeChildren()
    {
        var scale = ScaleFor(brief: false);
        var brief = AllowsHidingVoters
            && scale < LegibleScale
            && flow.Children.OfType<VoteItem>().Any(item => item.IsLeading)
            && ScaleFor(brief: true) > scale + .1f;
        if (brief)
            scale = ScaleFor(brief);
        flow.Fit = (scale, brief);
        var height = flow.HeightAt(Size.X, (scale, brief));
        scroll.Margin = new Edges(0, Math.Max(0, (Size.Y - height) / 2), 0, 0);
        // Votes that are still shrinking to fit must not be cut off.
        scroll.Clips = height > Size.Y;
        base.ArrangeChildren();
    }

    float ScaleFor(bool brief)
    {
        var scale = MaxScale;
        while (scale > MinScale && flow.HeightAt(Size.X, (scale, brief)) > Size.Y)
            scale -= .04f;
        return scale;
    }
}
