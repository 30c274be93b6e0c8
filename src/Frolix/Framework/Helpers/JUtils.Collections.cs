using System.Globalization;
using Frolix.Engine;

namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>Calls the callback with the index of each item and the item, in order.</summary>
    public static void ParallelSet<T>(IReadOnlyList<T> source, Action<int, T> callback)
    {
        for (var i = 0; i < source.Count; i++)
            callback(i, source[i]);
    }

    public static string ListToString<T>(IEnumerable<T> l) => string.Join(", ", l);

    /// <summary>If several items have the same key, the last of them is kept.</summary>
    public static Dictionary<string, T> ListToDictionary<T>(IEnumerable<T> l, Func<T, string> f) =>
        ListToDictionary(l, f, static t => t);

    public static Dictionary<string, V> ListToDictionary<T, V>(IEnumerable<T> l, Func<T, string> key, Func<T, V> value)
    {
        Dictionary<string, V> result = [];
        foreach (var item in l)
            result[key(item)] = value(item);
        return result;
    }

    /// <summary>If several items have the same key, the first of them is kept and the others are logged as errors.</summary>
    public static Dictionary<K, T> ListToNonStringDictionary<K, T>(IEnumerable<T> l, Func<T, K> key) where K : notnull =>
        ListToNonStringDictionary(l, key, static t => t);

    public static Dictionary<K, V> ListToNonStringDictionary<K, T, V>(IEnumerable<T> l, Func<T, K> key, Func<T, V> value)
        where K : notnull
    {
        Dictionary<K, V> result = [];
        foreach (var item in l)
            if (!result.TryAdd(key(item), value(item)))
                Log.Error($"Already contains key: {key(item)}");
        return result;
    }

    public static List<R> DictionaryToList<K, V, R>(Dictionary<K, V> d, Func<K, V, R> f) where K : notnull =>
        [.. d.Select(e => f(e.Key, e.Value))];

    public static Dictionary<K, float> CloneDictionary<K>(Dictionary<K, float> dictionary) where K : notnull =>
        new(dictionary, dictionary.Comparer);

    public static Dictionary<K, V> CloneDictionary<K, V>(Dictionary<K, V> dictionary) where K : notnull where V : ICloneable =>
        dictionary.ToDictionary(e => e.Key, e => (V)e.Value.Clone(), dictionary.Comparer);
}

public static class DictionaryExtensions
{
    public static void ForEach<K, V>(this Dictionary<K, V> dict, Action<KeyValuePair<K, V>> action) where K : notnull
    {
        foreach (var entry in dict)
            action(entry);
    }
}

public static class TextContains
{
    /// <summary>Whether the text contains any of the characters. True if there are no characters to search for.</summary>
    public static bool Contains(this string? value, char[]? chars) =>
        chars is not { Length: > 0 } || value?.IndexOfAny(chars) >= 0;
}

public static class ListContains
{
    public static bool ContainsAll<T>(this IEnumerable<T> containingList, IEnumerable<T> containee) =>
        containingList.ToHashSet().IsSupersetOf(containee);

    public static bool ContainsAll<T, K>(this IEnumerable<T> containingList, IEnumerable<T> containee, Func<T, K> key) =>
        containingList.Select(key).ContainsAll(containee.Select(key));
}

public static class ArrayUtil
{
    /// <param name="format">An alignment or a format with its separator, for example ":F2".</param>
    public static string ToString<T>(T[] array, string format) =>
        string.Join(", ", array.Select(item => string.Format(CultureInfo.InvariantCulture, "{0" + format + "}", item)));
}
