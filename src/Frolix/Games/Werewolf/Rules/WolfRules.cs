using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The rules of werewolf. In the moderated game they only deal the roles. In the full game they lead through nights
/// and days. A day has the same number as the night after it, and the first night is 1.
/// </summary>
sealed partial class WolfRules(WolfRoom room) : GameRules(room)
{
    /// <summary>
    /// The target of a vote if a wolf wants to kill no player. An empty target means that the wolf hasn't decided.
    /// </summary>
    public const string NoVictim = "empty";

    /// <summary>The maximum number of heroes that the app suggests.</summary>
    public const int kAvailableGods = 5;

    public static readonly IReadOnlyList<Wolf.JobID> kAvailableGodsList = Roles.SpecialJobs(wolves: false);

    /// <summary>If no player can act in a turn, it lasts for up to this many seconds, as if a player were thinking.</summary>
    const int MaxThinkingTime = 14;

    /// <summary>How late a state may end before the game counts as frozen.</summary>
    const long MaxDelayMilliseconds = 3000;

    /// <summary>Does nothing if the number of chosen roles is wrong, or if the moderator isn't the host.</summary>
    public override void StartGame(Dictionary<string, int>? lastSeats)
    {
        if (!CanStart())
            return;
        BeginGame(WolfLoop(), suspendable: true);
        AssignJobs(lastSeats);
        NextState();
    }

    public override StateSteps? Steps(Wolf.StateID state) =>
        DealSteps(state)
        ?? NightSteps(state)
        ?? RoleSteps(state)
        ?? DaySteps(state)
        ?? DeathSteps(state)
        ?? SheriffSteps(state)
        ?? EndSteps(state);

    public override bool IsStateSkippable(Wolf.StateID state) => state switch
    {
        // No player has been voted out yet.
        Wolf.StateID.night_gravekeeper => roomStatus.day == 1,
        Wolf.StateID.choose_seat or Wolf.StateID.choose_card => roomStatus.day > 1,
        _ => false,
    };

    public override bool IsHostAction(Wolf.PlayerActionID action) =>
        action is Wolf.PlayerActionID.assign_seat_done or Wolf.PlayerActionID.assign_card_done or Wolf.PlayerActionID.next_night;

    /// <summary>Whether a speech, a vote or a turn at night lasts longer than its time limit allows.</summary>
    public override bool IsFrozen()
    {
        if (settings.game != Wolf.GameID.wolf || room.StateExpired || UpdatingKnight())
            return false;
        if (roomStatus.state is Wolf.StateID.choose_seat or Wolf.StateID.choose_card or Wolf.StateID.day_end)
            return false;

        var hasSpeeches = roomStatus.state is Wolf.StateID.day or Wolf.StateID.day_resolve
            or Wolf.StateID.sheriff_speak or Wolf.StateID.sheriff_resolve_speak;
        // If no seat is speaking, the players are voting. Last words are always a speech.
        var isSpeech = roomStatus.state == Wolf.StateID.last_word || hasSpeeches && roomStatus.pid != NoSpeaker;
        return isSpeech
            ? !room.IsSpeakNoTimeLimit && room.TimeLeft_Speak < -MaxDelayMilliseconds
            : !room.IsActionNoTimeLimit && room.TimeLeft < -MaxDelayMilliseconds;
    }

    /// <summary>
    /// The players who would get a role if the game began now. Disconnected players and the moderator get none.
    /// </summary>
    public Wolf.Player[] Players() => [.. room.d_players.Values.Where(player => !player.disconnected && GetsRole(player))];

    /// <summary>How many roles the host should choose. Players who have lost the connection for a moment count too.</summary>
    public int ExpectedPlayerCount => room.ActivePlayers().Count(GetsRole);

    bool GetsRole(Wolf.Player player) => !IsModerated || player.uid != Moderator;

    /// <summary>Whether the number of chosen roles is right, and the chosen moderator is the host.</summary>
    public bool CanStart() => (!IsModerated || roomStatus.host == Moderator) && CreateDeck()?.Count == Players().Length;

