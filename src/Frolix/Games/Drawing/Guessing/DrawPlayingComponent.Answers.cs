using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The questions to the drawer about who has guessed the word. All players then see the answer.</summary>
partial class DrawPlayingComponent
{
    /// <summary>How many seconds at most the buttons stay disabled while a decision is on its way to the server.</summary>
    const double DecisionTimeout = 3;

    /// <summary>Seconds until the drawer can skip the next word.</summary>
    const double SkipInterval = 3;

    /// <summary>Seconds until a player can answer again after a wrong answer.</summary>
    const double AnswerInterval = 5;

    /// <summary>Seconds until the next player can begin to draw. Meanwhile, all players look at the last drawing.</summary>
    const double RevealTime = 4;

    /// <summary>
    /// Seconds until the next player can begin to draw if there is no last drawing to look at.
    /// An earlier tap may have been meant for the last turn.
    /// </summary>
    const double StartDelay = 1;

    readonly PlayerPicks playerPicks = new();
    readonly DrawReveal reveal = new();
    readonly Confetti confetti = new();
    DialogPanel dialog_Give = null!, dialog_Vote = null!, dialog_Vote_To = null!, dialog_Decision = null!, dialog_Answer = null!;
    Button btn_vote_close = null!, btn_vote_nobody = null!;
    string chosenGuesser = "", lastAnswering = "";
    double buttonsDisabledUntil, f_skip_wait, f_answer_wait;

    /// <summary>Whether a sound has told the player that it is their turn to draw.</summary>
    bool isTurnAnnounced;

    /// <summary>Whether the drawer has a question to answer. The drawer's clock is paused meanwhile.</summary>
    bool IsDeciding => dialog_Give.Active || dialog_Vote.Active || dialog_Vote_To.Active || dialog_Decision.Active;

    IEnumerable<DialogPanel> AllDialogs => [dialog_Give, dialog_Vote, dialog_Vote_To, dialog_Decision, dialog_Answer, dialog_go_on];

    IEnumerable<Widget> CreateDialogs()
    {
        dialog_Answer = new DialogPanel
        {
            Active = false,
            Extra = reveal,
            GetSubject = DialogPanel.NoSubject,
            Buttons = [new Button(ButtonKind.Primary, "common_btn_next", takesBackKey: true) { Tapped = () => dialog_Answer.Close() }],
        };
        dialog_Answer.Insert(0, confetti);

        dialog_Give = CreateQuestion(
            "Draw_playing_dialog_pass",
            CreateCancelButton(() => dialog_Give.Close()),
            new DangerButton("Draw_Playing_btn_forfeit") { Tapped = () => SendDecision(Wolf.PlayerActionID.draw_skip) });

        dialog_Vote = CreateQuestion(
            "Draw_Playing_vote",
            btn_vote_close = CreateCancelButton(() => dialog_Vote.Close()),
            btn_vote_nobody = new SoftButton("Draw_Playing_btn_vote_skip")
            {
                Tapped = () => SendDecision(Wolf.PlayerActionID.draw_skip),
            },
            playerPicks);

        dialog_Vote_To = CreateQuestion(
            "Draw_Playing_vote_to",
            CreateCancelButton(OpenVote),
            new PrimaryButton("Draw_Playing_btn_give", "check")
            {
                Tapped = () => SendDecision(Wolf.PlayerActionID.draw_score, chosenGuesser),
            });

        dialog_Decision = CreateQuestion(
            "Draw_Playing_decision",
            new SoftButton("Draw_Playing_btn_wrong", "close")
            {
                Tapped = () => SendDecision(Wolf.PlayerActionID.draw_answer_wrong, room.roomStatus.answering),
            },
            new GoodButton("Draw_Playing_btn_right", "check")
            {
                Tapped = () => SendDecision(Wolf.PlayerActionID.draw_score, room.roomStatus.answering),
            });

        return [dialog_Vote, dialog_Vote_To, dialog_Give, dialog_Decision, dialog_Answer];

        static Button CreateCancelButton(Action close) =>
            new(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true) { Tapped = close };
    }

    static DialogPanel CreateQuestion(string key, Button first, Button second, Widget? extra = null) =>
        new(key) { Active = false, Extra = extra, Buttons = [first, second] };

    /// <summary>Opens the dialog, even if it is just closing.</summary>
    static void Open(DialogPanel dialog)
    {
        dialog.Active = false;
        dialog.Active = true;
    }

