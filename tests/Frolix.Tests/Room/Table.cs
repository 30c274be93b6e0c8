using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Server;
using Frolix.Server.Rooms;
using Frolix.Wire;

namespace Frolix.Tests.Room;

/// <summary>
/// A server in memory with several players.
/// Each player has a separate app and room. Time only passes during <see cref="Run"/>.
/// </summary>
sealed class Table : IDisposable
{
    const double Frame = 1 / 60.0;

    readonly string folder = Path.Combine(Path.GetTempPath(), "frolix-" + Guid.NewGuid().ToString("n"));
    readonly List<Platform> apps = [];

    public Table()
    {
        JUtils.Random.Seed(1);
        Network = new(new RoomStore(Time, new Random(1)), folder);
    }

    public ManualClock Time { get; } = new();

    public MemoryNetwork Network { get; }

    /// <summary>Whether all messages are held back, in both directions.</summary>
    public bool IsSilent { get; set; }

    public Seat AddSeat(string uid)
    {
        var seat = new Seat(this, uid, Path.Combine(folder, uid));
        apps.Add(seat.Platform);
        return seat;
    }

    /// <summary>Adds a player with the complete app.</summary>
    public Stage AddApp()
    {
        var stage = new Stage(new Frolix.Shell.App(), new StartOptions { Language = "english", Network = Network }, clock: Time);
        apps.Add(stage.Platform);
        return stage;
    }

    /// <summary>Opens a room with host "a" and these other players.</summary>
    public Seat[] OpenRoom(Wolf.GameID game, params string[] others)
    {
        var host = AddSeat("a");
        Assert.False(Wait(host.Do(room => room.HostGame(game))).failed);
        Seat[] all = [host, .. others.Select(Join)];
        Run();
        return all;

        Seat Join(string uid)
        {
            var seat = AddSeat(uid);
            Assert.False(Wait(seat.Do(room => room.JoinGame(game, host.Room.ID))).failed);
            return seat;
        }
    }

    /// <param name="frame">Seconds. Long frames save time, and are enough for testing rules.</param>
    public void Run(double seconds = 0.1, double frame = Frame)
    {
        for (var left = Math.Round(seconds / frame); left > 0; left--)
        {
            Time.Advance(frame);
            if (!IsSilent)
                Network.DeliverAll();
            foreach (var app in apps)
                app.RunFrame();
        }
    }

    public T Wait<T>(Task<T> task)
    {
        Wait((Task)task);
        return task.Result;
    }

    public void Wait(Task task)
    {
        for (var i = 0; i < 60 * 60 && !task.IsCompleted; i++)
            Run(Frame);
        if (!task.IsCompletedSuccessfully)
            throw task.Exception?.InnerException ?? new TimeoutException("nothing came of it");
    }

    public void Dispose()
    {
        foreach (var app in apps)
            app.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}

/// <summary>A player with only those parts of the app that a room needs.</summary>
sealed class Seat : IRoomApp
{
    readonly Table table;
    readonly Queue<Action> receivedReports = [];

    public Seat(Table table, string uid, string folder)
    {
        this.table = table;
        UID = uid;
        Platform = new(table.Time, folder);
        Platform.Logged += (level, text) =>
        {
            if (level == LogLevel.Error)
                Errors.Add(text);
        };
        Platform.Web.Handler = table.Network.Http;
        using (Platform.Enter())
            Platform.Scene.Root.Add(new SceneObject { Components = [Room = new WolfRoom(this)] });
    }

    public Platform Platform { get; }

    /// <summary>The errors that this player's app has logged.</summary>
    public List<string> Errors { get; } = [];

    public WolfRoom Room { get; }

    /// <summary>The connection to the server. Tests break it to simulate a pulled network cable.</summary>
    public RoomConnection? Connection { get; private set; }

    /// <summary>
    /// Whether messages from the server wait for <see cref="Receive"/>,
    /// so that this player gets them later than the others.
    /// </summary>
    public bool IsSlow { get; set; }

    public string UID { get; }

    public RoomGame? FindGame(Wolf.GameID game) => OnlineGame.Find(game);

    public string SecretFor(ServerAddress server) => $"only {UID} knows";

    public string ProfileName => UID.ToUpperInvariant();

    public int ProfilePicType => 0;

    public string ProfilePicIconID => "1,2,3";

    public string PhotoAt(ServerAddress server) => "";

    public string Locale => "hk";

    public ServerAddress ServerIP => "first";

    public Task<ServerAddress?> FindServerForNewRoom(SharedRoom room) => Task.FromResult<ServerAddress?>(ServerIP);

    public Task<ServerAddress?> FindCurrentAddress(ServerAddress server) => Task.FromResult<ServerAddress?>(server);

    public Task UploadPhoto(ServerAddress server) => Task.CompletedTask;

    public void OnRoomEntered(string room, ServerAddress server) { }

    public string AppServer => "http://first";

    event Action? IRoomApp.UpdatedProfile
    {
        add { }
        remove { }
    }

    public ServerAddress ServerIPForJoining(string room) => room.Length > 5 ? "second" : "first";

    public Task<RoomConnection> Connect(string ip, Action<Action> post)
    {
        Connection = table.Network.Connect(report =>
        {
            receivedReports.Enqueue(() => post(report));
            if (!IsSlow)
                Receive();
        });
        return Task.FromResult(Connection);
    }

    public void Receive(int maxCount = int.MaxValue)
    {
        while (maxCount-- > 0 && receivedReports.TryDequeue(out var report))
            report();
    }

    /// <summary>Starts a game with these settings for all players in the room. Only the host can call this.</summary>
    public void Start(Action<Wolf.Settings> choose) => Do(room =>
    {
        choose(room.settings);
        room.UploadSettings(room.settings);
        room.ToSettings();
        room.StartGame();
    });

    /// <summary>Submits a guess in mastermind.</summary>
    public void Guess(string? colours, int number) => Do(room => room.SetSelfPlayerAction(new Wolf.PlayerAction
    {
        id = Wolf.PlayerActionID.mastermind_submit,
        target = colours,
        param_int = number,
    }));

    public T Do<T>(Func<WolfRoom, T> action)
    {
        using (Platform.Enter())
            return action(Room);
    }

    public void Do(Action<WolfRoom> action)
    {
        using (Platform.Enter())
            action(Room);
    }
}
