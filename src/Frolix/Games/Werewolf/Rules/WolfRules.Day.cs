using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A werewolf day. All living players speak one after another, and then vote. During a speech,
/// the room's status contains the speaker's seat, and its target contains the seats of all speakers in their order.
/// A knight or a wolf can end the day during a speech.
/// </summary>
partial class WolfRules
{
    /// <summary>The seat in the room's status while no player speaks and all vote.</summary>
    public const int NoSpeaker = -1;

    StateSteps? DaySteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.day_start => new(EnterState_DayStart, Tick: () =>
            NextStateIn(k("day_start_end") + k("day_start_open_eyes"), checkWin: true)),
        Wolf.StateID.day => new(EnterState_Day, UpdateState_Day, UpdateStateAction_Day),
        Wolf.StateID.day_resolve => new(EnterState_DayResolve, UpdateState_DayResolve, UpdateStateAction_DayResolve),
        Wolf.StateID.day_end => new(EnterState_DayEnd, Act: UpdateStateAction_DayEnd),
        _ => null,
    };

    void EnterState_DayStart()
    {
        roomStatus.day++;
        SetStepStart(k("day_start_open_eyes"));
    }

    void EnterState_Day()
    {
        SendEvent(Wolf.EventID.day_start);
        var seats = FromRandomStart(room.Alive().Select(info => info.pid).Order());
        if (seats.Length == 0)
            return;

        roomStatus.pid = seats[0];
        roomStatus.target = string.Join(',', seats);
        SendEvent(Wolf.EventID.day_speak, Speaker.uid);

        // Before the first speech, the screens show the muted player, and then a moving light chooses the speaker.
        var muted = room.IsAlive(roomStatus.elder_muted) ? k("day_speak_muted") : 0;
        SetStepStart(muted);
        roomStatus.extra_round_time = 1000 * (muted + k("day_speak_draw"));
    }

    void UpdateState_Day()
    {
        if (roomStatus.pid == NoSpeaker)
        {
            if (IsDoneWaitingFor(PlayersWithoutVote(Wolf.PlayerActionID.day_vote, room.Alive())))
                CountDayVote();
            return;
        }

        var speaker = Speaker;
        if (speaker.is_dead)
            EndSpeech(k("day_speak_end_knight_death"), speaker.trigger!);
        else if (IsSpeechOver && (!IsChoosingOpponent(speaker) || room.IsAbsent(speaker.uid)))
            EndSpeech(k("day_speak_end_person"), new());
    }

    /// <summary>Continues with the next living speaker, or with the vote.</summary>
    void EndSpeech(int pause, Wolf.RoomEvent trigger)
    {
        var order = RoomTargetsInOrder();
        var next = order.Skip(order.IndexOf(roomStatus.pid) + 1).FirstOrDefault(seat => room.IsAlive(room.UID(seat)), NoSpeaker);
        if (next == NoSpeaker)
            SendEvent(Wolf.EventID.day_vote);
        else
            SendEvent(Wolf.EventID.day_speak, room.UID(next));
        EnterStateIn(pause, Speaker.is_dead, Wolf.StateID.day, trigger: trigger, pid: next, target: roomStatus.target);
    }

    void UpdateStateAction_Day(Wolf.PlayerAction action)
    {
        if (roomStatus.state_ended || UpdateStateAction_Day_Knight(action))
            return;

        var speaker = Speaker;
        var speaks = action.uid == speaker.uid && !speaker.is_dead;
        if (speaks && action.id == Wolf.PlayerActionID.wolf_suicide && Wolf.Helper.CanSuicideWolf(speaker.job))
        {
            KillAndEndSpeeches(speaker, SendEvent(Wolf.EventID.wolf_suicide, speaker.uid), k("day_vote_end_non_skip"));
            return;
        }

        if (room.StateFinished)
            return;
        var hasSpoken = speaks && action.id == Wolf.PlayerActionID.day_speak_confirm;
        var haveAllVoted = roomStatus.pid == NoSpeaker
            && PlayersWithoutVote(Wolf.PlayerActionID.day_vote, room.Alive()).Length == 0;
        if (hasSpoken || haveAllVoted)
            ExpireStateIn(0);
    }

    /// <summary>Kills a wolf during a speech. The remaining speeches and the vote are skipped.</summary>
    void KillAndEndSpeeches(Wolf.PlayerInfo wolf, Wolf.RoomEvent cause, int pause)
    {
        Kill(wolf, cause);
        wolf.reveal = Wolf.JobID.bad;
        room.UploadPlayerInfo(wolf);
        NextStateIn(pause, checkWin: true, trigger: cause);
    }

    /// <summary>
    /// Once a game, the knight can reveal the role and then challenge a player.
    /// If this player is a wolf, the wolf dies. If not, the knight dies.
    /// </summary>
    /// <returns>False if the action isn't part of the challenge.</returns>
    bool UpdateStateAction_Day_Knight(Wolf.PlayerAction action)
    {
        if (Speaker is not { job: Wolf.JobID.knight, is_dead: false } knight || knight.uid != action.uid)
            return false;
        if (action.id == Wolf.PlayerActionID.knight_reveal && !knight.used_1)
        {
            SendEvent(Wolf.EventID.knight_reveal, knight.uid);
            knight.reveal = Wolf.JobID.knight;
            knight.used_1 = true;
            room.UploadPlayerInfo(knight);
            return true;
        }

        if (action.id != Wolf.PlayerActionID.knight_spot || !HasRevealedToday(knight) || !room.IsAlive(action.target))
            return false;
        var target = room.PlayerInfo(action.target);
        if (Wolf.Helper.IsWolf(target.job, knight.job))
        {
            KillAndEndSpeeches(target, SendEvent(Wolf.EventID.knight_kill, target.uid), k("day_speak_end_knight_kill"));
            return true;
        }

        Kill(knight, SendEvent(Wolf.EventID.knight_death, target.uid));
        target.reveal = Wolf.JobID.good;
        room.UploadPlayerInfo(knight);
        room.UploadPlayerInfo(target);
        return true;
    }

    /// <summary>Whether the speaker is a knight who has revealed the role, but hasn't challenged a player yet.</summary>
    bool IsChoosingOpponent(Wolf.PlayerInfo speaker) =>
        room.PlayerAction(speaker.uid)?.id == Wolf.PlayerActionID.knight_reveal && HasRevealedToday(speaker);

    bool HasRevealedToday(Wolf.PlayerInfo speaker) => room.RoomEventTarget(Wolf.EventID.knight_reveal, -1) == speaker.uid;

    void EnterState_DayEnd()
    {
        roomStatus.elder_muted = "";
        roomStatus.cupid_link_1 = roomStatus.cupid_link_2 = "";
    }

    /// <summary>The host decides when night falls.</summary>
    void UpdateStateAction_DayEnd(Wolf.PlayerAction action)
    {
        if (action.id == Wolf.PlayerActionID.next_night && action.uid == roomStatus.host)
            NextState();
    }
}
