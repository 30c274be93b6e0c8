using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Room;
using static Frolix.Room.Wolf;

namespace Frolix.Devtools.Samples;

/// <summary>The werewolf table in all phases, for players who act, wait or are dead.</summary>
static class WerewolfPlaySamples
{
    static readonly JobID[] Jobs =
    [
        JobID.peasant, JobID.wolf, JobID.witch, JobID.oracle, JobID.wolf_king, JobID.peasant, JobID.hunter, JobID.guardian, JobID.wolf_lady,
        JobID.peasant, JobID.knight, JobID.gravekeeper, JobID.wolf, JobID.elder, JobID.cupid, JobID.gargoyle, JobID.peasant, JobID.white_wolf,
    ];

    public static IEnumerable<Sample> All =>
    [
        new("Wolf_Playing/choose-seat", () => Play(9, StateID.choose_seat, arrange: room => LeaveSeats(room, 1, 4, 7))),
        new("Wolf_Playing/choose-seat-18", () => Play(18, StateID.choose_seat, arrange: room => LeaveSeats(room, [.. Enumerable.Range(3, 14)]))),
        new("Wolf_Playing/seats-taken", () => Play(6, StateID.choose_seat)),
        new("Wolf_Playing/night-start", () => Play(9, StateID.night_start)),
        new("Wolf_Playing/night-asleep", () => Play(9, StateID.night_witch, passed: 5)),
        new("Wolf_Playing/night-apart", () => Play(9, StateID.night_witch, arrange: room => room.settings.b_wolfRemote = true)),
        new("Wolf_Playing/wolves", () => Play(12, StateID.night_wolf, JobID.wolf, VoteAsWolves)),
        new("Wolf_Playing/wolves-18-tied", () => Play(18, StateID.night_wolf, JobID.wolf, room =>
        {
            VoteAsWolves(room);
            AddEvent(room, EventID.wolf_resolve, VotesToJson(room, (3, [2, 5]), (8, [9, 13])));
        })),
        new("Wolf_Playing/wolves-decided", () => Play(12, StateID.night_wolf, JobID.wolf, VoteAsWolves, then: _ => EndPhase(new() { id = EventID.wolf_kill, target = user.room.UID(4) }))),
        new("Wolf_Playing/wolves-kill-nobody", () => Play(12, StateID.night_wolf, JobID.wolf, room =>
        {
            VoteAsWolves(room);
            SetAction(room, 2, PlayerActionID.wolf_vote, WolfRules.NoVictim);
        }, then: _ => EndPhase(new() { id = EventID.wolf_kill, target = WolfRules.NoVictim }))),
        new("Wolf_Playing/day-start", () => Play(12, StateID.day_start, arrange: room => Kill(room, EventID.night_end, 1, 4, 9))),
        new("Wolf_Playing/day-start-safe", () => Play(12, StateID.day_start, passed: 4)),
        new("Wolf_Playing/day-draw", () => Play(12, StateID.day, arrange: room =>
        {
            room.roomStatus.extra_round_time = 5000;
            SetSpeaker(room, 5);
        })),
        new("Wolf_Playing/day-speak", () => Play(18, StateID.day, passed: 20, arrange: room =>
        {
            MarkDead(room, 4, 13);
            SetSpeaker(room, 9, 7);
        })),
        new("Wolf_Playing/day-speak-self", () => Play(9, StateID.day, passed: 20, arrange: room => SetSpeaker(room, 1, 8))),
        new("Wolf_Playing/knight", () => Play(9, StateID.day, JobID.knight, passed: 20, arrange: room => SetSpeaker(room, 1))),
        new("Wolf_Playing/wolf-speaks", () => Play(9, StateID.day, JobID.wolf, passed: 20, arrange: room =>
        {
            room.settings.b_wolfSuicide = true;
            SetSpeaker(room, 1);
        })),
        new("Wolf_Playing/vote", () => Play(18, StateID.day, arrange: room =>
        {
            MarkDead(room, 4, 13);
            room.Player(room.UID(8)).disconnected = true;
            Vote(room, PlayerActionID.day_vote, 9, 2, 5, 6, 11);
        })),
        new("Wolf_Playing/vote-ask", () => Play(9, StateID.day, then: _ => Tap("Seat 5"))),
        new("Wolf_Playing/leave", () => Play(9, StateID.day, then: _ => Leave())),
        new("Wolf_Playing/leave-guests", () => Play(9, StateID.day, then: _ =>
        {
            user.guests.Count = 9;
            Leave();
        })),
        new("Wolf_Playing/vote-result", () => Play(12, StateID.day, arrange: VoteAll, then: _ => EndPhase(DayKill(4)))),
        new("Wolf_Playing/vote-result-18", () => Play(18, StateID.day, arrange: VoteAll, then: _ => EndPhase(DayKill(4, 9)))),
        new("Wolf_Playing/vote-tied", () => Play(12, StateID.day, arrange: room =>
        {
            Vote(room, PlayerActionID.day_vote, 3, 1, 2, 4, 5);
            Vote(room, PlayerActionID.day_vote, 8, 3, 6, 7, 9);
            Vote(room, PlayerActionID.day_vote, 2, 8, 10);
        }, then: _ =>
        {
            var tied = DayKill();
            tied.next!.id = EventID.day_draw;
            EndPhase(tied);
        })),
        new("Wolf_Playing/witch-without-potions", () => Play(12, StateID.night_witch, JobID.witch, room =>
        {
            room.selfPlayerInfo.used_1 = true;
            room.selfPlayerInfo.used_2 = true;
        })),
        new("Wolf_Playing/last-words", () => Play(12, StateID.day, arrange: VoteAll, then: _ => EndPhase(DayKill(4), () => Enter(StateID.last_word, 4)))),
        new("Wolf_Playing/run-off", () => Play(12, StateID.day_resolve, arrange: room => room.roomStatus.target = "3,8")),
        new("Wolf_Playing/hunter", () => Play(12, StateID.hunter, JobID.hunter, room =>
        {
            MarkDead(room, 1, 5);
            room.roomStatus.pid = 1;
        })),
        new("Wolf_Playing/hunter-shot", () => Play(12, StateID.hunter, arrange: room =>
        {
            MarkDead(room, 7, 3);
            room.roomStatus.pid = 7;
        }, then: _ => EndPhase(new() { id = EventID.hunter_kill, target = user.room.UID(3) }))),
        new("Wolf_Playing/day-end", () => Play(12, StateID.day_end, arrange: room => MarkDead(room, 5, 6))),
        new("Wolf_Playing/dead", () => Play(12, StateID.night_witch, arrange: room => MarkDead(room, 1, 6))),
        new("Wolf_Playing/watching", () => Play(12, StateID.day, arrange: room => room.d_playerInfos.Remove(room.self_uid))),
        new("Wolf_Playing/dead-sees-roles", () => Play(18, StateID.day, arrange: room => MarkDead(room, 1, 6), then: _ => Press(user.loc("wolf_txt_ads_show")))),
        new("Wolf_Playing/peasants-win", () => Play(12, StateID.day_end, then: _ => EndGame(StateID.peasant_win))),
        new("Wolf_Playing/wolves-win", () => Play(18, StateID.day_end, then: _ => EndGame(StateID.wolf_win))),
        new("Wolf_Playing/after-the-end", () => Play(12, StateID.day_end, arrange: room => MarkDead(room, 2, 5, 7, 9, 10), then: _ => EndGame(StateID.peasant_win, millisecondsAgo: 9000))),
        new("Wolf_Playing/after-the-end-wolves", () => Play(18, StateID.day_end, JobID.wolf, room => MarkDead(room, 2, 3, 6, 7, 10, 17), then: _ => EndGame(StateID.wolf_win, millisecondsAgo: 9000))),
        .. new[] { JobID.witch, JobID.oracle, JobID.guardian, JobID.gravekeeper, JobID.elder, JobID.wolf_lady, JobID.gargoyle, JobID.cupid }
            .Select(job => new Sample($"Wolf_Playing/{job}", () =>
                Play(12, Enum.Parse<StateID>($"night_{job}"), job, room => AddEvent(room, EventID.wolf_kill, room.UID(6))))),
        new("Wolf_Playing/last-wolf", () => Play(12, StateID.night_gargoyle, JobID.gargoyle, room => MarkDead(room, 2, 5, 9))),
        new("Wolf_Playing/lovers", () => Play(12, StateID.night_cupid_confirm, arrange: room =>
        {
            room.roomStatus.cupid_link_1 = room.UID(1);
            room.roomStatus.cupid_link_2 = room.UID(6);
        })),
        new("Wolf_Playing/oracle-answer", () => Play(12, StateID.night_oracle, JobID.oracle, then: _ =>
        {
            Tap("Seat 5");
            new Sequence().Wait(1).Call(() => Press(user.loc("wolf_txt_btn_look")));
        })),
    ];

