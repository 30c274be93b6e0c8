using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// The screen of draw and guess: one player draws on a board that all players see, and the others guess aloud.
/// It shows the page for the player's role and the room's state. The host's rules decide what happens next.
/// </summary>
sealed partial class DrawPlayingComponent : RoomScreen, IRoomScreen, IBannerScreen
{
    /// <summary>The turn whose page is shown.</summary>
    (string Room, int Round, Wolf.StateID State, int Day) lastState;

    /// <summary>A copy of the last drawing, made before the board was cleared.</summary>
    (string Board, SKImage? Picture) lastDrawing = ("", null);

    readonly DrawMusic music = new(Platform.Current.Mixer);

    /// <summary>The turn, the number of drawing steps and the pause. A change shows that the drawer is active.</summary>
    ((string Room, int Round, Wolf.StateID State, int Day) State, int Steps, bool IsPaused) lastActivity;
    double lastActivityAt;

    static DrawRules rules => new(room);

    static DrawResultComponent Gallery => user.menu.Screen<DrawResultComponent>(UIView.Draw_Result);

    static string Drawer => room.UID(room.CurrentPID());

    /// <summary>Whether a player is drawing, or has just stopped.</summary>
    static bool IsBoardShown => room.roomStatus.state is Wolf.StateID.drawing or Wolf.StateID.drawing_timeout;

    static bool IsAnswering => room.roomStatus.answering is { Length: > 0 };

    static string SkipKey => room.settings.b_timeAttack ? "Draw_Playing_btn_skip" : "Draw_Playing_btn_forfeit";

    /// <summary>Only players who watch see a banner.</summary>
    public bool WantsBanner => !IsAtEnd && Drawer != room.self_uid;

    bool IsAtEnd => lastState.State == Wolf.StateID.draw_end && lastState.Room == room.ID;

    /// <summary>
    /// The winners stay on the screen until the player leaves them, even if the others are back in the lobby.
    /// </summary>
    protected override bool AcceptsStatus(Wolf.StatusID status) =>
        status is Wolf.StatusID.playing or Wolf.StatusID.draw_end || status == Wolf.StatusID.waiting && IsAtEnd;

    protected override bool IsResult => page_End.Active;

    internal override bool HasDrawingsToSave => IsResult;

