using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>The server's end of a player's connection, over a network or in memory. No method may block.</summary>
public interface IRoomPeer
{
    Household Household { get; }

    /// <summary>Sends a packet whose values no longer change, so that it can be encoded later.</summary>
    void Send(Packet packet);

    /// <summary>Checks whether the player's app still responds. The result follows later, once, on any thread.</summary>
    void CheckConnection(Action<bool> onChecked);

    void Close();
}
