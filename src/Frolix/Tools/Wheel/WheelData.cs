namespace Frolix.Tools;

/// <summary>A wheel with its name. It is stored as JSON, so the fields' names and order must stay.</summary>
sealed class WheelData
{
    public string? name;
    public List<WheelDataEntry> l_entries = [];

    /// <summary>Whether both wheels have the same texts. Weights are ignored.</summary>
    public bool HasTextsOf(WheelData other) =>
        name == other.name && l_entries.Select(e => e.name).SequenceEqual(other.l_entries.Select(e => e.name));

    /// <summary>Whether the wheel has entries, and all weights are valid.</summary>
    public bool IsUsable => l_entries is { Count: > 0 } && l_entries.TrueForAll(e => e is { weight: > 0 and < 1000 });
}

/// <summary>An entry of the wheel. Its weight is relative to the other entries.</summary>
sealed class WheelDataEntry
{
    public float weight = 1;
    public string name = "";
}
