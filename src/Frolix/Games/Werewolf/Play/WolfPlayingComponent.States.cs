using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>Sends each state of the game to the phase that shows it.</summary>
partial class WolfPlayingComponent
{
    /// <summary>What the table shows. A state of the game may be several of these, one after another.</summary>
    enum DescState
    {
        none, night_start, night_wolf, night_wolf_end, night_wolf_lady, night_wolf_lady_end, night_witch, night_witch_choose_poison, night_witch_end,
        night_oracle, night_oracle_end, night_guardian, night_guardian_end, wolf_lady_kill, last_word, last_word_end, day_start, day_speak, day_speak_end,
        day_vote, day_vote_end, knight_reveal, day_resolve_speak, day_resolve_speak_end, day_resolve_vote, day_resolve_vote_end, day_end_end,
        hunter, hunter_end, wolf_king, wolf_king_end, peasant_win, wolf_win, early_end, night_gravekeeper, night_gravekeeper_end, night_elder, night_elder_end,
        night_gargoyle, night_gargoyle_reveal, night_gargoyle_kill, night_gargoyle_end, night_cupid, night_cupid_2, night_cupid_end,
        night_cupid_confirm, night_cupid_confirm_end, cupid_kill, choose_seat, choose_card,
    }

    DescState state;
    int state_pid = -1;
    Framework.Hue hue = Day;

    /// <summary>When the state of the game began for which it was shown.</summary>
    long state_start;

    /// <summary>
    /// Begins a phase, or a step of one: open questions, the timer, buttons and the steps of the one before are gone. False when it is shown
    /// already; then the phase must do nothing. Phases run on every change of the room, so each calls this first.
    /// </summary>
    /// <param name="pid">Whom it is about; the next one is a new phase.</param>
    /// <param name="keep">Timer and seats stay as they are.</param>
    bool Begin(DescState next, int pid = -1, bool keep = false)
    {
        if ((next, pid, status.state_start) == (state, state_pid, state_start))
            return false;
        WriteNotes();
        if (!IsNight && status.state != StateID.day_start)
            OpenEyes(immediate: true);
        if (!keep)
        {
            HideTimer();
            ClearIconCallbacks();
        }
        CloseDialogs();
        desc.HideAuxBtn();
        (state, state_pid, state_start) = (next, pid, status.state_start);
        slices.Clear();
        (seatStatus, tempState, speaker, hasVoted) = (null, "", null, false);
        return true;
    }

    static bool IsNight => $"{status.state}".StartsWith("night", StringComparison.Ordinal);

    /// <summary>Night falls before everybody's eyes; whoever comes later finds it there.</summary>
    void ShowHue()
    {
        var next = IsNight ? Framework.Theme.Night : Day;
        if (next == hue)
            return;
        hue = next;
        if (hasFinishedShowing)
            stage.TurnTo(next);
        else
            stage.Hue = next;
    }

    /// <summary>Runs on every change of the room.</summary>
    void UpdateState()
    {
        ShowHue();
        var ended = status.state_ended;
        switch (status.state)
        {
            case StateID.choose_seat:
                EnterState_ChooseSeat();
                break;
            case StateID.choose_card:
                EnterState_ChooseCard();
                break;
            case StateID.night_start:
                EnterState_NightStart();
                break;
            case StateID.night_cupid:
                Enter(EnterState_Cupid, EnterState_Cupid_End);
                break;
            case StateID.night_cupid_confirm:
                Enter(EnterState_Cupid_Confirm, EnterState_Cupid_Confirm_End);
                break;
            case StateID.night_gargoyle:
                Enter(EnterState_NightGargoyle, EnterState_NightGargoyle_end);
                break;
            case StateID.night_wolf:
                Enter(EnterState_NightWolf, EnterState_NightWolf_End);
                break;
            case StateID.night_wolf_lady:
                Enter(EnterState_NightWolfLady, EnterState_NightWolfLady_End);
                break;
            case StateID.night_witch:
                Enter(EnterState_NightWitch, EnterState_NightWitch_End);
                break;
            case StateID.night_oracle:
                Enter(EnterState_NightOracle, EnterState_NightOracle_End);
                break;
            case StateID.night_guardian:
                Enter(EnterState_NightGuardian, EnterState_NightGuardian_End);
                break;
            case StateID.night_gravekeeper:
                Enter(EnterState_NightGravekeeper, EnterState_NightGravekeeper_End);
                break;
            case StateID.night_elder:
                Enter(EnterState_NightElder, EnterState_NightElder_End);
                break;
            case StateID.day_start:
                EnterState_DayStart();
                break;
            case StateID.day when status.pid == -1:
                Enter(EnterState_Day_Vote, EnterState_Day_Vote_End);
                break;
            case StateID.day when !ended && room.UpdatingKnight():
                EnterState_Knight_Reveal();
                break;
            case StateID.day:
                Enter(EnterState_Day_Speak, EnterState_Day_Speak_End);
                break;
            case StateID.day_resolve when status.pid == -1:
                Enter(EnterState_Day_Resolve_Vote, EnterState_Day_Resolve_Vote_End);
                break;
            case StateID.day_resolve:
                Enter(EnterState_Day_Resolve_Speak, EnterState_Day_Resolve_Speak_End);
                break;
            case StateID.last_word:
                Enter(EnterState_LastWord, EnterState_LastWord_End);
                break;
            case StateID.hunter:
                Enter(EnterState_Hunter, EnterState_Hunter_End);
                break;
            case StateID.wolf_king:
                Enter(EnterState_WolfKing, EnterState_WolfKing_End);
                break;
            case StateID.wolf_lady_kill:
                EnterState_WolfLady_Kill();
                break;
            case StateID.cupid_kill:
                EnterState_Cupid_Kill();
                break;
            case StateID.day_end:
                EnterState_Day_End();
                break;
            case StateID.peasant_win:
                EnterState_PeasantWin();
                break;
            case StateID.wolf_win:
                EnterState_WolfWin();
                break;
            case StateID.early_end:
                EnterState_EarlyEnd();
                break;
        }

        // What goes on within a phase.
        UpdateSeats();
        RefreshActions_NightGargoyle();
        if (state == DescState.night_wolf)
            UpdateGraphs();

        void Enter(Action turn, Action end) => (ended ? end : turn)();
    }
}
