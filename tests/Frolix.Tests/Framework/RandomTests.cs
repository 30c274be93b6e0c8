/*
 * Checks random numbers, shuffles, weighted picks and combinations. There are two sources of
 * chance: the shared generator JUtils.Random, which the statistical tests seed first so that their
 * bounds give the same outcome on each run, and a seed with a position that the caller holds and
 * passes by reference. The shuffles with memory also store their last orders in Preferences, and
 * those tests create an EmptyStage before calling them.
 */
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Tests.Framework;

public class RandomTests
{
    /// <summary>Players with different versions of the app need the same numbers.</summary>
    [Theory]
    [InlineData(1, "4 2 8 1 9 3 0 6 7 5")]
    [InlineData(255, "7 1 6 9 4 3 0 8 5 2")]
    public void A_seed_gives_the_same_permutation_everywhere(int seed, string expected)
    {
        JUtils.Random.Seed(77);
        // Remembers the first number after this seed. Drawing the permutation in between must not
        // use up or reseed the shared generator, so the same number has to come next.
        var next = JUtils.Random.Next(0, 1000);
        JUtils.Random.Seed(77);
        // Each call advances before it draws, so starting at -1 makes the ten calls cover
        // positions 0 to 9.
        var position = -1;
        // The query is lazy: seed and position change only when string.Join runs through it, so
        // the checks after it depend on that order.
        var numbers = Enumerable.Range(0, 10).Select(_ => JUtils.GetNextRandom(ref seed, ref position, 10, advance: true));
        Assert.Equal(expected, string.Join(" ", numbers));
        Assert.Equal(next, JUtils.Random.Next(0, 1000));

        // Position 9 was the last of the ten, so this step wraps to 0 and goes on with a seed that
        // must stay within 1 to 255.
        JUtils.AdvanceRandom(ref seed, ref position, 10);
        Assert.Equal(0, position);
        Assert.InRange(seed, 1, 255);
    }

    [Fact]
    public void Random_numbers_are_evenly_distributed_and_reach_both_ends()
    {
        JUtils.Random.Seed(5);
        var seen = new int[7];
        for (var i = 0; i < 70_000; i++)
            seen[JUtils.Random.Next(-3, 4) + 3]++;
        // The upper bound is exclusive, so there are seven values from -3 to 3, and 70,000 draws
        // give about 10,000 for each.
        Assert.All(seen, n => Assert.InRange(n, 9_600, 10_400));

        // Unlike Next, this range includes its upper end.
        var dice = new Range_Int(1, 6);
        Assert.Equal([1, 2, 3, 4, 5, 6], Enumerable.Range(0, 200).Select(_ => dice.Randomize()).Distinct().Order());
        // The distance between these bounds is larger than an int can hold.
        Assert.InRange(JUtils.Random.Next(int.MinValue, int.MaxValue), int.MinValue, int.MaxValue - 1);
    }

    [Fact]
    public void All_shuffled_orders_are_equally_likely()
    {
        JUtils.Random.Seed(3);
        // Four items have 24 orders, so each is expected about 1,000 times.
        var orders = Enumerable.Range(0, 24_000).CountBy(_ => string.Concat(JUtils.Shuffle([1, 2, 3, 4]))).ToList();
        Assert.Equal(24, orders.Count);
        Assert.All(orders, o => Assert.InRange(o.Value, 850, 1150));
    }

