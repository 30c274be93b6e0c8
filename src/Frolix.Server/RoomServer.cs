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
/// <param name="isPlayerOwned">
/// It belongs to the app of a player. Only this machine can reach it, and the home network while it has a room.
/// </param>
/// <param name="isSecondServer">Another server is the first; see <see cref="RoomStore"/>.</param>
public sealed class RoomServer(TimeProvider time, string dataFolder, bool isPlayerOwned = false, bool isSecondServer = false) : IAsyncDisposable
{
    const string TakeOverPath = "/yield";
    internal const int MaxRequestBytes = 1 << 20;
    const int MaxHeaderBytes = 12 << 10;
    const int MaxConnections = RoomStore.MaxRooms * 10; // larger groups are rare
    const int MaxGuestConnections = 1000;

    static readonly TimeSpan SweepInterval = TimeSpan.FromSeconds(.5);
    static readonly TimeSpan JournalInterval = TimeSpan.FromSeconds(.05);
    static readonly TimeSpan HomeInterval = TimeSpan.FromSeconds(1);

    /// <summary>For so long a guest may stay who isn't in a room.</summary>
    static readonly TimeSpan MaxGuestIdleTime = TimeSpan.FromSeconds(30);

    static readonly TimeSpan StopTimeout = TimeSpan.FromSeconds(3);

    readonly RoomStore rooms = new(time, isSecondServer: isSecondServer, isPlayerOwned: isPlayerOwned);
    CancellationTokenSource stopping = new();

    /// <summary>Who comes at once waits until the rooms are there. Only the port tells that no other server has them.</summary>
    TaskCompletionSource roomsLoaded = new();

    readonly TaskCompletionSource takeOverRequested = new(TaskCreationOptions.RunContinuationsAsynchronously);

    WebApplication? web;
    ConnectionListener? listener;
    Task sweeping = Task.CompletedTask;
    StunServer? stun;

    /// <summary>By which others reach a player's machine now.</summary>
    volatile IReadOnlyList<HomeNetwork> homeNetworks = [];

