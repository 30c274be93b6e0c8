namespace Frolix.Server.Guests;

/// <summary>Memory that may be taken, as a part of a larger budget where there is one.</summary>
sealed class Budget(long most, Budget? whole = null)
{
    long taken;

    public long Left => Math.Min(most - Volatile.Read(ref taken), whole?.Left ?? long.MaxValue);

    public bool IsFree => Volatile.Read(ref taken) == 0;

    /// <summary>Takes nothing when it's too much. A negative amount gives back.</summary>
    public bool TryTake(long bytes)
    {
        if (bytes > 0 && bytes > Left)
            return false;
        Take(bytes);
        return true;
    }

    public void Take(long bytes)
    {
        Interlocked.Add(ref taken, bytes);
        whole?.Take(bytes);
    }
}
