using System.Diagnostics;
using System.Net.Sockets;
using Frolix.Server.Tests;
using Frolix.Wire;

namespace Frolix.Benchmarks;

/// <summary>Measures the room server in a separate process, over the loopback network.</summary>
public static class RoomBenchmarks
{
    static readonly TimeSpan Timeout = TimeSpan.FromSeconds(60);

    public static async IAsyncEnumerable<Result> RunAsync()
    {
        using var server = await ServerProcess.StartAsync();
        var endpoint = server.Endpoint;

        yield return new("room_action_median", await MeasureActionAsync(endpoint), "ms");
        yield return new("room_join_with_10000_events", await MeasureLateJoinAsync(endpoint), "ms");

        (string, int, int)[] crowds =
        [
            ("room_500x8", 500, 32_000),
            ("room_500x8_busy", 500, 128_000),
            ("room_2000x8", 2000, 100_000),
            ("room_2000x8_busy", 2000, 200_000),
        ];
        foreach (var (name, rooms, deliveries) in crowds)
        {
            double actionTime, processorTime;
            try
            {
                (actionTime, processorTime) = await MeasureBusyServerAsync(rooms, players: 8, deliveries);
            }
            catch (Exception e) when (e is SocketException or TimeoutException or InvalidOperationException)
            {
                await Console.Error.WriteLineAsync(
                    $"{name} was given up, perhaps because this machine has too much else to do: {e.Message}");
                continue;
            }
            yield return new($"{name}_action_p99", actionTime, "ms");
            yield return new($"{name}_processor", processorTime, "us/delivery");
        }
    }

    /// <summary>
    /// Measures how much one address can disturb the server and friends who play there:
    /// for 5 seconds with each kind of attack, and for a minute with all of them together.
    /// </summary>
    public static async IAsyncEnumerable<Result> RunStrangerAsync()
    {
        foreach (var attacks in
            (string[][])[.. Stranger.AttackNames.Select(attack => (string[])[attack]), [.. Stranger.AttackNames]])
        {
            using var server = await ServerProcess.StartAsync();
            // In a separate process, so that the attacks don't slow down the friends in this one.
            using var stranger = Process.Start(
                "dotnet", [typeof(RoomBenchmarks).Assembly.Location, Stranger.Argument, server.Endpoint, .. attacks]);
            TimeSpan longestMeeting;
            try
            {
                longestMeeting = await Friends.MeasureSlowestMeeting(
                    server.Endpoint, TimeSpan.FromSeconds(attacks.Length == 1 ? 5 : 60));
            }
            finally
            {
                stranger.Kill();
            }

            var name = attacks.Length == 1 ? attacks[0].Replace(' ', '_') : "everything";
            yield return new($"stranger_{name}_memory", server.PeakMemory, "MB");
            yield return new($"stranger_{name}_friends_meet", longestMeeting.TotalMilliseconds, "ms");
        }
    }

    /// <summary>
    /// The median time from sending an action until another player receives it. Only one action is sent at a time.
    /// </summary>
    static async Task<double> MeasureActionAsync(string endpoint)
    {
        var players = await SeatAsync(endpoint, 2);
        var times = new List<double>();
        for (var i = 0; i < 2000; i++)
        {
            var arrived = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            players[1].Connection.On("changed_player_action", _ => arrived.TrySetResult());
            var start = Stopwatch.GetTimestamp();
            players[0].SendAction(start);
            await arrived.Task.WaitAsync(Timeout);
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        Close(players);
        return Quantile(times, 0.5);
    }

    /// <summary>
    /// The time for returning to a long game with 18 players: connecting, joining and downloading everything.
    /// </summary>
    static async Task<double> MeasureLateJoinAsync(string endpoint)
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
        await host.RequestAsync("download_settings", host.Room);

        players[17].Connection.Close();
        var start = Stopwatch.GetTimestamp();
        var returningPlayer = await Player.ConnectAsync(endpoint, players[17].Uid);
        await returningPlayer.RequestAsync("join", host.Room, returningPlayer.Uid);
        foreach (var recordName in (string[])["settings", "players", "status", "player_infos", "player_actions"])
            await returningPlayer.RequestAsync($"download_{recordName}", host.Room);
        var events = (object?[])(await returningPlayer.RequestAsync("download_events", host.Room))!;
        var elapsed = Stopwatch.GetElapsedTime(start).TotalMilliseconds;

        if (events.Length != 10_000)
            throw new InvalidOperationException($"{events.Length} events arrived");
        Close([.. players, returningPlayer]);
        return elapsed;
    }

    /// <summary>
    /// The time within which 99 % of the actions reached a player in milliseconds,
    /// and the server's processor time for each delivery in microseconds.
    /// </summary>
    static async Task<(double ActionTime, double ProcessorTime)> MeasureBusyServerAsync(
        int rooms, int players, int deliveriesPerSecond)
    {
        const int seconds = 10;
        using var server = await ServerProcess.StartAsync();
        using var crowd = await Crowd.SeatAsync(server.Port, rooms, players);
        // Compiles all code before the measurement.
        await crowd.PlayAsync(players, 2, deliveriesPerSecond / 2);

        var processorTimeBefore = server.ProcessorTime;
        var actionTime = await crowd.PlayAsync(players, seconds, deliveriesPerSecond);
        return (actionTime, (server.ProcessorTime - processorTimeBefore).TotalMicroseconds / (seconds * deliveriesPerSecond));
    }

    static async Task<Player[]> SeatAsync(string endpoint, int count)
    {
        var players = await Task.WhenAll(Enumerable.Range(0, count).Select(i => Player.ConnectAsync(endpoint, $"player-{i}")));
        var room = (string)((WireMap)(await players[0].RequestAsync("host", players[0].Uid))!)["msg"]!;
        players[0].Connection.Emit("upload_settings", room, new WireMap { ["limit"] = count });
        players[0].Connection.Emit("upload_status", room, new WireMap { ["host"] = players[0].Uid, ["status"] = "playing" });

        foreach (var player in players)
        {
            if (player != players[0])
                await player.RequestAsync("join", room, player.Uid);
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

    static double Quantile(IEnumerable<double> times, double fraction)
    {
        var sorted = times.Order().ToArray();
        return sorted[(int)(fraction * (sorted.Length - 1))];
    }

    sealed class Player(string uid, RoomConnection connection)
    {
        public string Uid { get; } = uid;

        public RoomConnection Connection { get; } = connection;

        public string Room { get; set; } = "";

        public static async Task<Player> ConnectAsync(string endpoint, string uid)
        {
            var connection = new SocketConnection(endpoint, action => action(), TimeProvider.System);
            if (!await connection.ConnectAsync().WaitAsync(Timeout))
                throw new InvalidOperationException("no connection");
            return new(uid, connection);
        }

        public void SendAction(long sentAt) =>
            Connection.Emit("upload_player_action", Room, Uid, new WireMap { ["uid"] = Uid, ["id"] = "day_vote", ["sent"] = sentAt });

        public async Task<object?> RequestAsync(string name, params object?[] arguments)
        {
            var response = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
            Connection.Request(name, arguments, response.SetResult);
            return (await response.Task.WaitAsync(Timeout))![0];
        }
    }
}
