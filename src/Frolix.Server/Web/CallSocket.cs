using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;
using Frolix.Server.Calls;
using Frolix.Server.Guests;
using Frolix.Server.Rooms;
using Microsoft.AspNetCore.Http;

namespace Frolix.Server.Web;

/// <summary>
/// A caller's connection. It starts with the call's address as text. Then frames are sent in both directions.
/// </summary>
sealed class CallSocket(WebSocket socket, Household household, RoomStore rooms)
{
    /// <summary>How many frames can wait for a slow receiver. A voice that arrives even later is useless.</summary>
    const int MaxQueuedFrames = 256;

    /// <summary>After this many frames, other work gets a turn, even if this caller never stops sending.</summary>
    const int FramesPerTurn = 32;

    public static WebSocketAcceptContext CreateAcceptOptions(TimeSpan timeout) =>
        new() { KeepAliveInterval = TimeSpan.FromSeconds(5), KeepAliveTimeout = timeout };

    readonly Channel<byte[]> outbox = Channel.CreateBounded<byte[]>(MaxQueuedFrames);
    long heldMemory;

    /// <summary>Whether the caller has joined a call.</summary>
    public bool IsInCall { get; private set; }

    public async Task RunAsync(CancellationToken stopping)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(stopping);
        CallMember? member = null;
        var sending = Task.CompletedTask;
        try
        {
            var buffer = new byte[CallStore.MaxFrame];
            var first = await socket.ReceiveAsync(buffer, end.Token).ConfigureAwait(false);
            if (first is not { MessageType: WebSocketMessageType.Text, EndOfMessage: true })
                return;

            member = rooms.JoinCall(household, Encoding.UTF8.GetString(buffer, 0, first.Count), frame =>
            {
                // If a caller misses the message that another caller has joined or left, the caller has to connect again.
                if (frame is [] || !Queue(frame) && frame is [0, 0, ..])
                    _ = end.CancelAsync();
            });
            if (member == null)
                return;

            IsInCall = true;
            sending = SendAsync(end.Token);
            for (var count = 1; ; count++)
            {
                var length = 0;
                ValueWebSocketReceiveResult part;
                do
                {
                    if (length == buffer.Length)
                        return;
                    part = await socket.ReceiveAsync(buffer.AsMemory(length), end.Token).ConfigureAwait(false);
                    length += part.Count;
                }
                while (!part.EndOfMessage);
                if (part.MessageType != WebSocketMessageType.Binary)
                    return;

                if (member.PassOn(buffer.AsSpan(0, length)))
                    household.CountPassedOn(length);
                if (count % FramesPerTurn == 0)
                    await Task.Yield();
            }
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException)
        {
        }
        finally
        {
            member?.Leave();
            await end.CancelAsync().ConfigureAwait(false);
            await sending.ConfigureAwait(false);
            outbox.Writer.Complete();
            while (outbox.Reader.TryRead(out var unsent))
                household.TryTakeTransitMemory(ref heldMemory, -unsent.Length);
            socket.Abort();
        }
    }

    bool Queue(byte[] frame)
    {
        if (!household.TryTakeTransitMemory(ref heldMemory, frame.Length))
            return false;
        if (outbox.Writer.TryWrite(frame))
            return true;
        household.TryTakeTransitMemory(ref heldMemory, -frame.Length);
        return false;
    }

    async Task SendAsync(CancellationToken end)
    {
        try
        {
            await foreach (var frame in outbox.Reader.ReadAllAsync(end).ConfigureAwait(false))
            {
                household.TryTakeTransitMemory(ref heldMemory, -frame.Length);
                await socket.SendAsync(frame, WebSocketMessageType.Binary, true, end).ConfigureAwait(false);
            }
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException)
        {
        }
    }
}