    /// <param name="me">The role of the user, who has seat 1.</param>
    /// <param name="arrange">Changes the records before the screen opens.</param>
    /// <param name="passed">Seconds since the phase began.</param>
    internal static void Play(
        int players, StateID state, JobID me = JobID.peasant,
        Action<WolfRoom>? arrange = null, double passed = 0, Action<SampleRoom>? then = null) =>
        SampleRoom.Open(GameID.wolf, players - 1, sample =>
        {
            var room = user.room;
            room.settings.action_time = 60_000;
            room.settings.speak_time = 90_000;
            room.UploadSettings(room.settings);

            var seat = 0;
            foreach (var uid in room.d_players.Keys.ToArray())
            {
                seat++;
                room.UploadPlayerInfo(new() { uid = uid, pid = seat, job = JobOf(seat) });
            }

            var status = room.roomStatus;
            status.status = StatusID.playing;
            status.state = state;
            status.day = $"{state}".StartsWith("night", StringComparison.Ordinal) ? 2 : 3;
            status.round = 1;
            status.turn = 1;
            status.pid = -1;
            status.state_start = room.GameNow - (long)(passed * 1000);
            status.state_step = status.state_start + (state == StateID.day_start ? 4000 : 0);
            arrange?.Invoke(room);
            room.UploadRoomStatus(status);

            user.menu.Refresh();
            if (then != null)
                user.menu.AfterTweening(() => then(sample));

            JobID JobOf(int seat)
            {
                if (seat == 1)
                    return me;
                var job = Jobs[seat - 1];
                return job == me && me != JobID.wolf ? JobID.peasant : job;
            }
        });

