using Frolix.Server.Calls;
using Frolix.Server.Rooms;
using Frolix.Server.Web;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;

namespace Frolix.Server;

/// <summary>
/// The room server on a port: Socket.IO for the rooms, plain HTTP and the meeting place of calls beside it. It may run inside the app;
/// nothing is loaded before <see cref="StartAsync"/>.
/// </summary>
/// <param name="dataFolder">Where players' pictures and letters are kept; it is made when the first one comes.</param>
public sealed class RoomServer(TimeProvider time, string dataFolder) : IAsyncDisposable
{
    const int MaxRequestBytes = 1 << 20;
    const int MaxConnections = RoomStore.MaxRooms * 10; // larger groups are rare
    static readonly TimeSpan SweepInterval = TimeSpan.FromSeconds(5);
    static readonly TimeSpan StopLimit = TimeSpan.FromSeconds(3);

    readonly RoomStore rooms = new(time, Random.Shared);
    CancellationTokenSource stopping = new();
    WebApplication? web;
    ITimer? sweeper;
    StunAnswers? stun;

    /// <summary>There is a room; when nobody is in it, somebody may still come back.</summary>
    public bool IsInUse => rooms.IsInUse;

    /// <summary>The port it listens on, 0 while it does not.</summary>
    public int Port { get; private set; }

    /// <summary>Listens on every network interface. False when the port is taken or may not be used.</summary>
    /// <param name="port">0 takes any free port.</param>
    public async Task<bool> StartAsync(int port)
    {
        var builder = WebApplication.CreateEmptyBuilder(new()); // reads no settings, writes no log
        builder.Services.AddSingleton<IHostLifetime, OwnersLifetime>();
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            kestrel.AddServerHeader = false;
            kestrel.Limits.MaxRequestBodySize = MaxRequestBytes;
            kestrel.Limits.MaxConcurrentUpgradedConnections = MaxConnections;
            kestrel.ListenAnyIP(port);
        });
        var starting = builder.Build();
        starting.UseWebSockets(new() { KeepAliveInterval = Timeout.InfiniteTimeSpan });
        var answers = new WebAnswers(rooms, dataFolder);
        starting.Run(http => AnswerAsync(http, answers));
        stopping = new();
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
        sweeper = time.CreateTimer(_ => rooms.Sweep(), null, SweepInterval, SweepInterval);
        var addresses = starting.Services.GetRequiredService<IServer>().Features.GetRequiredFeature<IServerAddressesFeature>().Addresses;
        Port = BindingAddress.Parse(addresses.First()).Port;
        stun = StunAnswers.Start(Port);
        return true;
    }

    /// <summary>Closes every connection. The rooms stay, for a later start.</summary>
    public async Task StopAsync()
    {
        if (web is not { } running)
            return;
        (web, Port) = (null, 0);
        sweeper?.Dispose();
        stun?.Dispose();
        await stopping.CancelAsync().ConfigureAwait(false);
        using var limit = new CancellationTokenSource(StopLimit, time);
        await running.StopAsync(limit.Token).ConfigureAwait(false);
        await running.DisposeAsync().ConfigureAwait(false);
    }

    public ValueTask DisposeAsync() => new(StopAsync());

    async Task AnswerAsync(HttpContext http, WebAnswers answers)
    {
        if (http.Request.Headers.ContainsKey("Origin"))
        {
            http.Response.StatusCode = StatusCodes.Status403Forbidden; // a web page in somebody's browser
        }
        else if (http.Request.Path == "/conferenceapp" && http.WebSockets.IsWebSocketRequest)
        {
            using var socket = await http.WebSockets.AcceptWebSocketAsync(CallSocket.Options).ConfigureAwait(false);
            await new CallSocket(socket, rooms.Calls).RunAsync(stopping.Token).ConfigureAwait(false);
        }
        else if (!http.Request.Path.StartsWithSegments("/socket.io"))
        {
            await answers.AnswerAsync(http).ConfigureAwait(false);
        }
        else if (http.WebSockets.IsWebSocketRequest && http.Request.Query["EIO"].ToString() is "3" or "4")
        {
            using var socket = await http.WebSockets.AcceptWebSocketAsync().ConfigureAwait(false);
            var version = http.Request.Query["EIO"] == "3" ? 3 : 4;
            await new SocketPeer(socket, version, rooms, time).RunAsync(stopping.Token).ConfigureAwait(false);
        }
        else
        {
            http.Response.StatusCode = StatusCodes.Status400BadRequest;
        }
    }

    /// <summary>The default one would take over the app's own end signals.</summary>
    sealed class OwnersLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancel) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancel) => Task.CompletedTask;
    }
}
