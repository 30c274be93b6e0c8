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
/// A whole server without a network, for several players in one process. Packets are encoded and decoded as on a
/// socket, but they wait until they are delivered, one after another in the order in which they were sent.
/// </summary>
public sealed class MemoryNetwork(RoomStore rooms, string dataFolder)
{
    const int MaxDeliveries = 1_000_000;

    readonly ConcurrentQueue<Action> deliveries = new();
    readonly List<Connection> connections = [];

    /// <summary>Null while there is no server.</summary>
    RoomStore? rooms = rooms;

    /// <summary>Host and port under which alone the server is found; null for any.</summary>
    public string? Address { get; set; }

    /// <summary>
    /// The computers of one home, this one too, by the addresses of their servers.
    /// Its own server is at its <see cref="Address"/> besides.
    /// </summary>
    public Dictionary<string, MemoryNetwork> Computers { get; init; } = [];

    public IReadOnlyList<string> HomeAddresses => [.. Computers.Where(other => other.Value == this).Select(other => other.Key)];

    /// <summary>Answers the server's plain HTTP requests at once.</summary>
    public HttpMessageHandler Http => field ??= new HttpHandler(host => NetworkOf(host).WebAnswersAt(host), AddressSeenBy);

    /// <summary>A connection that opens at the next delivery after <see cref="RoomConnection.ConnectAsync"/>.</summary>
    public RoomConnection Connect(Action<Action> post, string host = "") => new Connection(NetworkOf(host), post, host, AddressSeenBy(host));

    /// <summary>Hands over the servers that are on.</summary>
    public Task SearchHome(Action<string> onFound)
    {
        foreach (var (address, computer) in Computers.ToArray())
            if (computer.rooms != null)
                onFound(address);
        return Task.CompletedTask;
    }

    /// <summary>Listens for a call; its frames are delivered like everything else. Null when that is not possible.</summary>
    public CallMember? JoinCall(string address, Action<byte[]> onFrame, string host = "")
    {
        var server = NetworkOf(host);
        if (server.RoomsAt(host) is not { } found)
            return null;
        return found.JoinCall(found.Households.Of(AddressSeenBy(host)), address, frame =>
        {
            if (frame.Length > 0)
                server.deliveries.Enqueue(() => onFrame(frame));
        });
    }

    /// <summary>The server's process ends from one moment to the next, and all lines with it.</summary>
    public void KillServer()
    {
        rooms = null;
        foreach (var connection in connections.ToArray())
            connection.Break();
    }

    /// <summary>Another server comes in its place.</summary>
    public void StartServer(RoomStore store) => rooms = store;

    MemoryNetwork NetworkOf(string host) => Computers.GetValueOrDefault(host, this);

    /// <summary>Where a friend's server sees this computer; null on its own.</summary>
    IPAddress? AddressSeenBy(string host) =>
        NetworkOf(host) != this && HomeAddresses is [var address, ..] ? IPEndPoint.Parse(address).Address : null;

    RoomStore? RoomsAt(string host) => Address == null || Address == host || Computers.GetValueOrDefault(host) == this ? rooms : null;

    WebAnswers? WebAnswersAt(string host) => RoomsAt(host) is { } found ? new(found, dataFolder, Computers.Count > 0) : null;

    /// <summary>Delivers what was sent first; false when nothing is under way.</summary>
    public bool DeliverNext()
    {
        if (!deliveries.TryDequeue(out var delivery))
            return false;
        delivery();
        return true;
    }

    /// <summary>Delivers everything, also what is sent in answer, after the server has looked after its rooms.</summary>
    public void DeliverAll()
    {
        rooms?.Sweep();
        rooms?.WriteJournals();
        for (var count = 0; DeliverNext(); count++)
            if (count == MaxDeliveries)
                throw new InvalidOperationException("the players answer each other without end");
    }

    /// <summary>Breaks a connection without a goodbye, as when a cable is pulled. What was under way is lost.</summary>
    public static void Break(RoomConnection connection) => ((Connection)connection).Break();

    /// <summary>The same for the line of a player in a room.</summary>
    public void Break(string room, string uid) => ((Connection)rooms!.Find(room, uid)!).Break();

    sealed class Connection(MemoryNetwork network, Action<Action> post, string host, IPAddress? from) : RoomConnection(post), IRoomPeer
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
            ReportEnd();
        }

        protected override void OpenTransport() => Deliver(() =>
        {
            rooms = network.RoomsAt(host);
            if (rooms == null)
            {
                ReportEnd();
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
            ReportEnd();
        });

        void Deliver(Action delivery) => network.deliveries.Enqueue(() =>
        {
            if (!isBroken)
                delivery();
        });
    }

    sealed class HttpHandler(Func<string, WebAnswers?> server, Func<string, IPAddress?> from) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            Task.FromResult(Send(request, cancel));

        protected override HttpResponseMessage Send(HttpRequestMessage request, CancellationToken cancel)
        {
            var answers = server(request.RequestUri!.Authority) ?? throw new HttpRequestException("There is no server.");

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
            answers.AnswerAsync(http).GetAwaiter().GetResult();
            return new((HttpStatusCode)http.Response.StatusCode)
            {
                Content = new ByteArrayContent(body.ToArray()),
                RequestMessage = request,
            };
        }
    }
}
