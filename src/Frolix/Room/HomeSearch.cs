using System.Net;
using System.Net.Sockets;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Asks the home network who has a room server. The question says nothing about the player, nor about the room.</summary>
static class HomeSearch
{
    /// <summary>Datagrams may be lost.</summary>
    const int RequestCount = 3;

    const double RequestInterval = .33;

    /// <summary>Bytes that may wait for those who aren't there. With less of it the app would wait too.</summary>
    const int SendBufferSize = 1 << 20;

    /// <summary>Datagrams on one card. Whoever sends without end must not keep the app from its next frame.</summary>
    const int MaxDatagrams = 200;

    /// <summary>Ends within a second.</summary>
    /// <param name="onServerFound">Called with the host and port of each server that answers, perhaps several times.</param>
    /// <param name="asksEachAddress">
    /// Asks each address by itself, too: some routers swallow what is meant for everybody
    /// or pass it on to a few, and some firewalls the answers.
    /// </param>
    public static async Task FindServers(Action<string> onServerFound, bool asksEachAddress)
    {
        var networks = await Platform.Current.RunInBackground(HomeNetwork.All);
        await Task.WhenAll(networks.Select(network => FindServers(network, onServerFound, asksEachAddress)));
    }

    /// <summary>A question to everybody would leave by one card only.</summary>
    static async Task FindServers(HomeNetwork network, Action<string> onServerFound, bool asksEachAddress)
    {
        using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp)
        {
            EnableBroadcast = true,
            SendBufferSize = SendBufferSize,
        };
        var id = Stun.NewId();
        var request = Stun.Write(Stun.Request, id);

        try
        {
            socket.Bind(new IPEndPoint(network.Address, 0));
            Listen(socket, network, id, server => onServerFound($"{server}")).Forget();
            for (var sentCount = 0; sentCount < RequestCount; sentCount++)
            {
                socket.SendTo(request, new IPEndPoint(network.BroadcastAddress, LocalServer.Port));
                if (asksEachAddress && sentCount == 1)
                    SendToEachAddress();
                await Clocks.Delay(RequestInterval);
            }
        }
        catch (SocketException e)
        {
            Log.Info($"Nobody can be asked from {network.Address}: {e.Message}");
        }

        void SendToEachAddress()
        {
            foreach (var address in network.OtherAddresses)
                try
                {
                    socket.SendTo(request, new IPEndPoint(address, LocalServer.Port));
                }
                catch (SocketException)
                {
                    // Nobody has that address.
                }
        }
    }

    static async Task Listen(Socket socket, HomeNetwork network, string id, Action<IPEndPoint> onServerFound)
    {
        var buffer = new byte[512];
        for (var count = 0; count < MaxDatagrams; count++)
            try
            {
                var datagram = await socket.ReceiveFromAsync(buffer, new IPEndPoint(IPAddress.Any, 0));
                var from = (IPEndPoint)datagram.RemoteEndPoint;
                if (from.Port == LocalServer.Port
                    && network.Contains(from.Address)
                    && Stun.Read(buffer.AsSpan(0, datagram.ReceivedBytes)) is { Type: Stun.Success } stun
                    && stun.Id == id)
                {
                    onServerFound(from);
                }
            }
            catch (Exception e) when (e is ObjectDisposedException or SocketException { SocketErrorCode: SocketError.OperationAborted })
            {
                return;
            }
            catch (SocketException)
            {
                // Somebody has no such port.
            }
    }
}
