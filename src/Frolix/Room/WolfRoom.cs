using Frolix.Engine;

namespace Frolix.Room;

/// <summary>
/// The app's only game room, which is used again for every game.
/// It contains the shared records. Screens read them at each refresh instead of copying them.
/// On the host's device it also runs the rules. Changes by others are applied after each frame.
/// </summary>
public sealed partial class WolfRoom(IRoomApp app) : SharedRoom(app)
{
    /// <summary>
    /// Seconds between the time limit for the players and the end of the turn, so that all texts and drawings arrive.
    /// </summary>
    public const float k_submit_time = 1;

    public static WolfRoom Instance => FindService<WolfRoom>();

    public event Action<Wolf.PlayerEvent>? OnPlayerEvent;

    public event Action? OnPlayerInfosChanged, OnPlayerActionsChanged;

    /// <summary>The host has taken everybody back to the lobby.</summary>
    public event Action? OnRestart;

    /// <summary>The server hasn't responded to a clock synchronisation. Screens treat that as a lost connection.</summary>
    public event Action? OnSyncTimeout;

    /// <summary>Another player has drawn. The arguments are the board's key and a packed bucket of steps.</summary>
    public event Action<string, byte[]>? OnPlayerBucket;

    /// <summary>The server has no more memory for this player's drawing. The argument is the board's key.</summary>
    public event Action<string>? OnPlayerBucketRefused;

    /// <summary>This player has created a room. The argument is its code.</summary>
    public event Action<string>? OnHosted;

    /// <summary>This player has joined a room or returned to it, and its records have arrived.</summary>
    public event Action? OnJoined;

    // The keys of both are uids.
    public OrderedDictionary<string, Wolf.PlayerInfo> d_playerInfos { get; private set; } = [];
    public OrderedDictionary<string, Wolf.PlayerAction> d_playerActions { get; private set; } = [];

    protected override void OnCreate()
    {
        base.OnCreate();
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
