using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Net;
using System.Net.Sockets;
using System.Threading.Channels;
using Frolix.Server.Guests;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;

namespace Frolix.Server.Web;

/// <summary>
/// Where everybody comes in. Whoever opens a WebSocket at once talks to the room server itself; only other requests go on
/// to the web server, which would take most of the memory and of the time of a line that stays open for hours.
/// </summary>
/// <param name="isPlayerOwned">
/// Others are guests here. Else whoever comes from this machine may be a gateway, which asks for somebody else.
/// </param>
/// <param name="serveWebSocket">Serves a WebSocket to its end. False when there is none at that address.</param>
sealed class ConnectionListener(
    Households households, TimeProvider time, int maxConnections, bool isPlayerOwned,
    Func<Household, Handshake, ThrottledStream, Task<bool>> serveWebSocket, CancellationToken stopping)
    : IConnectionListenerFactory, IConnectionListener
{
    static readonly TimeSpan AcceptRetryDelay = TimeSpan.FromSeconds(.1);

    /// <summary>What the system keeps for somebody who doesn't read. Left alone, it takes megabytes for each line.</summary>
    const int SendBufferSize = 64 << 10;

    readonly Channel<ConnectionContext> webConnections = Channel.CreateUnbounded<ConnectionContext>();
    readonly TaskCompletionSource allClosed = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly Dictionary<IPAddress, Socket> extraSockets = [];

    /// <summary>The lines of guests, each with the moment in which it was last needed.</summary>
    readonly ConcurrentDictionary<ThrottledStream, long> guestConnections = new();
    Socket? listeningSocket;

    /// <summary>Lines, and one more as long as it listens.</summary>
    int openCount = 1;

    /// <summary>Lines, without those of a player's own machine.</summary>
    int limitedCount;

    /// <summary>Every window on a player's machine has a line, as it asks again and again who is there.</summary>
    public bool HasWindows => openCount - limitedCount > 1;

    public EndPoint EndPoint => listeningSocket!.LocalEndPoint!;

    /// <summary>Nobody is there any more, and nobody can come.</summary>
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

    /// <summary>
    /// Listens at these addresses too, and at no others any more. Who came by one of them stays.
    /// One that can't be used is tried again the next time.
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

    /// <summary>Ends the lines of guests that nobody in a room has needed for so long, or strangers would take them all.</summary>
    public void CloseIdleGuests(TimeSpan maxIdleTime)
    {
        foreach (var (stream, neededAt) in guestConnections)
            if (stream.ServesRoom())
                guestConnections.TryUpdate(stream, time.GetTimestamp(), neededAt);
            else if (time.GetElapsedTime(neededAt) >= maxIdleTime)
                Close(stream.Socket);
    }

    /// <summary>The next one for the web server.</summary>
    public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancel = default) =>
        await webConnections.Reader.WaitToReadAsync(cancel).ConfigureAwait(false) && webConnections.Reader.TryRead(out var connection) ? connection : null;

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

    /// <summary>Until the socket is closed.</summary>
    async Task AcceptAllAsync(Socket socket)
    {
        while (true)
        {
            try
            {
                _ = ServeAsync(await socket.AcceptAsync().ConfigureAwait(false));
            }
            catch (Exception e) when (e is ObjectDisposedException or SocketException { SocketErrorCode: SocketError.OperationAborted })
            {
                return;
            }
            catch (Exception)
            {
                // Somebody went away in the doorway, or the system has no more sockets or memory.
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
            // A window on a player's machine may also come by the address that friends use.
            isLocal = isPlayerOwned && (IPAddress.Loopback.Equals(to) || Equals(from, to));
            if (!isLocal && Interlocked.Increment(ref limitedCount) > maxConnections)
                return;

            socket.NoDelay = true;
            socket.SendBufferSize = SendBufferSize;
            household = ConnectHousehold(isLocal ? IPAddress.Loopback : from);
            if (household == null)
                return;

            // Whoever has much to say at once keeps nobody from coming in.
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
        catch (Exception e) when (e is OperationCanceledException or SocketException or IOException or ObjectDisposedException)
        {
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

    /// <summary>Null when there are too many from that address already.</summary>
    Household? ConnectHousehold(IPAddress? address)
    {
        var household = households.Of(address);
        return household.Connect() ? household : null;
    }

    void CountClosed()
    {
        if (Interlocked.Decrement(ref openCount) == 0)
            allClosed.TrySetResult();
    }

    /// <summary>What was sent still arrives.</summary>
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

    /// <summary>A connection of the web server, which holds nothing but what is read just now.</summary>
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
