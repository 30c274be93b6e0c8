using Frolix.Framework;

namespace Frolix.Room;

/// <summary>A room that friends share through a server: settings, status, players, log and host.</summary>
public abstract partial class SharedRoom : Service
{
    /// <summary>The version of the rules. A room with a newer version can't be joined.</summary>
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

    // These events report that something has changed, and the screens read the room again.
    // If one handler fails, the others are still called.

    public event Action? OnRoomSettingsChanged, OnPlayerChanged, OnRoomStatusChanged;

    /// <summary>This device has become the host, or has stopped being it.</summary>
    public event Action? OnChangedToHost, OnChangedToClient;

    /// <summary>
    /// Raised after <see cref="OnChangedToHost"/> if this device wasn't the room's host before,
    /// so that the player can be told.
    /// </summary>
    public event Action? OnNamedHost;

    public event Action? OnConnected, OnDisconnected;

    public event Action<Wolf.RoomEvent>? OnRoomEvent;

    /// <summary>A player's picture may have changed. The argument is the player's uid.</summary>
    public event Action<string>? OnProfilePicUpdated;

    /// <summary>Never null, but empty outside of a room.</summary>
    public Wolf.Settings settings { get; private set; } = new();

    /// <summary>Never null, but empty outside of a room.</summary>
    public Wolf.RoomStatus roomStatus { get; private set; } = new();

    /// <summary>The players by uid, in the order in which they joined.</summary>
    public OrderedDictionary<string, Wolf.Player> d_players { get; private set; } = [];

    public List<Wolf.RoomEvent> roomEvents { get; private set; } = [];

    /// <summary>Whether this device runs the rules.</summary>
    public bool isHost { get; private set; }

    /// <summary>The server of the current room. After leaving, the server of the last room.</summary>
    public ServerAddress server { get; private set; }

    /// <summary>The host and port of <see cref="server"/>.</summary>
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
