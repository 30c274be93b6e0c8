using System.Collections.Concurrent;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// A room's connection to its server.
/// Sends requests as events, waits for responses, and passes on messages from the server.
/// It contains no records. It doesn't reconnect automatically: the room decides about that.
/// </summary>
public sealed partial class WolfSocket(IRoomApp app)
{
    /// <summary>Milliseconds to wait for a response, and for a synchronisation of the clock.</summary>
    public const int timeout = 6500, syncTimeout = 3500;

    readonly ConcurrentQueue<Action> receivedReports = new();
    readonly List<(double Due, TaskCompletionSource<object?[]?> Answer)> pendingRequests = [];
    readonly Dictionary<string, Action<object?[]>> listeners = [];
    readonly List<(string Name, int Number)> downloads = [];
    int downloadNumber, currentEntry;
    Action? _connected, _disconnected;

    /// <summary>The current connection; null before the first connection and after leaving.</summary>
    public RoomConnection? Manager { get; private set; }

    /// <summary>The code of the current room; empty if there is none.</summary>
    public string roomID { get; private set; } = "";

    public bool IsConnected => Manager is { IsConnected: true };

    /// <summary>When the current connection was opened, in seconds of real time.</summary>
    public double OpenedAt { get; private set; }

    public bool downloading_settings => IsDownloading("download_settings");
    public bool downloading_player => IsDownloading("download_players");
    public bool downloading_roomStatus => IsDownloading("download_status");
    public bool downloading_playerInfo => IsDownloading("download_player_infos");
    public bool downloading_playerActions => IsDownloading("download_player_actions");
    public bool downloading_events => IsDownloading("download_events");

    public bool HasLeft() => roomID.Length == 0;

    /// <summary>Creates a room with this code. If the code is empty, the server chooses one.</summary>
    public async Task<Wolf.Response> Host(ServerAddress server, string _uid, string room)
    {
        var (response, id) = room.Length == 0
            ? await Enter(server, "host", _uid, app.SecretFor(server))
            : await Enter(server, "host_specific", room, _uid, app.SecretFor(server));
        if (!response.failed)
            roomID = id;
        return response;
    }

    public async Task<Wolf.Response> Join(ServerAddress server, string _room, string uid)
    {
        roomID = _room;
        return (await Enter(server, "join", _room, uid, app.SecretFor(server))).Response;
    }

    /// <summary>Requests the time of the server's clock.</summary>
    public async Task<Wolf.Response> ServerTime()
    {
        var start = Clocks.RealTime;
        return await Request("time", [], syncTimeout) is [{ } time]
            ? new() { RTT = MillisecondsSince(start), serverTime = ToNumber(time) }
            : Wolf.Response.Failed(Wolf.ResponseCode.TIMEOUT);
    }

    /// <summary>Closes the connection without saying goodbye, so that the player keeps the seat.</summary>
    public void CloseWithoutGoodbye()
    {
        Manager?.Close(goodbye: false);
        Manager = null;
    }

    public void LeaveRoom()
    {
        roomID = "";
        Close();
    }

    /// <summary>
    /// Handles all messages that have arrived, and ends requests that have waited too long.
    /// The room calls it after each frame.
    /// </summary>
    public void Deliver()
    {
        for (var count = receivedReports.Count; count > 0 && receivedReports.TryDequeue(out var report); count--)
            report();
        pendingRequests.RemoveAll(wait =>
        {
            if (Clocks.RealTime >= wait.Due)
                wait.Answer.TrySetResult(null);
            return wait.Answer.Task.IsCompleted;
        });
    }

    /// <summary>Sends an event about the current room.</summary>
    public void Emit(string name, params object?[] arguments)
    {
        var sent = Manager?.Emit(name, [roomID, .. arguments]) == true;
        LogLine(sent ? name : $"{name} (not sent)", arguments, OnLog);
    }

    /// <summary>
    /// Sends an event about the current room and calls back with the response.
    /// The callback isn't called if there is none.
    /// </summary>
    public void Emit<T>(string name, Action<T> callback, params object?[] arguments)
    {
        LogLine(name, arguments, OnLog);
        Manager?.Request(name, [roomID, .. arguments], response =>
        {
            if (response is [{ } value, ..] && Json.FromWire<T>(value) is { } read)
                callback(read);
        });
    }

