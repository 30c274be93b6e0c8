namespace Frolix.Wire;

/// <summary>
/// A record that a server keeps and hands on. It never changes, so it can be encoded at any later time, on any thread.
/// </summary>
/// <param name="size">The bytes of the packet that brought it.</param>
sealed class WireRecord(WireMap fields, int size)
{
    public WireMap Fields { get; } = fields;

    public int Size { get; } = size;

    public object? this[string name] => Fields.GetValueOrDefault(name);

    /// <summary>The record with another value in one field.</summary>
    public WireRecord With(string name, object? value)
    {
        var changed = Copy();
        changed[name] = value;
        return new(changed, Size);
    }

    public WireRecord Without(string name)
    {
        if (!Fields.ContainsKey(name))
            return this;
        var changed = Copy();
        changed.Remove(name);
        return new(changed, Size);
    }

    WireMap Copy()
    {
        var copy = new WireMap(Fields.Count + 1);
        foreach (var (name, value) in Fields)
            copy[name] = value;
        return copy;
    }
}
