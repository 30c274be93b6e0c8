using System.Net;
using System.Net.Sockets;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Searches the home network for room servers. The request contains nothing about the player or the room.</summary>
static class HomeSearch
{
    /// <summary>Sends several requests, because datagrams may be lost.</summary>
    const int RequestCount = 3;

    const double RequestInterval = .33;

    /// <summary>
    /// Bytes. Datagrams to addresses without a computer wait in this buffer.
    /// With a smaller one, sending would block the app.
    /// </summary>
    const int SendBufferSize = 1 << 20;

    /// <summary>
    /// The maximum number of datagrams that are read in one network, so that a flood of them can't freeze the app.
    /// </summary>
    const int MaxDatagrams = 200;

    /// <summary>Searches all networks of this computer. Ends after about a second.</summary>
    /// <param name="onServerFound">Called with the host and port of each server that responds, perhaps several times.</param>
    /// <param name="asksEachAddress">
    /// Whether to send a request to each address as well as a broadcast.
    /// Some routers drop broadcasts or pass them on to a few computers only, and some firewalls block the responses.
    /// </param>
    public static async Task FindServers(Action<string> onServerFound, bool asksEachAddress)
    {
        var networks = await Platform.Current.RunInBackground(HomeNetwork.All);
        await Task.WhenAll(networks.Select(network => FindServers(network, onServerFound, asksEachAddress)));
    }

    /// <summary>Searches one network. A single broadcast for all networks would leave through one network card only.</summary>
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
            Log.Info($"Can't search for servers from {network.Address}: {e.Message}");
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
                    // No computer has this address.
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
                // The computer at this address has no such port.
            }
    }
}
