namespace Frolix.Wire;

/// <summary>
/// A record that a server keeps and hands on. It never changes, so it can be encoded at any later time, on any thread.
/// </summary>
/// <param name="cost">About how many bytes of memory it takes.</param>
sealed class WireRecord(WireMap fields, int cost)
{
    public WireMap Fields { get; } = fields;

    public int Cost { get; } = cost;

    public object? this[string name] => Fields.GetValueOrDefault(name);

    /// <summary>The record with another value in one field.</summary>
    public WireRecord With(string name, object? value)
    {
        var changed = Copy();
        changed[name] = value;
        return new(changed, Cost);
    }

    public WireRecord Without(string name)
    {
        if (!Fields.ContainsKey(name))
            return this;
        var changed = Copy();
        changed.Remove(name);
        return new(changed, Cost);
    }

    WireMap Copy()
    {
        var copy = new WireMap(Fields.Count + 1);
        foreach (var (name, value) in Fields)
            copy[name] = value;
        return copy;
    }
}
