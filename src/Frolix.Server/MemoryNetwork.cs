using System.Collections.Concurrent;
using System.Net;
using Frolix.Server.Calls;
using Frolix.Server.Guests;
using Frolix.Server.Rooms;
using Frolix.Server.Web;
using Frolix.Wire;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace Frolix.Server;

/// <summary>
/// A complete server without a network, for several players in one process.
/// Packets are encoded as on a socket. They wait until they are delivered, in the order in which they were sent.
/// </summary>
public sealed class MemoryNetwork(RoomStore rooms, string dataFolder)
{
    const int MaxDeliveries = 1_000_000;

    readonly ConcurrentQueue<Action> deliveries = new();
    readonly List<Connection> connections = [];

    /// <summary>Null while there is no server.</summary>
    RoomStore? rooms = rooms;

    /// <summary>The only host and port at which the server can be found. Null for any.</summary>
    public string? Address { get; set; }

    /// <summary>
    /// All computers in a home network, including this one, by the addresses of their servers.
    /// This computer's server can also be found at its <see cref="Address"/>.
    /// </summary>
    public Dictionary<string, MemoryNetwork> Computers { get; init; } = [];

    public IReadOnlyList<string> HomeAddresses => [.. Computers.Where(other => other.Value == this).Select(other => other.Key)];

    /// <summary>Handles HTTP requests to the server immediately.</summary>
    public HttpMessageHandler Http => field ??= new HttpHandler(host => NetworkOf(host).FindRequestHandler(host), AddressSeenBy);

    /// <summary>
    /// Creates a connection. After <see cref="RoomConnection.ConnectAsync"/>, it opens with the next delivery.
    /// </summary>
    public RoomConnection Connect(Action<Action> post, string host = "") =>
        new Connection(NetworkOf(host), post, host, AddressSeenBy(host));

    /// <summary>Reports the addresses of all running servers in the home network.</summary>
    public Task SearchHome(Action<string> onFound)
    {
        foreach (var (address, computer) in Computers.ToArray())
            if (computer.rooms != null)
                onFound(address);
        return Task.CompletedTask;
    }

    /// <summary>
    /// Joins a call. Its frames are delivered like packets. An empty frame ends the call. Null if this isn't possible.
    /// </summary>
    public CallMember? JoinCall(string address, Action<byte[]> onFrame, string host = "")
    {
        var server = NetworkOf(host);
        if (server.RoomsAt(host) is not { } found)
            return null;
        return found.JoinCall(
            found.Households.Of(AddressSeenBy(host)), address, frame => server.deliveries.Enqueue(() => onFrame(frame)));
    }

    /// <summary>Ends the server and all its connections, like a crash.</summary>
    public void KillServer()
    {
        rooms = null;
        foreach (var connection in connections.ToArray())
            connection.Break();
    }

    /// <summary>Whether the server's computer sleeps. Everything that is sent to it arrives when it wakes up.</summary>
    public bool IsAsleep { get; set; }

    /// <summary>Starts a server in place of the previous one.</summary>
    public void StartServer(RoomStore store) => rooms = store;

    MemoryNetwork NetworkOf(string host) => Computers.GetValueOrDefault(host, this);

    /// <summary>The address from which a friend's server sees this computer. Null for this computer's own server.</summary>
    IPAddress? AddressSeenBy(string host) =>
        NetworkOf(host) != this && HomeAddresses is [var address, ..] ? IPEndPoint.Parse(address).Address : null;

    RoomStore? RoomsAt(string host) =>
        !IsAsleep && (Address == null || Address == host || Computers.GetValueOrDefault(host) == this) ? rooms : null;

    WebRequestHandler? FindRequestHandler(string host) =>
        RoomsAt(host) is { } found ? new(found, dataFolder, Computers.Count > 0) : null;

    /// <summary>Makes the oldest delivery. False if none is waiting.</summary>
    public bool DeliverNext()
    {
        if (!deliveries.TryDequeue(out var delivery))
            return false;
        delivery();
        return true;
    }

