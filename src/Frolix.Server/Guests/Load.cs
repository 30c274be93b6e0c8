namespace Frolix.Server.Guests;

/// <summary>
/// What one line holds while it's being received or waits to be sent. When its household has no memory for more, those lines end that
/// have held the most for longest: whoever reads and writes as people do, holds little, and only for moments.
/// </summary>
sealed class Load : IDisposable
{
    /// <summary>To find them takes a while, so that much is made free at once.</summary>
    const long Relief = 4 << 20;

    readonly Lock gate = new();
    readonly Household household;
    readonly TimeProvider time;
    readonly Action end;
    long held, since;
    bool isEnded;

    /// <param name="end">Ends the line.</param>
    public Load(Household household, TimeProvider time, Action end)
    {
        (this.household, this.time, this.end) = (household, time, end);
        household.Loads.TryAdd(this, default);
    }

    /// <summary>Takes memory, or gives it back when negative. False when the line has to end.</summary>
    public bool Take(long bytes) => TryTake(bytes) || !isEnded && MakeRoom(bytes) && TryTake(bytes, hasRoom: true);

    public void Dispose() => household.Loads.TryRemove(this, out _);

    bool TryTake(long bytes, bool hasRoom = false)
    {
        lock (gate)
        {
            if (isEnded || !hasRoom && !household.UnderWay.TryTake(bytes))
                return false;
            if (hasRoom)
                household.UnderWay.Take(bytes);
            if (held == 0)
                since = time.GetTimestamp();
            held += bytes;
            return true;
        }
    }

    /// <summary>Its memory counts as free from now on, though the line needs a moment to let go of it.</summary>
    long End()
    {
        lock (gate)
        {
            var free = held;
            household.UnderWay.Take(-held);
            (isEnded, held) = (true, 0);
            _ = Task.Run(end); // not here: the caller may hold a lock that the end of the line needs
            return free;
        }
    }

    bool MakeRoom(long bytes)
    {
        lock (household.Loads)
        {
            var free = household.UnderWay.Left; // somebody else may just have made room
            if (free >= bytes)
                return true;
            var now = time.GetTimestamp();
            foreach (var load in household.Loads.Keys.OrderByDescending(load => (double)Volatile.Read(ref load.held) * (now - Volatile.Read(ref load.since))))
            {
                if (load == this || free >= Math.Max(bytes, Relief))
                    break;
                free += load.End();
            }
            return free >= bytes;
        }
    }
}
