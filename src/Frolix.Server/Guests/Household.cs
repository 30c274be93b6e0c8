using System.Net;

namespace Frolix.Server.Guests;

/// <summary>
/// Everybody behind one address. What they take of the server is limited together, so that nobody takes it from others;
/// friends who share a router never notice. On the server's own machine more is allowed: there may be a gateway
/// behind which everybody seems to be there.
/// </summary>
public sealed class Household
{
    const int LocalFactor = 10;

    /// <summary>
    /// The part of a second that a processor may work for what one household sends,
    /// and as much again for what follows from that; and about how long it takes for each thing: microseconds.
    /// </summary>
    const double WorkPerSecond = 500_000, LocalWorkPerSecond = 3_000_000;
    const double ConnectionWork = 2000, DeliveryWork = 8, KeptByteWork = .01;

    /// <summary>As in a ping: it has six, and is answered.</summary>
    const double ReceivedByteWork = .2;

    const int MaxRememberedGuesses = 4;
    const int ReservedPerConnection = 8 << 10;

    readonly RateLimit work, traffic, guessLimit;

    /// <summary>The last wrong codes.</summary>
    readonly Queue<string> lastGuesses = new();
    int connectionCount;

    /// <param name="sharedTransitBudget">Null for memory of its own.</param>
    /// <param name="isGuest">On a player's machine: there is no more than a house full of friends.</param>
    internal Household(TimeProvider time, IPAddress address, MemoryBudget sharedRoomBudget, MemoryBudget? sharedTransitBudget = null, bool isGuest = false)
    {
        Address = address;
        var (factor, workPerSecond) = IsLocal ? (LocalFactor, LocalWorkPerSecond) : (1, WorkPerSecond);
        MaxConnections = isGuest ? 50 : 500 * factor;
        MaxRooms = 50 * factor;
        RoomBudget = new(64 << 20, sharedRoomBudget);
        TransitBudget = new(64 << 20, sharedTransitBudget);

        guessLimit = new(time, 10 * factor, TimeSpan.FromMinutes(1));
        LetterLimit = new(time, 20 * factor, TimeSpan.FromDays(1));
        PictureLimit = new(time, isGuest ? 10 : 60 * factor, TimeSpan.FromDays(1));
        work = new(time, workPerSecond, TimeSpan.FromSeconds(1));
        traffic = new(time, workPerSecond, TimeSpan.FromSeconds(1));
    }

    internal IPAddress Address { get; }

    /// <summary>On the server's own machine.</summary>
    internal bool IsLocal => IPAddress.IsLoopback(Address);

    internal int MaxConnections { get; }

    /// <summary>As many calls too.</summary>
    internal int MaxRooms { get; }

    /// <summary>What the rooms that were hosted from here hold.</summary>
    internal MemoryBudget RoomBudget { get; }

    /// <summary>What is being received, and what waits to be sent.</summary>
    internal MemoryBudget TransitBudget { get; }

    internal RateLimit LetterLimit { get; }

    internal RateLimit PictureLimit { get; }

    internal bool IsForgettable =>
        Volatile.Read(ref connectionCount) == 0
        && RoomBudget.IsUnused
        && TransitBudget.IsUnused
        && guessLimit.IsFull
        && LetterLimit.IsFull
        && PictureLimit.IsFull;

    /// <summary>False when there were too many wrong codes already, unless this was one of the last: it tells nothing new.</summary>
    internal bool CanTryCode(string code)
    {
        lock (lastGuesses)
            return lastGuesses.Contains(code) || !guessLimit.IsUsedUp;
    }

    /// <summary>Counts a wrong code, once for all friends who ask for the same. False when there were too many.</summary>
    internal bool CountGuess(string code)
    {
        lock (lastGuesses)
        {
            if (lastGuesses.Contains(code))
                return true;
            if (!guessLimit.TryTake())
                return false;
            if (lastGuesses.Count == MaxRememberedGuesses)
                lastGuesses.Dequeue();
            lastGuesses.Enqueue(code);
            return true;
        }
    }

    /// <summary>False when there are too many already.</summary>
    internal bool Connect()
    {
        if (Interlocked.Increment(ref connectionCount) <= MaxConnections)
            return true;
        Disconnect();
        return false;
    }

    internal void Disconnect() => Interlocked.Decrement(ref connectionCount);

    /// <summary>
    /// Takes memory for what is under way on a line, or gives it back when negative.
    /// A little is there for everybody, though others behind the address have taken the rest.
    /// </summary>
    /// <param name="held">What the line has.</param>
    internal bool TryTakeTransitMemory(ref long held, long bytes)
    {
        var isLittle = Interlocked.Add(ref held, bytes) <= ReservedPerConnection;
        if (TransitBudget.TryTake(bytes))
            return true;
        if (isLittle)
            TransitBudget.Take(bytes);
        else
            Interlocked.Add(ref held, -bytes);
        return isLittle;
    }

    /// <summary>How long a new connection has to wait.</summary>
    internal TimeSpan CountConnection() => work.Take(ConnectionWork);

    /// <summary>How long to wait after so many bytes before more is read.</summary>
    internal TimeSpan CountReceived(int bytes) => traffic.Take(bytes * ReceivedByteWork);

    /// <summary>Some of those bytes were a frame of a call, and have been passed on: that takes far less time than as many pings.</summary>
    internal void CountPassedOn(int bytes) => traffic.Take(DeliveryWork + bytes * (KeptByteWork - ReceivedByteWork));

    /// <summary>How long to wait after a packet before more is read.</summary>
    /// <param name="kept">What packets took in memory.</param>
    /// <param name="deliveries">How often they were passed on.</param>
    internal TimeSpan CountPacket(int kept, int deliveries) => work.Take(kept * KeptByteWork + (1 + deliveries) * DeliveryWork);
}
