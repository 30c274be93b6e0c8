using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The vote of a werewolf day, and the run-off after a tie.
/// The event with the result contains the votes, and a second event with the players who have died.
/// </summary>
partial class WolfRules
{
    /// <summary>Writes the seats of the voters by their choice, as JSON.</summary>
    static string WriteVoteGraph(IEnumerable<(int Seat, string Choice)> votes) =>
        Json.Write(votes
            .GroupBy(vote => vote.Choice, vote => vote.Seat)
            .ToDictionary(votes => votes.Key, votes => votes.ToList()));

    Wolf.PlayerInfo[] PlayersWithoutVote(Wolf.PlayerActionID vote, IEnumerable<Wolf.PlayerInfo> voters) =>
        [.. voters.Where(info => room.PlayerAction(info.uid)?.id != vote)];

    void CountDayVote()
    {
        SetStepStart(k("day_vote_announce"));
        var (graph, leaders) = CountVotes(Wolf.PlayerActionID.day_vote, room.Alive(), room.IsAlive);
        if (leaders is [var executed])
        {
            Execute(Wolf.EventID.day_result, graph, Wolf.EventID.day_kill, executed, "day_vote_end_non_skip");
        }
        else if (leaders.Length > 0 && leaders.Length < room.Alive().Count)
        {
            var tied = string.Join(',', leaders.Select(room.PID));
            var result = SendEvent(Wolf.EventID.day_result, graph, next: room.CreateRoomEvent(Wolf.EventID.day_draw, tied, null));
            EnterStateIn(k("day_vote_end_non_skip"), false, Wolf.StateID.day_resolve, trigger: result, target: tied);
        }
        else
        {
            var outcome = room.CreateRoomEvent(leaders.Length == 0 ? Wolf.EventID.day_skip : Wolf.EventID.day_draw_all, null, null);
            NextStateIn(k("day_vote_end_skip"), trigger: SendEvent(Wolf.EventID.day_result, graph, next: outcome));
        }
    }

    /// <summary>Players who haven't chosen anyone abstain.</summary>
    (string Graph, string[] Leaders) CountVotes(
        Wolf.PlayerActionID id, IEnumerable<Wolf.PlayerInfo> voters, Predicate<string> isCandidate)
    {
        var order = room.d_playerActions.Keys.ToList();
        var votes = voters.OrderBy(info => (uint)order.IndexOf(info.uid))
            .Select(info => (Seat: info.pid, Choice: ChoiceOf(info)))
            .Where(vote => vote.Choice.Length == 0 || isCandidate(vote.Choice))
            .ToArray();
        return (WriteVoteGraph(votes), MostVoted(votes.Select(vote => vote.Choice).Where(choice => choice.Length > 0)));

        string ChoiceOf(Wolf.PlayerInfo voter) =>
            room.PlayerAction(voter.uid) is { target: { } target } vote && vote.id == id ? target : "";
    }

    void Execute(Wolf.EventID resultEvent, string graph, Wolf.EventID deathEvent, string uid, string pauseKey)
    {
        var info = room.PlayerInfo(uid);
        var outcome = room.CreateRoomEvent(deathEvent, uid, null);
        Kill(info, outcome);
        info.last_word = true;
        CheckDayKill_Wolf_Lady(outcome);
        CheckDayKill_Cupid(outcome);
        room.UploadPlayerInfo(info);

        // The outcome must contain all deaths before it is sent.
        var trigger = SendEvent(resultEvent, graph, next: outcome);
        NextStateIn(k(outcome.target == uid ? pauseKey : $"{pauseKey}_multiple"), checkWin: true, trigger: trigger);
    }

    /// <summary>The tied players speak again, in the order of their seats.</summary>
    void EnterState_DayResolve()
    {
        SendEvent(Wolf.EventID.resolve_start, roomStatus.target);
        roomStatus.pid = RoomTargets()[0];
        SendEvent(Wolf.EventID.resolve_speak, Speaker.uid);
    }

    void UpdateState_DayResolve()
    {
        if (roomStatus.pid == NoSpeaker)
        {
            if (IsDoneWaitingFor(PlayersWithoutVote(Wolf.PlayerActionID.resolve_vote, ResolveVoters())))
                CountResolveVote();
        }
        else if (IsSpeechOver)
        {
            roomStatus.state_start = room.GameNow;
            roomStatus.state_end = 0;
            roomStatus.pid = RoomTargets().FirstOrDefault(seat => seat > roomStatus.pid, NoSpeaker);
            room.UploadRoomStatus(roomStatus);
            if (roomStatus.pid == NoSpeaker)
                SendEvent(Wolf.EventID.resolve_vote);
            else
                SendEvent(Wolf.EventID.resolve_speak, Speaker.uid);
        }
    }

    void UpdateStateAction_DayResolve(Wolf.PlayerAction action)
    {
        if (room.StateFinished)
            return;
        var isOver = roomStatus.pid == NoSpeaker
            ? PlayersWithoutVote(Wolf.PlayerActionID.resolve_vote, ResolveVoters()).Length == 0
            : action.id == Wolf.PlayerActionID.resolve_speak_confirm && action.uid == Speaker.uid;
        if (isOver)
            ExpireStateIn(0);
    }

    IEnumerable<Wolf.PlayerInfo> ResolveVoters() => room.Alive().Where(info => !RoomTargets().Contains(info.pid));

    /// <summary>After another tie there is no second run-off.</summary>
    void CountResolveVote()
    {
        SetStepStart(k("day_resolve_announce"));
        var (graph, leaders) = CountVotes(
            Wolf.PlayerActionID.resolve_vote, ResolveVoters(),
            uid => RoomTargets().Contains(room.PID(uid)));
        if (leaders is [var executed])
        {
            Execute(Wolf.EventID.resolve_result, graph, Wolf.EventID.resolve_kill, executed, "day_resolve_end_non_tie");
        }
        else
        {
            var outcome = room.CreateRoomEvent(Wolf.EventID.resolve_tie, null, null);
            NextStateIn(k("day_resolve_end_tie"), trigger: SendEvent(Wolf.EventID.resolve_result, graph, next: outcome));
        }
    }
}
