using System.Globalization;
using System.Net;
using System.Net.Sockets;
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

/// <summary>The room server on a port: Socket.IO for the rooms, plain HTTP, and calls.</summary>
/// <param name="dataFolder">
/// The folder for rooms, players' pictures and feedback. It is created when it is first needed.
/// </param>
/// <param name="isPlayerOwned">
/// Whether the server belongs to a player's app.
/// Then only this computer can reach it, and the home network while there is a room.
/// </param>
/// <param name="isSecondServer">Whether another server is the first one. See <see cref="RoomStore"/>.</param>
public sealed class RoomServer(
    TimeProvider time, string dataFolder, bool isPlayerOwned = false, bool isSecondServer = false)
    : IAsyncDisposable
{
    const string TakeOverPath = "/yield";
    internal const int MaxRequestBytes = 1 << 20;
    const int MaxHeaderBytes = 12 << 10;
    const int MaxConnections = RoomStore.MaxRooms * 10; // few rooms have more than ten players
    const int MaxGuestConnections = 1000;

    static readonly TimeSpan SweepInterval = TimeSpan.FromSeconds(.5);
    static readonly TimeSpan JournalInterval = TimeSpan.FromSeconds(.05);
    static readonly TimeSpan HomeInterval = TimeSpan.FromSeconds(1);

    /// <summary>How long a guest can stay connected without being in a room.</summary>
    static readonly TimeSpan MaxGuestIdleTime = TimeSpan.FromSeconds(30);

    static readonly TimeSpan StopTimeout = TimeSpan.FromSeconds(3);

    readonly RoomStore rooms = new(time, isSecondServer: isSecondServer, isPlayerOwned: isPlayerOwned);
    CancellationTokenSource stopping = new();

    /// <summary>
    /// Early requests wait until the rooms are loaded.
    /// The server first takes the port, so that no other server can use the same rooms.
    /// </summary>
    TaskCompletionSource roomsLoaded = new();

    readonly TaskCompletionSource takeOverRequested = new(TaskCreationOptions.RunContinuationsAsynchronously);

    WebApplication? web;
    ConnectionListener? listener;
    Task sweeping = Task.CompletedTask;
    StunServer? stun;

    /// <summary>The networks through which other computers can reach a player's server now.</summary>
    volatile IReadOnlyList<HomeNetwork> homeNetworks = [];

    /// <summary>The last report about who can reach a player's server.</summary>
    string reachability = "";

    /// <summary>Callers who haven't responded for this long are removed from the call.</summary>
    public TimeSpan CallTimeout { get; init; } = TimeSpan.FromSeconds(10);

    public Func<IReadOnlyList<HomeNetwork>> FindHomeNetworks { get; init; } = HomeNetwork.All;

    /// <summary>Called with each error, from any thread. Lost connections and wrong requests don't count.</summary>
    public Action<Exception> Failed { get; init; } = _ => { };

    /// <summary>
    /// Called from any thread with each event for the log, such as a lost player or a refused request.
    /// The texts contain no names and no codes.
    /// </summary>
    public Action<string> Reported { get; init; } = _ => { };

    /// <summary>How many rooms were restored from the last server at this port.</summary>
    public int RestoredRooms { get; private set; }

    /// <summary>
    /// Whether a player is in a room or in a call.
    /// On a player's server, an open window of the app counts too, because friends may return.
    /// </summary>
    public bool IsInUse => rooms.IsInUse || listener?.HasWindows == true;

    /// <summary>0 while the server is stopped.</summary>
    public int Port { get; private set; }

    /// <summary>Completed when a public server requests the port and the rooms of this server.</summary>
    public Task TakeOverRequested => takeOverRequested.Task;

    /// <summary>Requests that the server of a player's app ends. False if there is no such server.</summary>
    public static async Task<bool> RequestTakeOverAsync(int port)
    {
        // Otherwise the system's proxy would be used even for this computer.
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
    /// Starts to listen, and restores the rooms that were open when a server last ran at this port.
    /// False if the port can't be used.
    /// </summary>
    /// <param name="port">0 for any free port.</param>
    public async Task<bool> StartAsync(int port)
    {
        stopping = new();
        var maxConnections = isPlayerOwned ? MaxGuestConnections : MaxConnections;
        listener = new(rooms.Households, time, maxConnections, isPlayerOwned, ServeWebSocketAsync, stopping.Token) { Failed = Failed };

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
        // A reverse proxy on this computer sends the address of the actual client.
        if (!isPlayerOwned)
            application.UseForwardedHeaders(new() { ForwardedHeaders = ForwardedHeaders.XForwardedFor });
        application.UseWebSockets(new() { KeepAliveInterval = Timeout.InfiniteTimeSpan });

        var handler = new WebRequestHandler(rooms, dataFolder, isPlayerOwned);
        roomsLoaded = new(TaskCreationOptions.RunContinuationsAsynchronously);
        application.Run(async http =>
        {
            await roomsLoaded.Task.ConfigureAwait(false);
            try
            {
                await HandleRequestAsync(http, handler).ConfigureAwait(false);
            }
            catch (Exception e) when (!ConnectionErrors.IsConnectionError(e))
            {
                // The web server then responds with an error.
                Failed(e);
                throw;
            }
        });

        try
        {
            await application.StartAsync().ConfigureAwait(false);
        }
        catch (Exception e) when (e is IOException or AddressInUseException or SocketException)
        {
            await application.DisposeAsync().ConfigureAwait(false);
            return false;
        }

        web = application;
        var addresses = application.Services.GetRequiredService<IServer>()
            .Features.GetRequiredFeature<IServerAddressesFeature>().Addresses;
        Port = BindingAddress.Parse(addresses.First()).Port;
        rooms.JournalsFailed = Failed;
        rooms.Reported = Reported;
        rooms.Households.Refused = request => Reported($"Refused {request}.");
        rooms.OpenJournals(Path.Combine(dataFolder, "rooms", Port.ToString(CultureInfo.InvariantCulture)));
        RestoredRooms = rooms.RoomCount;
        roomsLoaded.SetResult();

        sweeping = Task.WhenAll(
            RepeatAsync(rooms.Sweep, SweepInterval, stopping.Token),
            RepeatAsync(rooms.WriteJournals, JournalInterval, stopping.Token),
            isPlayerOwned ? RepeatAsync(UpdateHomeNetworkAccess, HomeInterval, stopping.Token) : Task.CompletedTask);
        if (!isPlayerOwned)
            stun = StunServer.Start(Port, static _ => true);
        return true;
    }

    /// <summary>Closes all connections. The rooms stay for the next start.</summary>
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
        rooms.WriteJournals(); // before the port is free, because the next server reads the journals immediately

        using var limit = new CancellationTokenSource(StopTimeout, time);
        await running.StopAsync(limit.Token).ConfigureAwait(false);
        await running.DisposeAsync().ConfigureAwait(false);
        await listener!.AllClosed.WaitAsync(limit.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }

    public ValueTask DisposeAsync() => new(StopAsync());

    /// <summary>
    /// Lets friends in the home network reach a player's server while it has a room, even if its address has changed.
    /// </summary>
    internal void UpdateHomeNetworkAccess()
    {
        homeNetworks = rooms.HasRooms ? FindHomeNetworks() : [];
        listener!.SetExtraAddresses([.. homeNetworks.Select(network => network.Address).Distinct()]);
        listener.CloseIdleGuests(homeNetworks.Count > 0 ? MaxGuestIdleTime : TimeSpan.Zero);

        if (homeNetworks.Count > 0)
        {
            ReportReachability();
            stun ??= StunServer.Start(Port, address => homeNetworks.Any(network => network.Contains(address)));
            return;
        }
        stun?.Dispose();
        stun = null;
    }

    void ReportReachability()
    {
        var addresses = string.Join(", ", listener!.ExtraAddresses.Select(address => $"{address}:{Port}"));
        var visitors = listener.HasHadGuests ? "Another computer has reached it" : "No other computer has reached it so far";
        var current = addresses.Length > 0
            ? $"This server listens at {addresses}. {visitors}."
            : "The system doesn't allow this server to listen in the home network.";
        if (current != reachability)
            Reported(current);
        reachability = current;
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
                    // Continue after an error. Otherwise the journals would no longer be written, for example.
                    Failed(e);
                }
            }
        }
        catch (OperationCanceledException)
        {
        }
    }

    async Task HandleRequestAsync(HttpContext http, WebRequestHandler handler)
    {
        if (http.Request.Headers.ContainsKey("Origin") || !IsHostAllowed(http.Request.Host.Value ?? ""))
        {
            http.Response.StatusCode = StatusCodes.Status403Forbidden; // a request from a web page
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
            await handler.HandleAsync(http).ConfigureAwait(false);
        }
    }

    /// <summary>
    /// Prevents DNS rebinding, in which the host name of a web page points to this computer. Apps use the IP address.
    /// </summary>
    bool IsHostAllowed(string host)
    {
        if (!isPlayerOwned)
            return true;
        var name = new HostString(host).Host;
        return name == "localhost" || IPAddress.TryParse(name, out _);
    }

    /// <summary>Serves a WebSocket that is the first request of a connection.</summary>
    async Task<bool> ServeWebSocketAsync(Household household, Handshake handshake, ThrottledStream stream)
    {
        if (!IsHostAllowed(handshake.Host))
            return false;
        var engine = handshake.Query.GetValueOrDefault("EIO");
        return await ServeWebSocketAsync(
            household, handshake.Path, engine, options => handshake.AcceptAsync(stream, options), stream);
    }

    /// <summary>
    /// Serves a WebSocket that follows other requests on the same connection.
    /// Reverse proxies reuse connections this way.
    /// </summary>
    Task<bool> ServeWebSocketAsync(HttpContext http) =>
        ServeWebSocketAsync(
            rooms.Households.Of(http.Connection.RemoteIpAddress),
            http.Request.Path, http.Request.Query["EIO"],
            http.WebSockets.AcceptWebSocketAsync, http.Features.GetRequiredFeature<ThrottledStream>());

    /// <summary>Serves a WebSocket until it ends. False if there is none at this address.</summary>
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

    /// <summary>The default lifetime would also handle the signals that Program.cs handles.</summary>
    sealed class AppControlledLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancel) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancel) => Task.CompletedTask;
    }
}
