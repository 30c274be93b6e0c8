using System.ComponentModel;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Text.RegularExpressions;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Searches the home network for room servers. The request contains nothing about the player or the room.</summary>
static partial class HomeSearch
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

    /// <summary>Systems notice after about eight seconds that a device has left the network.</summary>
    static readonly TimeSpan ConnectTimeout = TimeSpan.FromSeconds(10);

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

    /// <summary>
    /// Tries to connect to all devices in the home networks, and describes the results for the log file.
    /// Takes up to ten seconds.
    /// </summary>
    public static async Task<IReadOnlyList<string>> TestNeighbours()
    {
        var neighbours = FindNeighbours();
        var results = await Task.WhenAll(neighbours.Select(TestConnection));
        // By now, the system has noticed which devices are no longer there.
        var present = FindNeighbours();
        return
        [
            .. from neighbour in neighbours.Zip(results, (address, result) => (Address: address, Result: result))
               where present.Contains(neighbour.Address)
               select $"{neighbour.Address} {neighbour.Result}",
        ];
    }

    static async Task<string> TestConnection(IPAddress address)
    {
        using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        using var timeout = new CancellationTokenSource(ConnectTimeout);
        try
        {
            await socket.ConnectAsync(address, LocalServer.Port, timeout.Token);
            return "accepts connections";
        }
        catch (SocketException e) when (e.SocketErrorCode == SocketError.ConnectionRefused)
        {
            return "has no open room";
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException)
        {
            return "blocks connections with a firewall";
        }
    }

    /// <summary>
    /// The addresses of all computers and other devices in the home networks that this computer has contacted lately,
    /// for example in a search. They are in the system's ARP table even if their firewalls block everything else.
    /// </summary>
    static IReadOnlyList<IPAddress> FindNeighbours()
    {
        const string linuxTable = "/proc/net/arp";
        try
        {
            var table = "";
            if (File.Exists(linuxTable))
            {
                table = File.ReadAllText(linuxTable);
            }
            else
            {
                // Without -n, a Mac would look for the name of each device, which takes seconds.
                var option = OperatingSystem.IsWindows() ? "-a" : "-an";
                var command = new ProcessStartInfo("arp", option) { RedirectStandardOutput = true, CreateNoWindow = true };
                using var arp = Process.Start(command)!;
                table = arp.StandardOutput.ReadToEnd();
            }
            var networks = HomeNetwork.All();
            return
            [
                .. from Match entry in ArpEntry().Matches(table)
                   let address = IPAddress.Parse(entry.Groups[1].Value)
                   where networks.Any(network => network.Contains(address) && !network.BroadcastAddress.Equals(address))
                   select address,
            ];
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or Win32Exception or FormatException)
        {
            return [];
        }
    }

    /// <summary>An IPv4 address with a hardware address. Addresses without a computer have none, or only zeros.</summary>
    [GeneratedRegex(
        @"(\d+\.\d+\.\d+\.\d+)\b.*?\s(?!00[:-]00[:-]00)([0-9a-f]{1,2}[:-]){5}[0-9a-f]{1,2}\b",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex ArpEntry();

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
