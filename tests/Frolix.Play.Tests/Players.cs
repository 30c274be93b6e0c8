using Frolix.Engine;
using Frolix.Room;
using Frolix.Server;
using Frolix.Server.Rooms;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>Several whole apps in one test. They share a clock that the test advances, and a room server in memory.</summary>
sealed class Players : IDisposable
{
    const double FrameTime = 1 / 60.0;

    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly Stage[] stages;
    readonly HashSet<int> stoppedPlayers = [];
    readonly TableSound? sound;

    /// <param name="options">
    /// The start options of each player. By default, the app starts with the title screen in English.
    /// </param>
    /// <param name="sound">Receives the sound of all players. Null for no sound.</param>
    /// <param name="hasSeparateComputers">
    /// Whether each player has a separate computer in the same house. Otherwise all use the same one.
    /// </param>
    public Players(
        int playerCount,
        Func<int, StartOptions>? options = null,
        TableSound? sound = null,
        bool hasSeparateComputers = false)
    {
        this.sound = sound;
        if (hasSeparateComputers)
        {
            var homeComputers = new Dictionary<string, MemoryNetwork>();
            Computers = [.. Enumerable.Range(0, playerCount).Select(i =>
            {
                var store = new RoomStore(Clock, new Random(1 + i), isPlayerOwned: true);
                return new MemoryNetwork(store, Path.Combine(folder, $"computer-{i}"))
                {
                    Address = LocalServer.Address, Computers = homeComputers,
                };
            })];
            for (var i = 0; i < playerCount; i++)
                homeComputers[$"192.168.1.{10 + i}:5005"] = Computers[i];
        }
        else
        {
            Computers = [new(new RoomStore(Clock, new Random(1)), folder)];
        }

        stages = [.. Enumerable.Range(0, playerCount).Select(i => OpenApp(i, options?.Invoke(i)))];
    }

    Stage OpenApp(int player, StartOptions? options) =>
        new(
            new App(),
            (options ?? new StartOptions { Language = "english" }) with { Network = Computers[player % Computers.Length] },
            clock: Clock, folder: CreateProfile(player), sound: sound?.AddSpeaker(player));

    /// <summary>A name is needed to enter a room.</summary>
    string CreateProfile(int player)
    {
        var profile = Path.Combine(folder, $"player-{player}");
        using var preferences = new PreferenceStore(new FileStore(profile));
        preferences.SetString("name", $"P{player}");
        return profile;
    }

    public ManualClock Clock { get; } = new();

    /// <summary>The computers of the players, and the added servers. Each of them runs a room server.</summary>
    public MemoryNetwork[] Computers { get; private set; }

    public MemoryNetwork Network => Computers[0];

    public int Count => stages.Length;

    public Stage this[int player] => stages[player];

    /// <summary>Reads a value in a player's app, where <c>user</c> is this player.</summary>
    public T Ask<T>(int player, Func<T> question)
    {
        using var _ = stages[player].Platform.Enter();
        return question();
    }

    /// <summary>Runs an action in a player's app.</summary>
    public void Do(int player, Action action)
    {
        using var _ = stages[player].Platform.Enter();
        action();
    }

    public bool IsOn(int player) => !stoppedPlayers.Contains(player);

    /// <summary>Players whose apps hang. Their connections stay open.</summary>
    public HashSet<int> HangingPlayers { get; } = [];

    /// <summary>The player's computer stops without a warning.</summary>
    public void Stop(int player)
    {
        stoppedPlayers.Add(player);
        stages[player].Dispose();
    }

    /// <summary>The player closes the window, which leaves all rooms.</summary>
    public void Close(int player)
    {
        Do(player, MenuController.LeaveAllRooms);
        Stop(player);
    }

    /// <summary>Starts the app again with its saved data.</summary>
    public void Start(int player)
    {
        stages[player] = OpenApp(player, null);
        stoppedPlayers.Remove(player);
    }

    /// <summary>From now on, rooms survive a restart of the server.</summary>
    public void KeepRooms() => StartServer();

    /// <summary>Stops the server without a warning, and starts it again after some seconds.</summary>
    public void RestartServer(double downTime)
    {
        Network.KillServer();
        Run(downTime);
        StartServer();
    }

    /// <summary>
    /// Adds a server outside of the house.
    /// A second server at the same address replaces the first one and has a new key.
    /// </summary>
    public void AddServer(string address)
    {
        var server = new MemoryNetwork(new RoomStore(Clock, new Random(99)), Path.Combine(folder, $"server-{Computers.Length}"))
        {
            Address = address,
            Computers = Network.Computers,
        };
        Computers = [.. Computers, server];
        Network.Computers[address] = server;
    }

    void StartServer()
    {
        var store = new RoomStore(Clock, new Random(1), isPlayerOwned: Computers.Length > 1);
        store.OpenJournals(Path.Combine(folder, "rooms"));
        Network.StartServer(store);
    }

    /// <summary>Runs a frame of each app in turn. Messages arrive before the next frame.</summary>
    /// <param name="frameTime">Seconds. Long frames make the test faster if no animation matters.</param>
    public void Run(double seconds = .1, double frameTime = FrameTime)
    {
        for (var left = Math.Max(1, Math.Round(seconds / frameTime)); left > 0; left--)
        {
            sound?.Listen(Clock);
            Clock.Advance(frameTime);
            foreach (var computer in Computers)
                computer.DeliverAll();
            for (var player = 0; player < stages.Length; player++)
                if (IsOn(player) && !HangingPlayers.Contains(player))
                    stages[player].RunFrame();
        }
    }

    /// <summary>Runs until a condition is true. Fails after a maximum time, with all texts that the players see.</summary>
    public void WaitUntil(Func<bool> condition, double maxSeconds = 10)
    {
        for (var elapsed = 0.0; !condition(); elapsed += FrameTime)
        {
            if (elapsed > maxSeconds)
                Assert.Fail(string.Join("\n", stages.Select((s, i) => $"{i}: {string.Join(" | ", s.Texts())}")));
            Run(FrameTime);
        }
    }

    /// <summary>
    /// Waits until the player sees this text or the widget with this name, and until animations have ended.
    /// Then taps it.
    /// </summary>
    public void Tap(int player, string text)
    {
        // The first widget may belong to a dialog that is closing.
        for (var attempt = 0; attempt < 2; attempt++)
        {
            WaitUntil(() => stages[player].Find(text) != null);
            Run(.6, frameTime: .05);
        }
        stages[player].Tap(text);
        Run();
    }

    public void Dispose()
    {
        for (var player = 0; player < stages.Length; player++)
            if (IsOn(player))
                stages[player].Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
