using System.Collections.Concurrent;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Voice;

/// <summary>Finds direct addresses of the other callers, and keeps checking them.</summary>
partial class NetCall
{
    const int StunPort = 3478, RoomPort = 80;
    const int UnreachableIsNoError = unchecked((int)0x9800000C);

    /// <summary>Milliseconds between two checks of all callers.</summary>
    const double PeerCheckInterval = 50;

    /// <summary>For how many milliseconds the addresses of a new caller are tried more often.</summary>
    const double EagerTime = 10_000;

    /// <summary>Milliseconds without an answer after which an address isn't used any more.</summary>
    const double AnswerTimeout = 7000;

    /// <summary>Milliseconds between two requests to an address, for a new caller and afterwards.</summary>
    const double EagerRequestInterval = 200, RequestInterval = 2000;

    /// <summary>
    /// Milliseconds after which a caller without a connection gets the introduction again.
    /// The server drops messages for receivers that are too slow.
    /// </summary>
    const double IntroductionInterval = 2000;

    readonly string stunServer;
    readonly string stunId = Stun.NewId();
    readonly ConcurrentDictionary<IPEndPoint, CallPeer> senders = new();
    readonly List<string> ownAddresses = [];
    Socket? udp;
    bool isPublicAddressKnown;

    List<string> OwnAddresses
    {
        get
        {
            lock (ownAddresses)
                return [.. ownAddresses];
        }
    }

    bool IsServerLocal => IPEndPoint.TryParse(server, out var address) && IPAddress.IsLoopback(address.Address);

    /// <summary>Maps an IPv4 address to IPv6, so that each address has only one form.</summary>
    internal static IPEndPoint ToIPv6(IPEndPoint address) =>
        address.AddressFamily == AddressFamily.InterNetwork && Socket.OSSupportsIPv6
            ? new(address.Address.MapToIPv6(), address.Port)
            : address;

    /// <summary>Whether callers may announce this address. It must be the ordinary address of a single device.</summary>
    internal static bool IsUsable(IPEndPoint address) =>
        address.Port > 0
        && !address.Address.Equals(IPAddress.Any)
        && !address.Address.Equals(IPAddress.IPv6Any)
        && !address.Address.IsIPv6Multicast
        && !address.Address.IsIPv6LinkLocal
        && (address.AddressFamily != AddressFamily.InterNetwork || address.Address.GetAddressBytes()[0] < 224);