    void CloseDialogs()
    {
        foreach (var dialog in AllDialogs)
            if (dialog.Active)
                dialog.Close();
    }

    /// <summary>
    /// Sends the player's decision.
    /// The question stays open until the server has confirmed the decision, so that the player can try again.
    /// </summary>
    void SendDecision(Wolf.PlayerActionID id, string? target = null)
    {
        if (Clocks.RealTime < buttonsDisabledUntil)
            return;
        buttonsDisabledUntil = Clocks.RealTime + DecisionTimeout;
        room.SetSelfPlayerAction(id, target, WhenOpen(() =>
        {
            // The buttons stay grey while the question fades out.
            buttonsDisabledUntil = Clocks.RealTime + Motion.SceneOut;
            foreach (var dialog in AllDialogs)
                if (dialog.Active && dialog != dialog_Answer)
                    dialog.Close();
            if (id == Wolf.PlayerActionID.draw_skip && room.settings.b_timeAttack && room.roomStatus.state == Wolf.StateID.drawing)
                f_skip_wait = Clocks.RealTime + SkipInterval;
        }));
    }

    static bool IsTimeUp => room.roomStatus.state == Wolf.StateID.drawing_timeout;

    /// <summary>Asks whether to end the word without a point.</summary>
    void AskToSkip()
    {
        CloseDialogs();
        var isTimeAttack = room.settings.b_timeAttack;
        dialog_Give.Label.Key = isTimeAttack ? "Draw_playing_dialog_skip" : "Draw_playing_dialog_pass";
        dialog_Give.Message.Key = isTimeAttack ? "" : "Draw_playing_dialog_pass_desc";

        var confirmButton = dialog_Give.Buttons[^1];
        confirmButton.Label.Key = SkipKey;
        confirmButton.Kind = isTimeAttack ? ButtonKind.Primary : ButtonKind.Danger;
        Open(dialog_Give);
    }

    static IEnumerable<Wolf.Player> Guessers => room.d_playerInfos.Keys
        .Where(uid => uid != room.self_uid && !room.Player(uid).left)
        .Select(room.Player);

    /// <summary>Asks who has guessed the word. If the time is up, only an answer closes the question.</summary>
    void OpenVote()
    {
        CloseDialogs();
        playerPicks.Active = Guessers.Any();
        dialog_Vote.Label.Key = playerPicks.Active ? "Draw_Playing_vote" : "Draw_Playing_alone";
        (btn_vote_nobody.Kind, btn_vote_nobody.Label.Key) = playerPicks.Active
            ? (ButtonKind.Soft, "Draw_Playing_btn_vote_skip")
            : (ButtonKind.Primary, "common_btn_next");
        playerPicks.Show(Guessers, player =>
        {
            chosenGuesser = player.uid;
            dialog_Vote.Close();
            dialog_Vote_To.Arguments = [player.Face()];
            Open(dialog_Vote_To);
        });

        dialog_Vote.Resize(Math.Max(1080, playerPicks.TotalWidth + 150), float.NaN, Theme.Lead);
        btn_vote_close.Active = !IsTimeUp;
        btn_vote_nobody.Active = IsTimeUp;
        Open(dialog_Vote);
    }

    /// <summary>
    /// Tells the others that this player says the word aloud. The drawer then decides whether the word is right.
    /// </summary>
    void SendAnswer()
    {
        if (Clocks.RealTime < buttonsDisabledUntil)
            return;
        buttonsDisabledUntil = Clocks.RealTime + 1;
        room.SetSelfPlayerAction(Wolf.PlayerActionID.draw_answer);
    }

    static bool HasDecidedNothing => room.selfPlayerAction.id == Wolf.PlayerActionID.none;

    void UpdateAnswering()
    {
        var answering = room.roomStatus.answering ?? "";
        if (answering != lastAnswering && answering.Length > 0)
            AudioSet.playSFX("ding");
        lastAnswering = answering;

        var isAsked = IsBoardShown && room.settings.b_sayAnswer && IsAnswering && rules.IsDrawing();
        if (isAsked && !dialog_Decision.Active && HasDecidedNothing)
        {
            CloseDialogs();
            dialog_Decision.Arguments = [KnownPlayers.Find(room.roomStatus.answering!).Face()];
            Open(dialog_Decision);
            IgnoreTaps();
        }
        else if (!isAsked && dialog_Decision.Active)
        {
            dialog_Decision.Close();
        }
    }

