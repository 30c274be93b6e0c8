using Frolix.Engine;
using Frolix.Room;
using Frolix.Server;
using Frolix.Server.Rooms;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>
/// Several whole players in one test.
/// They share a clock that moves only when told, and the room server's store in memory.
/// </summary>
sealed class Players : IDisposable
{
    const double Frame = 1 / 60.0;

    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly Stage[] stages;
    readonly HashSet<int> off = [];
    readonly TableSound? sound;

    /// <param name="options">How each of them starts; by default with the title, in English.</param>
    /// <param name="sound">Hears them all; null for nobody.</param>
    /// <param name="apart">Each sits at a computer of their own, in one house; else all are at one.</param>
    public Players(int count, Func<int, StartOptions>? options = null, TableSound? sound = null, bool apart = false)
    {
        this.sound = sound;
        if (apart)
        {
            var home = new Dictionary<string, MemoryNetwork>();
            Computers = [.. Enumerable.Range(0, count).Select(i =>
            {
                var store = new RoomStore(Time, new Random(1 + i), isPlayers: true);
                return new MemoryNetwork(store, Path.Combine(folder, $"computer-{i}")) { Address = LocalServer.Address, Home = home };
            })];
            for (var i = 0; i < count; i++)
                home[$"192.168.1.{10 + i}:5005"] = Computers[i];
        }
        else
        {
            Computers = [new(new RoomStore(Time, new Random(1)), folder)];
        }

        stages = [.. Enumerable.Range(0, count).Select(i => Open(i, options?.Invoke(i)))];
    }

    Stage Open(int player, StartOptions? options) =>
        new(
            new App(),
            (options ?? new StartOptions { Language = "english" }) with { Network = Computers[player % Computers.Length] },
            time: Time, folder: Profile(player), sound: sound?.AddSpeaker(player));

    /// <summary>Rooms are for people with names.</summary>
    string Profile(int player)
    {
        var profile = Path.Combine(folder, $"player-{player}");
        using var preferences = new PreferenceStore(new FileStore(profile));
        preferences.SetString("name", $"P{player}");
        return profile;
    }

    public SteppedTime Time { get; } = new();

    /// <summary>With the room server of each.</summary>
    public MemoryNetwork[] Computers { get; private set; }

    public MemoryNetwork Network => Computers[0];

    public int Count => stages.Length;

    public Stage this[int player] => stages[player];

    /// <summary>Asks within a player's app, where <c>user</c> is this player.</summary>
    public T Ask<T>(int player, Func<T> question)
    {
        using var _ = stages[player].Platform.Enter();
        return question();
    }

    /// <summary>Does something within a player's app.</summary>
    public void Do(int player, Action action)
    {
        using var _ = stages[player].Platform.Enter();
        action();
    }

    public bool IsOn(int player) => !off.Contains(player);

    /// <summary>Those whose apps stand still for as long as they are in here. Their lines hold.</summary>
    public HashSet<int> Hanging { get; } = [];

    /// <summary>The player's machine stops from one moment to the next.</summary>
    public void Stop(int player)
    {
        off.Add(player);
        stages[player].Dispose();
    }

    /// <summary>The player closes the window.</summary>
    public void Close(int player)
    {
        Do(player, MenuController.SayGoodbye);
        Stop(player);
    }

    /// <summary>The app starts anew, with what it has kept.</summary>
    public void Start(int player)
    {
        stages[player] = Open(player, null);
        off.Remove(player);
    }

    /// <summary>From now on rooms outlive their server.</summary>
    public void KeepRooms() => StartServer();

    /// <summary>The server's process ends from one moment to the next, and another begins so many seconds later.</summary>
    public void KillServer(double seconds)
    {
        Network.Kill();
        Run(seconds);
        StartServer();
    }

    /// <summary>One for everybody, outside of the players' house; the next at the same address has a data folder of its own.</summary>
    public void AddServer(string address)
    {
        var server = new MemoryNetwork(new RoomStore(Time, new Random(99)), Path.Combine(folder, $"server-{Computers.Length}"))
        {
            Address = address,
            Home = Network.Home,
        };
        Computers = [.. Computers, server];
        Network.Home[address] = server;
    }

    void StartServer()
    {
        var store = new RoomStore(Time, new Random(1), isPlayers: Computers.Length > 1);
        store.Keep(Path.Combine(folder, "rooms"));
        Network.Start(store);
    }

    /// <summary>Runs all of them side by side; what one sends arrives before the next frame.</summary>
    /// <param name="frame">Longer ones save time where nobody looks at motion.</param>
    public void Run(double seconds = .1, double frame = Frame)
    {
        for (var left = Math.Max(1, Math.Round(seconds / frame)); left > 0; left--)
        {
            sound?.Listen(Time);
            Time.Advance(frame);
            foreach (var computer in Computers)
                computer.DeliverAll();
            for (var player = 0; player < stages.Length; player++)
                if (IsOn(player) && !Hanging.Contains(player))
                    stages[player].Frame();
        }
    }

    /// <summary>Runs until something is true; fails with what everybody sees when that takes longer than this many seconds.</summary>
    public void Until(Func<bool> condition, double most = 10)
    {
        for (var passed = 0.0; !condition(); passed += Frame)
        {
            if (passed > most)
                Assert.Fail(string.Join("\n", stages.Select((s, i) => $"{i}: {string.Join(" | ", s.Texts())}")));
            Run(Frame);
        }
    }

    /// <summary>
    /// Waits until a player sees what shows this text or carries this name,
    /// and its screen has come to rest; then taps it.
    /// </summary>
    public void Tap(int player, string text)
    {
        // The first may belong to a dialog that is closing.
        for (var look = 0; look < 2; look++)
        {
            Until(() => stages[player].Find(text) != null);
            Run(.6, frame: .05);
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
