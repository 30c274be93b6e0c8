using Frolix.Framework;
using Frolix.Games.Werewolf;

namespace Frolix.Room;

/// <summary>
/// Werewolf. Either the app only deals and the host moderates, or the rules lead through nights and days. A day and the night
/// after it share one number; the first night is 1.
/// </summary>
partial class WolfRoom
{
    /// <summary>Whom a vote names when it is for nobody on purpose; an empty text is no decision.</summary>
    public const string NoVictim = "empty";

    /// <summary>The most god roles that are suggested, and those that are offered.</summary>
    public const int kAvailableGods = 5;

    public static readonly IReadOnlyList<Wolf.JobID> kAvailableGodsList = Roles.Special(wolves: false);

    /// <summary>The host runs the game at the table and has no role.</summary>
    bool IsModerated => settings.b_simple || settings.game == Wolf.GameID.wolf_simple;

    /// <summary>
    /// Moderates the running game at this device. Whoever runs the rules while the moderator is away still has a role, and must not see
    /// those of the others.
    /// </summary>
    public bool IsModerator => IsModerated && roomStatus.main_host == self_uid;

    /// <summary>Those who would get a role if the game began now: whoever is gone by then gets none, nor does the moderator.</summary>
    public Wolf.Player[] Wolf_Players() => [.. d_players.Values.Where(player => !player.disconnected && !(IsModerated && player.uid == roomStatus.host))];

    /// <summary>The chosen roles are as many as the players.</summary>
    public bool Wolf_CanStart() => WolfDeck()?.Count == Wolf_Players().Length;

    /// <summary>Who stands in for the moderator gives the room back as soon as that player is there again.</summary>
    public void MakeWayForModerator()
    {
        if (isHost && IsModerated && !IsModerator && roomStatus.main_host is { } moderator)
            TransferHost(moderator);
    }

    void AddRules_Wolf()
    {
        games[Wolf.GameID.wolf_simple] = new(StartGame_Wolf, CheckWin: CheckWinCondition);
        games[Wolf.GameID.wolf] = games[Wolf.GameID.wolf_simple];
        AddStates_WolfDeal();
        AddStates_WolfNight();
        AddStates_WolfRoles();
        AddStates_WolfDay();
        AddStates_WolfVote();
        AddStates_WolfDeaths();
        AddStates_WolfSheriff();
        AddStates_WolfEnd();
    }

    /// <summary>Does nothing when the chosen roles are not as many as the players.</summary>
    void StartGame_Wolf(Dictionary<string, int>? lastSeats)
    {
        if (!Wolf_CanStart())
            return;
        BeginGame(WolfLoop(), suspendable: true);
        AssignJobs(lastSeats);
        NextState();
    }

    List<Wolf.StateID> WolfLoop()
    {
        if (settings.game == Wolf.GameID.wolf_simple)
            return [Wolf.StateID.choose_card, Wolf.StateID.simple];
        // The wolves are called even when only a gargoyle is left of them.
        var turns = Roles.AtNight.Where(role => role.Job == Wolf.JobID.wolf || role.IsIn(settings)).SelectMany(role => role.Turns);
        return
        [
            Wolf.StateID.choose_seat, Wolf.StateID.choose_card, Wolf.StateID.night_start, .. turns, .. settings.b_sheriff ? [Wolf.StateID.sheriff_enter] : (Wolf.StateID[])[],
            Wolf.StateID.night_end, Wolf.StateID.day_start, Wolf.StateID.day, Wolf.StateID.day_end,
        ];
    }

    /// <summary>Makes an event and sends it.</summary>
    Wolf.RoomEvent Report(Wolf.EventID id, string? target = null, int number = 0, Wolf.RoomEvent? next = null)
    {
        var roomEvent = CreateRoomEvent(id, target, next);
        roomEvent.param_int = number;
        UploadRoomEvent(roomEvent);
        return roomEvent;
    }

    /// <summary>Takes part in the game and has not died.</summary>
    bool IsAlive(string? uid) => d_playerInfos.TryGetValue(uid ?? "", out var info) && !info.is_dead;

    Wolf.PlayerInfo Speaker => PlayerInfo(UID(roomStatus.pid));

    /// <summary>The time to act is over, or only those who are gone could still do something.</summary>
    bool IsOverFor(IEnumerable<Wolf.PlayerInfo> awaited) => HasFinishedAction || IsActionNoTimeLimit && HasWaitedForAbsent(awaited);

    bool IsSpeechOver => IsFinishedSpeak || IsSpeakNoTimeLimit && HasWaitedForAbsent([Speaker]);

    /// <summary>Turns whose player is dead or was never dealt last as long as if somebody thought about it.</summary>
    void PretendToThink() => ExpireStateIn(JUtils.Random.Next(5, 15));
}
