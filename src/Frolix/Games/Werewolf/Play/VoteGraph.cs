using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Who voted for whom: each who got votes, and behind them the faces of those who gave them. The most wanted come first, then whoever
/// abstained. Earlier rounds stand below the current one, fainter. It is as large as there is room for.
/// </summary>
sealed class VoteGraph : Widget
{
    /// <summary>Seconds in which all votes of a round set out, the longest from one to the next, and how long each flies.</summary>
    const float Counting = 1.9f, Apart = .24f, Flight = .45f;

    const float Smallest = .62f;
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

    /// <summary>Runs for each vote that is counted.</summary>
    public Action? Counted { get; set; }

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
            foreach (var (target, voters) in InOrder(d_graphs[r]))
                flow.Add(new VoteItem(target, voters) { Alpha = r == 0 ? 1 : .55f });
        }
        scroll.ScrollTo(default(Vector2), animated: false);
        if (animate)
            Count();
    }

    /// <summary>Abstentions come after everybody who was named.</summary>
    internal static IEnumerable<KeyValuePair<string, List<int>>> InOrder(Dictionary<string, List<int>> round) =>
        round.OrderBy(v => !VoteItem.IsPlayer(v.Key)).ThenByDescending(v => v.Value.Count);

    static bool IsSame(List<Dictionary<string, List<int>>> a, List<Dictionary<string, List<int>>> b) =>
        a.Count == b.Count && a.Zip(b).All(r => r.First.Count == r.Second.Count && r.First.All(v => r.Second.TryGetValue(v.Key, out var voters) && voters.SequenceEqual(v.Value)));

    void Count()
    {
        VoteItem[] sorted = [.. flow.Children.OfType<VoteItem>()];
        // At first the order tells nothing.
        flow.Sort(sorted.OrderBy(item => item.Seat), glide: false);
        foreach (var item in sorted)
            item.Hide();
        var votes = sorted.SelectMany(item => item.Voters.Select(pid => (Pid: pid, Item: item))).OrderBy(vote => vote.Pid).ToArray();
        var apart = Math.Min(Apart, Counting / Math.Max(1, votes.Length));
        for (var i = 0; i < votes.Length; i++)
        {
            var (pid, item) = votes[i];
            SeatFace? flier = null;
            new Sequence(this, unscaled: true).Wait(i * apart).Call(() => flier = Fly(pid, item)).Wait(Flight).Call(() =>
            {
                flier?.Destroy();
                item.Count(pid);
                Counted?.Invoke();
            });
        }
        var most = sorted.Where(item => item.IsForPlayer).Select(item => item.Voters.Count).DefaultIfEmpty().Max();
        new Sequence(this, unscaled: true).Wait(votes.Length * apart + Flight).Call(() =>
        {
            flow.Sort(sorted, glide: true);
            foreach (var item in sorted)
                item.IsLeading = item.IsForPlayer && item.Voters.Count == most;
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
        var scale = Largest;
        while (scale > Smallest && flow.HeightAt(Size.X, scale) > Size.Y)
            scale -= .04f;
        flow.ItemScale = scale;
        scroll.Margin = new Edges(0, Math.Max(0, (Size.Y - flow.HeightAt(Size.X, scale)) / 2), 0, 0);
        base.ArrangeChildren();
    }
}

/// <summary>Votes side by side, in as many lines as they need.</summary>
sealed class VoteFlow : Widget
{
    const float Gap = 14;
    readonly Dictionary<Widget, Vector2> gliding = [];
    float scale = 1;

    public float ItemScale
    {
        set => Change(ref scale, value);
    }

    protected override bool IsDrawn => false;

    public float HeightAt(float width, float scale) => Lines(width, scale).Sum(l => l.Height + Gap) - Gap;

    protected override float HeightFor(float width) => Math.Max(0, HeightAt(width, scale));

    /// <summary>Puts the items into another order.</summary>
    /// <param name="glide">Before everybody's eyes.</param>
    public void Sort(IEnumerable<VoteItem> order, bool glide)
    {
        foreach (var item in order.ToArray())
        {
            if (glide)
                gliding[item] = item.Position;
            Add(item);
        }
        Relayout();
    }

    List<(List<Widget> Items, float Width, float Height)> Lines(float width, float scale)
    {
        List<(List<Widget> Items, float Width, float Height)> lines = [];
        foreach (var item in Children.OfType<Widget>())
        {
            var size = item is Break ? item.Measure() : item.Measure() * scale;
            if (lines.Count == 0 || item is Break || lines[^1].Items[^1] is Break || lines[^1].Width + Gap + size.X > width)
                lines.Add(([item], size.X, size.Y));
            else
                lines[^1] = ([.. lines[^1].Items, item], lines[^1].Width + Gap + size.X, Math.Max(lines[^1].Height, size.Y));
        }
        return lines;
    }

    protected override void ArrangeChildren()
    {
        var y = Size.Y / 2;
        foreach (var (items, width, height) in Lines(Size.X, scale))
        {
            var x = -width / 2;
            foreach (var item in items)
            {
                var zoom = item is Break ? 1 : scale;
                item.Zoom = zoom;
                var size = item.Measure();
                PlaceChild(item, new Vector2(x + size.X * zoom / 2, y - height / 2), size);
                x += size.X * zoom + Gap;
                if (gliding.Remove(item, out var before))
                    Tween.Shift(item, before - item.Position, default, Motion.Scene).Play();
            }
            y -= height + Gap;
        }
    }

    /// <summary>Stands between two rounds.</summary>
    internal sealed class Break : Widget
    {
        public Break(string key)
        {
            Height = 40;
            Add(new SurfaceLabel { Key = key, FontSize = Theme.Small, IsSecond = true });
        }
    }
}
