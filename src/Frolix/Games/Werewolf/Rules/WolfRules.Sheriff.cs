using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The optional election of a sheriff at the end of each night. The candidates speak one after another,
/// and the others vote. After a tie, the tied candidates speak again before a second vote.
/// A speaker who stays in the race ends the speech with an action that lasts until the vote.
/// </summary>
partial class WolfRules
{
    StateSteps? SheriffSteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.sheriff_enter => new(() => SendEvent(Wolf.EventID.sheriff_enter_start), UpdateState_SheriffEnter, action =>
        {
            if (!room.StateFinished && PlayersWithoutVote(Wolf.PlayerActionID.sheriff_enter, room.d_playerInfos.Values).Length == 0)
                ExpireStateIn(0);
        }),
        Wolf.StateID.sheriff_speak or Wolf.StateID.sheriff_vote => ElectionSteps(state,
            Wolf.StateID.sheriff_speak, Wolf.EventID.sheriff_speak_start, Wolf.PlayerActionID.sheriff_next,
            Wolf.StateID.sheriff_vote, Wolf.PlayerActionID.sheriff_vote, Wolf.EventID.sheriff_vote_result),
        Wolf.StateID.sheriff_resolve_speak or Wolf.StateID.sheriff_resolve_vote => ElectionSteps(state,
            Wolf.StateID.sheriff_resolve_speak, Wolf.EventID.sheriff_resolve_speak_start, Wolf.PlayerActionID.sheriff_resolve_next,
            Wolf.StateID.sheriff_resolve_vote, Wolf.PlayerActionID.sheriff_resolve_vote, Wolf.EventID.sheriff_resolve_vote_result),
        _ => null,
    };

    /// <summary>A player who doesn't answer isn't a candidate.</summary>
    void UpdateState_SheriffEnter()
    {
        if (!IsDoneWaitingFor(PlayersWithoutVote(Wolf.PlayerActionID.sheriff_enter, room.d_playerInfos.Values)))
            return;

        var seats = room.d_playerActions.Values
            .Where(action => action is { id: Wolf.PlayerActionID.sheriff_enter, param_int: 1 })
            .Select(action => room.PID(action.uid))
            .ToArray();
        if (seats.Length == 0)
        {
            NextStateIn(k("sheriff_enter_end_none"), trigger: SendEvent(Wolf.EventID.sheriff_enter_none));
        }
        else if (seats.Length == room.d_playerInfos.Count)
        {
            NextStateIn(k("sheriff_enter_end_all"), trigger: SendEvent(Wolf.EventID.sheriff_enter_all));
        }
        else
        {
            var order = string.Join(',', FromRandomStart(seats));
            EnterState(
                Wolf.StateID.sheriff_speak, SendEvent(Wolf.EventID.sheriff_enter_next, order),
                target: order, clearActions: false);
        }
    }

    /// <summary>The steps for the candidates' speeches and the vote.</summary>
    StateSteps ElectionSteps(
        Wolf.StateID state,
        Wolf.StateID speechState, Wolf.EventID startEvent, Wolf.PlayerActionID stayAction,
        Wolf.StateID voteState, Wolf.PlayerActionID voteAction, Wolf.EventID resultEvent)
    {
        var isFirst = speechState == Wolf.StateID.sheriff_speak;
        if (state == speechState)
            return new(BeginSpeeches, EndSpeech, EndSpeechEarly);
        return new(Tick: EndVote, Act: action =>
        {
            if (!room.StateFinished && PlayersWithoutVote(voteAction, Voters()).Length == 0)
                ExpireStateIn(0);
        });

        void BeginSpeeches()
        {
            if (isFirst)
                roomStatus.extra_round_time = 1000 * (k("day_speak_draw_time") + k("day_speak_draw"));
            roomStatus.pid = RoomTargetsInOrder()[0];
            SendEvent(startEvent);
        }

        void EndSpeechEarly(Wolf.PlayerAction action)
        {
            var speaker = Speaker;
            if (room.StateFinished || action.uid != speaker.uid)
                return;
            if (action.id == Wolf.PlayerActionID.wolf_suicide && !speaker.is_dead && Wolf.Helper.CanSuicideWolf(speaker.job))
                KillAndEndSpeeches(speaker, SendEvent(Wolf.EventID.wolf_suicide, speaker.uid), k("day_vote_end_non_skip"));
            else if (action.id == stayAction || action.id == Wolf.PlayerActionID.sheriff_forfeit)
                ExpireStateIn(0);
        }

        void EndSpeech()
        {
            if (!IsSpeechOver)
                return;

            var pause = k("sheriff_speak_end");
            var order = RoomTargetsInOrder();
            // Candidates who have withdrawn before their speech are skipped.
            var next = order
                .Skip(order.IndexOf(roomStatus.pid) + 1)
                .FirstOrDefault(seat => room.PlayerAction(room.UID(seat))?.id != Wolf.PlayerActionID.sheriff_forfeit, NoSpeaker);
            var remaining = room.d_playerActions.Values
                .Where(action => action.id == stayAction)
                .Select(action => action.uid)
                .ToArray();
            if (next != NoSpeaker)
            {
                EnterStateIn(pause, false, speechState, pid: next, target: roomStatus.target, clearActions: false);
            }
            else if (remaining.Length == 0)
            {
                NextStateIn(pause, trigger: SendEvent(Wolf.EventID.sheriff_enter_none));
            }
            else if (remaining is [var only])
            {
                roomStatus.sheriff = only;
                NextStateIn(pause, trigger: SendEvent(Wolf.EventID.sheriff_assign, only));
            }
            else
            {
                var candidates = string.Join(',', remaining);
                EnterStateIn(
                    pause, false, voteState,
                    trigger: SendEvent(Wolf.EventID.sheriff_vote_start, candidates), target: candidates);
            }
        }

        string[] Candidates() => (roomStatus.target ?? "").Split(',');

        IEnumerable<Wolf.PlayerInfo> Voters() => room.d_playerInfos.Values.Where(info => !Candidates().Contains(info.uid));

        void EndVote()
        {
            if (!IsDoneWaitingFor(PlayersWithoutVote(voteAction, Voters())))
                return;

            var (graph, leaders) = CountVotes(voteAction, Voters(), uid => Candidates().Contains(uid));
            if (leaders.Length > 1 && isFirst)
            {
                var tied = string.Join(',', leaders.Select(room.PID));
                var draw = SendEvent(resultEvent, graph, next: room.CreateRoomEvent(Wolf.EventID.sheriff_vote_draw, tied, null));
                EnterStateIn(
                    k("sheriff_vote_non_skip_next_state"), false, Wolf.StateID.sheriff_resolve_speak,
                    trigger: draw, target: tied, clearActions: false);
                return;
            }

            if (leaders is [var elected])
                roomStatus.sheriff = elected;
            var outcome = leaders.Length > 1
                ? room.CreateRoomEvent(Wolf.EventID.sheriff_resolve_vote_draw, null, null)
                : room.CreateRoomEvent(Wolf.EventID.sheriff_assign, leaders.FirstOrDefault(), null);
            var pause = leaders.Length == 0 ? "sheriff_vote_skip_next_state" : "sheriff_vote_non_skip_next_state";
            NextStateIn(k(pause), checkWin: leaders.Length > 0, trigger: SendEvent(resultEvent, graph, next: outcome));
        }
    }
}
