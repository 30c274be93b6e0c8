using System.Net;
using System.Net.Sockets;
using Frolix.Wire;

namespace Frolix.Server.Calls;

/// <summary>Tells callers from which address they are seen, so that they reach each other without the server.</summary>
sealed class StunAnswers : IDisposable
{
    readonly Socket socket;

    StunAnswers(IPAddress address, int port)
    {
        socket = new(address.AddressFamily, SocketType.Dgram, ProtocolType.Udp);
        if (address.AddressFamily == AddressFamily.InterNetworkV6)
            socket.DualMode = true;
        socket.Bind(new IPEndPoint(address, port));
    }

    /// <summary>Null where that port can't be used; voices then go by way of the server.</summary>
    public static StunAnswers? Start(IPAddress address, int port)
    {
        try
        {
            var answers = new StunAnswers(address, port);
            _ = answers.RunAsync();
            return answers;
        }
        catch (SocketException)
        {
            return null;
        }
    }

    async Task RunAsync()
    {
        var buffer = new byte[512];
        var anybody = new IPEndPoint(socket.AddressFamily == AddressFamily.InterNetworkV6 ? IPAddress.IPv6Any : IPAddress.Any, 0);
        while (true)
        {
            try
            {
                var question = await socket.ReceiveFromAsync(buffer, anybody).ConfigureAwait(false);
                if (Stun.Read(buffer.AsSpan(0, question.ReceivedBytes)) is not { Type: Stun.Request } request)
                    continue;
                var from = (IPEndPoint)question.RemoteEndPoint;
                var seen = from.Address.IsIPv4MappedToIPv6 ? new IPEndPoint(from.Address.MapToIPv4(), from.Port) : from;
                await socket.SendToAsync(Stun.Write(Stun.Success, request.Id, mapped: seen), from).ConfigureAwait(false);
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
