using System.Globalization;
using System.Net;
using System.Net.WebSockets;
using Frolix.Server.Calls;
using Frolix.Server.Guests;
using Frolix.Server.Rooms;
using Frolix.Server.Web;
using Frolix.Wire;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Microsoft.Extensions.Primitives;

namespace Frolix.Server;

/// <summary>
/// The room server on a port: Socket.IO for the rooms, plain HTTP and the meeting place of calls beside it.
/// It may run inside the app; nothing is loaded before <see cref="StartAsync"/>.
/// </summary>
/// <param name="dataFolder">Where rooms, players' pictures and letters are kept; it is made when the first one comes.</param>
/// <param name="isPlayers">
/// It belongs to the app of a player. Only this machine can reach it, and the home network while it has a room.
/// </param>
/// <param name="isSecond">Another server is the first; see <see cref="RoomStore"/>.</param>
public sealed class RoomServer(TimeProvider time, string dataFolder, bool isPlayers = false, bool isSecond = false) : IAsyncDisposable
{
    const string Yield = "/yield";
    internal const int MaxRequestBytes = 1 << 20;
    const int MaxHeadBytes = 12 << 10;
    const int MaxConnections = RoomStore.MaxRooms * 10; // larger groups are rare
    const int MaxConnectionsAtHome = 1000;

    static readonly TimeSpan SweepInterval = TimeSpan.FromSeconds(.5);
    static readonly TimeSpan JournalInterval = TimeSpan.FromSeconds(.05);
    static readonly TimeSpan HomeInterval = TimeSpan.FromSeconds(1);

    /// <summary>For so long a guest may stay who isn't in a room.</summary>
    static readonly TimeSpan IdlePatience = TimeSpan.FromSeconds(30);

    static readonly TimeSpan StopLimit = TimeSpan.FromSeconds(3);

    readonly RoomStore rooms = new(time, isSecond: isSecond, isPlayers: isPlayers);
    CancellationTokenSource stopping = new();

    /// <summary>Who comes at once waits until the rooms are there. Only the port tells that no other server has them.</summary>
    TaskCompletionSource ready = new();

    readonly TaskCompletionSource wanted = new(TaskCreationOptions.RunContinuationsAsynchronously);

    WebApplication? web;
    Door? door;
    Task sweeping = Task.CompletedTask;
    StunAnswers? stun;

    /// <summary>By which others reach a player's machine now.</summary>
    volatile IReadOnlyList<HomeCard> cards = [];

    /// <summary>Who has given no sign for so long has left the call.</summary>
    public TimeSpan CallPatience { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>What a player's machine has of the home network.</summary>
    public Func<IReadOnlyList<HomeCard>> Home { get; init; } = HomeCard.All;

    /// <summary>Somebody is in a room, or calls, or has a window on a player's machine: friends may come back there.</summary>
    public bool IsInUse => rooms.IsInUse || door?.HasWindows == true;

    /// <summary>The port it listens on, 0 while it does not.</summary>
    public int Port { get; private set; }

    /// <summary>A server for everybody wants this one's port and rooms.</summary>
    public Task Wanted => wanted.Task;

    /// <summary>Asks the server that a player's app has started to end. False when there is none.</summary>
    public static async Task<bool> ReplaceAsync(int port)
    {
        // Else the system's proxy is asked even for this machine.
        using var straight = new HttpClientHandler { UseProxy = false };
        using var http = new HttpClient(straight) { Timeout = TimeSpan.FromSeconds(2) };
        try
        {
            using var answer = await http.PostAsync($"http://127.0.0.1:{port}{Yield}", null).ConfigureAwait(false);
            return answer.IsSuccessStatusCode;
        }
        catch (Exception e) when (e is HttpRequestException or TaskCanceledException)
        {
            return false;
        }
    }

    /// <summary>
    /// Listens, and goes on with the rooms that the last server at this port had.
    /// False when the port is taken or may not be used.
    /// </summary>
    /// <param name="port">0 takes any free port.</param>
    public async Task<bool> StartAsync(int port)
    {
        stopping = new();
        var mostLines = isPlayers ? MaxConnectionsAtHome : MaxConnections;
        door = new(rooms.Households, time, mostLines, isPlayers, TalkAsync, stopping.Token);

        var builder = WebApplication.CreateEmptyBuilder(new()); // reads no settings, writes no log
        builder.Services.AddSingleton<IHostLifetime, OwnersLifetime>();
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            kestrel.AddServerHeader = false;
            kestrel.Limits.MaxRequestBodySize = MaxRequestBytes;
            kestrel.Limits.MaxRequestHeadersTotalSize = MaxHeadBytes;
            if (isPlayers)
                kestrel.Listen(IPAddress.Loopback, port);
            else
                kestrel.ListenAnyIP(port);
        });
        builder.Services.AddSingleton<IConnectionListenerFactory>(door);