    static void LeaveSeats(WolfRoom room, params int[] seats)
    {
        foreach (var info in seats.Select(pid => room.PlayerInfo(room.UID(pid))).ToArray())
        {
            info.pid = WolfRules.NoSeat;
            room.UploadPlayerInfo(info);
        }
    }

    internal static void MarkDead(WolfRoom room, params int[] seats)
    {
        foreach (var pid in seats)
        {
            var info = room.PlayerInfo(room.UID(pid));
            info.is_dead = true;
            room.UploadPlayerInfo(info);
        }
    }

    static void AddEvent(WolfRoom room, EventID id, string target, int daysAgo = 0)
    {
        RoomEvent told = new() { id = id, target = target, day = room.roomStatus.day - daysAgo };
        room.roomEvents.Add(told);
        room.UploadRoomEvent(told);
    }

    static void Kill(WolfRoom room, EventID id, int daysAgo, params int[] seats)
    {
        MarkDead(room, seats);
        AddEvent(room, id, string.Join(',', seats.Select(room.UID)), daysAgo);
    }

    static void SetAction(WolfRoom room, int pid, PlayerActionID id, string target) => room.d_playerActions[room.UID(pid)] = new()
    {
        uid = room.UID(pid), id = id, target = target, confirmed = true,
        day = room.roomStatus.day, turn = 1, call = room.roomStatus.call,
    };

