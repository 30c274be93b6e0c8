using System.Net;

namespace Frolix.Server.Guests;

/// <summary>
/// Everybody behind one address. What they take of the server is limited together, so that nobody takes it from others; friends who
/// share a router never notice. On the server's own machine more is allowed: there may be a gateway behind which everybody seems to be there.
/// </summary>
public sealed class Household
{
    const int Here = 10;

    /// <summary>Received bytes, times those who get to hear them, and what the smallest packet counts.</summary>
    const double Work = 20 << 20;
    const int LeastPacket = 200;

    int connections;

    internal Household(TimeProvider time, IPAddress address, Budget rooms, Budget underWay)
    {
        Address = address;
        var share = IPAddress.IsLoopback(address) ? Here : 1;
        (MostConnections, MostRooms) = (500 * share, 50 * share);
        Rooms = new(64 << 20, rooms);
        UnderWay = new(64 << 20, underWay);
        WrongCodes = new(time, 10 * share, TimeSpan.FromMinutes(1));
        Letters = new(time, 20 * share, TimeSpan.FromDays(1));
        Pictures = new(time, 60 * share, TimeSpan.FromDays(1));
        work = new(time, Work * share, TimeSpan.FromSeconds(1));
    }

    readonly Allowance work;

    internal IPAddress Address { get; }

    internal int MostConnections { get; }

    /// <summary>As many calls too.</summary>
    internal int MostRooms { get; }

    /// <summary>What the rooms that were hosted from here hold.</summary>
    internal Budget Rooms { get; }

    /// <summary>What is being received, and what waits to be sent.</summary>
    internal Budget UnderWay { get; }

    internal Allowance WrongCodes { get; }

    internal Allowance Letters { get; }

    internal Allowance Pictures { get; }

    internal bool IsForgettable => Volatile.Read(ref connections) == 0 && Rooms.IsFree && UnderWay.IsFree && WrongCodes.IsFull && Letters.IsFull && Pictures.IsFull;

    /// <summary>False when there are too many already.</summary>
    internal bool Connect()
    {
        if (Interlocked.Increment(ref connections) <= MostConnections)
            return true;
        Disconnect();
        return false;
    }

    internal void Disconnect() => Interlocked.Decrement(ref connections);

    /// <summary>How long the next packet has to wait after one of this size that so many have heard.</summary>
    internal TimeSpan Worked(int size, int heard) => work.Take((double)(size + LeastPacket) * heard);
}
