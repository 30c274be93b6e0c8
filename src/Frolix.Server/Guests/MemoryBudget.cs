namespace Frolix.Server.Guests;

/// <summary>A limited amount of memory. It can be a part of a larger budget.</summary>
sealed class MemoryBudget(long max, MemoryBudget? parent = null)
{
    long taken;

    public long Available => Math.Min(max - Volatile.Read(ref taken), parent?.Available ?? long.MaxValue);

    public bool IsUnused => Volatile.Read(ref taken) == 0;

    /// <summary>Takes memory, or releases it if the number is negative. False if there is too little.</summary>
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
