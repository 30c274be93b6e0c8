namespace Frolix.Server.Guests;

/// <summary>Memory that may be taken, as a part of a larger budget where there is one.</summary>
sealed class MemoryBudget(long max, MemoryBudget? parent = null)
{
    long taken;

    public long Available => Math.Min(max - Volatile.Read(ref taken), parent?.Available ?? long.MaxValue);

    public bool IsUnused => Volatile.Read(ref taken) == 0;

    /// <summary>Takes nothing when it's too much. A negative amount gives back.</summary>
    public bool TryTake(long bytes)
    {
        if (bytes > 0 && bytes > Available)
            return false;
        Take(bytes);
        return true;
    }

    public void Take(long bytes)
    {
        Interlocked.Add(ref taken, bytes);
        parent?.Take(bytes);
    }
}
