using System.Net;
using System.Net.Sockets;

namespace Frolix.Server.Tests;

/// <summary>Comes to a server of this machine from an address that nobody else here has.</summary>
static class SecondAddress
{
    /// <summary>Only macOS needs IPv6 for a second one.</summary>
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
