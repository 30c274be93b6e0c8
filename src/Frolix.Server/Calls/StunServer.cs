using System.Net;
using System.Net.Sockets;
using Frolix.Wire;

namespace Frolix.Server.Calls;

/// <summary>
/// Tells callers from which address they are seen, so that they reach each other without the server.
/// Who asks a whole network so learns where a room server is.
/// </summary>
sealed class StunServer : IDisposable
{
    readonly Socket socket;
    readonly Func<IPAddress, bool> isAllowed;

    /// <param name="anyAddress">
    /// The addresses of both kinds, or of the older one only. At a single address no question to a whole network would be heard.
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

    /// <summary>Null where that port can't be used; voices then go by way of the server.</summary>
    /// <param name="isAllowed">Nobody else gets an answer.</param>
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
                // Without the newer kind of addresses, the older one will do.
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
                // A datagram too long, or somebody who is gone.
            }
            catch (ObjectDisposedException)
            {
                return;
            }
        }
    }

    public void Dispose() => socket.Dispose();
}