    async Task<(Wolf.Response Response, string Message)> Enter(ServerAddress server, string name, params object?[] arguments)
    {
        Close();
        var entry = currentEntry;
        var connectingSince = Clocks.RealTime;
        var connected = await Open(server.Server);
        var connection = Manager;
        var start = Clocks.RealTime;
        var response = connected && await Request(name, arguments, timeout) is [WireMap value, ..] ? value : null;
        var message = response?.GetValueOrDefault("msg") as string;
        if (entry != currentEntry)
            return (Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED), "");

        LogLine(name, [message], OnLog);
        var (code, reason) = message switch
        {
            null => (Wolf.ResponseCode.TIMEOUT, DescribeSilence()),
            "failed" when name == "join" => (Wolf.ResponseCode.ROOM_NOT_FOUND, "the server doesn't have the room"),
            "failed" => (Wolf.ResponseCode.ROOM_NOT_FOUND, "the server refuses to open a room"),
            "full" when response!.GetValueOrDefault("here") is true =>
                (Wolf.ResponseCode.ALREADY_HERE, "the seat belongs to another window or computer with the same profile"),
            "full" => (Wolf.ResponseCode.ROOM_FULL, "the server has no free seat for this player"),
            _ => (Wolf.ResponseCode.OK, ""),
        };
        if (code == Wolf.ResponseCode.OK)
            return (new() { RTT = MillisecondsSince(start), serverTime = ToNumber(response!.GetValueOrDefault("time")) }, message!);
        Close();
        return (Wolf.Response.Failed(code, reason), "");

        string DescribeSilence()
        {
            if (connection is { EndReason.Length: > 0 })
                return $"no connection to the server: {connection.EndReason}";
            if (connected)
                return "the server was reached, but didn't respond to the request";
            return $"the server didn't accept the connection within {Clocks.RealTime - connectingSince:0.0} s";
        }
    }

    /// <summary>False if the server doesn't respond in time, or if the connection was closed in the meantime.</summary>
    async Task<bool> Open(string ip)
    {
        var entry = currentEntry;
        var platform = Platform.Current;
        var connection = await app.Connect(ip, report =>
        {
            receivedReports.Enqueue(report);
            // Wakes the window up. It runs few frames while nothing moves, but the other players shouldn't have to wait.
            platform.Post(static () => { });
        });
        if (entry != currentEntry)
            return false;

        Manager = connection;
        foreach (var (name, listener) in listeners)
            connection.On(name, listener);
        connection.HandlerFailed += e => LogError(e.ToString());
        connection.Disconnected += () =>
        {
            if (Manager == connection)
                _disconnected?.Invoke();
        };

        var opened = CreatePendingRequest(timeout);
        Connect().Forget();
        if (await opened.Task == null || entry != currentEntry)
            return false;
        OpenedAt = Clocks.RealTime;
        _connected?.Invoke();
        return true;

        async Task Connect() => opened.TrySetResult(await connection.ConnectAsync() ? [] : null);
    }

    /// <summary>Closes the connection, and ends all attempts to enter a room through it.</summary>
    void Close()
    {
        currentEntry++;
        downloads.Clear();
        Manager?.Close();
        Manager = null;
    }

    /// <summary>The values in the response; null if none arrives in time.</summary>
    Task<object?[]?> Request(string name, object?[] arguments, int milliseconds)
    {
        if (Manager is not { } connection)
            return Task.FromResult<object?[]?>(null);
        var pendingRequest = CreatePendingRequest(milliseconds);
        connection.Request(name, arguments, values => pendingRequest.TrySetResult(values));
        return pendingRequest.Task;
    }

    /// <summary>
    /// Creates a response to wait for.
    /// The code that waits continues after the frame, never while a message is being handled.
    /// </summary>
    TaskCompletionSource<object?[]?> CreatePendingRequest(int milliseconds)
    {
        var pendingRequest = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        pendingRequests.Add((Clocks.RealTime + milliseconds * .001, pendingRequest));
        return pendingRequest;
    }

    bool IsDownloading(string name) => downloads.Exists(download => download.Name == name);

    static double ToNumber(object? value) => value switch { long whole => whole, double number => number, _ => 0 };

    static double MillisecondsSince(double start) => Math.Truncate((Clocks.RealTime - start) * 1000);
}
