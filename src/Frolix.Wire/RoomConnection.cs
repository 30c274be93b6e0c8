using System.Collections.Concurrent;

namespace Frolix.Wire;

/// <summary>
/// A client's connection to a room server. It lives once: after it has ended, make another.
/// Everything it reports (events, answers, the end) goes through the <c>post</c> delegate in the order in which
/// it arrived, so that the owner decides on which thread it hears of them.
/// </summary>
public abstract class RoomConnection(Action<Action> post)
{
    readonly ConcurrentDictionary<string, Action<object?[]>> handlers = new();
    readonly Dictionary<long, Action<object?[]?>> requests = [];
    readonly TaskCompletionSource<bool> connecting = new();
    long nextId;
    volatile bool hasEnded;
    volatile bool isClosed;

    /// <summary>Between the server's greeting and the end, as far as it has been reported.</summary>
    public bool IsConnected { get; private set; }

    /// <summary>The connection was there and has ended, by either side; reported once.</summary>
    public event Action? Disconnected;

    /// <summary>A handler threw: the event is lost, the connection goes on.</summary>
    public event Action<Exception>? HandlerFailed;

    /// <summary>
    /// Opens the connection. False when there is no server or it refuses, or when <see cref="Close"/> came first:
    /// there is no time limit of its own.
    /// </summary>
    public Task<bool> ConnectAsync()
    {
        OpenTransport();
        return connecting.Task;
    }

    /// <summary>Calls the handler with the arguments of every such event, in place of an earlier handler.</summary>
    public void On(string name, Action<object?[]> handler) => handlers[name] = handler;

    public void Off(string name) => handlers.TryRemove(name, out _);

    /// <summary>Sends an event. False when the connection has ended or the event is larger than the server takes.</summary>
    public bool Emit(string name, params object?[] arguments) => Send(Packet.Event(name, arguments));

    /// <summary>
    /// Sends an event that the server answers. <paramref name="onResponse"/> is called once: with the answer's values,
    /// or with null when the event could not be sent or the connection ended first.
    /// </summary>
    public void Request(string name, object?[] arguments, Action<object?[]?> onResponse)
    {
        long id;
        lock (requests)
        {
            id = nextId++;
            requests[id] = onResponse;
        }
        if (hasEnded || !Send(Packet.Event(name, arguments, id)))
            HandleResponse(id, null);
    }

    /// <summary>Ends the connection. No handler is called from now on.</summary>
    /// <param name="goodbye">False from who comes back at once: the room keeps the player's place.</param>
    public void Close(bool goodbye = true)
    {
        isClosed = true;
        CloseTransport(goodbye);
        ReportEnd();
    }

    protected abstract void OpenTransport();

    /// <summary>Ends whatever carries the packets, after a goodbye if one is wanted and there is anybody to hear it.</summary>
    protected abstract void CloseTransport(bool goodbye);

    protected abstract bool Send(Packet packet);

    protected void Post(Action action) => post(action);

    protected void ReportOpened() => post(() =>
    {
        if (isClosed)
            return;
        IsConnected = true;
        connecting.TrySetResult(true);
    });

    protected void Receive(Packet packet)
    {
        if (packet is { Type: PacketType.Event, Data: object?[] and [string name, ..] data })
            post(() => Handle(name, data[1..]));
        else if (packet is { Type: PacketType.Acknowledgement, Id: { } id, Data: object?[] values })
            HandleResponse(id, values);
    }

    protected void ReportEnd()
    {
        Action<object?[]?>[] unanswered;
        lock (requests)
        {
            if (hasEnded)
                return;
            hasEnded = true;
            unanswered = [.. requests.Values];
            requests.Clear();
        }

        post(() =>
        {
            var wasConnected = IsConnected;
            IsConnected = false;
            connecting.TrySetResult(false);
            foreach (var onResponse in unanswered)
                CallHandler(() => onResponse(null));
            if (wasConnected)
                CallHandler(() => Disconnected?.Invoke());
        });
    }

    void Handle(string name, object?[] arguments)
    {
        if (!isClosed && handlers.TryGetValue(name, out var handler))
            CallHandler(() => handler(arguments));
    }

    void HandleResponse(long id, object?[]? values)
    {
        Action<object?[]?>? onResponse;
        lock (requests)
            requests.Remove(id, out onResponse);
        if (onResponse != null)
            post(() => CallHandler(() => onResponse(values)));
    }

    void CallHandler(Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            HandlerFailed?.Invoke(e);
        }
    }
}