        var starting = builder.Build();
        // A gateway on this machine says for whom it asks.
        if (!isPlayers)
            starting.UseForwardedHeaders(new() { ForwardedHeaders = ForwardedHeaders.XForwardedFor });
        starting.UseWebSockets(new() { KeepAliveInterval = Timeout.InfiniteTimeSpan });

        var answers = new WebAnswers(rooms, dataFolder, isPlayers);
        ready = new(TaskCreationOptions.RunContinuationsAsynchronously);
        starting.Run(async http =>
        {
            await ready.Task.ConfigureAwait(false);
            await AnswerAsync(http, answers).ConfigureAwait(false);
        });

        try
        {
            await starting.StartAsync().ConfigureAwait(false);
        }
        catch (Exception e) when (e is IOException or AddressInUseException or System.Net.Sockets.SocketException)
        {
            await starting.DisposeAsync().ConfigureAwait(false);
            return false;
        }

        web = starting;
        var addresses = starting.Services.GetRequiredService<IServer>()
            .Features.GetRequiredFeature<IServerAddressesFeature>().Addresses;
        Port = BindingAddress.Parse(addresses.First()).Port;
        rooms.Keep(Path.Combine(dataFolder, "rooms", Port.ToString(CultureInfo.InvariantCulture)));
        ready.SetResult();