    /// <summary>Checks the rooms, then delivers everything, including the responses.</summary>
    public void DeliverAll()
    {
        if (IsAsleep)
            return;
        rooms?.Sweep();
        rooms?.WriteJournals();
        for (var count = 0; DeliverNext(); count++)
            if (count == MaxDeliveries)
                throw new InvalidOperationException("the players answer each other without end");
    }

    /// <summary>Breaks a connection without a goodbye, like a pulled cable. Packets that weren't delivered are lost.</summary>
    public static void Break(RoomConnection connection) => ((Connection)connection).Break();

    /// <summary>Breaks the connection of a player in a room.</summary>
    public void Break(string room, string uid) => ((Connection)rooms!.Find(room, uid)!).Break();

    sealed class Connection(MemoryNetwork network, Action<Action> post, string host, IPAddress? from)
        : RoomConnection(post), IRoomPeer
    {
        RoomStore? rooms;
        bool isOpen;
        bool isBroken;

        public Household Household => rooms!.Households.Of(from);

        public void Break()
        {
            isOpen = false;
            isBroken = true;
            network.connections.Remove(this);
            rooms?.Leave(this, goodbye: false);
            ReportEnd(ConnectionErrors.Cut);
        }

        protected override void OpenTransport() => Deliver(() =>
        {
            rooms = network.RoomsAt(host);
            if (rooms == null)
            {
                ReportEnd("there is no server");
                return;
            }
            network.connections.Add(this);
            isOpen = true;
            ReportOpened();
        });

        protected override void CloseTransport(bool goodbye)
        {
            isOpen = false;
            Deliver(() =>
            {
                network.connections.Remove(this);
                rooms?.Leave(this, goodbye);
            });
        }

        protected override bool Send(Packet packet)
        {
            if (!isOpen)
                return false;
            var frame = packet.ToFrame(4);
            Deliver(() => rooms!.Receive(this, Packet.Decode(frame, 4, keepsMapsEncoded: true)));
            return true;
        }

        void IRoomPeer.Send(Packet packet)
        {
            var frame = packet.ToFrame(4);
            Deliver(() => Receive(Packet.Decode(frame, 4)));
        }

        void IRoomPeer.CheckConnection(Action<bool> onChecked) => network.deliveries.Enqueue(() => onChecked(isOpen));

        void IRoomPeer.Close() => Deliver(() =>
        {
            isOpen = false;
            ReportEnd("the server closed the connection");
        });

        void Deliver(Action delivery) => network.deliveries.Enqueue(() =>
        {
            if (!isBroken)
                delivery();
        });
    }

    sealed class HttpHandler(Func<string, WebRequestHandler?> server, Func<string, IPAddress?> from) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            Task.FromResult(Send(request, cancel));

        protected override HttpResponseMessage Send(HttpRequestMessage request, CancellationToken cancel)
        {
            var handler = server(request.RequestUri!.Authority) ?? throw new HttpRequestException("There is no server.");

            var http = new DefaultHttpContext();
            http.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget = request.RequestUri.PathAndQuery;
            http.Connection.RemoteIpAddress = from(request.RequestUri.Authority);
            http.Request.Method = request.Method.Method;
            if (IPEndPoint.TryParse(request.RequestUri.Authority, out var at))
            {
                http.Connection.LocalIpAddress = at.Address;
                http.Connection.LocalPort = at.Port;
            }
            if (request.Content is { } content)
            {
                http.Request.ContentType = content.Headers.ContentType?.ToString();
                http.Request.Body = content.ReadAsStream(cancel);
            }

            var body = new MemoryStream();
            http.Response.Body = body;
            handler.HandleAsync(http).GetAwaiter().GetResult();
            return new((HttpStatusCode)http.Response.StatusCode)
            {
                Content = new ByteArrayContent(body.ToArray()),
                RequestMessage = request,
            };
        }
    }
}