    protected override bool IsFullyLoaded => IsResult && Gallery.IsLoaded;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerInfosChanged += WhenOpen(Redraw);
        room.OnRoomEvent += OnRoomEvent;
    }

    public void Init()
    {
        // Any player may become the host, who then needs the words in the room's language.
        user.regions.SetDrawEntry(room.settings.locale);

        go_exit.Active = false;
        foreach (var dialog in AllDialogs)
            dialog.Active = false;
        buttonsDisabledUntil = 0;
        f_skip_wait = 0;
        f_answer_wait = 0;

        music.Stop();
        leaderboard.Init();
        pens.Init(.5f);

        board.Close();
        DiscardDrawing();
        lastState = default;
        Redraw();
        board.RequestBucket(false).Forget();
    }

    protected override void OnStatusChanged()
    {
        var status = room.roomStatus;
        var hasEnded = status.status is Wolf.StatusID.draw_end or Wolf.StatusID.waiting
            && !IsAtEnd
            && (room.ID, status.round) == (lastState.Room, lastState.Round);
        if (hasEnded)
            user.menu.CountRoomPlay("猜猜畫畫", "play_draw_details", ("players", room.d_players.Count));

        // This computer has slept through the end, and the others are already back in the lobby.
        if (hasEnded && status.status == Wolf.StatusID.waiting && status.answers.Count > 0)
            user.menu.GoTo(UIView.Draw_Result);
        else
            base.OnStatusChanged();
    }

    protected override void Redraw()
    {
        // A device that was frozen may receive the end of the game when the list of players is already empty.
        if (room.roomStatus.status == Wolf.StatusID.waiting || room.d_playerInfos.Count == 0)
            return;
        // This state has no page, and lasts only a moment between two turns.
        if (room.roomStatus.state == Wolf.StateID.draw_finish && lastState != default)
            return;
        UpdateBoard();
        UpdateElements();
        UpdateControls();
    }

    void UpdateElements()
    {
        var status = room.roomStatus;
        leaderboard.Show(status.state == Wolf.StateID.draw_end ? "" : Drawer);

        var state = (room.ID, status.round, status.state, status.day);
        if (state == lastState)
            return;
        var isNewState = lastState.State != status.state;
        lastState = state;

        sheet.Active = IsBoardShown;
        page_Ready.Active = status.state == Wolf.StateID.draw_start;
        page_End.Active = status.state == Wolf.StateID.draw_end;
        if (page_Ready.Active)
        {
            page_Ready.Show(Drawer);
            isTurnAnnounced = false;
        }
        if (status.state == Wolf.StateID.drawing && isNewState)
        {
            CloseDialogs();
            pens.Apply();
        }
        if (page_End.Active)
        {
            var maxScore = room.d_playerInfos.Keys.Max(rules.ScoreOf);
            page_End.Show([.. room.d_playerInfos.Keys.Where(uid => rules.ScoreOf(uid) == maxScore)]);
            Gallery.Init();
        }
    }

    /// <summary>Updates the text about the current turn, and the buttons.</summary>
    void UpdateControls()
    {
        var state = room.roomStatus.state;
        var isMyTurn = rules.IsDrawing();
        var isDrawing = IsBoardShown && isMyTurn;
        go_tools.Active = isDrawing;
        go_watching.Active = !isDrawing;
        lbl_topic.Active = isDrawing;
        lbl_topic.Topic = isDrawing ? rules.CurrentTopic() : "";

        btn_score.Active = !room.settings.b_sayAnswer;
        btn_start.Active = state == Wolf.StateID.draw_start && isMyTurn;
        btn_answer.Active = state == Wolf.StateID.drawing && room.settings.b_sayAnswer;
        btn_next.Active = state == Wolf.StateID.draw_end;

        var drawer = KnownPlayers.Find(Drawer);
        var isDrawerAbsent = state != Wolf.StateID.draw_end && !isMyTurn && room.IsAbsent(Drawer);
        (lbl_status.Key, lbl_status.Arguments) = state switch
        {
            Wolf.StateID.draw_end => ("Draw_Playing_over", []),
            _ when isDrawerAbsent => ("Draw_Playing_away", [drawer.Face()]),
            Wolf.StateID.draw_start => isMyTurn ? ("Draw_Playing_ready_desc", []) : ("Draw_Playing_wait", []),
            _ when IsAnswering && room.roomStatus.answering == room.self_uid => ("Draw_Playing_asking_self", []),
            _ when IsAnswering => ("Draw_Playing_asking", [KnownPlayers.Find(room.roomStatus.answering!).Face()]),
            Wolf.StateID.drawing_timeout => ("Draw_Playing_timeout", [drawer.Face()]),
            // This text stays even while the drawer decides whether to skip the word.
            _ when room.settings.b_sayAnswer => ("Draw_Playing_watching_buzz", [drawer.Face()]),
            _ when room.CurrentPlayerPaused => ("Draw_Playing_deciding", [drawer.Face()]),
            _ => ((string, object?[]))("Draw_Playing_watching", [drawer.Face()]),
        };

        var next = IsBoardShown ? room.NextPID() : 0;
        go_next.Active = next > 0 && !room.IsAbsent(room.UID(next));
        if (go_next.Active)
            lbl_next.Arguments = [KnownPlayers.Find(room.UID(next)).Face()];
    }

    // ---- the board

    void UpdateBoard()
    {
        var id = rules.CurrentBoardID();
        if (id != board.boardID)
            SaveDrawing();
        board.SyncBoard(id, IsBoardShown && rules.IsDrawing());
    }

    /// <summary>Copies the drawing before the board is cleared.</summary>
    void SaveDrawing()
    {
        if (board.boardID.Length == 0 || sheet.Drawing.steps.Count == 0 || lastDrawing.Board == board.boardID)
            return;
        DiscardDrawing();
        lastDrawing = (board.boardID, sheet.Drawing.Copy());
    }

    void DiscardDrawing()
    {
        reveal.Show(null, null);
        lastDrawing.Picture?.Dispose();
        lastDrawing = ("", null);
    }

    SKImage? PictureOf(string drawing)
    {
        if (drawing == board.boardID)
            SaveDrawing();
        return lastDrawing.Board == drawing ? lastDrawing.Picture : null;
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing || room.HasLeft())
            return;
        leaderboard.UpdatePage();

        // The players see the last word before the winners.
        if (page_End.Active && !dialog_Answer.Active && page_End.Cheer())
        {
            IgnoreTaps();
            leaderboard.StartPaging();
        }

        StepAnswers();
        StepIdle();
        StepMusic();
        if (IsBoardShown && rules.IsDrawing())
        {
            sheet.locked = room.roomStatus.state == Wolf.StateID.drawing_timeout
                || go_exit.Active
                || AllDialogs.Any(dialog => dialog.Active);
        }
        board.OnUpdate();
        go_loading.Active = IsBoardShown && board.IsCatchingUp;

        // Otherwise, another time would flash up between two states.
        if (room.StateFinished && !page_End.Active)
            return;
        // Without a time limit, there may still be a deadline for an absent drawer.
        var isWaiting = room.StateExpired && !page_End.Active;
        timer.Active = isWaiting || !room.IsActionNoTimeLimit && IsBoardShown;
        timer.Seconds = isWaiting ? (int)Math.Ceiling(room.TimeLeft / 1000.0)
            : room.roomStatus.state == Wolf.StateID.drawing_timeout ? 0
            : (int)Math.Ceiling(room.TimeLeftForCurrentPlayer / 1000.0);
    }

    /// <summary>
    /// Lets the host continue if the drawer is absent, or has been inactive for a while in a turn that no clock ends.
    /// </summary>
    void StepIdle()
    {
        var activity = (lastState, sheet.Drawing.steps.Count, room.CurrentPlayerPaused);
        if (activity != lastActivity)
        {
            lastActivity = activity;
            lastActivityAt = Clocks.RealTime;
        }

        var isTimed = room.roomStatus.state == Wolf.StateID.drawing && !room.IsActionNoTimeLimit && !room.CurrentPlayerPaused;
        var isIdle = !isTimed && Clocks.RealTime - lastActivityAt > DrawRules.DrawerTimeout;
        btn_go_on.Active = room.isHost && !rules.IsDrawing() && !page_End.Active && (room.IsAbsent(Drawer) || isIdle);
    }

    /// <summary>Skips the drawer's turn. Asks the host first, unless the drawer is absent.</summary>
    void SkipDrawer()
    {
        if (room.IsAbsent(Drawer))
        {
            room.SetSelfPlayerAction(Wolf.PlayerActionID.draw_disconnect);
            return;
        }
        dialog_go_on.Arguments = [KnownPlayers.Find(Drawer).Face()];
        dialog_go_on.Active = true;
    }

    /// <summary>Time attack has its own music while a player draws.</summary>
    void StepMusic()
    {
        var isRunning = room.settings.b_timeAttack && !room.IsActionNoTimeLimit && room.roomStatus.state == Wolf.StateID.drawing;
        user.audio.bgm_group = isRunning ? "group_draw" : "group_bgm";
        double? secondsLeft = isRunning ? room.TimeLeftForCurrentPlayer / 1000.0 : null;
        music.Update(secondsLeft, room.CurrentPlayerPaused, .8f * user.data.bgm, Clocks.UnscaledDelta);
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        user.audio.bgm_group = "group_bgm";
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        music.Stop();
        board.Close();
        DiscardDrawing();
        if (page_End.Active && !user.menu.HasView(UIView.Draw_Result))
            Gallery.Clear();
    }

    void OnBack()
    {
        if (IsResult)
            AskToLeaveResult();
        else
            go_exit.Active = true;
    }
}