    public int AliveWolves() => room.Alive().Count(info => Wolf.Helper.IsWolf(info.job));

    /// <summary>The seats in the target of the room's status, in ascending order.</summary>
    public List<int> RoomTargets() => [.. RoomTargetsInOrder().Order()];

    /// <summary>The seats in the target of the room's status, in the order of their turns.</summary>
    public List<int> RoomTargetsInOrder() =>
    [
        .. (roomStatus.target ?? "").Split(',')
            .Select(part => int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out var pid) ? pid : 0),
    ];

    /// <summary>Whether the speaker is a knight who has revealed the role or has just challenged a player.</summary>
    public bool UpdatingKnight() =>
        roomStatus.state == Wolf.StateID.day
        && room.PlayerAction(room.UID(roomStatus.pid))?.id is Wolf.PlayerActionID.knight_reveal or Wolf.PlayerActionID.knight_spot;

    public bool IsMuted(string uid) => uid == roomStatus.elder_muted;

    List<Wolf.StateID> WolfLoop()
    {
        if (settings.game == Wolf.GameID.wolf_simple)
            return [Wolf.StateID.choose_card, Wolf.StateID.simple];

        // The wolves always have a turn, even if the only wolf is a gargoyle.
        var turns = Roles.NightRoles
            .Where(role => role.Job == Wolf.JobID.wolf || role.IsIn(settings))
            .SelectMany(role => role.NightStates);
        return
        [
            Wolf.StateID.choose_seat, Wolf.StateID.choose_card,
            Wolf.StateID.night_start, .. turns,
            .. settings.b_sheriff ? [Wolf.StateID.sheriff_enter] : (Wolf.StateID[])[],
            Wolf.StateID.night_end,
            Wolf.StateID.day_start, Wolf.StateID.day, Wolf.StateID.day_end,
        ];
    }

    Wolf.RoomEvent SendEvent(Wolf.EventID id, string? target = null, int number = 0, Wolf.RoomEvent? next = null)
    {
        var roomEvent = room.CreateRoomEvent(id, target, next);
        roomEvent.param_int = number;
        room.UploadRoomEvent(roomEvent);
        return roomEvent;
    }

    Wolf.PlayerInfo Speaker => room.PlayerInfo(room.UID(roomStatus.pid));

    /// <summary>
    /// Whether the speech is over.
    /// The time to wait for an absent speaker begins after the screens have shown who speaks first.
    /// </summary>
    bool IsSpeechOver =>
        IsDoneWaitingFor(
            room.TimeElasped < roomStatus.extra_round_time ? [] : [Speaker],
            room.IsFinishedSpeak, settings.speak_time);

    /// <summary>
    /// If no player can act in a turn at night, it lasts as long as if a player were thinking.
    /// The whole table hears how long turns last, so a short turn would reveal that the role is dead
    /// or its player is absent. A player who returns in time gets the normal time again.
    /// </summary>
    void PretendToThink(IReadOnlyCollection<Wolf.PlayerInfo> players)
    {
        if (players.All(info => room.IsAbsent(info.uid)))
            ExpireStateIn(players.Count > 0 ? MaxThinkingTime : JUtils.Random.Next(5, MaxThinkingTime + 1));
    }

    /// <summary>
    /// At night, gives up on all absent players, even on players without a turn.
    /// Otherwise the waiting times in the morning would reveal who had a turn.
    /// </summary>
    protected override void StopWaitingFor(IEnumerable<Wolf.PlayerInfo> awaited) =>
        base.StopWaitingFor((NightSteps(roomStatus.state) ?? RoleSteps(roomStatus.state)) == null
            ? awaited
            : room.d_playerInfos.Values);

    /// <summary>
    /// How many seconds to wait until the state has lasted for the minimum time and a random extra time.
    /// This hides how fast a player was.
    /// </summary>
    float ElapsedDelay(float min)
    {
        int from = k("add_elapse_min"), to = k("add_elapse_max");
        return Math.Max(0, min + (from < to ? JUtils.Random.Next(from, to) : from) - room.TimeElasped * .001f);
    }
}
