using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>What the table shows of each state of the game.</summary>
partial class WolfPlayingComponent
{
    /// <summary>What the table shows. A state of the game may be several of these, one after another.</summary>
    enum DescState
    {
        none,
        night_start, night_wolf, night_wolf_end, night_wolf_lady, night_wolf_lady_end,
        night_witch, night_witch_choose_poison, night_witch_end,
        night_oracle, night_oracle_end, night_guardian, night_guardian_end,
        wolf_lady_kill, last_word, last_word_end,
        day_start, day_speak, day_speak_end, day_vote, day_vote_end, knight_reveal,
        day_resolve_speak, day_resolve_speak_end, day_resolve_vote, day_resolve_vote_end, day_end_end,
        hunter, hunter_end, wolf_king, wolf_king_end,
        peasant_win, wolf_win, early_end,
        night_gravekeeper, night_gravekeeper_end, night_elder, night_elder_end,
        night_gargoyle, night_gargoyle_reveal, night_gargoyle_kill, night_gargoyle_end,
        night_cupid, night_cupid_2, night_cupid_end, night_cupid_confirm, night_cupid_confirm_end, cupid_kill,
        choose_seat, choose_card,
    }

    /// <summary>What the table shows of a state of the game. Both run on every change of the room.</summary>
    /// <param name="ShowEnd">What came of it, when it has ended; null where that changes nothing.</param>
    sealed record Phase(Action ShowTurn, Action? ShowEnd = null);

    readonly Dictionary<StateID, Phase> phases = [];

    /// <summary>Those who are to speak do so one after another, and then all vote.</summary>
    static Phase CreateDebate(Phase speech, Phase vote)
    {
        return new(() => CurrentPhase().ShowTurn(), () => CurrentPhase().ShowEnd?.Invoke());

        Phase CurrentPhase() => status.pid == WolfRules.NoSpeaker ? vote : speech;
    }

    /// <summary>Each file below Phases adds its own here.</summary>
    public WolfPlayingComponent()
    {
        AddPhases_Waiting();
        AddPhases_Wolves();
        AddPhases_Cupid();
        AddPhases_Gargoyle();
        AddPhases_Witch();
        AddPhases_Heroes();
        AddPhases_Day();
        AddPhases_Votes();
        AddPhases_Ends();
    }

    DescState state;
    int state_pid = -1;
    Framework.Hue hue = DayHue;

    /// <summary>When the state of the game began for which it was shown.</summary>
    long state_start;

    /// <summary>
    /// Begins a phase, or a step of one: open questions, the timer, buttons and the steps of the one before are gone. False when
    /// it is shown already; then the phase must do nothing. Phases run on every change of the room, so each calls this first.
    /// </summary>
    /// <param name="pid">Whom it is about; the next one is a new phase.</param>
    bool Begin(DescState next, int pid = -1)
    {
        if ((next, pid, status.state_start) == (state, state_pid, state_start))
            return false;

        areNotesDue = true;
        if (!IsNight && status.state != StateID.day_start)
            OpenEyes(immediate: true);
        if (!IsNight && IsOfNight(state))
            ClearNight();

        HideTimer();
        ClearIconCallbacks();
        CloseDialogs();
        desc.HideAuxBtn();

        state = next;
        state_pid = pid;
        state_start = status.state_start;
        // Also for who comes back in the middle of it. Dawn and dusk say themselves when it changes.
        if (status.status == StatusID.playing
            && next is not (DescState.choose_seat or DescState.choose_card or DescState.night_start or DescState.day_start))
        {
            ShowDay(daytime: !IsNight);
        }

        slices.Clear();
        seatStatus = null;
        tempState = "";
        speakerPicture = null;
        wakeUpClip = null;
        hasVoted = false;
        hasLooked = false;
        return true;
    }

    internal static bool IsNight => IsOfNight(status.state);

    static bool IsOfNight(Enum state) => $"{state}".StartsWith("night", StringComparison.Ordinal);

    /// <summary>A device that comes late to the day brings neither what was said at night nor the wolves' votes and faces along.</summary>
    void ClearNight()
    {
        ComposeSingleLine("");
        foreach (var seat in d_players_idx.Values)
            seat.Reset();
    }

    /// <summary>Night falls before everybody's eyes; whoever comes later finds it there.</summary>
    void UpdateHue()
    {
        // Where the wolves have won it stays dark.
        var next = IsNight || status.state == StateID.wolf_win ? Framework.Theme.Night : DayHue;
        if (next == hue)
            return;
        hue = next;
        if (isShowing && hasFinishedShowing && status.state != StateID.wolf_win)
            stage.FadeTo(next);
        else
            stage.Hue = next;
    }

    /// <summary>Runs on every change of the room.</summary>
    void UpdateState()
    {
        UpdateHue();
        if (phases.TryGetValue(status.state, out var phase))
        {
            if (status.state_ended && phase.ShowEnd != null)
                phase.ShowEnd();
            else
                phase.ShowTurn();
        }

        // What goes on within a phase.
        UpdateSeats();
        RefreshActions_NightOracle();
        RefreshActions_NightGargoyle();
        if (state == DescState.night_wolf)
            UpdateGraphs();
    }
}
