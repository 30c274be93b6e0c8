using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>What a room holds besides its drawings. The numbers stand in journals.</summary>
enum Shelf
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
sealed class RoomRecords(Budget budget)
{
    const int MaxRecords = 100;
    const long MaxCost = 32 << 20;
    const long MaxEventCost = 16 << 20; // a long log must not keep the game from going on

    /// <summary>So much has its place in every room, though strangers have taken the rest.</summary>
    internal const long Little = 128 << 10;

    readonly OrderedDictionary<string, WireRecord>[] shelves =
        [.. Enum.GetValues<Shelf>().Select(_ => new OrderedDictionary<string, WireRecord>())];
    readonly long[] costs = new long[Enum.GetValues<Shelf>().Length];
    OrderedDictionary<(Shelf Shelf, string Key), WireRecord?> changes = [];
    long lastEvent;

    public BoardStore Boards { get; } = new(budget);

    /// <summary>To drop it would help nobody.</summary>
    public bool IsLittle => costs.Sum() + Boards.Cost <= Little;

    public bool HasChanged => changes.Count > 0 || Boards.HasChanged;

    public OrderedDictionary<string, WireRecord> this[Shelf shelf] => shelves[(int)shelf];

    public WireRecord? Get(Shelf shelf, string key) => this[shelf].GetValueOrDefault(key);

    /// <summary>
    /// False when there is no place for it.
    /// The records of the room itself always have one, as long as their household has memory.
    /// </summary>
    public bool Set(Shelf shelf, string key, WireRecord record)
    {
        var before = Get(shelf, key);
        var more = record.Cost - (before?.Cost ?? 0L);
        if (before == null && shelf != Shelf.Events && this[shelf].Count >= MaxRecords)
            return false;
        if (more > 0 && !HasPlace(shelf, more))
            return false;

        Take(shelf, more);
        this[shelf][key] = record;
        changes[(shelf, key)] = record;
        return true;
    }

    public bool Add(WireRecord roomEvent) => Set(Shelf.Events, $"{++lastEvent}", roomEvent);

    public bool Remove(Shelf shelf, string key)
    {
        if (!this[shelf].Remove(key, out var before))
            return false;
        Take(shelf, -before.Cost);
        changes[(shelf, key)] = null;
        return true;
    }

    public void Clear(Shelf shelf)
    {
        this[shelf].Clear();
        Take(shelf, -costs[(int)shelf]);
        changes = new(changes.Where(change => change.Key.Shelf != shelf));
        changes[(shelf, "")] = null;
    }

    /// <summary>
    /// What has changed since the last time, or all that there is: lists of shelf, key and value.
    /// Without a value the key is gone, and without a key the whole shelf.
    /// </summary>
    public List<object?[]> TakeChanges(bool all)
    {
        List<object?[]> taken = [];
        if (all)
            foreach (var shelf in Enum.GetValues<Shelf>())
                taken.AddRange(this[shelf].Select(record => Change(shelf, record.Key, record.Value)));
        else
            taken.AddRange(changes.Select(change => Change(change.Key.Shelf, change.Key.Key, change.Value)));
        changes.Clear();
        taken.AddRange(Boards.TakeChanges(all));
        return taken;

        static object?[] Change(Shelf shelf, string key, WireRecord? record) => [(long)shelf, key, record];
    }

    /// <summary>Takes back what <see cref="TakeChanges"/> gave.</summary>
    /// <exception cref="InvalidDataException">It never gave that.</exception>
    public void Apply(object?[] change)
    {
        switch (change)
        {
            case [BoardStore.Mark, string key, var bytes]: Boards.Apply(key, bytes as byte[]); break;
            case [long and >= 0 and <= (long)Shelf.Seats and var shelf, "", null]: Clear((Shelf)shelf); break;
            case [long and >= 0 and <= (long)Shelf.Seats and var shelf, string key, null]: Remove((Shelf)shelf, key); break;
            case [long and >= 0 and <= (long)Shelf.Seats and var shelf, string key, WireRecord record]:
                Set((Shelf)shelf, key, record);
                if (shelf == (long)Shelf.Events && long.TryParse(key, out var number))
                    lastEvent = Math.Max(lastEvent, number);
                break;
            default: throw new InvalidDataException("no change of a room");
        }
    }

    /// <summary>Gives back all memory.</summary>
    public void Drop()
    {
        foreach (var shelf in Enum.GetValues<Shelf>())
            Clear(shelf);
        Boards.Clear();
    }

    bool HasPlace(Shelf shelf, long more)
    {
        if (shelf == Shelf.Events && costs[(int)shelf] + more > MaxEventCost)
            return false;
        if (shelf != Shelf.Room && costs.Sum() - costs[(int)Shelf.Room] + more > MaxCost)
            return false;
        return more <= budget.Left || costs.Sum() + more <= Little;
    }

    void Take(Shelf shelf, long more)
    {
        costs[(int)shelf] += more;
        budget.Take(more);
    }
}
