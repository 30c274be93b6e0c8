using Frolix.Engine;

namespace Frolix.Framework;

public static partial class JUtils
{
    [ThreadStatic]
    static RandomGenerator? random;

    /// <summary>The app's random number generator, one for each thread. Tests seed it to repeat a game exactly.</summary>
    public static RandomGenerator Random => random ??= new RandomGenerator();

    /// <summary>Called once when the app starts.</summary>
    public static void InitRandom()
    {
        Random.Seed();
        Log.Info("random: " + string.Concat(Enumerable.Range(0, 10).Select(_ => $"{Random.Next(0, 10)} ")));
    }

    /// <summary>Shuffles the list in place and returns it.</summary>
    public static List<T> Shuffle<T>(List<T> list) => Shuffle(list, Random);

    static List<T> Shuffle<T>(List<T> list, RandomGenerator generator)
    {
        for (var i = list.Count - 1; i > 0; i--)
        {
            var k = generator.Next(0, i + 1);
            (list[k], list[i]) = (list[i], list[k]);
        }
        return list;
    }

    /// <summary>
    /// Shuffles several times and returns the order with the fewest items at the same positions as in the last orders.
    /// The last orders are saved in the preferences under the key.
    /// </summary>
    /// <param name="history">How many orders are saved. -1 for half the number of items, at most 3.</param>
    /// <param name="rolls">How many shuffles are compared. -1 for as many as there are saved orders, at most 3.</param>
    public static List<T> ShuffleFromMemory<T>(IReadOnlyList<T> list, string key, int history = -1, int rolls = -1) =>
        // Simple values are saved as they are, other items as text.
        typeof(T) == typeof(string) || typeof(T).IsPrimitive || typeof(T).IsEnum
            ? ShuffleAndRemember(list, item => item, key, history, rolls)
            : ShuffleAndRemember(list, item => $"{item}", key, history, rolls);

    static List<T> ShuffleAndRemember<T, TMemory>(IReadOnlyList<T> list, Func<T, TMemory> remember, string key, int history, int rolls)
    {
        if (history == -1)
            history = Math.Min(3, list.Count / 2);
        if (rolls == -1)
            rolls = Math.Min(3, history);
        if (!Json.TryRead(Preferences.GetString(key), out List<List<TMemory>?>? orders))
            orders = [];

        List<T> chosen = [];
        List<TMemory> remembered = [];
        var lowestScore = int.MaxValue;
        for (var roll = 0; roll < Math.Max(1, rolls); roll++)
        {
            var order = Shuffle(new List<T>(list));
            var memory = order.ConvertAll(item => remember(item));
            var score = orders.Take(history).Sum(o => CountMatches(memory, o));
            if (score >= lowestScore)
                continue;
            lowestScore = score;
            chosen = order;
            remembered = memory;
        }

        orders.Insert(0, remembered);
        if (orders.Count > history)
            orders.RemoveRange(history, orders.Count - history);
        Preferences.SetString(key, Json.Write(orders));
        return chosen;
    }

    static int CountMatches<T>(List<T> order, List<T>? stored) =>
        stored == null ? 0 : order.Zip(stored).Count(p => EqualityComparer<T>.Default.Equals(p.First, p.Second));

    /// <summary>Picks a random item. The chances are relative weights.</summary>
    public static T PickFromList<T>(IReadOnlyList<float> l_chances, IReadOnlyList<T> l_items)
    {
        if (!CheckSameCount(l_chances.Count, l_items.Count))
            return l_items[0];
        var x = Random.Next(0, l_chances.Sum());
        float sum = 0;
        for (var i = 0; i < l_items.Count; i++)
        {
            sum += l_chances[i];
            if (x <= sum)
                return l_items[i];
        }
        return ReportImpossible(l_items);
    }

    /// <summary>
    /// Fills the output with random items in random order.
    /// Uses each position of the list once at most, so a short list gives fewer items.
    /// </summary>
    public static void PickFromList<T>(IReadOnlyList<T> list, int count, List<T> output)
    {
        output.Clear();
        var remainingIndexes = Enumerable.Range(0, list.Count).ToList();
        while (output.Count < count && remainingIndexes.Count > 0)
        {
            var k = Random.Next(0, remainingIndexes.Count);
            output.Add(list[remainingIndexes[k]]);
            remainingIndexes.RemoveAt(k);
        }
    }

    public static void PickFromListOutput<T>(IReadOnlyList<T> list, int count, out List<T> output)
    {
        output = [];
        PickFromList(list, count, output);
    }

