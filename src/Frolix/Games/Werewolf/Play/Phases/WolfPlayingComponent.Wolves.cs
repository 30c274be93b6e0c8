using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>Night falls, and the wolves choose a victim together.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Wolves()
    {
        phases[StateID.night_start] = new(EnterState_NightStart);
        phases[StateID.night_wolf] = new(EnterState_NightWolf, EnterState_NightWolf_End);
    }

    void EnterState_NightStart()
    {
        if (!Begin(DescState.night_start))
            return;

        var isFirst = status.day == 1;
        if (isFirst)
        {
            TimeSlice(START, 0, _ =>
            {
                HideDay();
                ComposeSingleLine("wolf_txt_start", new SkyPicture(rises: false));
            });
        }

        TimeSlice(STEP, 0, late =>
        {
            // Must be first, so that no toast lights up for a player who is reading something.
            CloseEyes(late);
            ShowDay(daytime: false);
            ComposeSingleLine("wolf_remote_night_start");
        });
        Narrate(STEP, 0, "night_start");
        if (isFirst)
            Narrate(STEP, k("night_start_close_eyes"), "night_wolf_howl");
        SetIconState(IconState.normal);
    }

    void EnterState_NightWolf()
    {
        if (!Begin(DescState.night_wolf))
            return;
        SetIconState(IconState.normal);
        NarrateWakeUp("night_wolf_open");
        TimeSlice(START, 0, late =>
        {
            if (!self.is_dead && !Helper.CanVoteWolf(self.job))
            {
                CloseEyesForTurn("wolf_remote_wolf_start", late);
                return;
            }

            // The gargoyle may be the last wolf. Then the dead have nothing to watch.
            if (rules.WolfVoters().Count == 0)
            {
                ComposeSingleLine("wolf_txt_wolf_spectate_dead");
                return;
            }

            WakeUp(late);
            SetIconState(IconState.night_wolf);
            // A single wolf decides with the first vote.
            if (rules.WolfVoters().Count == 1)
                ComposeSingleLine("wolf_txt_wolf_1");
            else
                ComposeDoubleLines("wolf_txt_wolf_1", "wolf_txt_wolf_2");
            ComposeGraph(WolfVotes, animate: false);
            if (self.is_dead)
                return;

            SetIconCallback("wolf_txt_btn_vote_marker", info => !info.is_dead && Helper.CanWolfKill(info.job), VoteWolf);
            desc.AddAuxBtn("wolf_txt_btn_empty", () => Ask(
                "wolf_txt_vote_empty_confirm", "wolf_txt_btn_empty",
                done => room.SetSelfPlayerAction(PlayerActionID.wolf_vote, VoteItem.NoVictim, done)));
        });
        NarrateWarning();
    }

    /// <summary>The current votes, and then the earlier rounds of this night that ended in a tie.</summary>
    static List<Dictionary<string, List<int>>> WolfVotes()
    {
        var votes = room.d_playerActions.Values
            .Where(action => action.id == PlayerActionID.wolf_vote && action.day == status.day)
            .GroupBy(action => action.target ?? "", action => room.PID(action.uid));
        return
        [
            votes.ToDictionary(group => group.Key, group => group.ToList()),
            .. room.roomEvents
                .Where(ev => ev.id == EventID.wolf_resolve && ev.day == status.day)
                .Reverse()
                .Select(ev => ReadGraph(ev.target)),
        ];
    }

    void VoteWolf(PlayerInfo info)
    {
        if (self.is_dead || info.is_dead)
            return;
        if (room.settings.b_preventSameNightKill && WasVictim(EventID.wolf_kill) | WasVictim(EventID.gargoyle_kill))
        {
            ShowMessage("wolf_txt_wolf_prevent_same_night_kill");
        }
        else
        {
            Ask(
                new("wolf_txt_vote_confirm", Face(info.uid)), "wolf_txt_btn_vote_marker",
                done => room.SetSelfPlayerAction(PlayerActionID.wolf_vote, info.uid, done),
                harms: true);
        }

        bool WasVictim(EventID id) => room.RoomEventTarget(id, status.day - 1) == info.uid;
    }

    /// <summary>The wolves disagree, and the host's rules have deleted their votes.</summary>
    void AskWolvesAgain()
    {
        if (state != DescState.night_wolf || !desc.ShowsGraph)
            return;
        ComposeSingleLineOrGraph("wolf_txt_wolf_revote");
        UpdateGraphs();
    }

    void EnterState_NightWolf_End()
    {
        var isLate = IsLateForTurn;
        if (!Begin(DescState.night_wolf_end))
            return;
        Narrate(STEP, status.next_state_extra_delay * .001f, "night_wolf_close");
        if (!self.is_dead && !Helper.CanVoteWolf(self.job))
        {
            KeepSleeping(STEP, isLate ? "wolf_remote_wolf_start" : null);
            return;
        }

        TimeSlice(END, 0, _ =>
        {
            if (rules.WolfVoters().Count > 0 && status.trigger is { id: EventID.wolf_kill } kill)
            {
                ComposeSingleLineOrGraph(kill.target switch
                {
                    VoteItem.NoVictim => "wolf_txt_wolf_voted_empty",
                    { Length: > 0 } uid => new Sentence("wolf_txt_wolf_voted", Face(uid)),
                    _ => "wolf_txt_wolf_forfeit",
                });
            }
        });

        TimeSlice(STEP, 0, late =>
        {
            CloseEyes(late);
            SetIconState(IconState.init);
            if (isRemote)
                ComposeSingleLine("wolf_remote_night_start");
        });
    }
}
