using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Net;
using System.Net.Sockets;
using System.Threading.Channels;
using Frolix.Server.Guests;
using Frolix.Wire;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;

namespace Frolix.Server.Web;

/// <summary>
/// Accepts all connections. A WebSocket that opens with the first request goes directly to the room server.
/// Other connections go to the web server, which would need too much memory
/// and time for connections that stay open for hours.
/// </summary>
/// <param name="isPlayerOwned">
/// Whether the server belongs to a player's app.
/// Otherwise a connection from this computer may be a reverse proxy that sends the requests of all players.
/// </param>
/// <param name="serveWebSocket">Serves a WebSocket until it ends. False if there is none at this address.</param>
sealed class ConnectionListener(
    Households households, TimeProvider time, int maxConnections, bool isPlayerOwned,
    Func<Household, Handshake, ThrottledStream, Task<bool>> serveWebSocket, CancellationToken stopping)
    : IConnectionListenerFactory, IConnectionListener
{
    static readonly TimeSpan AcceptRetryDelay = TimeSpan.FromSeconds(.1);

    /// <summary>
    /// How much the system stores for a client that doesn't read. By default, this can be megabytes per connection.
    /// </summary>
    const int SendBufferSize = 64 << 10;

    readonly Channel<ConnectionContext> webConnections = Channel.CreateUnbounded<ConnectionContext>();
    readonly TaskCompletionSource allClosed = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly Dictionary<IPAddress, Socket> extraSockets = [];

    /// <summary>The connections of guests, with the time when each was last needed.</summary>
    readonly ConcurrentDictionary<ThrottledStream, long> guestConnections = new();
    Socket? listeningSocket;

    /// <summary>The number of connections, plus 1 while the server listens.</summary>
    int openCount = 1;

    /// <summary>The number of connections, without those from a player's own computer.</summary>
    int limitedCount;

    /// <summary>
    /// Whether the app is open on a player's own computer.
    /// Each window has a connection, because it often requests the number of guests.
    /// </summary>
    public bool HasWindows => openCount - limitedCount > 1;

    /// <summary>Whether another computer has ever connected to a player's server. Then no firewall blocks it.</summary>
    public bool HasHadGuests { get; private set; }

    /// <summary>Called with each exception that ended a connection through a fault of the server.</summary>
    public required Action<Exception> Failed { get; init; }

    public EndPoint EndPoint => listeningSocket!.LocalEndPoint!;

    /// <summary>Completed when all connections are closed and no new ones can open.</summary>
    public Task AllClosed => allClosed.Task;

    public ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancel = default)
    {
        try
        {
            listeningSocket = SocketTransportOptions.CreateDefaultBoundListenSocket(endpoint);
            listeningSocket.Listen();
        }
        catch (SocketException e) when (e.SocketErrorCode == SocketError.AddressAlreadyInUse)
        {
            throw new AddressInUseException(e.Message, e);
        }
        _ = ListenAsync(listeningSocket);
        return new(this);
    }

    /// <summary>The additional addresses at which the server listens now.</summary>
    public IEnumerable<IPAddress> ExtraAddresses => extraSockets.Keys;

    /// <summary>
    /// Listens at these additional addresses, and no longer at earlier ones.
    /// Open connections stay. If an address can't be used, the next call tries it again.
    /// </summary>
    public void SetExtraAddresses(IReadOnlyCollection<IPAddress> addresses)
    {
        foreach (var (address, socket) in extraSockets.ToArray())
            if (!addresses.Contains(address))
            {
                socket.Dispose();
                extraSockets.Remove(address);
            }

        foreach (var address in addresses.Except(extraSockets.Keys).ToArray())
        {
            var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
            try
            {
                socket.Bind(new IPEndPoint(address, ((IPEndPoint)EndPoint).Port));
                socket.Listen();
                extraSockets[address] = socket;
                _ = AcceptAllAsync(socket);
            }
            catch (SocketException)
            {
                socket.Dispose();
            }
        }
    }

    /// <summary>
    /// Closes connections of guests that no player in a room has needed for this long.
    /// Otherwise strangers could use up all connections.
    /// </summary>
    public void CloseIdleGuests(TimeSpan maxIdleTime)
    {
        foreach (var (stream, neededAt) in guestConnections)
            if (stream.ServesRoom())
                guestConnections.TryUpdate(stream, time.GetTimestamp(), neededAt);
            else if (time.GetElapsedTime(neededAt) >= maxIdleTime)
                Close(stream.Socket);
    }

    /// <summary>The next connection for the web server. Null when the server no longer listens.</summary>
    public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancel = default) =>
        await webConnections.Reader.WaitToReadAsync(cancel).ConfigureAwait(false) && webConnections.Reader.TryRead(out var connection)
            ? connection
            : null;

    public ValueTask UnbindAsync(CancellationToken cancel = default)
    {
        SetExtraAddresses([]);
        listeningSocket!.Dispose();
        return default;
    }

    public ValueTask DisposeAsync() => default;

    async Task ListenAsync(Socket socket)
    {
        await AcceptAllAsync(socket).ConfigureAwait(false);
        webConnections.Writer.Complete();
        CountClosed();
    }

    /// <summary>Accepts connections until the socket is closed.</summary>
    async Task AcceptAllAsync(Socket socket)
    {
        while (true)
        {
            try
            {
                _ = ServeAsync(await socket.AcceptAsync().ConfigureAwait(false));
            }
            catch (Exception e)
                when (e is ObjectDisposedException or SocketException { SocketErrorCode: SocketError.OperationAborted })
            {
                return;
            }
            catch (Exception)
            {
                // The client disconnected at once, or the system has no sockets or memory left.
                await Task.Delay(AcceptRetryDelay, time).ConfigureAwait(false);
            }
        }
    }

    async Task ServeAsync(Socket socket)
    {
        Household? household = null;
        ThrottledStream? stream = null;
        var isLocal = true;
        Interlocked.Increment(ref openCount);
        try
        {
            var from = (socket.RemoteEndPoint as IPEndPoint)?.Address;
            var to = (socket.LocalEndPoint as IPEndPoint)?.Address;
            // A window on this computer may also connect through the address that friends use.
            isLocal = isPlayerOwned && (IPAddress.Loopback.Equals(to) || Equals(from, to));
            if (!isLocal)
                HasHadGuests = true;
            if (!isLocal && Interlocked.Increment(ref limitedCount) > maxConnections)
            {
                households.Refused($"a connection, because there are already {maxConnections}");
                return;
            }

            socket.NoDelay = true;
            socket.SendBufferSize = SendBufferSize;
            household = ConnectHousehold(isLocal ? IPAddress.Loopback : from);
            if (household == null)
                return;

            // Continue on another thread, so that a client that sends a lot at once doesn't delay new connections.
            await Task.CompletedTask.ConfigureAwait(ConfigureAwaitOptions.ForceYielding);
            var pause = household.CountConnection();
            if (pause > TimeSpan.Zero)
                await Task.Delay(pause, time, stopping).ConfigureAwait(false);

            var handshake = await Handshake.ReadAsync(socket, time, stopping).ConfigureAwait(false);
            if (handshake?.ForwardedFor != null && !isPlayerOwned && household.IsLocal)
            {
                household.Disconnect();
                household = ConnectHousehold(handshake.ForwardedFor);
                if (household == null)
                    return;
            }

            stream = new(socket, household, time);
            if (isPlayerOwned && !isLocal)
                guestConnections[stream] = time.GetTimestamp();
            if (handshake != null && await serveWebSocket(household, handshake, stream).ConfigureAwait(false))
                return;

            var connection = new WebConnection(socket, stream);
            if (webConnections.Writer.TryWrite(connection))
                await connection.Ended.ConfigureAwait(false);
        }
        catch (Exception e)
        {
            if (!ConnectionErrors.IsConnectionError(e))
                Failed(e);
        }
        finally
        {
            Close(socket);
            if (stream != null)
                guestConnections.TryRemove(stream, out _);
            if (!isLocal)
                Interlocked.Decrement(ref limitedCount);
            household?.Disconnect();
            CountClosed();
        }
    }

    /// <summary>Null if there are too many connections from this address.</summary>
    Household? ConnectHousehold(IPAddress? address)
    {
        var household = households.Of(address);
        if (household.Connect())
            return household;
        households.Refused($"a connection from a computer {household.Place}, which already has {household.MaxConnections}");
        return null;
    }

    void CountClosed()
    {
        if (Interlocked.Decrement(ref openCount) == 0)
            allClosed.TrySetResult();
    }

    /// <summary>Closes a connection. Data that was already sent still arrives.</summary>
    static void Close(Socket socket)
    {
        try
        {
            socket.Shutdown(SocketShutdown.Both);
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
        }
        socket.Dispose();
    }

    /// <summary>A connection for the web server. It needs no buffer while it waits for data.</summary>
    sealed class WebConnection : DefaultConnectionContext, IDuplexPipe
    {
        readonly TaskCompletionSource ended = new(TaskCreationOptions.RunContinuationsAsynchronously);
        readonly Socket socket;

        public WebConnection(Socket socket, ThrottledStream stream) : base($"{Guid.NewGuid():n}")
        {
            this.socket = socket;
            Input = PipeReader.Create(stream, new(leaveOpen: true, useZeroByteReads: true));
            Output = PipeWriter.Create(stream, new(leaveOpen: true));
            Transport = this;
            LocalEndPoint = socket.LocalEndPoint;
            RemoteEndPoint = socket.RemoteEndPoint;
            Features.Set(stream);
        }

        public PipeReader Input { get; }

        public PipeWriter Output { get; }

        public Task Ended => ended.Task;

        public override void Abort(ConnectionAbortedException reason) => socket.Dispose();

        public override ValueTask DisposeAsync()
        {
            ended.TrySetResult();
            return default;
        }
    }
}
