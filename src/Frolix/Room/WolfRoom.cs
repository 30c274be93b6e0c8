using Frolix.Engine;

namespace Frolix.Room;

/// <summary>
/// The one online room of the app, used again for every game. It holds the shared records, which screens read whenever they
/// refresh and never copy, and on the host's device it runs the rules. What others change is applied after each frame.
/// </summary>
public sealed partial class WolfRoom : Component
{
    /// <summary>The version of the rules; a room of a newer one can't be joined.</summary>
    public const int kVersion = 10;

    /// <summary>Milliseconds before the first download after a join or a refresh.</summary>
    public const int kDownloadDelay = 16;

    /// <summary>The most god roles that are dealt, and those that are offered.</summary>
    public const int kAvailableGods = 5;

    public static readonly IReadOnlyList<Wolf.JobID> kAvailableGodsList =
    [
        Wolf.JobID.oracle, Wolf.JobID.witch, Wolf.JobID.knight, Wolf.JobID.hunter,
        Wolf.JobID.guardian, Wolf.JobID.gravekeeper, Wolf.JobID.cupid, Wolf.JobID.elder,
    ];

    /// <summary>Seconds for which a sent topic stays on its page.</summary>
    public const float k_submit_time = 1;

    readonly IRoomHome home;

    public WolfRoom(IRoomHome home)
    {
        this.home = home;
        socket = new(home);
        AddRules();
    }

    public static WolfRoom Instance { get; private set; } = null!;

    public WolfSocket socket { get; }

    // Each says only that something has changed; the screens read the room again. One that fails doesn't keep it from the others.

    public event Action? OnRoomSettingsChanged, OnPlayerChanged, OnRoomStatusChanged, OnPlayerInfosChanged, OnPlayerActionsChanged;

    /// <summary>This device runs the rules from now on, or no longer.</summary>
    public event Action? OnChangedToHost, OnChangedToClient;

    /// <summary>The host took the room back to its lobby.</summary>
    public event Action? OnRestart;

    public event Action? OnConnected, OnDisconnected;

    /// <summary>The server's clock did not answer: as good as a lost connection.</summary>
    public event Action? OnSyncTimeout;

    public event Action<Wolf.RoomEvent>? OnRoomEvent;
    public event Action<Wolf.PlayerEvent>? OnPlayerEvent;

    /// <summary>A player's picture may look different; with the uid.</summary>
    public event Action<string>? OnProfilePicUpdated;

    /// <summary>Somebody has drawn; with the board's key and a packed bucket of steps.</summary>
    public event Action<string, byte[]>? OnPlayerBucket;

    /// <summary>Every line that the room logs. The flag is always false.</summary>
    public event Action<bool, string>? OnLog;

    /// <summary>With the new room's id.</summary>
    public static event Action<string>? OnHosted;

    /// <summary>What the room is set to; never null, but empty outside of a room.</summary>
    public Wolf.Settings settings { get; private set; } = new();

    /// <summary>What the room is at; never null, but empty outside of a room.</summary>
    public Wolf.RoomStatus roomStatus { get; private set; } = new();

    // By uid, in the order in which they came.
    public OrderedDictionary<string, Wolf.Player> d_players { get; private set; } = [];
    public OrderedDictionary<string, Wolf.PlayerInfo> d_playerInfos { get; private set; } = [];
    public OrderedDictionary<string, Wolf.PlayerAction> d_playerActions { get; private set; } = [];

    public List<Wolf.RoomEvent> roomEvents { get; private set; } = [];

    /// <summary>This device runs the rules.</summary>
    public bool isHost { get; private set; }

    /// <summary>The server of the current room.</summary>
    public string ip { get; private set; } = "";

    protected override void OnCreate()
    {
        Instance = this;
        home.UpdatedProfile += UpdatedProfile;
        Platform.Current.Suspended += OnSuspended;
    }

    protected override void OnStep()
    {
        RunRules();
        SyncTime();
    }

    protected override void OnAfterStep()
    {
        socket.Deliver();
        ApplyChanges();
    }

    protected override void OnDestroy()
    {
        socket.LeaveRoom();
        Platform.Current.Suspended -= OnSuspended;
        home.UpdatedProfile -= UpdatedProfile;
        if (Instance == this)
            Instance = null!;
    }

    public void Log(string line)
    {
        Engine.Log.Info(line);
        OnLog?.Invoke(false, line);
    }

    public void LogError(string line)
    {
        Engine.Log.Error(line);
        OnLog?.Invoke(false, line);
    }

    void Raise(Action? callback)
    {
        foreach (var one in Delegate.EnumerateInvocationList(callback))
            Guard(one);
    }

    void Raise<T>(Action<T>? callback, T value)
    {
        foreach (var one in Delegate.EnumerateInvocationList(callback))
            Guard(() => one(value));
    }

    void Guard(Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            LogError(e.ToString());
        }
    }
}
