using System.Collections.Concurrent;

namespace Frolix.Wire;

/// <summary>
/// A client's connection to a room server. After it has ended, create another one.
/// Events, responses and the end are reported through the <c>post</c> delegate, in the order in which they arrived.
/// This way, the owner decides on which thread the handlers run.
/// </summary>
public abstract class RoomConnection(Action<Action> post)
{
    readonly ConcurrentDictionary<string, Action<object?[]>> handlers = new();
    readonly Dictionary<long, Action<object?[]?>> requests = [];
    readonly TaskCompletionSource<bool> connecting = new();
    long nextId;
    volatile bool hasEnded;
    volatile bool isClosed;

    /// <summary>
    /// Whether the connection is open. Stays true until all events that arrived before the end have been handled.
    /// </summary>
    public bool IsConnected { get; private set; }

    /// <summary>Why the connection has ended or couldn't be opened, for a log file. Empty before that.</summary>
    public string EndReason { get; private set; } = "";

    /// <summary>Called once after an open connection has ended, no matter which side closed it.</summary>
    public event Action? Disconnected;

    /// <summary>Called when a handler has thrown an exception. The event is lost, but the connection continues.</summary>
    public event Action<Exception>? HandlerFailed;

    /// <summary>
    /// Opens the connection, without a timeout.
    /// False if there is no server, if it refuses, or if <see cref="Close"/> was called first.
    /// </summary>
    public Task<bool> ConnectAsync()
    {
        OpenTransport();
        return connecting.Task;
    }

    /// <summary>Calls the handler with the arguments of each event of this name. It replaces an earlier handler.</summary>
    public void On(string name, Action<object?[]> handler) => handlers[name] = handler;

    public void Off(string name) => handlers.TryRemove(name, out _);

    /// <summary>Sends an event. False if the connection has ended, or if the event is too large for the server.</summary>
    public bool Emit(string name, params object?[] arguments) => Send(Packet.Event(name, arguments));

    /// <summary>
    /// Sends an event to which the server responds. Calls <paramref name="onResponse"/> once:
    /// with the values of the response, or with null if the event can't be sent or the connection ends first.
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

    /// <summary>Closes the connection. Events that arrive later are ignored.</summary>
    /// <param name="goodbye">False if the client connects again at once. Then the room keeps the player's place.</param>
    public void Close(bool goodbye = true)
    {
        isClosed = true;
        CloseTransport(goodbye);
        ReportEnd("this app closed the connection");
    }

    protected abstract void OpenTransport();

    /// <summary>Closes the underlying connection. Sends a goodbye first, if requested and possible.</summary>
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

    protected void ReportEnd(string reason)
    {
        Action<object?[]?>[] unanswered;
        lock (requests)
        {
            if (hasEnded)
                return;
            EndReason = reason;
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
