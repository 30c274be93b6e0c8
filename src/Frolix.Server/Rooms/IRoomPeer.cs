using Frolix.Server.Wire;

namespace Frolix.Server.Rooms;

/// <summary>The server's end of a player's connection, whatever carries it. Neither call may block.</summary>
public interface IRoomPeer
{
    void Send(Packet packet);

    void Close();
}
