using System.Collections.Concurrent;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Voice;

/// <summary>The direct ways between callers: addresses are tried until one answers, and kept open.</summary>
partial class NetCall
{
    const int StunPort = 3478, RoomPort = 80;
    const int UnreachableIsNoError = unchecked((int)0x9800000C);

    /// <summary>
    /// Milliseconds from one look after the ways to the next; for which a new one is asked often;
    /// and without an answer until it is given up.
    /// </summary>
    const double Look = 50, Eager = 10_000, GivenUp = 7000;
    const double EagerPause = 200, Pause = 2000;

    /// <summary>
    /// Milliseconds after which a caller without a line is told again who this one is:
    /// the server leaves out what somebody is too slow to take.
    /// </summary>
    const double IntroducedAgain = 2000;

    readonly string stun;
    readonly string stunId = Stun.NewId();
    readonly ConcurrentDictionary<IPEndPoint, CallPeer> senders = new();
    readonly List<string> ownWays = [];
    Socket? udp;
    bool isSeen;

    List<string> OwnWays
    {
        get
        {
            lock (ownWays)
                return [.. ownWays];
        }
    }

    bool IsLocal => IPEndPoint.TryParse(server, out var address) && IPAddress.IsLoopback(address.Address);

    /// <summary>One form for both kinds of addresses.</summary>
    internal static IPEndPoint Normal(IPEndPoint address) =>
        address.AddressFamily == AddressFamily.InterNetwork && Socket.OSSupportsIPv6
            ? new(address.Address.MapToIPv6(), address.Port)
            : address;

    /// <summary>Whether others may name it: an ordinary address of one machine.</summary>
    internal static bool IsWay(IPEndPoint way) =>
        way.Port > 0
        && !way.Address.Equals(IPAddress.Any)
        && !way.Address.Equals(IPAddress.IPv6Any)
        && !way.Address.IsIPv6Multicast
        && !way.Address.IsIPv6LinkLocal
        && (way.AddressFamily != AddressFamily.InterNetwork || way.Address.GetAddressBytes()[0] < 224);

    void OpenWays()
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
            Log.Warning($"Voices go by way of the server: {e.Message}");
            return;
        }
        if (OperatingSystem.IsWindows())
            udp.IOControl(UnreachableIsNoError, [0], null);

        var port = ((IPEndPoint)udp.LocalEndPoint!).Port;
        // Whoever calls by way of a server on this machine is on it too, or in the same house.
        var addresses = IsLocal
            ? HomeCard.All().Select(card => card.Address).Prepend(IPAddress.Loopback)
            : NetworkInterface.GetAllNetworkInterfaces()
                .Where(card => card.OperationalStatus == OperationalStatus.Up)
                .SelectMany(card => card.GetIPProperties().UnicastAddresses, (_, own) => own.Address)
                .Where(own => !IPAddress.IsLoopback(own));
        lock (ownWays)
            ownWays.AddRange(addresses.Select(own => new IPEndPoint(own, port)).Where(IsWay).Take(8).Select(way => $"{way}"));

        new Thread(ReceiveDatagrams) { IsBackground = true, Name = "call datagrams" }.Start();
        LookAfterWays().Forget();
        if (!IsLocal)
            (stun.Length > 0 ? AskWhereSeen(stun, StunPort) : AskWhereSeen(server, RoomPort)).Forget();
    }

    /// <summary>A server outside says from which address this machine is seen.</summary>
    /// <param name="usual">Its port when it names none.</param>
    async Task AskWhereSeen(string outside, int usual)
    {
        try
        {
            var (host, port) = outside.Split(':') is [var name, var given] && int.TryParse(given, out var number)
                ? (name, number)
                : (outside, usual);
            var addresses = await Dns.GetHostAddressesAsync(host, AddressFamily.InterNetwork, end.Token);
            for (var tries = 0; tries < 7 && !isSeen; tries++)
            {
                Transmit(Stun.Write(Stun.Request, stunId), Normal(new(addresses[0], port)));
                await Task.Delay(TimeSpan.FromMilliseconds(300), clock, end.Token);
            }
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException or ArgumentException)
        {
            if (!end.IsCancellationRequested)
                Log.Warning($"No way from outside: {e.Message}");
        }
    }

    void ReceiveDatagrams()
    {
        var buffer = new byte[2048];
        EndPoint any = new IPEndPoint(udp!.AddressFamily == AddressFamily.InterNetworkV6 ? IPAddress.IPv6Any : IPAddress.Any, 0);
        while (!end.IsCancellationRequested)
        {
            try
            {
                var from = any;
                var length = udp.ReceiveFrom(buffer, ref from);
                var sender = (IPEndPoint)from;
                if (Stun.Read(buffer.AsSpan(0, length)) is { } message)
                    Check(buffer.AsSpan(0, length), message, sender);
                else if (length > 0 && senders.TryGetValue(sender, out var peer))
                    peer.Take(buffer[..length]);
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
            isSeen = true;
            lock (ownWays)
            {
                if (ownWays.Contains($"{seen}"))
                    return;
                ownWays.Add($"{seen}");
            }
            foreach (var peer in Peers)
                Introduce(peer);
            return;
        }

        foreach (var peer in Peers)
        {
            if (message.Type == Stun.Request && message.User == peer.User && message.IsSigned(datagram, peer.Key))
            {
                senders[from] = peer;
                if (peer.Ways.Count < 2 * CallPeer.MostWays)
                    peer.Ways.TryAdd(from, new());
                Transmit(Stun.Write(Stun.Success, message.Id, key: peer.Key), from);
            }
            else if (message.Type == Stun.Success
                && peer.RemoteKey is { } key
                && peer.Ways.TryGetValue(from, out var way)
                && way.Id == message.Id
                && message.IsSigned(datagram, key))
            {
                way.Answered = Time.Now;
            }
        }
    }

    async Task LookAfterWays()
    {
        using var timer = new PeriodicTimer(TimeSpan.FromMilliseconds(Look), clock);
        try
        {
            while (await timer.WaitForNextTickAsync(end.Token))
                foreach (var peer in Peers)
                    LookAfter(peer);
        }
        catch (OperationCanceledException)
        {
        }
    }

    void LookAfter(CallPeer peer)
    {
        var now = Time.Now;
        if (!peer.IsConnected && now - peer.Introduced > IntroducedAgain)
            Introduce(peer);
        if (peer.RemoteKey is not { } key)
            return;

        foreach (var (address, way) in peer.Ways)
        {
            var pause = now - peer.Met < Eager && way.Answered == 0 ? EagerPause : Pause;
            if (way.Asked > 0 && now - way.Asked < pause)
                continue;
            way.Asked = now;
            Transmit(Stun.Write(Stun.Request, way.Id, peer.RemoteUser, key: key), address);
        }

        if (peer.Way is { } used && now - peer.Ways[used].Answered > GivenUp)
            peer.Way = null;
        peer.Way ??= peer.Ways.FirstOrDefault(way => way.Value.Answered > 0 && now - way.Value.Answered < GivenUp).Key;
    }

    /// <summary>Carries datagrams in place of a good network: runs what sends one late, or never.</summary>
    internal Action<Action>? Weather { get; set; }

    internal void Send(CallPeer peer, ReadOnlySpan<byte> datagram)
    {
        if (peer.Way is { } way)
            Transmit(datagram, way);
        else
            Relay(peer.Number, datagram);
    }

    void Transmit(ReadOnlySpan<byte> datagram, IPEndPoint to)
    {
        if (Weather is { } weather)
        {
            var copy = datagram.ToArray();
            weather(() => TransmitNow(copy, to));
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
