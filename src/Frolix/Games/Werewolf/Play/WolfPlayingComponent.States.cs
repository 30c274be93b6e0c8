using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>How the table shows each state of the game.</summary>
partial class WolfPlayingComponent
{
    /// <summary>The steps that the table can show. One state of the game can have several steps.</summary>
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

    /// <summary>
    /// How the table shows a state of the game. After every change of the room, one of the two actions is called.
    /// </summary>
    /// <param name="ShowEnd">Shows the result after the state has ended. Null if there is nothing new to show.</param>
    sealed record Phase(Action ShowTurn, Action? ShowEnd = null);

    readonly Dictionary<StateID, Phase> phases = [];

    /// <summary>The phase in which players speak one after another, and then all vote.</summary>
    static Phase CreateDebate(Phase speech, Phase vote)
    {
        return new(() => CurrentPhase().ShowTurn(), () => CurrentPhase().ShowEnd?.Invoke());

        Phase CurrentPhase() => status.pid == WolfRules.NoSpeaker ? vote : speech;
    }

    /// <summary>Each file in the folder Phases adds its phases here.</summary>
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

    /// <summary>When the shown state of the game began.</summary>
    long state_start;

    /// <summary>
    /// Begins a phase or a step of it. Closes the dialogs of the last phase, and removes its timer,
    /// its buttons and its remaining steps. False if the phase is already shown. Then the caller must do nothing.
    /// Every phase calls this first, because it runs again after every change of the room.
    /// </summary>
    /// <param name="pid">The seat that the phase is about. Another seat is a new phase.</param>
    bool Begin(DescState next, int pid = -1)
    {
        if ((next, pid, status.state_start) == (state, state_pid, state_start))
            return false;

        var isNewState = state_start != status.state_start;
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
        // A player who rejoins must see the number of the day too. At dawn and dusk, the phases show it at a later step.
        if (status.status == StatusID.playing
            && next is not (DescState.choose_seat or DescState.choose_card or DescState.night_start or DescState.day_start))
        {
            ShowDay(daytime: !IsNight);
        }

        slices.Clear();
        seatStatus = null;
        tempState = "";
        speakerPicture = null;
        // The steps of a turn keep the clip, so that this device can still report that it has played all of it.
        if (isNewState || status.state_ended)
            wakeUpClip = null;
        hasVoted = false;
        hasLooked = false;
        return true;
    }

    internal static bool IsNight => IsOfNight(status.state);

    static bool IsOfNight(Enum state) => $"{state}".StartsWith("night", StringComparison.Ordinal);

    /// <summary>Removes the texts, votes and roles of the night. A device that was late at dawn may still show them.</summary>
    void ClearNight()
    {
        ComposeSingleLine("");
        foreach (var seat in d_players_idx.Values)
            seat.Reset();
    }

    /// <summary>Changes the colours between day and night. The change is animated if the player is watching.</summary>
    void UpdateHue()
    {
        // After a victory of the wolves, it stays dark.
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

        // These calls update the content of the current phase.
        UpdateSeats();
        RefreshActions_NightOracle();
        RefreshActions_NightGargoyle();
        if (state == DescState.night_wolf)
            UpdateGraphs();
    }
}
