using System.Net;

namespace Frolix.Server.Guests;

/// <summary>
/// Everybody behind one address. What they take of the server is limited together, so that nobody takes it from others;
/// friends who share a router never notice. On the server's own machine more is allowed: there may be a gateway
/// behind which everybody seems to be there.
/// </summary>
public sealed class Household
{
    const int Here = 10;

    /// <summary>
    /// The part of a second that a processor may work for what one household sends,
    /// and as much again for what follows from that; and about how long it takes for each thing: microseconds.
    /// </summary>
    const double Share = 500_000, ShareHere = 3_000_000;
    const double Connection = 2000, Delivery = 8, KeptByte = .01;

    /// <summary>As in a ping: it has six, and is answered.</summary>
    const double ReceivedByte = .2;

    const int CodesInMind = 4;
    const int LittleForLine = 8 << 10;

    readonly Allowance work, traffic, wrongCodes;

    /// <summary>The last wrong codes.</summary>
    readonly Queue<string> guessed = new();
    int connections;

    /// <param name="underWay">Null for memory of its own.</param>
    /// <param name="isGuest">On a player's machine: there is no more than a house full of friends.</param>
    internal Household(TimeProvider time, IPAddress address, Budget rooms, Budget? underWay = null, bool isGuest = false)
    {
        Address = address;
        var (share, second) = IsHere ? (Here, ShareHere) : (1, Share);
        MostConnections = isGuest ? 50 : 500 * share;
        MostRooms = 50 * share;
        Rooms = new(64 << 20, rooms);
        UnderWay = new(64 << 20, underWay);

        wrongCodes = new(time, 10 * share, TimeSpan.FromMinutes(1));
        Letters = new(time, 20 * share, TimeSpan.FromDays(1));
        Pictures = new(time, isGuest ? 10 : 60 * share, TimeSpan.FromDays(1));
        work = new(time, second, TimeSpan.FromSeconds(1));
        traffic = new(time, second, TimeSpan.FromSeconds(1));
    }

    internal IPAddress Address { get; }

    /// <summary>On the server's own machine.</summary>
    internal bool IsHere => IPAddress.IsLoopback(Address);

    internal int MostConnections { get; }

    /// <summary>As many calls too.</summary>
    internal int MostRooms { get; }

    /// <summary>What the rooms that were hosted from here hold.</summary>
    internal Budget Rooms { get; }

    /// <summary>What is being received, and what waits to be sent.</summary>
    internal Budget UnderWay { get; }

    internal Allowance Letters { get; }

    internal Allowance Pictures { get; }

    internal bool IsForgettable =>
        Volatile.Read(ref connections) == 0
        && Rooms.IsFree
        && UnderWay.IsFree
        && wrongCodes.IsFull
        && Letters.IsFull
        && Pictures.IsFull;

    /// <summary>False when there were too many wrong codes already, unless this was one of the last: it tells nothing new.</summary>
    internal bool MayAsk(string code)
    {
        lock (guessed)
            return guessed.Contains(code) || !wrongCodes.IsUsedUp;
    }

    /// <summary>Counts a wrong code, once for all friends who ask for the same. False when there were too many.</summary>
    internal bool Guess(string code)
    {
        lock (guessed)
        {
            if (guessed.Contains(code))
                return true;
            if (!wrongCodes.TryTake())
                return false;
            if (guessed.Count == CodesInMind)
                guessed.Dequeue();
            guessed.Enqueue(code);
            return true;
        }
    }

    /// <summary>False when there are too many already.</summary>
    internal bool Connect()
    {
        if (Interlocked.Increment(ref connections) <= MostConnections)
            return true;
        Disconnect();
        return false;
    }

    internal void Disconnect() => Interlocked.Decrement(ref connections);

    /// <summary>
    /// Takes memory for what is under way on a line, or gives it back when negative.
    /// A little is there for everybody, though others behind the address have taken the rest.
    /// </summary>
    /// <param name="held">What the line has.</param>
    internal bool TryTake(ref long held, long bytes)
    {
        var isLittle = Interlocked.Add(ref held, bytes) <= LittleForLine;
        if (UnderWay.TryTake(bytes))
            return true;
        if (isLittle)
            UnderWay.Take(bytes);
        else
            Interlocked.Add(ref held, -bytes);
        return isLittle;
    }

    /// <summary>How long a new connection has to wait.</summary>
    internal TimeSpan Connected() => work.Take(Connection);

    /// <summary>How long to wait after so many bytes before more is read.</summary>
    internal TimeSpan Received(int bytes) => traffic.Take(bytes * ReceivedByte);

    /// <summary>Some of those bytes were a frame of a call, and have been passed on: that takes far less time than as many pings.</summary>
    internal void PassedOn(int bytes) => traffic.Take(Delivery + bytes * (KeptByte - ReceivedByte));

    /// <summary>How long to wait after a packet before more is read.</summary>
    /// <param name="kept">What packets took in memory.</param>
    /// <param name="deliveries">How often they were passed on.</param>
    internal TimeSpan Worked(int kept, int deliveries) => work.Take(kept * KeptByte + (1 + deliveries) * Delivery);
}
