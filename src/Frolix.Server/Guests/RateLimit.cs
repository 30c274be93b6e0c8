namespace Frolix.Server.Guests;

/// <summary>So much at once, and as much again within a time.</summary>
sealed class RateLimit(TimeProvider time, double max, TimeSpan refillTime)
{
    /// <summary>Who took too much doesn't wait longer than this, or the line would seem dead.</summary>
    static readonly TimeSpan MaxWait = TimeSpan.FromSeconds(2);

    readonly Lock gate = new();
    double taken;
    long lastRefill = time.GetTimestamp();

    public bool IsUsedUp => !TryTake(0, needed: 1);

    public bool IsFull => TryTake(0, needed: max);

    /// <summary>Takes nothing when there isn't enough left.</summary>
    public bool TryTake(double amount = 1) => TryTake(amount, amount);

    /// <summary>Takes it in any case, and says how long to wait with the next.</summary>
    public TimeSpan Take(double amount)
    {
        lock (gate)
        {
            Refill();
            taken = Math.Min(taken + amount, max * (1 + MaxWait / refillTime));
            return taken <= max ? TimeSpan.Zero : refillTime * (taken / max - 1);
        }
    }

    bool TryTake(double amount, double needed)
    {
        lock (gate)
        {
            Refill();
            if (taken + needed > max)
                return false;
            taken += amount;
            return true;
        }
    }

    void Refill()
    {
        var now = time.GetTimestamp();
        taken = Math.Max(0, taken - max * (time.GetElapsedTime(lastRefill, now) / refillTime));
        lastRefill = now;
    }
}
