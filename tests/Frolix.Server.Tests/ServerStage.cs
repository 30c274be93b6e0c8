using Frolix.Server.Rooms;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>A room server in memory with its players, and a clock that only the test advances.</summary>
sealed class ServerStage : TimeProvider, IDisposable
{
    DateTimeOffset now = DateTimeOffset.UnixEpoch.AddDays(20_000);
    readonly bool isPlayerOwned;
    TimeSpan systemClockOffset;

    /// <param name="isPlayerOwned">Whether the server belongs to a player's app.</param>
    public ServerStage(bool isPlayerOwned = false)
    {
        this.isPlayerOwned = isPlayerOwned;
        Rooms = new(this, new Random(1), isPlayerOwned: isPlayerOwned);
        Network = new(Rooms, DataFolder);
    }

    public string DataFolder { get; } = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n"));

    public RoomStore Rooms { get; private set; }

    public MemoryNetwork Network { get; }

    /// <summary>Starts a new server after the previous one was killed.</summary>
    public void StartAgain() => Network.StartServer(Rooms = new(this, new Random(1), isPlayerOwned: isPlayerOwned));

    public override DateTimeOffset GetUtcNow() => now;

    public override long GetTimestamp() => (now - systemClockOffset).Ticks;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    /// <summary>Lets time pass in short steps, because the server would take a long step for sleep.</summary>
    public void Advance(double seconds)
    {
        const double MaxStep = 5;
        Network.DeliverAll();
        for (; seconds > MaxStep; seconds -= MaxStep)
        {
            now = now.AddSeconds(MaxStep);
            Network.DeliverAll();
        }
        now = now.AddSeconds(seconds);
        Network.DeliverAll();
    }

    /// <summary>The server's computer sleeps. The server checks its rooms only with the next delivery.</summary>
    public void Sleep(double seconds)
    {
        Network.IsAsleep = true;
        Advance(seconds);
        Network.IsAsleep = false;
    }

    /// <summary>Advances only the system's clock, like a user who corrects it.</summary>
    public void AdvanceSystemClock(double seconds)
    {
        now = now.AddSeconds(seconds);
        systemClockOffset += TimeSpan.FromSeconds(seconds);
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

    /// <summary>Creates a room with this status. Its host is player "a". Returns all players, the host first.</summary>
    public TestPlayer[] CreateRoom(string status, params string[] otherUids)
    {
        var host = Connect("a");
        host.Room = (string)((WireMap)Request(host, "host", "a")!)["msg"]!;
        Emit(host, "upload_settings", """{"game":"draw"}""");
        Emit(host, "upload_status", """{"host":"a","status":"waiting"}""");
        Emit(host, "upload_player", "a", """{"name":"A"}""");

        var players = otherUids.Select(uid => Join(host.Room, uid)).Prepend(host).ToArray();
        foreach (var player in players.Skip(1))
            Emit(player, "upload_player", player.Uid, $$"""{"name":"{{player.Uid.ToUpperInvariant()}}"}""");

        Emit(host, "upload_status", $$"""{"host":"a","status":"{{status}}"}""");
        foreach (var player in players)
            player.TakeEvents();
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
        (Request(player, "join", room, player.Uid) as WireMap)?["msg"] as string;

    /// <summary>Sends an event about the player's room. Arguments that look like JSON records are sent as records.</summary>
    public void Emit(TestPlayer player, string name, params object[] arguments)
    {
        Assert.True(player.Connection.Emit(name, [player.Room, .. arguments.Select(ParseArgument)]));
        Network.DeliverAll();
    }

    /// <summary>The response to a request, as JSON.</summary>
    public string RequestJson(TestPlayer player, string name, params object[] arguments) =>
        WireJson.Write(Request(player, name, [player.Room, .. arguments.Select(ParseArgument)]));

    object? Request(TestPlayer player, string name, params object?[] arguments)
    {
        object?[]? response = null;
        player.Connection.Request(name, arguments, values => response = values);
        Network.DeliverAll();
        return Assert.Single(response!);
    }

    static object? ParseArgument(object argument) => argument is string and ['{', ..] json ? WireJson.Parse(json) : argument;

    public void Dispose()
    {
        if (Directory.Exists(DataFolder))
            Directory.Delete(DataFolder, recursive: true);
    }
}
