using System.Net;
using Frolix.Server.Guests;
using Frolix.Server.Rooms;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>A connection that collects the packets for its player. The test decides whether the player responds.</summary>
sealed class ManualPeer(RoomStore rooms, string address = "127.0.0.1") : IRoomPeer
{
    public Household Household { get; } = rooms.Households.Of(IPAddress.Parse(address));

    public List<Packet> Sent { get; } = [];

    public List<Action<bool>> ConnectionChecks { get; } = [];

    public bool IsClosed { get; private set; }

    /// <summary>Called while a packet is being sent.</summary>
    public Action Sending { get; set; } = () => { };

    public void Send(Packet packet)
    {
        Sent.Add(packet);
        Sending();
    }

    /// <summary>Requests to host or join a room. Returns the server's result.</summary>
    public string Enter(string name, params object?[] arguments)
    {
        rooms.Receive(this, Packet.Event(name, arguments, 1));
        var response = (WireMap)((object?[])Sent[^1].Data!)[0]!;
        return (string)response["msg"]!;
    }

    public void CheckConnection(Action<bool> onChecked) => ConnectionChecks.Add(onChecked);

    public void Close() => IsClosed = true;
}
