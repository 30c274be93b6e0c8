using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Werewolf. Either the app only deals and the host moderates, or the rules lead through nights and days.
/// A day and the night after it share one number; the first night is 1.
/// </summary>
sealed partial class WolfRules(WolfRoom room) : GameRules(room)
{
    /// <summary>Whom a vote names when it is for nobody on purpose; an empty text is no decision.</summary>
    public const string NoVictim = "empty";

    /// <summary>The most god roles that are suggested, and those that are offered.</summary>
    public const int kAvailableGods = 5;

    public static readonly IReadOnlyList<Wolf.JobID> kAvailableGodsList = Roles.SpecialJobs(wolves: false);

    /// <summary>Seconds for which somebody may seem to think in a turn that is no longer than others.</summary>
    const int MaxThinkingTime = 14;

    /// <summary>Milliseconds by which a state may be late.</summary>
    const long MaxDelayMilliseconds = 3000;

    /// <summary>Does nothing when the chosen roles are not as many as the players.</summary>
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
        // Nobody has been executed yet.
        Wolf.StateID.night_gravekeeper => roomStatus.day == 1,
        Wolf.StateID.choose_seat or Wolf.StateID.choose_card => roomStatus.day > 1,
        _ => false,
    };

    public override bool IsHostAction(Wolf.PlayerActionID action) =>
        action is Wolf.PlayerActionID.assign_seat_done or Wolf.PlayerActionID.assign_card_done or Wolf.PlayerActionID.next_night;

    /// <summary>A speech or a vote that has a time limit.</summary>
    public override bool IsFrozen()
    {
        if (settings.game != Wolf.GameID.wolf || room.StateExpired || UpdatingKnight())
            return false;
        if (roomStatus.state is Wolf.StateID.choose_seat or Wolf.StateID.choose_card or Wolf.StateID.day_end)
            return false;

        var hasSpeeches = roomStatus.state is Wolf.StateID.day or Wolf.StateID.day_resolve
            or Wolf.StateID.sheriff_speak or Wolf.StateID.sheriff_resolve_speak;
        // With nobody's seat, all but the last words are votes.
        var isSpeech = roomStatus.state == Wolf.StateID.last_word || hasSpeeches && roomStatus.pid != NoSpeaker;
        return isSpeech
            ? !room.IsSpeakNoTimeLimit && room.TimeLeft_Speak < -MaxDelayMilliseconds
            : !room.IsActionNoTimeLimit && room.TimeLeft < -MaxDelayMilliseconds;
    }

    /// <summary>Those who would get a role if the game began now: whoever is gone by then gets none, nor does the moderator.</summary>
    public Wolf.Player[] Players() => [.. room.d_players.Values.Where(player => !player.disconnected && GetsRole(player))];

    /// <summary>How many the host starts to choose roles for: who is away for a moment counts too.</summary>
    public int ExpectedPlayerCount => room.ActivePlayers().Count(GetsRole);

    bool GetsRole(Wolf.Player player) => !IsModerated || player.uid != Moderator;

    /// <summary>The chosen roles are as many as the players, and whoever was chosen moderates.</summary>
    public bool CanStart() => (!IsModerated || roomStatus.host == Moderator) && HasRolesFor(Players().Length);

    public bool HasRolesFor(int playerCount) => CreateDeck()?.Count == playerCount;

    public int AliveWolves() => room.Alive().Count(info => Wolf.Helper.IsWolf(info.job));

    /// <summary>The seats that the state is about, from the lowest.</summary>
    public List<int> RoomTargets() => [.. RoomTargetsInOrder().Order()];

    /// <summary>The same as they take their turns.</summary>
    public List<int> RoomTargetsInOrder() =>
    [
        .. (roomStatus.target ?? "").Split(',')
            .Select(part => int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out var pid) ? pid : 0),
    ];

    /// <summary>The knight is about to fight the speaker's doubters.</summary>
    public bool UpdatingKnight() =>
        roomStatus.state == Wolf.StateID.day
        && room.PlayerAction(room.UID(roomStatus.pid))?.id is Wolf.PlayerActionID.knight_reveal or Wolf.PlayerActionID.knight_spot;

    public bool IsMuted(string uid) => uid == roomStatus.elder_muted;

    List<Wolf.StateID> WolfLoop()
    {
        if (settings.game == Wolf.GameID.wolf_simple)
            return [Wolf.StateID.choose_card, Wolf.StateID.simple];

        // The wolves are called even when only a gargoyle is left of them.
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

    /// <summary>Makes an event and sends it.</summary>
    Wolf.RoomEvent SendEvent(Wolf.EventID id, string? target = null, int number = 0, Wolf.RoomEvent? next = null)
    {
        var roomEvent = room.CreateRoomEvent(id, target, next);
        roomEvent.param_int = number;
        room.UploadRoomEvent(roomEvent);
        return roomEvent;
    }

    Wolf.PlayerInfo Speaker => room.PlayerInfo(room.UID(roomStatus.pid));

    /// <summary>The wait for a speaker who is gone begins once the screens have drawn who it is.</summary>
    bool IsSpeechOver =>
        IsDoneWaitingFor(room.TimeElasped < roomStatus.extra_round_time ? [] : [Speaker], room.IsFinishedSpeak, settings.speak_time);

    /// <summary>
    /// Turns at night whose players are all dead, gone or were never dealt last as long as if somebody thought about it:
    /// the whole table hears how long they are. Who comes back in time has the own time again.
    /// </summary>
    void PretendToThink(IReadOnlyCollection<Wolf.PlayerInfo> players)
    {
        if (players.All(info => room.IsAbsent(info.uid)))
            ExpireStateIn(players.Count > 0 ? MaxThinkingTime : JUtils.Random.Next(5, MaxThinkingTime + 1));
    }

    /// <summary>
    /// At night all who are gone: in the morning everybody sees for how long each is waited for,
    /// which would tell who was called.
    /// </summary>
    protected override void StopWaitingFor(IEnumerable<Wolf.PlayerInfo> awaited) =>
        base.StopWaitingFor((NightSteps(roomStatus.state) ?? RoleSteps(roomStatus.state)) == null ? awaited : room.d_playerInfos.Values);

    /// <summary>
    /// Seconds to wait until the state has lasted this long and a little more,
    /// so that nobody can tell how fast a player was.
    /// </summary>
    float ElapsedDelay(float min)
    {
        int from = k("add_elapse_min"), to = k("add_elapse_max");
        return Math.Max(0, min + (from < to ? JUtils.Random.Next(from, to) : from) - room.TimeElasped * .001f);
    }
}
