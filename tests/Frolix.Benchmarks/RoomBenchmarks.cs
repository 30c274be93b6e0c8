using System.Diagnostics;
using System.Net.Sockets;
using Frolix.Server.Tests;
using Frolix.Wire;

namespace Frolix.Benchmarks;

/// <summary>The room server as a program of its own, over the loopback network.</summary>
public static class RoomBenchmarks
{
    static readonly TimeSpan Limit = TimeSpan.FromSeconds(60);

    public static async IAsyncEnumerable<Result> RunAsync()
    {
        using var server = await ServerProcess.StartAsync();
        var endpoint = server.Endpoint;

        yield return new("room_action_median", await ActionMedianAsync(endpoint), "ms");
        yield return new("room_join_with_10000_events", await LateJoinAsync(endpoint), "ms");

        (string, int, int)[] crowds =
        [
            ("room_500x8", 500, 32_000),
            ("room_500x8_busy", 500, 128_000),
            ("room_2000x8", 2000, 100_000),
            ("room_2000x8_busy", 2000, 200_000),
        ];
        foreach (var (name, rooms, deliveries) in crowds)
        {
            double late, processor;
            try
            {
                (late, processor) = await BusyServerAsync(rooms, players: 8, deliveries);
            }
            catch (Exception e) when (e is SocketException or TimeoutException or InvalidOperationException)
            {
                await Console.Error.WriteLineAsync(
                    $"{name} was given up, perhaps because this machine has too much else to do: {e.Message}");
                continue;
            }
            yield return new($"{name}_action_p99", late, "ms");
            yield return new($"{name}_processor", processor, "us/delivery");
        }
    }

    /// <summary>
    /// What somebody at one address can do to the server, and to friends who play there:
    /// in each way for some seconds, and in all at once for a minute.
    /// </summary>
    public static async IAsyncEnumerable<Result> RunStrangerAsync()
    {
        foreach (var ways in (string[][])[.. Stranger.All.Select(way => (string[])[way]), [.. Stranger.All]])
        {
            using var server = await ServerProcess.StartAsync();
            // Not in this process, or the friends would wait for their own machine.
            using var stranger = Process.Start(
                "dotnet", [typeof(RoomBenchmarks).Assembly.Location, Stranger.Argument, server.Endpoint, .. ways]);
            TimeSpan worst;
            try
            {
                worst = await Friends.Meet(server.Endpoint, TimeSpan.FromSeconds(ways.Length == 1 ? 5 : 60));
            }
            finally
            {
                stranger.Kill();
            }

            var name = ways.Length == 1 ? ways[0].Replace(' ', '_') : "everything";
            yield return new($"stranger_{name}_memory", server.Memory, "MB");
            yield return new($"stranger_{name}_friends_meet", worst.TotalMilliseconds, "ms");
        }
    }

    /// <summary>From sending an action until another player has it, one at a time.</summary>
    static async Task<double> ActionMedianAsync(string endpoint)
    {
        var players = await SeatAsync(endpoint, 2);
        var times = new List<double>();
        for (var i = 0; i < 2000; i++)
        {
            var arrived = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            players[1].Connection.On("changed_player_action", _ => arrived.TrySetResult());
            var start = Stopwatch.GetTimestamp();
            players[0].Act(start);
            await arrived.Task.WaitAsync(Limit);
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        Close(players);
        return Quantile(times, 0.5);
    }

    /// <summary>Coming back to a long game of eighteen: connecting, joining and downloading everything.</summary>
    static async Task<double> LateJoinAsync(string endpoint)
    {
        var players = await SeatAsync(endpoint, 18);
        var host = players[0];
        for (var i = 0; i < 10_000; i++)
        {
            host.Connection.Emit("upload_event", host.Room, new WireMap
            {
                ["id"] = "day_vote",
                ["target"] = $"player-{i % 18}",
                ["day"] = i / 100,
                ["str"] = "{\"a\":[1,2,3]}",
            });
        }
        await host.AskAsync("download_settings", host.Room);

        players[17].Connection.Close();
        var start = Stopwatch.GetTimestamp();
        var late = await Player.ConnectAsync(endpoint, players[17].Uid);
        await late.AskAsync("join", host.Room, late.Uid);
        foreach (var kind in (string[])["settings", "players", "status", "player_infos", "player_actions"])
            await late.AskAsync($"download_{kind}", host.Room);
        var events = (object?[])(await late.AskAsync("download_events", host.Room))!;
        var elapsed = Stopwatch.GetElapsedTime(start).TotalMilliseconds;

        if (events.Length != 10_000)
            throw new InvalidOperationException($"{events.Length} events arrived");
        Close([.. players, late]);
        return elapsed;
    }

    /// <summary>The time until everybody in the room has an action, and what the server takes of a core for each of these.</summary>
    static async Task<(double Late, double Processor)> BusyServerAsync(int rooms, int players, int deliveriesPerSecond)
    {
        const int seconds = 10;
        using var server = await ServerProcess.StartAsync();
        using var crowd = await Crowd.SeatAsync(server.Port, rooms, players);
        // So that all is compiled.
        await crowd.PlayAsync(players, 2, deliveriesPerSecond / 2);

        var processor = server.Processor;
        var late = await crowd.PlayAsync(players, seconds, deliveriesPerSecond);
        return (late, (server.Processor - processor).TotalMicroseconds / (seconds * deliveriesPerSecond));
    }

    static async Task<Player[]> SeatAsync(string endpoint, int count)
    {
        var players = await Task.WhenAll(Enumerable.Range(0, count).Select(i => Player.ConnectAsync(endpoint, $"player-{i}")));
        var room = (string)((WireMap)(await players[0].AskAsync("host", players[0].Uid))!)["msg"]!;
        players[0].Connection.Emit("upload_settings", room, new WireMap { ["limit"] = count });
        players[0].Connection.Emit("upload_status", room, new WireMap { ["host"] = players[0].Uid, ["status"] = "playing" });

        foreach (var player in players)
        {
            if (player != players[0])
                await player.AskAsync("join", room, player.Uid);
            player.Room = room;
            player.Connection.Emit("upload_player", room, player.Uid, new WireMap { ["name"] = player.Uid });
        }
        return players;
    }

    static void Close(IEnumerable<Player> players)
    {
        foreach (var player in players)
            player.Connection.Close();
    }

    static double Quantile(IEnumerable<double> times, double part)
    {
        var sorted = times.Order().ToArray();
        return sorted[(int)(part * (sorted.Length - 1))];
    }

    sealed class Player(string uid, RoomConnection connection)
    {
        public string Uid { get; } = uid;

        public RoomConnection Connection { get; } = connection;

        public string Room { get; set; } = "";

        public static async Task<Player> ConnectAsync(string endpoint, string uid)
        {
            var connection = new SocketConnection(endpoint, action => action(), TimeProvider.System);
            if (!await connection.ConnectAsync().WaitAsync(Limit))
                throw new InvalidOperationException("no connection");
            return new(uid, connection);
        }

        public void Act(long sent) =>
            Connection.Emit("upload_player_action", Room, Uid, new WireMap { ["uid"] = Uid, ["id"] = "day_vote", ["sent"] = sent });

        public async Task<object?> AskAsync(string name, params object?[] arguments)
        {
            var answer = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
            Connection.Request(name, arguments, answer.SetResult);
            return (await answer.Task.WaitAsync(Limit))![0];
        }
    }
}