    [Fact]
    public void A_shuffle_with_memory_keeps_away_from_the_last_orders()
    {
        using var stage = new EmptyStage();
        JUtils.Random.Seed(1);
        string[] words = ["a", "b", "c", "d", "e", "f"];
        var recent = new List<List<string>>();
        int withMemory = 0, without = 0;
        for (var round = 0; round < 400; round++)
        {
            var order = JUtils.ShuffleFromMemory(words, "words");
            Assert.Equal(words, order.Order());
            // Counts items that stand where they stood in one of the last three orders. This must
            // happen before the new order joins the list, or it would match itself.
            withMemory += recent.Sum(o => o.Zip(order).Count(p => p.First == p.Second));
            // The baseline shuffles a copy, so words stays sorted for the check above.
            without += recent.Sum(o => o.Zip(JUtils.Shuffle([.. words])).Count(p => p.First == p.Second));
            recent.Insert(0, order);
            recent = [.. recent.Take(3)];
            // The stored memory is the newest three orders, newest first, exactly like the local
            // list.
            Assert.Equal(Json.Write(recent), Preferences.GetString("words"));
        }
        // Six items shuffled freely match an older order in one place on average, so the baseline
        // is near 3 * 400 = 1200.
        Assert.True(withMemory < without * .7, $"{withMemory} repeats with memory, {without} without");

        JUtils.ShuffleFromMemory(["a"], "one");
        // A single item has only one order, so none is remembered.
        Assert.Equal("[]", Preferences.GetString("one"));
        // Unreadable memory must count as empty; afterwards it holds just the new order.
        Preferences.SetString("damaged", "[[");
        JUtils.ShuffleFromMemory(["a", "b"], "damaged");
        Assert.Single(Json.Read<List<List<string>>>(Preferences.GetString("damaged"))!);
    }

    sealed record Song(string Title, int From);

    /// <summary>There are only six songs. If the shuffle didn't remember them, every order would be equally likely.</summary>
    [Fact]
    public void A_shuffle_remembers_records_and_pairs_too()
    {
        using var stage = new EmptyStage();
        JUtils.Random.Seed(1);
        // Creates new objects on each call, so the memory can recognise a song only by its
        // content.
        List<Song> Songs() => [.. "abcdef".Select(c => new Song($"{c}", 3))];
        int withMemory = 0, without = 0;
        var last = Songs();
        for (var round = 0; round < 300; round++)
        {
            var order = JUtils.ShuffleFromMemory(Songs(), "songs");
            withMemory += Same(order);
            without += Same(JUtils.Shuffle(Songs()));
            last = order;
        }
        Assert.True(withMemory < without * .8, $"{withMemory} repeats with memory, {without} without");

        Dictionary<string, object> players = new() { ["a"] = stage, ["b"] = stage, ["c"] = stage };
        // The second round has to cope with the memory that the first one stored for these pairs.
        for (var round = 0; round < 2; round++)
            Assert.Equal(players.Keys, JUtils.ShuffleFromMemory([.. players], "players").Select(p => p.Key).Order());

        int Same(List<Song> order) => order.Zip(last).Count(p => p.First == p.Second);
    }

    [Fact]
    public void Picks_follow_weights_and_never_repeat()
    {
        JUtils.Random.Seed(9);
        var picks = Enumerable.Range(0, 4000)
            .CountBy(_ => JUtils.PickFromList([1f, 0f, 3f], ["rare", "never", "often"]))
            .ToDictionary();
        // The weights add up to 4, so "rare" is due in a quarter of 4000 picks.
        Assert.InRange(picks["rare"], 850, 1150);
        Assert.False(picks.ContainsKey("never"));

        // Asking for more items than there are gives each one once.
        JUtils.PickFromListOutput([1, 2, 3], 5, out var all);
        Assert.Equal([1, 2, 3], all.Order());
        Assert.Equal("first", JUtils.PickFromListFromLowestChance([0f, 1f], ["first", "second"]));
    }

    [Fact]
    public void A_seeded_pick_returns_each_item_as_often_as_requested()
    {
        int seed = 12, position = 0;
        var picked = new List<string>();
        // The weights add up to 6, so positions 0 to 5 are one full cycle, in which "a" comes
        // once, "b" twice and "c" three times. The loop moves the position itself.
        for (; position < 6; position++)
            picked.Add(JUtils.PickFromListFromSeed(ref seed, ref position, [1, 2, 3], ["a", "b", "c"]));
        Assert.Equal("abbccc", string.Concat(picked.Order()));
    }

    [Fact]
    public void Each_combination_is_listed_once_and_its_items_are_sorted()
    {
        // Each item is combined only with larger ones, which rules out repeats such as 31. The
        // input order still decides the sequence, so 13 comes before 12.
        Assert.Equal("13 12 23", string.Join(" ", JUtils.GetKCombs([3, 1, 2], 2).Select(c => string.Concat(c))));
        Assert.Equal("123 124 134 234", string.Join(" ", JUtils.GetKCombs([1, 2, 3, 4], 3).Select(c => string.Concat(c))));
    }
}
