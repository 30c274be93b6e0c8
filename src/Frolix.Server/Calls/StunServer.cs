using System.Net;
using System.Net.Sockets;
using Frolix.Wire;

namespace Frolix.Server.Calls;

/// <summary>
/// Returns each caller's public address, so that callers can connect to each other directly.
/// Apps also find a room server this way, with a broadcast to the home network.
/// </summary>
sealed class StunServer : IDisposable
{
    readonly Socket socket;
    readonly Func<IPAddress, bool> isAllowed;

    /// <param name="anyAddress">
    /// <see cref="IPAddress.IPv6Any"/> for IPv6 and IPv4, or <see cref="IPAddress.Any"/> for IPv4 only.
    /// At a single address, the socket would receive no broadcasts.
    /// </param>
    StunServer(IPAddress anyAddress, int port, Func<IPAddress, bool> isAllowed)
    {
        this.isAllowed = isAllowed;
        socket = new(anyAddress.AddressFamily, SocketType.Dgram, ProtocolType.Udp);
        try
        {
            if (anyAddress.AddressFamily == AddressFamily.InterNetworkV6)
                socket.DualMode = true;
            socket.Bind(new IPEndPoint(anyAddress, port));
        }
        catch (SocketException)
        {
            socket.Dispose();
            throw;
        }
    }

    /// <summary>Null if the port can't be used. Then voices are sent through the server.</summary>
    /// <param name="isAllowed">Whether an address gets a response.</param>
    public static StunServer? Start(int port, Func<IPAddress, bool> isAllowed)
    {
        foreach (var anyAddress in (IPAddress[])[IPAddress.IPv6Any, IPAddress.Any])
        {
            try
            {
                var server = new StunServer(anyAddress, port, isAllowed);
                _ = server.RunAsync();
                return server;
            }
            catch (SocketException)
            {
                // Without IPv6, IPv4 will do.
            }
        }
        return null;
    }

    async Task RunAsync()
    {
        var buffer = new byte[512];
        var anyEndpoint = new IPEndPoint(
            socket.AddressFamily == AddressFamily.InterNetworkV6 ? IPAddress.IPv6Any : IPAddress.Any, 0);
        while (true)
        {
            try
            {
                var datagram = await socket.ReceiveFromAsync(buffer, anyEndpoint).ConfigureAwait(false);
                if (Stun.Read(buffer.AsSpan(0, datagram.ReceivedBytes)) is not { Type: Stun.Request } request)
                    continue;

                var from = (IPEndPoint)datagram.RemoteEndPoint;
                var publicEndpoint = from.Address.IsIPv4MappedToIPv6 ? new IPEndPoint(from.Address.MapToIPv4(), from.Port) : from;
                if (isAllowed(publicEndpoint.Address))
                    await socket.SendToAsync(Stun.Write(Stun.Success, request.Id, mapped: publicEndpoint), from).ConfigureAwait(false);
            }
            catch (SocketException)
            {
                // The datagram was too long, or its sender can't be reached.
            }
            catch (ObjectDisposedException)
            {
                return;
            }
        }
    }

    public void Dispose() => socket.Dispose();
}