    void OpenUdpSocket()
    {
        try
        {
            if (Socket.OSSupportsIPv6)
            {
                udp = new(AddressFamily.InterNetworkV6, SocketType.Dgram, ProtocolType.Udp) { DualMode = true };
                udp.Bind(new IPEndPoint(IPAddress.IPv6Any, 0));
            }
            else
            {
                udp = new(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
                udp.Bind(new IPEndPoint(IPAddress.Any, 0));
            }
        }
        catch (SocketException e)
        {
            Log.Warning($"Voices are sent through the server, because no UDP socket can be opened: {e.Message}");
            return;
        }
        if (OperatingSystem.IsWindows())
            udp.IOControl(UnreachableIsNoError, [0], null);

        var port = ((IPEndPoint)udp.LocalEndPoint!).Port;
        // Callers who use a server on this computer are on it too, or in the same home network.
        var addresses = IsServerLocal
            ? HomeNetwork.All().Select(network => network.Address).Prepend(IPAddress.Loopback)
            : NetworkInterface.GetAllNetworkInterfaces()
                .Where(network => network.OperationalStatus == OperationalStatus.Up)
                .SelectMany(network => network.GetIPProperties().UnicastAddresses, (_, own) => own.Address)
                .Where(own => !IPAddress.IsLoopback(own));
        lock (ownAddresses)
            ownAddresses.AddRange(addresses.Select(own => new IPEndPoint(own, port)).Where(IsUsable).Take(8).Select(ip => $"{ip}"));

        new Thread(ReceiveDatagrams) { IsBackground = true, Name = "call datagrams" }.Start();
        KeepCheckingAddresses().Forget();
        if (!IsServerLocal)
            (stunServer.Length > 0 ? FindPublicAddress(stunServer, StunPort) : FindPublicAddress(server, RoomPort)).Forget();
    }

    /// <summary>Requests this computer's public address from a STUN server.</summary>
    /// <param name="defaultPort">The port if the address has none.</param>
    async Task FindPublicAddress(string stunServer, int defaultPort)
    {
        try
        {
            var (host, port) = stunServer.Split(':') is [var name, var given] && int.TryParse(given, out var number)
                ? (name, number)
                : (stunServer, defaultPort);
            var addresses = await Dns.GetHostAddressesAsync(host, AddressFamily.InterNetwork, cancellation.Token);
            for (var tries = 0; tries < 7 && !isPublicAddressKnown; tries++)
            {
                Transmit(Stun.Write(Stun.Request, stunId), ToIPv6(new(addresses[0], port)));
                await Task.Delay(TimeSpan.FromMilliseconds(300), clock, cancellation.Token);
            }
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException or ArgumentException)
        {
            if (!cancellation.IsCancellationRequested)
                Log.Warning($"The public address can't be found: {e.Message}");
        }
    }

    void ReceiveDatagrams()
    {
        var buffer = new byte[2048];
        EndPoint any = new IPEndPoint(udp!.AddressFamily == AddressFamily.InterNetworkV6 ? IPAddress.IPv6Any : IPAddress.Any, 0);
        while (!cancellation.IsCancellationRequested)
        {
            try
            {
                var from = any;
                var length = udp.ReceiveFrom(buffer, ref from);
                var sender = (IPEndPoint)from;
                if (Stun.Read(buffer.AsSpan(0, length)) is { } message)
                    Check(buffer.AsSpan(0, length), message, sender);
                else if (length > 0 && senders.TryGetValue(sender, out var peer))
                    peer.AddReceived(buffer[..length]);
            }
            catch (SocketException)
            {
            }
            catch (ObjectDisposedException)
            {
                return;
            }
        }
    }

    void Check(ReadOnlySpan<byte> datagram, Stun message, IPEndPoint from)
    {
        if (message is { Type: Stun.Success, Mapped: { } seen } && message.Id == stunId)
        {
            isPublicAddressKnown = true;
            lock (ownAddresses)
            {
                if (ownAddresses.Contains($"{seen}"))
                    return;
                ownAddresses.Add($"{seen}");
            }
            foreach (var peer in Peers)
                SendIntroduction(peer);
            return;
        }

        foreach (var peer in Peers)
        {
            if (message.Type == Stun.Request && message.User == peer.StunUser && message.IsSigned(datagram, peer.StunKey))
            {
                senders[from] = peer;
                if (peer.Addresses.Count < 2 * CallPeer.MaxIntroducedAddresses)
                    peer.Addresses.TryAdd(from, new());
                Transmit(Stun.Write(Stun.Success, message.Id, key: peer.StunKey), from);
            }
            else if (message.Type == Stun.Success
                && peer.RemoteStunKey is { } key
                && peer.Addresses.TryGetValue(from, out var check)
                && check.Id == message.Id
                && message.IsSigned(datagram, key))
            {
                check.AnsweredAt = Time.Now;
            }
        }
    }

    async Task KeepCheckingAddresses()
    {
        using var timer = new PeriodicTimer(TimeSpan.FromMilliseconds(PeerCheckInterval), clock);
        try
        {
            while (await timer.WaitForNextTickAsync(cancellation.Token))
                foreach (var peer in Peers)
                    CheckAddresses(peer);
        }
        catch (OperationCanceledException)
        {
        }
    }

    void CheckAddresses(CallPeer peer)
    {
        var now = Time.Now;
        if (!peer.IsConnected && now - peer.IntroducedAt > IntroductionInterval)
            SendIntroduction(peer);
        if (peer.RemoteStunKey is not { } key)
            return;

        foreach (var (address, check) in peer.Addresses)
        {
            var interval = now - peer.AddedAt < EagerTime && check.AnsweredAt == 0 ? EagerRequestInterval : RequestInterval;
            if (check.RequestedAt > 0 && now - check.RequestedAt < interval)
                continue;
            check.RequestedAt = now;
            Transmit(Stun.Write(Stun.Request, check.Id, peer.RemoteStunUser, key: key), address);
        }

        if (peer.DirectAddress is { } used && now - peer.Addresses[used].AnsweredAt > AnswerTimeout)
            peer.DirectAddress = null;
        peer.DirectAddress ??= peer.Addresses
            .FirstOrDefault(check => check.Value.AnsweredAt > 0 && now - check.Value.AnsweredAt < AnswerTimeout)
            .Key;
    }

    /// <summary>Simulates a bad network. It gets an action that sends a datagram, and runs it late or never.</summary>
    internal Action<Action>? NetworkSimulation { get; set; }

    internal void Send(CallPeer peer, ReadOnlySpan<byte> datagram)
    {
        if (peer.DirectAddress is { } address)
            Transmit(datagram, address);
        else
            Relay(peer.Number, datagram);
    }

    void Transmit(ReadOnlySpan<byte> datagram, IPEndPoint to)
    {
        if (NetworkSimulation is { } simulation)
        {
            var copy = datagram.ToArray();
            simulation(() => TransmitNow(copy, to));
        }
        else
        {
            TransmitNow(datagram, to);
        }
    }

    void TransmitNow(ReadOnlySpan<byte> datagram, IPEndPoint to)
    {
        try
        {
            udp?.SendTo(datagram, to);
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // Datagrams may be lost.
        }
    }
}
