using System.Text.Json;
using Frolix.Wire;

namespace Frolix.Devtools.Benches;

/// <summary>
/// Sends single events to a room server.
/// Logs the responses and the server's own events, in the form in which they are sent.
/// </summary>
sealed class TestSocketIO(Func<string, Task<RoomConnection>> connect, Action<string> log)
{
    /// <summary>Events that a room server sends without a request.</summary>
    static readonly string[] ServerEvents =
    [
        "changed_player", "removed_player", "changed_player_info", "removed_player_info", "changed_player_action",
        "changed_settings", "changed_status",
        "added_event", "added_player_event", "updated_player_bucket", "updated_profile_pic", "restart",
    ];

    RoomConnection? socket;

    public async Task Open(string server)
    {
        socket?.Close();
        var connection = await connect(server);
        socket = connection;
        connection.Disconnected += () => log("close");
        connection.HandlerFailed += e => log($"error: {e.Message}");
        foreach (var name in ServerEvents)
            connection.On(name, arguments => log($"{name}: {WireJson.Write(arguments)}"));
        log(await connection.ConnectAsync() ? "open" : "error: no server answers");
    }

    /// <param name="arguments">A JSON array, or a single value.</param>
    public void Send(string name, string arguments)
    {
        object? value;
        try
        {
            value = arguments.Trim().Length == 0 ? Array.Empty<object?>() : WireJson.Parse(arguments);
        }
        catch (JsonException e)
        {
            log($"error: {e.Message}");
            return;
        }

        if (socket == null)
        {
            log("error: not connected");
            return;
        }
        socket.Request(name, value as object?[] ?? [value], response =>
            log(response == null ? $"{name} was not answered" : $"{name} → {WireJson.Write(response)}"));
    }

    public void Close() => socket?.Close();
}
