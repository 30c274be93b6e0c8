using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>The kinds of records in a room, besides its drawings. Their numbers are saved in journals.</summary>
enum RecordKind
{
    /// <summary>Records of the room itself, for example its settings.</summary>
    Room,
    Players,
    Infos,
    Actions,

    /// <summary>The keys are numbers, in the order of the events.</summary>
    Events,

    /// <summary>The hashed secrets with which players took their seats.</summary>
    Seats,
}

/// <summary>
/// All records and drawings of a room, and the memory that they take from a budget.
/// It collects the changes for the journal, with only the latest version of each record.
/// </summary>
sealed class RoomRecords(MemoryBudget budget)
{
    const int MaxRecords = 100;
    const long MaxMemory = 32 << 20;
    const long MaxEventMemory = 16 << 20; // a long log must leave memory for the rest of the game

    /// <summary>Bytes that each room can use, even if strangers have taken the rest.</summary>
    internal const long ReservedMemory = 128 << 10;

    readonly OrderedDictionary<string, WireRecord>[] recordsByKind =
        [.. Enum.GetValues<RecordKind>().Select(_ => new OrderedDictionary<string, WireRecord>())];
    readonly long[] memoryByKind = new long[Enum.GetValues<RecordKind>().Length];
    OrderedDictionary<(RecordKind Kind, string Key), WireRecord?> changes = [];
    long lastEvent;

    public BoardStore Boards { get; } = new(budget);

    /// <summary>Whether the room takes so little memory that dropping it wouldn't help.</summary>
    public bool IsSmall => memoryByKind.Sum() + Boards.MemorySize <= ReservedMemory;

    public bool HasChanged => changes.Count > 0 || Boards.HasChanged;

    public OrderedDictionary<string, WireRecord> this[RecordKind kind] => recordsByKind[(int)kind];

    public WireRecord? Get(RecordKind kind, string key) => this[kind].GetValueOrDefault(key);

    /// <summary>
    /// Stores a record. False if there is too little memory, or if there are too many records of this kind.
    /// Records of the room itself are limited only by the household's memory.
    /// </summary>
    public bool Set(RecordKind kind, string key, WireRecord record)
    {
        var before = Get(kind, key);
        var more = record.MemorySize - (before?.MemorySize ?? 0L);
        if (before == null && kind != RecordKind.Events && this[kind].Count >= MaxRecords)
            return false;
        if (more > 0 && !HasMemoryFor(kind, more))
            return false;

        TakeMemory(kind, more);
        this[kind][key] = record;
        changes[(kind, key)] = record;
        return true;
    }

    public bool Add(WireRecord roomEvent) => Set(RecordKind.Events, $"{++lastEvent}", roomEvent);

    public bool Remove(RecordKind kind, string key)
    {
        if (!this[kind].Remove(key, out var before))
            return false;
        TakeMemory(kind, -before.MemorySize);
        changes[(kind, key)] = null;
        return true;
    }

    public void Clear(RecordKind kind)
    {
        this[kind].Clear();
        TakeMemory(kind, -memoryByKind[(int)kind]);
        changes = new(changes.Where(change => change.Key.Kind != kind));
        changes[(kind, "")] = null;
    }

    /// <summary>
    /// The changes since the last call, or all records. Each entry has a kind, a key and a value.
    /// Without a value the record is removed, and without a key all records of this kind.
    /// </summary>
    public List<object?[]> TakeChanges(bool all)
    {
        List<object?[]> taken = [];
        if (all)
            foreach (var kind in Enum.GetValues<RecordKind>())
                taken.AddRange(this[kind].Select(record => Change(kind, record.Key, record.Value)));
        else
            taken.AddRange(changes.Select(change => Change(change.Key.Kind, change.Key.Key, change.Value)));
        changes.Clear();
        taken.AddRange(Boards.TakeChanges(all));
        return taken;

        static object?[] Change(RecordKind kind, string key, WireRecord? record) => [(long)kind, key, record];
    }

    /// <summary>Applies an entry of <see cref="TakeChanges"/>.</summary>
    /// <exception cref="InvalidDataException">The entry isn't valid.</exception>
    public void Apply(object?[] change)
    {
        switch (change)
        {
            case [BoardStore.JournalMark, string key, var bytes]: Boards.Apply(key, bytes as byte[]); break;
            case [long and >= 0 and <= (long)RecordKind.Seats and var kind, "", null]: Clear((RecordKind)kind); break;
            case [long and >= 0 and <= (long)RecordKind.Seats and var kind, string key, null]:
                Remove((RecordKind)kind, key);
                break;
            case [long and >= 0 and <= (long)RecordKind.Seats and var kind, string key, WireRecord record]:
                Set((RecordKind)kind, key, record);
                if (kind == (long)RecordKind.Events && long.TryParse(key, out var number))
                    lastEvent = Math.Max(lastEvent, number);
                break;
            default: throw new InvalidDataException("no change of a room");
        }
    }

    /// <summary>Removes everything and releases the memory.</summary>
    public void Drop()
    {
        foreach (var kind in Enum.GetValues<RecordKind>())
            Clear(kind);
        Boards.Clear();
    }

    bool HasMemoryFor(RecordKind kind, long more)
    {
        if (kind == RecordKind.Events && memoryByKind[(int)kind] + more > MaxEventMemory)
            return false;
        if (kind != RecordKind.Room && memoryByKind.Sum() - memoryByKind[(int)RecordKind.Room] + more > MaxMemory)
            return false;
        return more <= budget.Available || memoryByKind.Sum() + more <= ReservedMemory;
    }

    void TakeMemory(RecordKind kind, long more)
    {
        memoryByKind[(int)kind] += more;
        budget.Take(more);
    }
}
