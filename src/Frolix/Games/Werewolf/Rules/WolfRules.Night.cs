using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A werewolf night.
/// The wolves choose a victim, and the end of the night decides who has died. Until then, the turns only send events.
/// </summary>
partial class WolfRules
{
    StateSteps? NightSteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.night_start => new(EnterState_NightStart, Tick: () => NextStateIn(roomStatus.day == 1
            ? k("night_1_ready") + k("night_start_close_eyes") + k("night_start_end")
            : k("night_start_end_2"))),
        Wolf.StateID.night_wolf => new(EnterState_NightWolf, UpdateState_NightWolf, UpdateStateAction_NightWolf),
        Wolf.StateID.night_end => new(EnterState_NightEnd, Tick: NextState),
        _ => null,
    };

    /// <summary>The minimum number of seconds for an absent wolf to return after another wolf has voted.</summary>
    const int MinVoteReturnTime = 5;

    void EnterState_NightStart()
    {
        SendEvent(Wolf.EventID.night_start, number: roomStatus.day);
        SetStepStart(roomStatus.day == 1 ? k("night_1_ready") : 0);
    }

    /// <summary>The victim with the most votes: a user id or <see cref="NoVictim"/>. Empty if the wolves disagree.</summary>
    public string GetWolfTarget() =>
        MostVoted(WolfVoters().Select(VoteOf).OfType<string>().Where(IsWolfTarget)) is [var target] ? target : "";

    /// <summary>The living players who choose the victim together.</summary>
    public List<Wolf.PlayerInfo> WolfVoters() => [.. room.Alive().Where(info => Wolf.Helper.CanVoteWolf(info.job))];

    /// <summary>Null if the wolf hasn't voted yet.</summary>
    string? VoteOf(Wolf.PlayerInfo wolf) =>
        room.PlayerAction(wolf.uid) is { id: Wolf.PlayerActionID.wolf_vote } vote ? vote.target ?? "" : null;

    bool IsWolfTarget(string? target) => target == NoVictim || room.IsAlive(target);

    void EnterState_NightWolf() => PretendToThink(WolfVoters());

    void UpdateState_NightWolf()
    {
        var undecided = WolfVoters().Where(wolf => VoteOf(wolf) == null).ToArray();
        var hasAnyVoted = undecided.Length < WolfVoters().Count;
        // After the first vote, an absent wolf gets no more time than a player who is thinking.
        // A longer turn would be noticed by the whole table.
        var returnTime = hasAnyVoted ? Math.Max(MinVoteReturnTime, MaxThinkingTime - (int)room.TimeElasped_s) : AbsentTimeout;
        if (!IsDoneWaitingFor(undecided, returnTime))
            return;

        var confirmed = WolfVoters().Select(wolf => room.PlayerAction(wolf.uid)).FirstOrDefault(IsWolfConfirmation)?.target;
        var target = confirmed ?? GetWolfTarget();
        var isTimeUp = !room.IsActionNoTimeLimit && room.TimeElasped >= room.TotalRoundTime;
        if (target.Length == 0 && !isTimeUp && undecided.Length > 0 && hasAnyVoted)
        {
            // The other wolves must still agree.
            VoteAgain();
            return;
        }

        SetStepStart(k("wolf_show_decision"));
        NextStateIn(
            k("wolf_show_decision") + k("wolf_end"), ElapsedDelay(k("wolf_min_time_elapse")),
            trigger: SendEvent(Wolf.EventID.wolf_kill, target));
    }

    void UpdateStateAction_NightWolf(Wolf.PlayerAction action)
    {
        var wolves = WolfVoters();
        if (room.StateFinished || !wolves.Exists(wolf => wolf.uid == action.uid))
            return;
        var haveAllVoted = wolves.TrueForAll(wolf => VoteOf(wolf) != null);
        if (IsWolfConfirmation(action) || haveAllVoted && GetWolfTarget().Length > 0)
            ExpireStateIn(0);
        else if (haveAllVoted)
            VoteAgain();
    }

    bool IsWolfConfirmation(Wolf.PlayerAction? action) =>
        action is { id: Wolf.PlayerActionID.wolf_confirm } && IsWolfTarget(action.target);

    /// <summary>Deletes the wolves' votes and shows how they disagreed.</summary>
    void VoteAgain()
    {
        var graph = WriteVoteGraph(WolfVoters()
            .Select(wolf => (wolf.pid, VoteOf(wolf)!))
            .Where(vote => IsWolfTarget(vote.Item2)));
        roomStatus.state_end = 0;
        ClearPlayerActions();
        SendEvent(Wolf.EventID.wolf_resolve, graph);
    }

    void EnterState_NightEnd()
    {
        var healed = room.RoomEventTarget(Wolf.EventID.witch_heal, -1);
        var guarded = room.RoomEventTarget(Wolf.EventID.guardian_guard, -1);
        List<string> dead = [];
        foreach (var attack in (Wolf.EventID[])[Wolf.EventID.wolf_kill, Wolf.EventID.gargoyle_kill])
        {
            var victim = room.RoomEventTarget(attack, -1);
            if (victim != healed && victim != guarded)
                AddDeath(attack);
        }
        AddDeath(Wolf.EventID.witch_kill);
        if (healed == guarded && !settings.b_preventSameGuardSamePotionKill)
            AddDeath(Wolf.EventID.witch_heal);

        dead = [.. dead.Union(CheckNightEnd_Wolf_Lady(dead))];
        dead = [.. dead.Union(CheckNightEnd_Cupid(dead)).OrderBy(room.PID)];

        foreach (var info in dead.Select(room.PlayerInfo))
        {
            SetIsDead(info);
            info.last_word = roomStatus.day == 1;
            room.UploadPlayerInfo(info);
        }
        var outcome = dead.Count > 0 ? Wolf.EventID.night_end : Wolf.EventID.night_end_safe;
        roomStatus.trigger = SendEvent(outcome, string.Join(',', dead));

        // If a player is attacked twice, the last attack is the cause of death.
        void AddDeath(Wolf.EventID cause)
        {
            var target = room.RoomEventTarget(cause, -1);
            if (!room.IsAlive(target))
                return;
            room.PlayerInfo(target).trigger = room.RoomEvent(cause, -1);
            if (!dead.Contains(target))
                dead.Add(target);
        }
    }
}
