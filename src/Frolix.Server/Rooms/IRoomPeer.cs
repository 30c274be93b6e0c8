using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>The server's end of a player's connection, whatever carries it. No call may block.</summary>
public interface IRoomPeer
{
    Household Household { get; }

    /// <summary>The packet's values don't change any more.</summary>
    void Send(Packet packet);

    /// <summary>Finds out whether the player's app still answers. The answer comes later, once, on any thread.</summary>
    void CheckConnection(Action<bool> onChecked);

    void Close();
}