    static void VoteAsWolves(WolfRoom room)
    {
        SetAction(room, 2, PlayerActionID.wolf_vote, room.UID(4));
        SetAction(room, 5, PlayerActionID.wolf_vote, room.UID(4));
        SetAction(room, 9, PlayerActionID.wolf_vote, WolfRules.NoVictim);
    }

    static void Vote(WolfRoom room, PlayerActionID id, int target, params int[] voters)
    {
        foreach (var pid in voters)
            SetAction(room, pid, id, room.UID(target));
    }

    static void VoteAll(WolfRoom room)
    {
        int[] choices = [4, 4, 9, 2, 4, 9, 4, 11, 4, 0, 9, 4, 2, 0, 4, 9, 4, 9];
        foreach (var info in room.d_playerInfos.Values)
            SetAction(room, info.pid, PlayerActionID.day_vote, room.UID(choices[info.pid - 1]));
    }

    internal static string VotesToJson(WolfRoom room, params (int Whom, int[] Voters)[] votes) =>
        Json.Write(votes.ToDictionary(v => room.UID(v.Whom), v => v.Voters.ToList()));

    static RoomEvent DayKill(params int[] seats)
    {
        var room = user.room;
        MarkDead(room, seats);
        var votes = room.d_playerActions.Values.GroupBy(a => a.target ?? "", a => room.PID(a.uid));
        return new()
        {
            id = EventID.day_result, day = room.roomStatus.day,
            target = Json.Write(votes.ToDictionary(g => g.Key, g => g.ToList())),
            next = new() { id = EventID.day_kill, target = string.Join(',', seats.Select(room.UID)), day = room.roomStatus.day },
        };
    }

    static void SetSpeaker(WolfRoom room, int pid, params int[] before)
    {
        int[] order = [.. before, pid, .. room.Alive().Select(info => info.pid).Except(before).Except([pid])];
        room.roomStatus.pid = pid;
        room.roomStatus.target = string.Join(',', order);
    }

    static void Enter(StateID state, int pid, long millisecondsAgo = 0)
    {
        var status = user.room.roomStatus;
        status.state = state;
        status.pid = pid;
        status.state_ended = false;
        status.state_start = user.room.GameNow - millisecondsAgo;
        status.state_end = 0;
        user.room.UploadRoomStatus(status);
    }

    /// <summary>Ends the phase with this outcome. The next phase begins a minute later.</summary>
    static void EndPhase(RoomEvent trigger, Action? then = null)
    {
        var status = user.room.roomStatus;
        trigger.day = status.day;
        user.room.roomEvents.Add(trigger);

        status.state_ended = true;
        status.state_end = user.room.GameNow;
        status.next_state_start = user.room.GameNow + 60_000;
        status.trigger = trigger;
        status.state_step = user.room.GameNow + 4000;
        user.room.UploadRoomStatus(status);

        if (then != null)
            new Sequence().Wait(4).Call(then);
    }

    static void EndGame(StateID state, long millisecondsAgo = 0)
    {
        user.room.roomStatus.status = StatusID.wolf_end;
        Enter(state, -1, millisecondsAgo);
    }

    static void Leave() =>
        Platform.Current.Scene.Root.Tree().OfType<TopBar>().First(top => top.IsActive).BackTapped?.Invoke();

    static void Tap(string name) =>
        ((Widget)Platform.Current.Scene.Root.Tree().First(o => o.Name == name)).Tapped?.Invoke();

    static void Press(string text) =>
        Platform.Current.Scene.Root.Tree().OfType<Button>().First(b => b.IsActive && b.Label.Text == text).Tapped?.Invoke();
}