    /// <summary>Who has given no sign for so long has left the call.</summary>
    public TimeSpan CallTimeout { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>What a player's machine has of the home network.</summary>
    public Func<IReadOnlyList<HomeNetwork>> FindHomeNetworks { get; init; } = HomeNetwork.All;

    /// <summary>Somebody is in a room, or calls, or has a window on a player's machine: friends may come back there.</summary>
    public bool IsInUse => rooms.IsInUse || listener?.HasWindows == true;

    /// <summary>The port it listens on, 0 while it does not.</summary>
    public int Port { get; private set; }

    /// <summary>A server for everybody wants this one's port and rooms.</summary>
    public Task TakeOverRequested => takeOverRequested.Task;

    /// <summary>Asks the server that a player's app has started to end. False when there is none.</summary>
    public static async Task<bool> RequestTakeOverAsync(int port)
    {
        // Else the system's proxy is asked even for this machine.
        using var handler = new HttpClientHandler { UseProxy = false };
        using var http = new HttpClient(handler) { Timeout = TimeSpan.FromSeconds(2) };
        try
        {
            using var response = await http.PostAsync($"http://127.0.0.1:{port}{TakeOverPath}", null).ConfigureAwait(false);
            return response.IsSuccessStatusCode;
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
        var maxConnections = isPlayerOwned ? MaxGuestConnections : MaxConnections;
        listener = new(rooms.Households, time, maxConnections, isPlayerOwned, ServeWebSocketAsync, stopping.Token);

        var builder = WebApplication.CreateEmptyBuilder(new()); // reads no settings, writes no log
        builder.Services.AddSingleton<IHostLifetime, AppControlledLifetime>();
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            kestrel.AddServerHeader = false;
            kestrel.Limits.MaxRequestBodySize = MaxRequestBytes;
            kestrel.Limits.MaxRequestHeadersTotalSize = MaxHeaderBytes;
            if (isPlayerOwned)
                kestrel.Listen(IPAddress.Loopback, port);
            else
                kestrel.ListenAnyIP(port);
        });
        builder.Services.AddSingleton<IConnectionListenerFactory>(listener);

        var application = builder.Build();
        // A gateway on this machine says for whom it asks.
        if (!isPlayerOwned)
            application.UseForwardedHeaders(new() { ForwardedHeaders = ForwardedHeaders.XForwardedFor });
        application.UseWebSockets(new() { KeepAliveInterval = Timeout.InfiniteTimeSpan });

        var answers = new WebAnswers(rooms, dataFolder, isPlayerOwned);
        roomsLoaded = new(TaskCreationOptions.RunContinuationsAsynchronously);
        application.Run(async http =>
        {
            await roomsLoaded.Task.ConfigureAwait(false);
            await AnswerAsync(http, answers).ConfigureAwait(false);
        });

        try
        {
            await application.StartAsync().ConfigureAwait(false);
        }
        catch (Exception e) when (e is IOException or AddressInUseException or System.Net.Sockets.SocketException)
        {
            await application.DisposeAsync().ConfigureAwait(false);
            return false;
        }

        web = application;
        var addresses = application.Services.GetRequiredService<IServer>()
            .Features.GetRequiredFeature<IServerAddressesFeature>().Addresses;
        Port = BindingAddress.Parse(addresses.First()).Port;
        rooms.OpenJournals(Path.Combine(dataFolder, "rooms", Port.ToString(CultureInfo.InvariantCulture)));
        roomsLoaded.SetResult();

        sweeping = Task.WhenAll(
            RepeatAsync(rooms.Sweep, SweepInterval, stopping.Token),
            RepeatAsync(rooms.WriteJournals, JournalInterval, stopping.Token),
            isPlayerOwned ? RepeatAsync(UpdateHomeNetworkAccess, HomeInterval, stopping.Token) : Task.CompletedTask);
        if (!isPlayerOwned)
            stun = StunServer.Start(Port, static _ => true);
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

        using var limit = new CancellationTokenSource(StopTimeout, time);
        await running.StopAsync(limit.Token).ConfigureAwait(false);
        await running.DisposeAsync().ConfigureAwait(false);
        await listener!.AllClosed.WaitAsync(limit.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }

    public ValueTask DisposeAsync() => new(StopAsync());

    /// <summary>
    /// Friends behind the same router find a player's machine as long as it has a room, also when that gets another address.
    /// </summary>
    internal void UpdateHomeNetworkAccess()
    {
        homeNetworks = rooms.HasRooms ? FindHomeNetworks() : [];
        listener!.SetExtraAddresses([.. homeNetworks.Select(network => network.Address).Distinct()]);
        listener.CloseIdleGuests(homeNetworks.Count > 0 ? MaxGuestIdleTime : TimeSpan.Zero);

        if (homeNetworks.Count > 0)
        {
            stun ??= StunServer.Start(Port, address => homeNetworks.Any(network => network.Contains(address)));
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
                    LogError(e);
                }
            }
        }
        catch (OperationCanceledException)
        {
        }
    }

    static void LogError(Exception error)
    {
        try
        {
            Console.Error.WriteLine(error);
        }
        catch (IOException)
        {
            // The window that read it has closed.
        }
    }

    async Task AnswerAsync(HttpContext http, WebAnswers answers)
    {
        if (http.Request.Headers.ContainsKey("Origin") || !IsHostAllowed(http.Request.Host.Value ?? ""))
        {
            http.Response.StatusCode = StatusCodes.Status403Forbidden; // a web page in somebody's browser
            return;
        }
        if (http.WebSockets.IsWebSocketRequest && await ServeWebSocketAsync(http).ConfigureAwait(false))
            return;

        if (isPlayerOwned
            && http.Request is { Method: "POST", Path.Value: TakeOverPath }
            && rooms.Households.Of(http.Connection.RemoteIpAddress).IsLocal)
        {
            takeOverRequested.TrySetResult();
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
    bool IsHostAllowed(string host)
    {
        if (!isPlayerOwned)
            return true;
        var name = new HostString(host).Host;
        return name == "localhost" || IPAddress.TryParse(name, out _);
    }

    /// <summary>The WebSocket is the first thing that is asked for on a connection.</summary>
    async Task<bool> ServeWebSocketAsync(Household household, Handshake handshake, ThrottledStream stream)
    {
        if (!IsHostAllowed(handshake.Host))
            return false;
        var engine = handshake.Query.GetValueOrDefault("EIO");
        return await ServeWebSocketAsync(household, handshake.Path, engine, options => handshake.AcceptAsync(stream, options), stream);
    }

    /// <summary>The WebSocket comes after other requests on the same connection, as gateways send them.</summary>
    Task<bool> ServeWebSocketAsync(HttpContext http) =>
        ServeWebSocketAsync(
            rooms.Households.Of(http.Connection.RemoteIpAddress),
            http.Request.Path, http.Request.Query["EIO"],
            http.WebSockets.AcceptWebSocketAsync, http.Features.GetRequiredFeature<ThrottledStream>());

    /// <summary>Serves a WebSocket to its end. False when there is none at that address.</summary>
    async Task<bool> ServeWebSocketAsync(
        Household household, PathString path, StringValues engine,
        Func<WebSocketAcceptContext, Task<WebSocket>> accept, ThrottledStream stream)
    {
        await roomsLoaded.Task.ConfigureAwait(false);
        if (path == "/conferenceapp")
        {
            var call = new CallSocket(await accept(CallSocket.CreateAcceptOptions(CallTimeout)).ConfigureAwait(false), household, rooms);
            stream.ServesRoom = () => call.IsInCall;
            await call.RunAsync(stopping.Token).ConfigureAwait(false);
            return true;
        }

        if (path.StartsWithSegments("/socket.io") && engine.ToString() is "3" or "4")
        {
            var peer = new SocketPeer(await accept(new()).ConfigureAwait(false), engine == "3" ? 3 : 4, household, rooms, time);
            stream.ServesRoom = () => rooms.IsInRoom(peer);
            await peer.RunAsync(stopping.Token).ConfigureAwait(false);
            return true;
        }
        return false;
    }

    /// <summary>The default one would take over the app's own end signals.</summary>
    sealed class AppControlledLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancel) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancel) => Task.CompletedTask;
    }
}
