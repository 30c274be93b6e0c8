using Frolix.Engine;

namespace Frolix.Room;

/// <summary>
/// The one online room of the app, used again for every game. It holds the shared records, which screens read whenever they
/// refresh and never copy, and on the host's device it runs the rules. What others change is applied after each frame.
/// </summary>
public sealed partial class WolfRoom(IRoomApp app) : SharedRoom(app)
{
    /// <summary>Seconds for which a sent topic stays on its page.</summary>
    public const float k_submit_time = 1;

    public static WolfRoom Instance => FindService<WolfRoom>();

    public event Action<Wolf.PlayerEvent>? OnPlayerEvent;

    public event Action? OnPlayerInfosChanged, OnPlayerActionsChanged;

    /// <summary>The host took the room back to its lobby.</summary>
    public event Action? OnRestart;

    /// <summary>The server's clock did not answer: as good as a lost connection.</summary>
    public event Action? OnSyncTimeout;

    /// <summary>Somebody has drawn; with the board's key and a packed bucket of steps.</summary>
    public event Action<string, byte[]>? OnPlayerBucket;

    /// <summary>The server has no room for what this player draws; with the board's key.</summary>
    public event Action<string>? OnPlayerBucketRefused;

    /// <summary>With the new room's id.</summary>
    public event Action<string>? OnHosted;

    /// <summary>This player has come into a room, or back into it, and its records are there.</summary>
    public event Action? OnJoined;

    // By uid, in the order in which they came.
    public OrderedDictionary<string, Wolf.PlayerInfo> d_playerInfos { get; private set; } = [];
    public OrderedDictionary<string, Wolf.PlayerAction> d_playerActions { get; private set; } = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        OnPlayerChanged += RemoveArrivedLatecomers;
        OnChangedToHost += RemoveArrivedLatecomers;
        Platform.Current.SleepChanged += OnSuspended;
    }

    protected override void OnStep()
    {
        RunRules();
        SyncTime();
        UpdateRemote();
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        Platform.Current.SleepChanged -= OnSuspended;
    }
}