    /// <summary>Updates the questions, and the buttons and the clock that depend on them.</summary>
    void StepAnswers()
    {
        var areButtonsDisabled = Clocks.RealTime < buttonsDisabledUntil;
        foreach (var dialog in AllDialogs)
            if (dialog.Active)
                foreach (var button in dialog.Buttons)
                    button.Enabled = !areButtonsDisabled || dialog == dialog_Answer;

        UpdateAnswering();
        var isDrawing = IsBoardShown && rules.IsDrawing();
        var mustChoose = isDrawing
            && IsTimeUp
            && !room.settings.b_sayAnswer
            && !room.StateExpired
            && !areButtonsDisabled
            && !IsDeciding
            && HasDecidedNothing;
        var isListOutdated = dialog_Vote.Active && playerPicks.Active != Guessers.Any();
        if (mustChoose || isListOutdated)
        {
            OpenVote();
            IgnoreTaps();
        }

        if (isDrawing)
            room.SetSelfPlayerPause(IsDeciding);
        btn_score.Enabled = !areButtonsDisabled;
        ShowCountdown(btn_skip, SkipKey, f_skip_wait - Clocks.RealTime, areButtonsDisabled);
        ShowCountdown(
            btn_answer, "Draw_Playing_btn_answer", f_answer_wait - Clocks.RealTime,
            areButtonsDisabled || IsAnswering || room.IsAbsent(Drawer));
        ShowCountdown(btn_start, "Draw_Playing_btn_ready", SecondsUntilStart, areButtonsDisabled);
        if (btn_start is { Active: true, Enabled: true } && !isTurnAnnounced)
        {
            isTurnAnnounced = true;
            AudioSet.playSFX("rmTurn");
        }
    }

    /// <summary>Seconds until the next drawer can start.</summary>
    static double SecondsUntilStart
    {
        get
        {
            var status = room.roomStatus;
            var isDrawingShown = !room.settings.b_timeAttack && status.answers.LastOrDefault()?.day == status.day - 1;
            return (isDrawingShown ? RevealTime : StartDelay) - room.TimeElasped_s;
        }
    }

    /// <summary>Counts down on a button until it can be pressed.</summary>
    static void ShowCountdown(Button button, string key, double secondsLeft, bool isDisabled)
    {
        button.Enabled = secondsLeft <= 0 && !isDisabled;
        if (secondsLeft > 0)
            button.Label.Text = $"{(int)Math.Ceiling(secondsLeft)}";
        else
            button.Label.Key = key;
    }

    void OnRoomEvent(Wolf.RoomEvent roomEvent)
    {
        if (!IsOpen)
            return;
        if (roomEvent.id == Wolf.EventID.draw_answer_wrong)
        {
            AudioSet.playSFX("alert");
            if (roomEvent.target == room.self_uid)
                f_answer_wait = Clocks.RealTime + AnswerInterval;
        }
        else if (roomEvent.id == Wolf.EventID.draw_result
            && Json.TryRead(roomEvent.target ?? "", out Wolf.DrawResult_Data? result)
            && result?.answer != null)
        {
            ShowAnswer(result);
        }
    }

    /// <summary>
    /// Shows the word to the players.
    /// In time attack the drawer is already drawing the next word, so no dialog may cover the sheet.
    /// </summary>
    void ShowAnswer(Wolf.DrawResult_Data result)
    {
        user.draw.AddPlayed(result.answer!);
        var isScored = result.type == Wolf.DrawResult_Type.SCORE;
        AudioSet.playSFX(isScored ? "correct" : "card_flip");

        if (room.settings.b_timeAttack)
        {
            if (IsBoardShown && rules.IsDrawing())
                return;
            var guesser = KnownPlayers.Find(result.target ?? "");
            var toast = isScored
                ? ShowToast("Draw_Playing_note_score", guesser.name, result.answer)
                : ShowToast("Draw_Playing_answer", result.answer);
            if (isScored)
                toast.Player = guesser.Face();
            return;
        }

        dialog_Answer.Label.Key = "Draw_Playing_answer";
        dialog_Answer.Arguments = [result.answer];
        reveal.Show(PictureOf(result.id ?? ""), isScored ? result : null);
        Open(dialog_Answer);
        if (isScored)
            confetti.Burst();
        else
            confetti.Stop();
    }
}
