using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>The end of a day, last shots, linked deaths, and the end of the game.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Ends()
    {
        phases[StateID.day_end] = new(EnterState_Day_End);
        phases[StateID.hunter] = new(EnterState_Hunter, EnterState_Hunter_End);
        phases[StateID.wolf_king] = new(EnterState_WolfKing, EnterState_WolfKing_End);
        phases[StateID.wolf_lady_kill] = new(EnterState_WolfLady_Kill);
        phases[StateID.cupid_kill] = new(EnterState_Cupid_Kill);
        phases[StateID.peasant_win] = new(EnterState_PeasantWin);
        phases[StateID.wolf_win] = new(EnterState_WolfWin);
        phases[StateID.early_end] = new(EnterState_EarlyEnd);
    }

    void EnterState_Day_End()
    {
        // After a change of the host, the text changes too.
        if (!Begin(DescState.day_end_end, room.isHost ? 0 : room.PID(status.host)))
            return;
        TimeSlice(START, 0, _ =>
        {
            SetIconState(IconState.day_end);
            SetSpeak(-1);
            Sentence endText = new("wolf_txt_day_end", Number(status.day - 1));
            if (room.isHost)
            {
                ComposeLineWithButtonsOrGraph(
                    endText,
                    [CreateChoice("wolf_txt_day_end_host", BeginNextNight, kind: ButtonKind.Primary)]);
            }
            else
            {
                ComposeDoubleLinesOrGraph(endText, new("wolf_txt_day_end_client", Face(status.host)));
            }
        });

        static void BeginNextNight() => room.SetSelfPlayerAction(PlayerActionID.next_night);
    }

    // ---- last shots

    void EnterState_Hunter() => EnterShot(
        DescState.hunter, IconState.hunter, JobID.hunter,
        "wolf_txt_hunter", "wolf_txt_btn_shoot", "wolf_txt_btn_no_shot",
        PlayerActionID.hunter_kill, PlayerActionID.hunter_skip);

    void EnterState_WolfKing() => EnterShot(
        DescState.wolf_king, IconState.wolf_king, JobID.wolf_king,
        "wolf_txt_wolfking", "wolf_txt_btn_drag", "wolf_txt_btn_go_alone",
        PlayerActionID.wolf_king_kill, PlayerActionID.wolf_king_skip);

    void EnterShot(
        DescState turn, IconState seatState, JobID job,
        string textKey, string confirmKey, string forfeitKey,
        PlayerActionID killAction, PlayerActionID skipAction)
    {
        if (!Begin(turn))
            return;
        TimeSlice(START, 0, _ =>
        {
            ShowActionTime();
            speakerPicture = new SpeakerPicture(FaceAtSeat(status.pid));
            if (self.job != job || self.pid != status.pid)
            {
                SetIconState(IconState.normal);
                SetSpeak(status.pid);
                ComposeSingleLineOrGraph(new(textKey, FaceAtSeat(status.pid)), speakerPicture);
                return;
            }

            SetIconState(seatState);
            SetSpeak(status.pid);
            ComposeSingleLineOrGraph($"{textKey}_self", speakerPicture);
            ChoosePlayer(_ => true, info =>
            {
                if (!HasActed(killAction))
                {
                    Ask(
                        new($"{textKey}_dialog", Face(info.uid)), confirmKey,
                        done => room.SetSelfPlayerAction(killAction, info.uid, done),
                        harms: true);
                }
            });
            desc.AddAuxBtn("wolf_txt_btn_skip", () =>
                Ask($"{textKey}_dialog_forfeit", forfeitKey, done => room.SetSelfPlayerAction(skipAction, done)));
        });
    }

    void EnterState_Hunter_End() => EnterShot_End(DescState.hunter_end, EventID.hunter_kill, "wolf_txt_hunter_end");

    void EnterState_WolfKing_End() => EnterShot_End(DescState.wolf_king_end, EventID.wolf_king_kill, "wolf_txt_wolfking_end");

    void EnterShot_End(DescState end, EventID kill, string text)
    {
        if (!Begin(end))
            return;
        TimeSlice(END, 0, late =>
        {
            SetIconState(IconState.normal);
            var shooter = FaceAtSeat(status.pid);
            if (status.trigger is { } shot && shot.id == kill)
                ComposeSingleLine(new(text, shooter, Face(shot.target)), new FallenPicture([Face(shot.target)], late));
            else
                ComposeSingleLineOrGraph(new($"{text}_skip", shooter));
        });
    }

    // ---- linked deaths

    void EnterState_WolfLady_Kill() => EnterLinkedDeath(DescState.wolf_lady_kill, "wolf_txt_wolf_lady_kill");

    void EnterState_Cupid_Kill() => EnterLinkedDeath(DescState.cupid_kill, "wolf_txt_cupid_kill");

    void EnterLinkedDeath(DescState death, string textKey)
    {
        if (!Begin(death))
            return;
        TimeSlice(START, 0, late =>
        {
            SetIconState(IconState.normal);
            ComposeSingleLine(new(textKey, Face(status.target)), new FallenPicture([Face(status.target)], late));
        });
    }

    // ---- the end

    void EnterState_PeasantWin() =>
        EnterEnd(DescState.peasant_win, "wolf_txt_peasant_win", "peasant_win", info => !Helper.IsWolf(info.job));

    void EnterState_WolfWin() => EnterEnd(
        DescState.wolf_win,
        room.settings.b_killSide ? "wolf_txt_wolf_win" : "wolf_txt_wolf_win_all",
        "wolf_win",
        info => Helper.IsWolf(info.job));

    void EnterState_EarlyEnd() => EnterEnd(DescState.early_end, "wolf_txt_early_end", null, _ => false);

    /// <summary>Closes the finale and turns the player's card face up. The roles are no longer secret.</summary>
    void ShowOwnRole()
    {
        // The tap or key that closes the finale may be repeated.
        IgnoreTaps();
        go_finale.Close();
        if (room.IsInGame && !card.isShowing && !comp_card.b_showing && !comp_deck.IsOpen)
            card.Show(self.job);
    }

    /// <summary>
    /// Whether the other players may still be watching the finale. It begins at the same time on all devices.
    /// </summary>
    static bool MightOthersWatchFinale =>
        status.state is StateID.peasant_win or StateID.wolf_win
        && room.playerCount > 1
        && room.GameNow - START < Finale.ShownTime * 1000 + TimeSlices.MaxDelayMilliseconds;

    /// <summary>Seconds for the howl or the fanfare, before the narrator says which side has won.</summary>
    const float FanfareTime = 2.5f;

    void EnterEnd(DescState end, string text, string? clip, Func<PlayerInfo, bool> hasWon)
    {
        if (!Begin(end))
            return;
        TimeSlice(START, 0, late =>
        {
            IgnoreTaps();
            OpenEyes(immediate: true);
            SetIconState(IconState.end);
            UpdateControls();

            PlayerInfo[] winners = [.. room.d_playerInfos.Values.Where(hasWon)];
            ComposeDoubleLines(text, text + "_why", winners.Length == 0 ? null : new WinnersPicture(winners));
            foreach (var (seat, info) in d_players)
            {
                seat.IsChosen = hasWon(info);
                seat.Enabled = winners.Length == 0 || hasWon(info);
            }

            if (winners.Length == 0 && !late)
            {
                // The players may have their eyes closed.
                PlayEffect("ding");
            }
            if (late || winners.Length == 0)
            {
                ShowOwnRole();
                return;
            }

            ClearTable();
            // The finale covers the table at once, because the table already shows the result.
            go_finale.Open();
            go_finale.Tweens.Finish("both");
            finale.Begin(end == DescState.wolf_win ? SideColours.Wolves.Halo : Theme.Yolk, text, winners);
            PlayEffect(end == DescState.wolf_win ? "night_wolf_howl" : "prize");
        });
        if (clip != null)
            Narrate(START, FanfareTime, clip);
    }
}