    /// <summary>Shuffles the list with <see cref="ShuffleFromMemory"/>, then picks random items from it.</summary>
    public static void PickFromListMemory<T>(
        IReadOnlyList<T> list, int count, List<T> output,
        string key, int history = -1, int reroll = -1) =>
        PickFromList(ShuffleFromMemory(list, key, history, reroll), count, output);

    /// <summary>
    /// Rolls for one item after the other, in several rounds, until one of them wins.
    /// Returns the first item if none wins.
    /// </summary>
    /// <param name="l_chances_sorted">From 0 to 1, in ascending order.</param>
    public static T PickFromListFromLowestChance<T>(IReadOnlyList<float> l_chances_sorted, IReadOnlyList<T> l_items)
    {
        if (!CheckSameCount(l_chances_sorted.Count, l_items.Count))
            return l_items[0];

        var lowest = l_chances_sorted[0];
        var passes = lowest > 0 ? (int)(10 / lowest) : 0;
        for (var pass = 0; pass < passes; pass++)
            for (var i = 0; i < l_items.Count; i++)
            {
                var roll = Random.Next(0, 100);
                var percent = (int)(l_chances_sorted[i] * 100);
                Log.Info($"{l_items[i]}: {roll} < {percent} {roll < percent}");
                if (roll < percent)
                    return l_items[i];
            }
        return l_items[0];
    }

    /// <summary>
    /// Shuffles the numbers below the range with the seed and returns the number at the position.
    /// All devices get the same result. The app's own generator is not used.
    /// </summary>
    /// <param name="advance">
    /// Whether to advance the position first, see <see cref="AdvanceRandom(ref int, ref int, int)"/>.
    /// </param>
    public static int GetNextRandom(ref int seed, ref int position, int range, bool advance)
    {
        if (advance)
            AdvanceRandom(ref seed, ref position, range);
        return Shuffle(Enumerable.Range(0, range).ToList(), new RandomGenerator((ulong)seed))[position];
    }

    /// <summary>Advances the position by 1. After the last position, it returns to 0 and chooses a new seed.</summary>
    public static void AdvanceRandom(ref int seed, ref int position, int range)
    {
        position++;
        if (position < range)
            return;
        position = 0;
        seed = Random.Next(1, 256);
    }

    public static void AdvanceRandom(ref int seed, ref int position, IReadOnlyList<int> l_chance_sort) =>
        AdvanceRandom(ref seed, ref position, l_chance_sort.Sum());

    /// <summary>
    /// Picks the item at the current position of the seed's sequence.
    /// <paramref name="l_chance_sort"/> contains how many times each item occurs in the sequence.
    /// </summary>
    public static T PickFromListFromSeed<T>(ref int seed, ref int position, IReadOnlyList<int> l_chance_sort, IReadOnlyList<T> l_items)
    {
        var a = GetNextRandom(ref seed, ref position, l_chance_sort.Sum(), advance: false);
        var sum = 0;
        for (var i = 0; i < l_items.Count; i++)
        {
            sum += l_chance_sort[i];
            if (a < sum)
                return l_items[i];
        }
        return ReportImpossible(l_items);
    }

    /// <summary>Logs the whole sequence of a seed, with the current item in braces.</summary>
    public static void LogListFromSeed<T>(int seed, int position, IReadOnlyList<int> l_chance_sort, IReadOnlyList<T> l_items)
    {
        var texts = Enumerable.Range(0, l_chance_sort.Sum()).Select(itemPosition =>
        {
            var item = PickFromListFromSeed(ref seed, ref itemPosition, l_chance_sort, l_items);
            return itemPosition == position ? $"{{{item}}}" : $"{item}";
        });
        Log.Info(string.Join(", ", texts));
    }

    /// <summary>
    /// All combinations of this length, each in ascending order. They are calculated only when they are enumerated.
    /// </summary>
    public static IEnumerable<IEnumerable<T>> GetKCombs<T>(IEnumerable<T> list, int length) where T : IComparable<T>
    {
        if (length < 1)
            return [[]];
        return GetKCombs(list, length - 1).SelectMany(ItemsAfter, (chosen, next) => chosen.Append(next));

        IEnumerable<T> ItemsAfter(IEnumerable<T> chosen) => list.Where(o => !chosen.Any() || o.CompareTo(chosen.Last()) > 0);
    }

    static bool CheckSameCount(int chances, int items)
    {
        if (chances != items)
            Log.Error("chance and item count is different");
        return chances == items;
    }

    static T ReportImpossible<T>(IReadOnlyList<T> items)
    {
        Log.Error("impossible");
        return items[0];
    }
}
