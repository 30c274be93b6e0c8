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
/// <param name="isPlayers">
/// Others are guests here. Else whoever comes from this machine may be a gateway, which asks for somebody else.
/// </param>
/// <param name="talk">Serves a WebSocket to its end. False when there is none at that address.</param>
sealed class Door(
    Households households, TimeProvider time, int mostLines, bool isPlayers,
    Func<Household, Handshake, Inflow, Task<bool>> talk, CancellationToken stopping)
    : IConnectionListenerFactory, IConnectionListener
{
    static readonly TimeSpan Breath = TimeSpan.FromSeconds(.1);

    /// <summary>What the system keeps for somebody who doesn't read. Left alone, it takes megabytes for each line.</summary>
    const int SendBuffer = 64 << 10;

    readonly Channel<ConnectionContext> others = Channel.CreateUnbounded<ConnectionContext>();
    readonly TaskCompletionSource empty = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly Dictionary<IPAddress, Socket> sideDoors = [];

    /// <summary>The lines of guests, each with the moment in which it was last needed.</summary>
    readonly ConcurrentDictionary<Inflow, long> guests = new();
    Socket? listening;

    /// <summary>Lines, and one more as long as it listens.</summary>
    int open = 1;

    /// <summary>Lines, without those of a player's own machine.</summary>
    int limited;

    /// <summary>Every window on a player's machine has a line, as it asks again and again who is there.</summary>
    public bool HasWindows => open - limited > 1;

    public EndPoint EndPoint => listening!.LocalEndPoint!;

    /// <summary>Nobody is there any more, and nobody can come.</summary>
    public Task Empty => empty.Task;

    public ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancel = default)
    {
        try
        {
            listening = SocketTransportOptions.CreateDefaultBoundListenSocket(endpoint);
            listening.Listen();
        }
        catch (SocketException e) when (e.SocketErrorCode == SocketError.AddressAlreadyInUse)
        {
            throw new AddressInUseException(e.Message, e);
        }
        _ = ListenAsync(listening);
        return new(this);
    }

    /// <summary>
    /// Listens at these addresses too, and at no others any more. Who came by one of them stays.
    /// One that can't be used is tried again the next time.
    /// </summary>
    public void ListenAlso(IReadOnlyCollection<IPAddress> addresses)
    {
        foreach (var (address, socket) in sideDoors.ToArray())
            if (!addresses.Contains(address))
            {
                socket.Dispose();
                sideDoors.Remove(address);
            }

        foreach (var address in addresses.Except(sideDoors.Keys).ToArray())
        {
            var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
            try
            {
                socket.Bind(new IPEndPoint(address, ((IPEndPoint)EndPoint).Port));
                socket.Listen();
                sideDoors[address] = socket;
                _ = AcceptAllAsync(socket);
            }
            catch (SocketException)
            {
                socket.Dispose();
            }
        }
    }

    /// <summary>Ends the lines of guests that nobody in a room has needed for so long, or strangers would take them all.</summary>
    public void EndIdle(TimeSpan patience)
    {
        foreach (var (line, needed) in guests)
            if (line.IsNeeded())
                guests.TryUpdate(line, time.GetTimestamp(), needed);
            else if (time.GetElapsedTime(needed) >= patience)
                Close(line.Socket);
    }

    /// <summary>The next one for the web server.</summary>
    public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancel = default) =>
        await others.Reader.WaitToReadAsync(cancel).ConfigureAwait(false) && others.Reader.TryRead(out var other) ? other : null;

    public ValueTask UnbindAsync(CancellationToken cancel = default)
    {
        ListenAlso([]);
        listening!.Dispose();
        return default;
    }

    public ValueTask DisposeAsync() => default;

    async Task ListenAsync(Socket socket)
    {
        await AcceptAllAsync(socket).ConfigureAwait(false);
        others.Writer.Complete();
        Left();
    }

    /// <summary>Until the socket is closed.</summary>
    async Task AcceptAllAsync(Socket socket)
    {
        while (true)
        {
            try
            {
                _ = LetInAsync(await socket.AcceptAsync().ConfigureAwait(false));
            }
            catch (Exception e) when (e is ObjectDisposedException or SocketException { SocketErrorCode: SocketError.OperationAborted })
            {
                return;
            }
            catch (Exception)
            {
                // Somebody went away in the doorway, or the system has no more sockets or memory.
                await Task.Delay(Breath, time).ConfigureAwait(false);
            }
        }
    }

    async Task LetInAsync(Socket socket)
    {
        Household? household = null;
        Inflow? stream = null;
        var isHere = true;
        Interlocked.Increment(ref open);
        try
        {
            var from = (socket.RemoteEndPoint as IPEndPoint)?.Address;
            var to = (socket.LocalEndPoint as IPEndPoint)?.Address;
            // A window on a player's machine may also come by the address that friends use.
            isHere = isPlayers && (IPAddress.Loopback.Equals(to) || Equals(from, to));
            if (!isHere && Interlocked.Increment(ref limited) > mostLines)
                return;

            socket.NoDelay = true;
            socket.SendBufferSize = SendBuffer;
            household = Enter(isHere ? IPAddress.Loopback : from);
            if (household == null)
                return;

            // Whoever has much to say at once keeps nobody from coming in.
            await Task.CompletedTask.ConfigureAwait(ConfigureAwaitOptions.ForceYielding);
            var pause = household.Connected();
            if (pause > TimeSpan.Zero)
                await Task.Delay(pause, time, stopping).ConfigureAwait(false);

            var asked = await Handshake.ReadAsync(socket, time, stopping).ConfigureAwait(false);
            if (asked?.From != null && !isPlayers && household.IsHere)
            {
                household.Disconnect();
                household = Enter(asked.From);
                if (household == null)
                    return;
            }

            stream = new(socket, household, time);
            if (isPlayers && !isHere)
                guests[stream] = time.GetTimestamp();
            if (asked != null && await talk(household, asked, stream).ConfigureAwait(false))
                return;

            var other = new Visit(socket, stream);
            if (others.Writer.TryWrite(other))
                await other.Ended.ConfigureAwait(false);
        }
        catch (Exception e) when (e is OperationCanceledException or SocketException or IOException or ObjectDisposedException)
        {
        }
        finally
        {
            Close(socket);
            if (stream != null)
                guests.TryRemove(stream, out _);
            if (!isHere)
                Interlocked.Decrement(ref limited);
            household?.Disconnect();
            Left();
        }
    }

    /// <summary>Null when there are too many from that address already.</summary>
    Household? Enter(IPAddress? address)
    {
        var household = households.Of(address);
        return household.Connect() ? household : null;
    }

    void Left()
    {
        if (Interlocked.Decrement(ref open) == 0)
            empty.TrySetResult();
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
    sealed class Visit : DefaultConnectionContext, IDuplexPipe
    {
        readonly TaskCompletionSource ended = new(TaskCreationOptions.RunContinuationsAsynchronously);
        readonly Socket socket;

        public Visit(Socket socket, Inflow stream) : base($"{Guid.NewGuid():n}")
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
