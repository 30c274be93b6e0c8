using System.Diagnostics;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>Two friends at an address of their own, who open a room, meet there and play, over and over.</summary>
static class Friends
{
    static readonly TimeSpan Limit = TimeSpan.FromMinutes(2);

    /// <summary>How long it took at worst until both were in a new room and one saw the other's move.</summary>
    public static async Task<TimeSpan> Meet(string endpoint, TimeSpan time)
    {
        var (worst, begun) = (TimeSpan.Zero, Stopwatch.GetTimestamp());
        for (var evening = 0; evening == 0 || Stopwatch.GetElapsedTime(begun) < time; evening++)
        {
            var start = Stopwatch.GetTimestamp();
            RoomConnection a = await Connect(endpoint), b = await Connect(endpoint);
            var room = (string)(await Ask(a, "host", "a"))["msg"]!;
            a.Emit("upload_player", room, "a", new WireMap());
            if (await Ask(b, "join", room, "b") is var joined && joined["msg"] is not "joined")
                throw new InvalidOperationException($"{WireJson.Write(joined)} in room {room}");
            var moved = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            a.On("changed_player_action", _ => moved.TrySetResult());
            b.Emit("upload_player_action", room, "b", new WireMap { ["id"] = "day_vote" });
            await moved.Task.WaitAsync(Limit);
            var took = Stopwatch.GetElapsedTime(start);
            worst = took > worst ? took : worst;
            a.Close();
            b.Close();
            await Task.Delay(100);
        }
        return worst;
    }

    static async Task<RoomConnection> Connect(string endpoint)
    {
        var connection = new SocketConnection(endpoint, action => action(), TimeProvider.System);
        return await connection.ConnectAsync().WaitAsync(Limit) ? connection : throw new InvalidOperationException("no connection");
    }

    static async Task<WireMap> Ask(RoomConnection connection, string name, params object?[] arguments)
    {
        var answer = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.Request(name, arguments, answer.SetResult);
        return (WireMap)(await answer.Task.WaitAsync(Limit) ?? throw new InvalidOperationException($"no answer to {name}"))[0]!;
    }
}
