using System.Net;
using System.Net.Sockets;
using Frolix.Wire;

namespace Frolix.Server.Calls;

/// <summary>
/// Tells callers from which address they are seen, so that they reach each other without the server.
/// Who asks a whole network so learns where a room server is.
/// </summary>
sealed class StunAnswers : IDisposable
{
    readonly Socket socket;
    readonly Func<IPAddress, bool> isWelcome;

    /// <param name="anybody">
    /// The addresses of both kinds, or of the older one only. At a single address no question to a whole network would be heard.
    /// </param>
    StunAnswers(IPAddress anybody, int port, Func<IPAddress, bool> isWelcome)
    {
        this.isWelcome = isWelcome;
        socket = new(anybody.AddressFamily, SocketType.Dgram, ProtocolType.Udp);
        try
        {
            if (anybody.AddressFamily == AddressFamily.InterNetworkV6)
                socket.DualMode = true;
            socket.Bind(new IPEndPoint(anybody, port));
        }
        catch (SocketException)
        {
            socket.Dispose();
            throw;
        }
    }

    /// <summary>Null where that port can't be used; voices then go by way of the server.</summary>
    /// <param name="isWelcome">Nobody else gets an answer.</param>
    public static StunAnswers? Start(int port, Func<IPAddress, bool> isWelcome)
    {
        foreach (var anybody in (IPAddress[])[IPAddress.IPv6Any, IPAddress.Any])
        {
            try
            {
                var answers = new StunAnswers(anybody, port, isWelcome);
                _ = answers.RunAsync();
                return answers;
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
        var anybody = new IPEndPoint(
            socket.AddressFamily == AddressFamily.InterNetworkV6 ? IPAddress.IPv6Any : IPAddress.Any, 0);
        while (true)
        {
            try
            {
                var question = await socket.ReceiveFromAsync(buffer, anybody).ConfigureAwait(false);
                if (Stun.Read(buffer.AsSpan(0, question.ReceivedBytes)) is not { Type: Stun.Request } request)
                    continue;

                var from = (IPEndPoint)question.RemoteEndPoint;
                var seen = from.Address.IsIPv4MappedToIPv6 ? new IPEndPoint(from.Address.MapToIPv4(), from.Port) : from;
                if (isWelcome(seen.Address))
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
