namespace Frolix.Wire;

/// <summary>
/// A record that can be sent: field names and values, in the order in which they were written.
/// A value is null, a bool, a long, a double, a string, a byte[], an object?[] or another map.
/// </summary>
public sealed class WireMap : OrderedDictionary<string, object?>
{
    public WireMap()
    {
    }

    public WireMap(int capacity) : base(capacity)
    {
    }
}