        sweeping = Task.WhenAll(
            RepeatAsync(rooms.Sweep, SweepInterval, stopping.Token),
            RepeatAsync(rooms.WriteJournals, JournalInterval, stopping.Token),
            isPlayers ? RepeatAsync(OpenToHome, HomeInterval, stopping.Token) : Task.CompletedTask);
        if (!isPlayers)
            stun = StunAnswers.Start(Port, static _ => true);
        return true;
    }

    /// <summary>Closes every connection. The rooms stay, for a later start.</summary>
    public async Task StopAsync()
    {
        if (web is not { } running)
            return;
        web = null;
        Port = 0;
        await stopping.CancelAsync().ConfigureAwait(false);
        await sweeping.ConfigureAwait(false);
        stun?.Dispose();
        stun = null;
        rooms.WriteJournals(); // while the port is taken: the next server reads them at once

        using var limit = new CancellationTokenSource(StopLimit, time);
        await running.StopAsync(limit.Token).ConfigureAwait(false);
        await running.DisposeAsync().ConfigureAwait(false);
        await door!.Empty.WaitAsync(limit.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }

    public ValueTask DisposeAsync() => new(StopAsync());

    /// <summary>
    /// Friends behind the same router find a player's machine as long as it has a room, also when that gets another address.
    /// </summary>
    internal void OpenToHome()
    {
        cards = rooms.HasRooms ? Home() : [];
        door!.ListenAlso([.. cards.Select(card => card.Address).Distinct()]);
        door.EndIdle(cards.Count > 0 ? IdlePatience : TimeSpan.Zero);

        if (cards.Count > 0)
        {
            stun ??= StunAnswers.Start(Port, asking => cards.Any(card => card.Reaches(asking)));
            return;
        }
        stun?.Dispose();
        stun = null;
    }

    async Task RepeatAsync(Action work, TimeSpan interval, CancellationToken stop)
    {
        using var timer = new PeriodicTimer(interval, time);
        try
        {
            while (await timer.WaitForNextTickAsync(stop).ConfigureAwait(false))
            {
                try
                {
                    work();
                }
                catch (Exception e)
                {
                    // The next time it may go well, and without it no room would outlive the server.
                    Report(e);
                }
            }
        }
        catch (OperationCanceledException)
        {
        }
    }

    static void Report(Exception trouble)
    {
        try
        {
            Console.Error.WriteLine(trouble);
        }
        catch (IOException)
        {
            // The window that read it has closed.
        }
    }

    async Task AnswerAsync(HttpContext http, WebAnswers answers)
    {
        if (http.Request.Headers.ContainsKey("Origin") || !Serves(http.Request.Host.Value ?? ""))
        {
            http.Response.StatusCode = StatusCodes.Status403Forbidden; // a web page in somebody's browser
            return;
        }
        if (http.WebSockets.IsWebSocketRequest && await TalkAsync(http).ConfigureAwait(false))
            return;

        if (isPlayers
            && http.Request is { Method: "POST", Path.Value: Yield }
            && rooms.Households.Of(http.Connection.RemoteIpAddress).IsHere)
        {
            wanted.TrySetResult();
        }
        else if (http.Request.Path.StartsWithSegments("/socket.io"))
        {
            http.Response.StatusCode = StatusCodes.Status400BadRequest;
        }
        else
        {
            await answers.AnswerAsync(http).ConfigureAwait(false);
        }
    }

    /// <summary>A page in a player's browser may lead a name of its own to this machine. Apps go by the address.</summary>
    bool Serves(string host)
    {
        if (!isPlayers)
            return true;
        var name = new HostString(host).Host;
        return name == "localhost" || IPAddress.TryParse(name, out _);
    }

    /// <summary>The WebSocket is the first thing that is asked for on a connection.</summary>
    async Task<bool> TalkAsync(Household household, Handshake asked, Inflow line)
    {
        if (!Serves(asked.Host))
            return false;
        var engine = asked.Query.GetValueOrDefault("EIO");
        return await TalkAsync(household, asked.Path, engine, options => asked.AcceptAsync(line, options), line);
    }

    /// <summary>The WebSocket comes after other requests on the same connection, as gateways send them.</summary>
    Task<bool> TalkAsync(HttpContext http) =>
        TalkAsync(
            rooms.Households.Of(http.Connection.RemoteIpAddress),
            http.Request.Path, http.Request.Query["EIO"],
            http.WebSockets.AcceptWebSocketAsync, http.Features.GetRequiredFeature<Inflow>());

    /// <summary>Serves a WebSocket to its end. False when there is none at that address.</summary>
    async Task<bool> TalkAsync(
        Household household, PathString path, StringValues engine,
        Func<WebSocketAcceptContext, Task<WebSocket>> accept, Inflow line)
    {
        await ready.Task.ConfigureAwait(false);
        if (path == "/conferenceapp")
        {
            var call = new CallSocket(await accept(CallSocket.Options(CallPatience)).ConfigureAwait(false), household, rooms);
            line.IsNeeded = () => call.IsListening;
            await call.RunAsync(stopping.Token).ConfigureAwait(false);
            return true;
        }

        if (path.StartsWithSegments("/socket.io") && engine.ToString() is "3" or "4")
        {
            var peer = new SocketPeer(await accept(new()).ConfigureAwait(false), engine == "3" ? 3 : 4, household, rooms, time);
            line.IsNeeded = () => rooms.IsInRoom(peer);
            await peer.RunAsync(stopping.Token).ConfigureAwait(false);
            return true;
        }
        return false;
    }

    /// <summary>The default one would take over the app's own end signals.</summary>
    sealed class OwnersLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancel) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancel) => Task.CompletedTask;
    }
}
