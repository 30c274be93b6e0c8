using System.Collections.Concurrent;
using System.Net;
using Frolix.Server.Calls;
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

    /// <summary>Answers the server's plain HTTP requests, whatever host they name, at once.</summary>
    public HttpMessageHandler Http { get; } = new HttpHandler(new(rooms, dataFolder));

    /// <summary>A connection that opens at the next delivery after <see cref="RoomConnection.ConnectAsync"/>.</summary>
    public RoomConnection Connect(Action<Action> post) => new Connection(rooms, underWay, post);

    /// <summary>Listens for a call; its frames are delivered like everything else. Null when that is not possible.</summary>
    public CallMember? Call(string address, Action<byte[]> received) => rooms.Calls.Listen(address, frame => underWay.Enqueue(() => received(frame)));

    /// <summary>Delivers what was sent first; false when nothing is under way.</summary>
    public bool DeliverNext()
    {
        if (!underWay.TryDequeue(out var delivery))
            return false;
        delivery();
        return true;
    }

    /// <summary>Delivers everything, also what is sent in answer, and lets the server look after its rooms.</summary>
    public void DeliverAll()
    {
        rooms.Sweep();
        for (var count = 0; DeliverNext(); count++)
            if (count == MaxDeliveries)
                throw new InvalidOperationException("the players answer each other without end");
    }

    /// <summary>Breaks a connection without a goodbye, as when a cable is pulled. What was under way is lost.</summary>
    public static void Break(RoomConnection connection) => ((Connection)connection).Break();

    /// <summary>The same for the line of a player in a room.</summary>
    public void Break(string room, string uid) => ((Connection)rooms.Find(room, uid)!).Break();

    sealed class Connection(RoomStore rooms, ConcurrentQueue<Action> underWay, Action<Action> post) : RoomConnection(post), IRoomPeer
    {
        bool open;
        bool broken;

        public void Break()
        {
            (open, broken) = (false, true);
            rooms.Leave(this, goodbye: false);
            End();
        }

        protected override void Open() => Deliver(() =>
        {
            open = true;
            Opened();
        });

        protected override void Shut()
        {
            open = false;
            Deliver(() => rooms.Leave(this, goodbye: true));
        }

        protected override bool Send(Packet packet)
        {
            if (!open)
                return false;
            var frame = packet.Frame(4);
            Deliver(() => rooms.Receive(this, Packet.Decode(frame, 4)));
            return true;
        }

        void IRoomPeer.Send(Packet packet)
        {
            var frame = packet.Frame(4);
            Deliver(() => Receive(Packet.Decode(frame, 4)));
        }

        void IRoomPeer.Ask(Action<bool> answered) => underWay.Enqueue(() => answered(open));

        void IRoomPeer.Close() => Deliver(() =>
        {
            open = false;
            End();
        });

        void Deliver(Action delivery) => underWay.Enqueue(() =>
        {
            if (!broken)
                delivery();
        });
    }

    sealed class HttpHandler(WebAnswers answers) : HttpMessageHandler
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            var http = new DefaultHttpContext();
            http.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget = request.RequestUri!.PathAndQuery;
            http.Request.Method = request.Method.Method;
            if (request.Content is { } content)
            {
                http.Request.ContentType = content.Headers.ContentType?.ToString();
                http.Request.Body = await content.ReadAsStreamAsync(cancel).ConfigureAwait(false);
            }
            var body = new MemoryStream();
            http.Response.Body = body;
            await answers.AnswerAsync(http).ConfigureAwait(false);
            return new((HttpStatusCode)http.Response.StatusCode) { Content = new ByteArrayContent(body.ToArray()), RequestMessage = request };
        }
    }
}
