namespace Frolix.Server.Guests;

/// <summary>
/// Limits how much can be taken: <c>max</c> at once, and the same amount again during each <c>refillTime</c>.
/// </summary>
sealed class RateLimit(TimeProvider time, double max, TimeSpan refillTime)
{
    /// <summary>After a longer pause, the connection would seem to be lost.</summary>
    static readonly TimeSpan MaxWait = TimeSpan.FromSeconds(2);

    readonly Lock gate = new();
    double taken;
    long lastRefill = time.GetTimestamp();

    public bool IsUsedUp => !TryTake(0, needed: 1);

    public bool IsFull => TryTake(0, needed: max);

    /// <summary>Takes nothing and returns false if too little is left.</summary>
    public bool TryTake(double amount = 1) => TryTake(amount, amount);

    /// <summary>Takes the amount even if too little is left. Returns how long to wait before the next call.</summary>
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
