using System.Diagnostics;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>Two friends at an address of their own, who open a room, meet there and play, over and over.</summary>
static class Friends
{
    static readonly TimeSpan Limit = TimeSpan.FromMinutes(5);

    /// <summary>How long it took at worst until both were in a new room and one saw the other's move.</summary>
    public static async Task<TimeSpan> Meet(string endpoint, TimeSpan time)
    {
        var worst = TimeSpan.Zero;
        var begun = Stopwatch.GetTimestamp();
        for (var evening = 0; evening == 0 || Stopwatch.GetElapsedTime(begun) < time; evening++)
        {
            var start = Stopwatch.GetTimestamp();
            // As the app does: where a machine is too busy for a line to hold, they try again.
            while (!await TryMeet(endpoint).WaitAsync(Limit))
                if (Stopwatch.GetElapsedTime(start) > Limit)
                    throw new TimeoutException("no line holds");

            var took = Stopwatch.GetElapsedTime(start);
            worst = took > worst ? took : worst;
            await Task.Delay(100);
        }
        return worst;
    }

    /// <summary>False when one of them has lost the line.</summary>
    static async Task<bool> TryMeet(string endpoint)
    {
        RoomConnection a = Line(), b = Line();
        var moved = new TaskCompletionSource<bool>(TaskCreationOptions.RunContinuationsAsynchronously);
        a.Disconnected += () => moved.TrySetResult(false);
        b.Disconnected += () => moved.TrySetResult(false);
        a.On("changed_player_action", _ => moved.TrySetResult(true));

        try
        {
            if (!await a.ConnectAsync() || !await b.ConnectAsync() || await Ask(a, "host", "a") is not { } hosted)
                return false;
            var room = (string)hosted["msg"]!;
            a.Emit("upload_player", room, "a", new WireMap());

            if (await Ask(b, "join", room, "b") is not { } joined)
                return false;
            if (joined["msg"] is not "joined")
            {
                return a.IsConnected
                    ? throw new InvalidOperationException($"{WireJson.Write(joined)} in room {room}")
                    : false;
            }

            b.Emit("upload_player_action", room, "b", new WireMap { ["id"] = "day_vote" });
            return await moved.Task;
        }
        finally
        {
            a.Close();
            b.Close();
        }

        RoomConnection Line() => new SocketConnection(endpoint, action => action(), TimeProvider.System);
    }

    /// <summary>Null when the line was lost.</summary>
    static async Task<WireMap?> Ask(RoomConnection connection, string name, params object?[] arguments)
    {
        var answer = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.Request(name, arguments, answer.SetResult);
        return (WireMap?)(await answer.Task)?[0];
    }
}
