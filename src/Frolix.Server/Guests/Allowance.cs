namespace Frolix.Server.Guests;

/// <summary>So much at once, and as much again within a time.</summary>
sealed class Allowance(TimeProvider time, double most, TimeSpan refill)
{
    /// <summary>Who took too much doesn't wait longer than this, or the line would seem dead.</summary>
    static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(2);

    readonly Lock gate = new();
    double taken;
    long counted = time.GetTimestamp();

    public bool IsUsedUp => !TryTake(0, needed: 1);

    public bool IsFull => TryTake(0, needed: most);

    /// <summary>Takes nothing when there isn't enough left.</summary>
    public bool TryTake(double amount = 1) => TryTake(amount, amount);

    /// <summary>Takes it in any case, and says how long to wait with the next.</summary>
    public TimeSpan Take(double amount)
    {
        lock (gate)
        {
            Refill();
            taken = Math.Min(taken + amount, most * (1 + LongestWait / refill));
            return taken <= most ? TimeSpan.Zero : refill * (taken / most - 1);
        }
    }

    bool TryTake(double amount, double needed)
    {
        lock (gate)
        {
            Refill();
            if (taken + needed > most)
                return false;
            taken += amount;
            return true;
        }
    }

    void Refill()
    {
        var now = time.GetTimestamp();
        taken = Math.Max(0, taken - most * (time.GetElapsedTime(counted, now) / refill));
        counted = now;
    }
}
