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

    readonly ConcurrentQueue<Action> underWay = new();
    readonly List<Connection> lines = [];

    /// <summary>Null while there is no server.</summary>
    RoomStore? rooms = rooms;

    /// <summary>Host and port under which alone the server is found; null for any.</summary>
    public string? Address { get; set; }

    /// <summary>
    /// The computers of one home, this one too, by the addresses of their servers.
    /// Its own server is at its <see cref="Address"/> besides.
    /// </summary>
    public Dictionary<string, MemoryNetwork> Home { get; init; } = [];

    public IReadOnlyList<string> HomeAddresses => [.. Home.Where(other => other.Value == this).Select(other => other.Key)];

    /// <summary>Answers the server's plain HTTP requests at once.</summary>
    public HttpMessageHandler Http => field ??= new HttpHandler(host => On(host).Answers(host), From);

    /// <summary>A connection that opens at the next delivery after <see cref="RoomConnection.ConnectAsync"/>.</summary>
    public RoomConnection Connect(Action<Action> post, string host = "") => new Connection(On(host), post, host, From(host));

    /// <summary>Hands over the servers that are on.</summary>
    public Task SearchHome(Action<string> heard)
    {
        foreach (var (address, computer) in Home.ToArray())
            if (computer.rooms != null)
                heard(address);
        return Task.CompletedTask;
    }

    /// <summary>Listens for a call; its frames are delivered like everything else. Null when that is not possible.</summary>
    public CallMember? Call(string address, Action<byte[]> received, string host = "")
    {
        var server = On(host);
        if (server.At(host) is not { } found)
            return null;
        return found.Call(found.Households.Of(From(host)), address, frame =>
        {
            if (frame.Length > 0)
                server.underWay.Enqueue(() => received(frame));
        });
    }

    /// <summary>The server's process ends from one moment to the next, and all lines with it.</summary>
    public void Kill()
    {
        rooms = null;
        foreach (var line in lines.ToArray())
            line.Break();
    }

    /// <summary>Another server comes in its place.</summary>
    public void Start(RoomStore store) => rooms = store;

    MemoryNetwork On(string host) => Home.GetValueOrDefault(host, this);

    /// <summary>Where a friend's server sees this computer; null on its own.</summary>
    IPAddress? From(string host) =>
        On(host) != this && HomeAddresses is [var address, ..] ? IPEndPoint.Parse(address).Address : null;

    RoomStore? At(string host) => Address == null || Address == host || Home.GetValueOrDefault(host) == this ? rooms : null;

    WebAnswers? Answers(string host) => At(host) is { } found ? new(found, dataFolder, Home.Count > 0) : null;

    /// <summary>Delivers what was sent first; false when nothing is under way.</summary>
    public bool DeliverNext()
    {
        if (!underWay.TryDequeue(out var delivery))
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
        bool open;
        bool broken;

        public Household Household => rooms!.Households.Of(from);

        public void Break()
        {
            open = false;
            broken = true;
            network.lines.Remove(this);
            rooms?.Leave(this, goodbye: false);
            End();
        }

        protected override void Open() => Deliver(() =>
        {
            rooms = network.At(host);
            if (rooms == null)
            {
                End();
                return;
            }
            network.lines.Add(this);
            open = true;
            Opened();
        });

        protected override void Shut(bool goodbye)
        {
            open = false;
            Deliver(() =>
            {
                network.lines.Remove(this);
                rooms?.Leave(this, goodbye);
            });
        }

        protected override bool Send(Packet packet)
        {
            if (!open)
                return false;
            var frame = packet.Frame(4);
            Deliver(() => rooms!.Receive(this, Packet.Decode(frame, 4, handsOn: true)));
            return true;
        }

        void IRoomPeer.Send(Packet packet)
        {
            var frame = packet.Frame(4);
            Deliver(() => Receive(Packet.Decode(frame, 4)));
        }

        void IRoomPeer.Ask(Action<bool> answered) => network.underWay.Enqueue(() => answered(open));

        void IRoomPeer.Close() => Deliver(() =>
        {
            open = false;
            End();
        });

        void Deliver(Action delivery) => network.underWay.Enqueue(() =>
        {
            if (!broken)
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
