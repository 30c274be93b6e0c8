using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The consequences of a death: last words, a last shot, and linked deaths.
/// If a lover dies, the other lover dies too. If the wolf lady dies, the player whom she has charmed dies too.
/// Linked deaths of a night or a vote happen at once. All other consequences follow when the rules leave a state.
/// </summary>
partial class WolfRules
{
    StateSteps? DeathSteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.last_word => new(() => SendEvent(Wolf.EventID.last_word_start, Speaker.uid), UpdateState_LastWords, action =>
        {
            if (action.id == Wolf.PlayerActionID.last_word_confirm && action.uid == Speaker.uid && !room.StateFinished)
                ExpireStateIn(0);
        }),
        Wolf.StateID.hunter => ShotSteps(Wolf.EventID.hunter_start,
            Wolf.PlayerActionID.hunter_kill, Wolf.PlayerActionID.hunter_skip,
            Wolf.EventID.hunter_kill, Wolf.EventID.hunter_skip),
        Wolf.StateID.wolf_king => ShotSteps(Wolf.EventID.wolf_king_start,
            Wolf.PlayerActionID.wolf_king_kill, Wolf.PlayerActionID.wolf_king_skip,
            Wolf.EventID.wolf_king_kill, Wolf.EventID.wolf_king_skip),
        Wolf.StateID.wolf_lady_kill => LinkedDeathSteps(Wolf.EventID.wolf_lady_kill),
        Wolf.StateID.cupid_kill => LinkedDeathSteps(Wolf.EventID.cupid_kill),
        _ => null,
    };

    public override bool EnterInterrupt()
    {
        // The players wake up first, and learn who has died.
        if (roomStatus.state == Wolf.StateID.night_end)
            return false;

        var infos = room.d_playerInfos.Values;
        return Enter(Wolf.StateID.last_word, infos.FirstOrDefault(info => info.last_word))
            || Enter(Wolf.StateID.hunter, infos.FirstOrDefault(info => info.job == Wolf.JobID.hunter && CanShoot(info)))
            || Enter(Wolf.StateID.wolf_king, infos.FirstOrDefault(info => info.job == Wolf.JobID.wolf_king && CanShoot(info)))
            || infos.FirstOrDefault(info => info.is_dead && FindCharmVictim(info) != null) is { } lady
                && Enter(Wolf.StateID.wolf_lady_kill, lady, lady.other)
            || FindWidowedLover() is { } lover
                && Enter(Wolf.StateID.cupid_kill, room.PlayerInfo(lover), lover);

        bool Enter(Wolf.StateID state, Wolf.PlayerInfo? info, string? target = null)
        {
            if (info != null)
                EnterState(state, info.trigger, info.pid, target, true);
            return info != null;
        }
    }

    /// <summary>
    /// Whether a dead player still has last words or a last shot.
    /// Until then, this player must not see the secrets that dead players can see.
    /// </summary>
    public bool HasPendingTurn(Wolf.PlayerInfo info) =>
        info.last_word
        || CanShoot(info)
        || roomStatus.state is Wolf.StateID.last_word or Wolf.StateID.hunter or Wolf.StateID.wolf_king
            && roomStatus.pid == info.pid;

    static bool CanShoot(Wolf.PlayerInfo info) =>
        info is { job: Wolf.JobID.hunter or Wolf.JobID.wolf_king, is_dead: true, used_1: false }
        && info.trigger?.id is not (Wolf.EventID.witch_kill or Wolf.EventID.cupid_kill or Wolf.EventID.wolf_lady_kill);

    /// <summary>
    /// The user id of the living player who would die with the wolf lady.
    /// Null if there is none, or if her charm is used up.
    /// </summary>
    string? FindCharmVictim(Wolf.PlayerInfo info) =>
        info is { job: Wolf.JobID.wolf_lady, used_1: false } && room.IsAlive(info.other) ? info.other : null;

    /// <summary>The user id of the other lover. Null if the player isn't in love, or if the other lover is dead.</summary>
    string? FindLivingLover(string? uid)
    {
        if (roomStatus is not { cupid_link_1: { Length: > 0 } one, cupid_link_2: { Length: > 0 } two })
            return null;
        var lover = uid == one ? two
            : uid == two ? one
            : null;
        return room.IsAlive(lover) ? lover : null;
    }

    string? FindWidowedLover() =>
        new[] { roomStatus.cupid_link_2, roomStatus.cupid_link_1 }
            .Where(uid => room.PlayerInfo(uid).is_dead)
            .Select(FindLivingLover)
            .FirstOrDefault(uid => uid != null);

    /// <summary>Marks a player as dead. The caller must send the record.</summary>
    void Kill(Wolf.PlayerInfo info, Wolf.RoomEvent cause)
    {
        SetIsDead(info);
        info.trigger = cause;
    }

    void UpdateState_LastWords()
    {
        if (!IsSpeechOver)
            return;
        var speaker = Speaker;
        speaker.last_word = false;
        room.UploadPlayerInfo(speaker);
        NextStateIn(k("last_word_end"));
    }

    /// <summary>The steps for the last shot of a role that has died.</summary>
    StateSteps ShotSteps(
        Wolf.EventID startEvent,
        Wolf.PlayerActionID shootAction, Wolf.PlayerActionID skipAction,
        Wolf.EventID shotEvent, Wolf.EventID skipEvent)
    {
        return new(() => SendEvent(startEvent), UpdateShot, action =>
        {
            if (!room.StateFinished
                && action.uid == Speaker.uid
                && (action.id == skipAction || action.confirmed && IsShot(action)))
            {
                ExpireStateIn(0);
            }
        });

        bool IsShot(Wolf.PlayerAction? action) => action?.id == shootAction && room.IsAlive(action.target);

        void UpdateShot()
        {
            var shooter = Speaker;
            if (!IsDoneWaitingFor([shooter]))
                return;
            shooter.used_1 = true;
            room.UploadPlayerInfo(shooter);

            var action = room.PlayerAction(shooter.uid);
            if (IsShot(action))
            {
                roomStatus.trigger = SendEvent(shotEvent, action!.target);
                var victim = room.PlayerInfo(action.target);
                Kill(victim, roomStatus.trigger);
                room.UploadPlayerInfo(victim);
            }
            else
            {
                roomStatus.trigger = SendEvent(skipEvent);
            }

            if (!CheckWinCondition())
                NextStateIn(k($"{roomStatus.state}_end"));
        }
    }

    /// <summary>The steps for a linked death. The target of the room's status is the player who dies.</summary>
    StateSteps LinkedDeathSteps(Wolf.EventID deathEvent) => new(
        Tick: () => NextStateIn(k($"{deathEvent}_end"), checkWin: true),
        Enter: () =>
        {
            if (deathEvent == Wolf.EventID.wolf_lady_kill)
                SpendCharm(room.PlayerInfo(Wolf.JobID.wolf_lady)!);
            var victim = room.PlayerInfo(roomStatus.target);
            roomStatus.trigger = SendEvent(deathEvent, victim.uid);
            Kill(victim, roomStatus.trigger);
            victim.last_word = roomStatus.day == 1;
            room.UploadPlayerInfo(victim);
        });

    void SpendCharm(Wolf.PlayerInfo lady)
    {
        lady.used_1 = true;
        room.UploadPlayerInfo(lady);
    }

    /// <summary>
    /// Finds the player who dies with the wolf lady, if she has died this night.
    /// The caller must mark this player as dead.
    /// </summary>
    string[] CheckNightEnd_Wolf_Lady(IEnumerable<string> dead)
    {
        if (dead.Select(room.PlayerInfo).FirstOrDefault(info => FindCharmVictim(info) != null) is not { } lady)
            return [];
        SpendCharm(lady);
        room.PlayerInfo(lady.other).trigger = SendEvent(Wolf.EventID.wolf_lady_kill, lady.other);
        return [lady.other!];
    }

    string[] CheckNightEnd_Cupid(IEnumerable<string> dead)
    {
        if (dead.Select(FindLivingLover).FirstOrDefault(uid => uid != null) is not { } lover)
            return [];
        room.PlayerInfo(lover).trigger = SendEvent(Wolf.EventID.cupid_kill, lover);
        return [lover];
    }

    /// <summary>
    /// Kills the player who dies with the wolf lady, if she was voted out, and adds this player to the event.
    /// </summary>
    void CheckDayKill_Wolf_Lady(Wolf.RoomEvent ev)
    {
        foreach (var lady in ev.target!.Split(',').Select(room.PlayerInfo).Where(info => FindCharmVictim(info) != null))
        {
            SpendCharm(lady);
            KillLinkedPlayer(ev, Wolf.EventID.wolf_lady_kill, lady.other!);
        }
    }

    void CheckDayKill_Cupid(Wolf.RoomEvent ev)
    {
        foreach (var lover in ev.target!.Split(',').Select(FindLivingLover).OfType<string>())
            KillLinkedPlayer(ev, Wolf.EventID.cupid_kill, lover);
    }

    void KillLinkedPlayer(Wolf.RoomEvent ev, Wolf.EventID deathEvent, string uid)
    {
        var info = room.PlayerInfo(uid);
        Kill(info, SendEvent(deathEvent, uid));
        room.UploadPlayerInfo(info);
        ev.target += $",{uid}";
    }
}
