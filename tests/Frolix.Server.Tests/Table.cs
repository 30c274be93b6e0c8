using Frolix.Server.Rooms;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>Players of one server in memory, and a clock that moves only when told.</summary>
sealed class Table : TimeProvider, IDisposable
{
    DateTimeOffset now = DateTimeOffset.UnixEpoch.AddDays(20_000);
    readonly bool isPlayers;
    TimeSpan slept;

    /// <param name="isPlayers">The server belongs to a player's app.</param>
    public Table(bool isPlayers = false)
    {
        this.isPlayers = isPlayers;
        Rooms = new(this, new Random(1), isPlayers: isPlayers);
        Network = new(Rooms, Data);
    }

    /// <summary>The server's data folder.</summary>
    public string Data { get; } = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n"));

    public RoomStore Rooms { get; private set; }

    public MemoryNetwork Network { get; }

    /// <summary>A new server in place of the one that was killed.</summary>
    public void Begin() => Network.Start(Rooms = new(this, new Random(1), isPlayers: isPlayers));

    public override DateTimeOffset GetUtcNow() => now;

    public override long GetTimestamp() => (now - slept).Ticks;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public void Pass(double seconds)
    {
        Network.DeliverAll();
        now = now.AddSeconds(seconds);
        Network.DeliverAll();
    }

    /// <summary>The system's clock goes on alone, as while the machine sleeps; or somebody sets it.</summary>
    public void Sleep(double seconds)
    {
        now = now.AddSeconds(seconds);
        slept += TimeSpan.FromSeconds(seconds);
        Network.DeliverAll();
    }

    public TestPlayer Connect(string uid)
    {
        var player = new TestPlayer(uid, Network.Connect(action => action()));
        var connecting = player.Connection.ConnectAsync();
        Network.DeliverAll();
        Assert.True(connecting.IsCompletedSuccessfully && connecting.Result);
        return player;
    }

    /// <summary>A room in which player "a" is host, with the given status and further players.</summary>
    public TestPlayer[] Seat(string status, params string[] others)
    {
        var host = Connect("a");
        host.Room = (string)((WireMap)Ask(host, "host", "a")!)["msg"]!;
        Say(host, "upload_settings", """{"game":"draw"}""");
        Say(host, "upload_status", """{"host":"a","status":"waiting"}""");
        Say(host, "upload_player", "a", """{"name":"A"}""");

        var players = others.Select(uid => Join(host.Room, uid)).Prepend(host).ToArray();
        foreach (var player in players.Skip(1))
            Say(player, "upload_player", player.Uid, $$"""{"name":"{{player.Uid.ToUpperInvariant()}}"}""");

        Say(host, "upload_status", $$"""{"host":"a","status":"{{status}}"}""");
        foreach (var player in players)
            player.Heard();
        return players;
    }

    public TestPlayer Join(string room, string uid)
    {
        var player = Connect(uid);
        player.Room = room;
        Assert.Equal("joined", TryJoin(player, room));
        return player;
    }

    public string? TryJoin(TestPlayer player, string room) =>
        (Ask(player, "join", room, player.Uid) as WireMap)?["msg"] as string;

    /// <summary>Sends an event about the player's room; arguments that look like JSON records are sent as records.</summary>
    public void Say(TestPlayer player, string name, params object[] arguments)
    {
        Assert.True(player.Connection.Emit(name, [player.Room, .. arguments.Select(Value)]));
        Network.DeliverAll();
    }

    /// <summary>The answer to a request, as JSON.</summary>
    public string Query(TestPlayer player, string name, params object[] arguments) =>
        WireJson.Write(Ask(player, name, [player.Room, .. arguments.Select(Value)]));

    object? Ask(TestPlayer player, string name, params object?[] arguments)
    {
        object?[]? answer = null;
        player.Connection.Request(name, arguments, values => answer = values);
        Network.DeliverAll();
        return Assert.Single(answer!);
    }

    static object? Value(object argument) => argument is string and ['{', ..] json ? WireJson.Parse(json) : argument;

    public void Dispose()
    {
        if (Directory.Exists(Data))
            Directory.Delete(Data, recursive: true);
    }
}
