using System.Net;
using Frolix.Wire;

namespace Frolix.Server.Guests;

/// <summary>
/// All connections from one address, for example behind one router.
/// Their use of the server is limited together, so that enough is left for others.
/// The server's own computer has higher limits, because a reverse proxy there may send the requests of all players.
/// </summary>
public sealed class Household
{
    const int LocalFactor = 10;

    /// <summary>
    /// The processor time that a household can use per second, in microseconds:
    /// this much for receiving data, and the same again for the work that follows.
    /// All constants whose names end with <c>Work</c> are in microseconds.
    /// </summary>
    const double WorkPerSecond = 500_000, LocalWorkPerSecond = 3_000_000;
    const double ConnectionWork = 2000, DeliveryWork = 8, KeptByteWork = .01;

    /// <summary>Higher than <see cref="KeptByteWork"/>, because a ping has only six bytes but needs a response.</summary>
    const double ReceivedByteWork = .2;

    const int MaxRememberedGuesses = 4;
    const int ReservedPerConnection = 8 << 10;

    readonly RateLimit work, traffic, guessLimit;

    /// <summary>The last wrong codes.</summary>
    readonly Queue<string> lastGuesses = new();
    int connectionCount;

    /// <param name="sharedTransitBudget">Null for a separate budget.</param>
    /// <param name="isGuest">
    /// Whether this is a guest of a player's server.
    /// Guests have lower limits, because only a few friends use such a server.
    /// </param>
    internal Household(
        TimeProvider time, IPAddress address, MemoryBudget sharedRoomBudget,
        MemoryBudget? sharedTransitBudget = null, bool isGuest = false)
    {
        Address = address;
        var (factor, workPerSecond) = IsLocal ? (LocalFactor, LocalWorkPerSecond) : (1, WorkPerSecond);
        MaxConnections = isGuest ? 50 : 500 * factor;
        MaxRooms = 50 * factor;
        RoomBudget = new(64 << 20, sharedRoomBudget);
        TransitBudget = new(64 << 20, sharedTransitBudget);

        guessLimit = new(time, 10 * factor, TimeSpan.FromMinutes(1));
        FeedbackLimit = new(time, 20 * factor, TimeSpan.FromDays(1));
        PictureLimit = new(time, isGuest ? 10 : 60 * factor, TimeSpan.FromDays(1));
        work = new(time, workPerSecond, TimeSpan.FromSeconds(1));
        traffic = new(time, workPerSecond, TimeSpan.FromSeconds(1));
    }

    internal IPAddress Address { get; }

    /// <summary>Whether this is the server's own computer.</summary>
    internal bool IsLocal => IPAddress.IsLoopback(Address);

    /// <summary>
    /// Where the household is, such as "in the home network". For the log, which contains no addresses of players.
    /// </summary>
    internal string Place => HomeNetwork.PlaceOf(Address);

    internal int MaxConnections { get; }

    internal int MaxRooms { get; }

    /// <summary>The memory of the rooms that were hosted from this household.</summary>
    internal MemoryBudget RoomBudget { get; }

    /// <summary>The memory of data that is being received or waits to be sent.</summary>
    internal MemoryBudget TransitBudget { get; }

    internal RateLimit FeedbackLimit { get; }

    internal RateLimit PictureLimit { get; }

    internal bool IsForgettable =>
        Volatile.Read(ref connectionCount) == 0
        && RoomBudget.IsUnused
        && TransitBudget.IsUnused
        && guessLimit.IsFull
        && FeedbackLimit.IsFull
        && PictureLimit.IsFull;

    /// <summary>
    /// False if too many wrong codes came from this household.
    /// The last wrong codes can be repeated, because they reveal nothing new.
    /// </summary>
    internal bool CanTryCode(string code)
    {
        lock (lastGuesses)
            return lastGuesses.Contains(code) || !guessLimit.IsUsedUp;
    }

    /// <summary>
    /// Counts a guessed code, but only once if several friends try the same code. False if there were too many guesses.
    /// </summary>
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

    /// <summary>Counts a new connection. False if there are too many.</summary>
    internal bool Connect()
    {
        if (Interlocked.Increment(ref connectionCount) <= MaxConnections)
            return true;
        Disconnect();
        return false;
    }

    internal void Disconnect() => Interlocked.Decrement(ref connectionCount);

    /// <summary>
    /// Takes memory for data in transit, or releases it if the number is negative. False if there is too little.
    /// Each connection can take a little, even if others at the same address have taken the rest.
    /// </summary>
    /// <param name="held">How much memory the connection already has.</param>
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

    /// <summary>Returns how long the new connection has to wait.</summary>
    internal TimeSpan CountConnection() => work.Take(ConnectionWork);

    /// <summary>Returns how long to wait before the next read.</summary>
    internal TimeSpan CountReceived(int bytes) => traffic.Take(bytes * ReceivedByteWork);

    /// <summary>
    /// Corrects <see cref="CountReceived"/> after some of the bytes were passed on as a frame of a call.
    /// This needs far less time than pings of the same size.
    /// </summary>
    internal void CountPassedOn(int bytes) => traffic.Take(DeliveryWork + bytes * (KeptByteWork - ReceivedByteWork));

    /// <summary>Returns how long to wait before the next read.</summary>
    /// <param name="kept">How many bytes the packet took in memory.</param>
    /// <param name="deliveries">How many players received it.</param>
    internal TimeSpan CountPacket(int kept, int deliveries) => work.Take(kept * KeptByteWork + (1 + deliveries) * DeliveryWork);
}
