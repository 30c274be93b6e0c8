namespace Frolix.Tools;

/// <summary>A named wheel. Stored as JSON, so the fields' names and order stay.</summary>
sealed class WheelData
{
    public string? name;
    public List<WheelDataEntry> l_entries = [];

    /// <summary>Whether both have the same texts; weights don't count.</summary>
    public bool HasTextsOf(WheelData other) =>
        name == other.name && l_entries.Select(e => e.name).SequenceEqual(other.l_entries.Select(e => e.name));

    /// <summary>Whether the wheel can be shown: it has entries, and each has a share.</summary>
    public bool IsUsable => l_entries is { Count: > 0 } && l_entries.TrueForAll(e => e is { weight: > 0 and < 1000 });
}

/// <summary>What a wheel can stop at, and how likely that is beside the others.</summary>
sealed class WheelDataEntry
{
    public float weight = 1;
    public string name = "";
}
