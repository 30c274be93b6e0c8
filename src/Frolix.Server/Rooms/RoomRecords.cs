using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>What a room holds besides its drawings. The numbers stand in journals.</summary>
enum RecordKind
{
    /// <summary>Single records, by name.</summary>
    Room,
    Players,
    Infos,
    Actions,

    /// <summary>By number, in order.</summary>
    Events,

    /// <summary>Who gave a secret with the seat.</summary>
    Seats,
}

/// <summary>
/// Everything that a room holds, with what that costs of its household's memory.
/// It notes what has changed, so that a journal can follow: of each record only the latest version.
/// </summary>
sealed class RoomRecords(MemoryBudget budget)
{
    const int MaxRecords = 100;
    const long MaxMemory = 32 << 20;
    const long MaxEventMemory = 16 << 20; // a long log must not keep the game from going on

    /// <summary>So much has its place in every room, though strangers have taken the rest.</summary>
    internal const long ReservedMemory = 128 << 10;

    readonly OrderedDictionary<string, WireRecord>[] recordsByKind =
        [.. Enum.GetValues<RecordKind>().Select(_ => new OrderedDictionary<string, WireRecord>())];
    readonly long[] memoryByKind = new long[Enum.GetValues<RecordKind>().Length];
    OrderedDictionary<(RecordKind Kind, string Key), WireRecord?> changes = [];
    long lastEvent;

    public BoardStore Boards { get; } = new(budget);

    /// <summary>To drop it would help nobody.</summary>
    public bool IsSmall => memoryByKind.Sum() + Boards.MemorySize <= ReservedMemory;

    public bool HasChanged => changes.Count > 0 || Boards.HasChanged;

    public OrderedDictionary<string, WireRecord> this[RecordKind kind] => recordsByKind[(int)kind];

    public WireRecord? Get(RecordKind kind, string key) => this[kind].GetValueOrDefault(key);

    /// <summary>
    /// False when there is no place for it.
    /// The records of the room itself always have one, as long as their household has memory.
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
    /// What has changed since the last time, or all that there is: lists of shelf, key and value.
    /// Without a value the key is gone, and without a key the whole shelf.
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

    /// <summary>Takes back what <see cref="TakeChanges"/> gave.</summary>
    /// <exception cref="InvalidDataException">It never gave that.</exception>
    public void Apply(object?[] change)
    {
        switch (change)
        {
            case [BoardStore.JournalMark, string key, var bytes]: Boards.Apply(key, bytes as byte[]); break;
            case [long and >= 0 and <= (long)RecordKind.Seats and var kind, "", null]: Clear((RecordKind)kind); break;
            case [long and >= 0 and <= (long)RecordKind.Seats and var kind, string key, null]: Remove((RecordKind)kind, key); break;
            case [long and >= 0 and <= (long)RecordKind.Seats and var kind, string key, WireRecord record]:
                Set((RecordKind)kind, key, record);
                if (kind == (long)RecordKind.Events && long.TryParse(key, out var number))
                    lastEvent = Math.Max(lastEvent, number);
                break;
            default: throw new InvalidDataException("no change of a room");
        }
    }

    /// <summary>Gives back all memory.</summary>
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
