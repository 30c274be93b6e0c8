using System.Net;
using System.Net.Sockets;

namespace Frolix.Server.Tests;

/// <summary>
/// Connects to a server on this computer from an address that only <see cref="Stranger"/> and similar tests use.
/// </summary>
static class SecondAddress
{
    /// <summary>On macOS, only IPv6 offers a second address.</summary>
    static readonly IPAddress Address = OperatingSystem.IsMacOS() ? IPAddress.IPv6Loopback : IPAddress.Parse("127.0.0.2");

    public static async Task<Socket> ConnectAsync(int port, CancellationToken stop = default)
    {
        var socket = new Socket(Address.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
        try
        {
            socket.Bind(new IPEndPoint(Address, 0));
            await socket.ConnectAsync(Address, port, stop);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
