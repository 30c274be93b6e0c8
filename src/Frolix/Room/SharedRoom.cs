using Frolix.Framework;

namespace Frolix.Room;

/// <summary>
/// A room that friends share through a server: its settings, status, members and log, who hosts it, and the way in and out.
/// </summary>
public abstract partial class SharedRoom : Service
{
    /// <summary>The version of the rules; a room of a newer one can't be joined.</summary>
    public const int kVersion = 10;

    /// <summary>Milliseconds before the first download after a join or a refresh.</summary>
    public const int kDownloadDelay = 16;

    private protected readonly IRoomApp app;

    protected SharedRoom(IRoomApp app)
    {
        this.app = app;
        server = app.ServerIP;
        socket = new(app);
    }

    public WolfSocket socket { get; }

    // Each says only that something has changed; the screens read the room again. One that fails doesn't keep it from the others.

    public event Action? OnRoomSettingsChanged, OnPlayerChanged, OnRoomStatusChanged;

    /// <summary>This device runs the rules from now on, or no longer.</summary>
    public event Action? OnChangedToHost, OnChangedToClient;

    /// <summary>After <see cref="OnChangedToHost"/>, when this device wasn't the room's host before: the player may not know yet.</summary>
    public event Action? OnNamedHost;

    public event Action? OnConnected, OnDisconnected;

    public event Action<Wolf.RoomEvent>? OnRoomEvent;

    /// <summary>A player's picture may look different; with the uid.</summary>
    public event Action<string>? OnProfilePicUpdated;

    /// <summary>Every line that the room logs. The flag is always false.</summary>
    public event Action<bool, string>? OnLog;

    /// <summary>What the room is set to; never null, but empty outside of a room.</summary>
    public Wolf.Settings settings { get; private set; } = new();

    /// <summary>What the room is at; never null, but empty outside of a room.</summary>
    public Wolf.RoomStatus roomStatus { get; private set; } = new();

    /// <summary>By uid, in the order in which they came.</summary>
    public OrderedDictionary<string, Wolf.Player> d_players { get; private set; } = [];

    public List<Wolf.RoomEvent> roomEvents { get; private set; } = [];

    /// <summary>This device runs the rules.</summary>
    public bool isHost { get; private set; }

    /// <summary>Where the current room lives; after leaving, where the last one does.</summary>
    public ServerAddress server { get; private set; }

    /// <summary>Its server.</summary>
    public string ip => server.Server;

    protected override void OnCreate()
    {
        base.OnCreate();
        app.UpdatedProfile += UpdatedProfile;
    }

    protected override void OnAfterStep()
    {
        socket.Deliver();
        ApplyChanges();
    }

    protected override void OnDestroy()
    {
        socket.LeaveRoom();
        app.UpdatedProfile -= UpdatedProfile;
        base.OnDestroy();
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

    protected void Raise(Action? callback)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(callback))
            RunAndLogErrors(handler);
    }

    protected void Raise<T>(Action<T>? callback, T value)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(callback))
            RunAndLogErrors(() => handler(value));
    }

    protected void RunAndLogErrors(Action action)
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
