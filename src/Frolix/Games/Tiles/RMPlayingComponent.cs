using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Tiles;

/// <summary>
/// The screen of the tile game. It shows the room's board and the player's hand, and sends what the player changes.
/// At the end it shows the result. The host's rules decide whether a turn is valid.
/// </summary>
sealed partial class RMPlayingComponent : RoomScreen, IRoomScreen
{
    /// <summary>Seconds for which the player's changes are shown before the room has confirmed them.</summary>
    const double ResponseTimeout = 3;

    /// <summary>The number of the game that is shown.</summary>
    int round = -1;

    /// <summary>Whether the room was playing at the last update.</summary>
    bool playing;

    /// <summary>Whether the tiles still have to be dealt. This happens when the screen is visible.</summary>
    bool isDealPending;

    int i_timeLeft_last = -1;

    /// <summary>The number of the turn that the player has ended by drawing a tile.</summary>
    int passedDay;

    /// <summary>Whether all other players are marked as left.</summary>
    bool isAlone;

    /// <summary>The boards that were sent in this turn and that the room hasn't confirmed yet.</summary>
    readonly List<RummiBoardData> pendingBoards = [];
    double lastSentAt;
    RummiBoardData? lastRoomBoard;

    static Wolf.RoomStatus Status => room.roomStatus;

    static RMRules rules => new(room);

    static bool IsOwnTurn => Status.state == Wolf.StateID.rummi_play_card && Status.turn == room.self_pid;

    /// <summary>Whether the player can move tiles now.</summary>
    static bool IsSelfPlaying => IsOwnTurn && !room.GamePaused && !rules.IsTooLateToMove;

    static IReadOnlyList<int> HandOf(Dictionary<int, List<int>>? hands) => hands?.GetValueOrDefault(room.self_pid) ?? [];

    /// <summary>
    /// A player who is looking at the result stays there when the others return to the lobby,
    /// until the next game is prepared.
    /// </summary>
    protected override bool AcceptsStatus(Wolf.StatusID status) =>
        status is Wolf.StatusID.playing or Wolf.StatusID.rummi_end
        || status == Wolf.StatusID.waiting && go_ended.Active;

    protected override bool IsResult => go_ended.Active;

    protected override bool IsFullyLoaded => IsResult;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerInfosChanged += WhenOpen(Redraw);
        room.OnRoomEvent += ShowTurnEnd;
        room.OnPlayerEvent += ShowMsg;
    }

    public void Init()
    {
        AudioSet.preloadSFX("rmTurn", "rmPut", "rmDraw", "rmWin", "alert");
        Platform.Current.Scene.Sequences.Kill(this);
        round = Status.round;
        playing = Status.status == Wolf.StatusID.playing;
        i_timeLeft_last = -1;
        passedDay = 0;
        isAlone = false;
        pendingBoards.Clear();
        go_exit.Active = go_exit_or_pause.Active = go_end.Active = false;
        msgboard.Active = leaderboard.Active = go_ended.Active = false;

        var hand = HandOf(Status.rummiHands_current);
        isDealPending = playing && Status.day <= 2 && Status.rummiBoard_current is not { tiles.Count: > 0 };
        playerboard.Alpha = 1;
        controller.Reset(Status.rummiBoard_current ?? new(), isDealPending ? [] : hand);
        playerboard.Init();
        msgboard.Init(text => room.UploadSelfPlayerEvent(text, 0));
        if (!playing)
        {
            PrepareResult();
            ShowLeaderboard(true);
        }

        Redraw();
        if (isDealPending && isShowing && hasFinishedShowing)
            Deal();
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        Deal();
    }

    void Deal()
    {
        isDealPending = false;
        if (!room.HasLeft())
            Redraw();
    }

    // ---- news from the room

    /// <summary>Also called after a rejoin, when the room may already be at another game.</summary>
    protected override void OnStatusChanged()
    {
        var status = Status.status;
        // The others may already be back in the lobby if this computer was suspended.
        if (playing && round == Status.round && status != Wolf.StatusID.playing)
            Finish();
        playing = status == Wolf.StatusID.playing;
        if (!AcceptsStatus(status))
            base.OnStatusChanged();
        // A host without a connection may have ended the game on its own device only, while the others play on.
        else if (playing && (round != Status.round || go_ended.Active))
            Init();
        else
            Redraw();
    }

    void Finish()
    {
        IgnoreTaps();
        msgboard.Active = false;
        user.menu.CountRoomPlay("Rummi");
        user.data.CreateHistoryEntryFromRoom(playerboard.PlayersBySeat);
        PrepareResult();
        if (!isDealPending && room.d_playerInfos.Count > 0)
            UpdateTable();

        if (room.TimeElasped_s >= NewResultTime)
        {
            ShowLeaderboard(true);
            return;
        }

        AudioSet.playSFX("rmWin");
        controller.Cheer();
        new Sequence(this, unscaled: true).Wait(1).Call(() =>
        {
            ShowLeaderboard(true);
            leaderboard.Reveal();
        });
    }

    /// <summary>Fills the leaderboard while the room still has the result.</summary>
    void PrepareResult()
    {
        var seated = playerboard.PlayersBySeat;
        leaderboard.UpdateElements(
            Status.rummiHands_current,
            (item, seat) => item.SetProfile(seated.GetValueOrDefault(seat) ?? new()));
        go_ended.Active = true;
    }

    protected override void Redraw()
    {
        // When the others have returned to the lobby, the table stays as it was.
        if (Status.status != Wolf.StatusID.waiting)
        {
            if (!isDealPending)
                UpdateTable();
            playerboard.RefreshProfiles();
            pile.SetLeft(Status.rummiPile?.Count ?? 0);
        }
        UpdateControls();
    }

    void UpdateTable()
    {
        controller.UpdateSelfState(IsSelfPlaying, HandOf(Status.rummiHands_prev));
        if (!HasPendingBoards())
            controller.UpdateBoardAndRack(Status.rummiBoard_current ?? new(), HandOf(Status.rummiHands_current));
    }

    /// <summary>
    /// Whether the player has made changes that the room hasn't confirmed.
    /// Until then, the room's older board isn't shown.
    /// </summary>
    bool HasPendingBoards()
    {
        if (!IsOwnTurn || Clocks.RealTime - lastSentAt >= ResponseTimeout)
            pendingBoards.Clear();
        if (Status.rummiBoard_current != lastRoomBoard)
        {
            lastRoomBoard = Status.rummiBoard_current;
            if (lastRoomBoard != null)
                pendingBoards.RemoveRange(0, pendingBoards.FindIndex(board => board.HasSameTiles(lastRoomBoard)) + 1);
        }
        return pendingBoards.Count > 0;
    }

    void UpdateControls()
    {
        UpdateIsAlone();
        // In the lobby, the other players wouldn't see the messages.
        var isOffered = RMMessageboard.HasMessages && Status.status != Wolf.StatusID.waiting && !isAlone;
        msgboard.Active &= isOffered;

        var hasPut = controller.outted.Count > 0;
        go_controls.Active = IsSelfPlaying && !go_ended.Active;
        go_waiting.Active = !go_controls.Active && !go_ended.Active;
        (btn_submit.Label.Key, btn_submit.Icon) = hasPut ? ("RM_Playing_btn_submit", "check")
            : Status.rummiPile is { Count: > 0 } ? ("RM_Playing_btn_pass", "draw-tile")
            : ("RM_Playing_btn_end", "team");

        var isFirst = go_controls.Active && !room.selfPlayerInfo.rummi_iceBroke;
        lbl_first.Active = isFirst && controller.BoardData.tiles.Count == 0;
        if (isFirst && !lbl_first.Active)
            top.Subtitle.Key = FirstPlayKey;
        else
            top.Subtitle.Text = "";

        foreach (var button in go_order.Children.OfType<Button>())
            button.Enabled = controller.Hand.Count > 1;
        btn_restore.Enabled = hasPut || !controller.BoardData.HasSameTiles(Status.rummiBoard_prev ?? new());
        pile.Touchable = go_controls.Active;

        lbl_waiting.Key = isAlone ? "RM_Playing_alone" : "RM_Playing_turn";
        lbl_waiting.Arguments = [room.Player(room.UID(Status.turn)).name];
        lbl_waiting.Active = isAlone
            || Status.turn != room.self_pid && Status.state == Wolf.StateID.rummi_play_card && !room.GamePaused;
        btn_message.Active = isOffered;
        btn_message_small.Active = isOffered;

        go_paused.Active = room.GamePaused && !go_ended.Active;
        lbl_paused.Key = isAlone ? "RM_Playing_paused_alone"
            : room.isHost ? "RM_Playing_paused_host"
            : "RM_Playing_paused_client";
        lbl_paused.Arguments = [room.Host()?.name];
        btn_resume_host.Active = room.isHost;
        top.BackButton.Icon = room.isHost && Status.status == Wolf.StatusID.playing ? "pause" : "back";
    }

    /// <summary>Tells the player when all others are away, because the game still waits for them in every round.</summary>
    void UpdateIsAlone()
    {
        var wasAlone = isAlone;
        isAlone = Status.status == Wolf.StatusID.playing
            && room.d_playerInfos.Keys.All(uid => uid == room.self_uid || room.Player(uid).left);
        // In the others' turns, the text is beside the pile.
        if (isAlone && !wasAlone && IsSelfPlaying)
            ShowToast("RM_Playing_alone").HideWhen = () => !isAlone;
    }

    void ShowTurnEnd(Wolf.RoomEvent roomEvent)
    {
        if (!IsOpen)
            return;
        if (roomEvent.id == Wolf.EventID.rummi_out_of_cards)
            ShowToast("RM_Playing_no_tiles");
        if (roomEvent.id != Wolf.EventID.rummi_pass)
            return;

        if (roomEvent.param_int == room.self_pid)
        {
            if (passedDay != Status.day)
                ShowToast("RM_Playing_time_up");
        }
        else if (playerboard.Item(roomEvent.param_int) is { } item)
        {
            var factory = controller.factory;
            factory.MoveEmptyTile(factory.FromWorld(controller.GetPilePosition!()), factory.FromWorld(item.WorldPosition));
            AudioSet.playSFX("rmDraw");
        }
    }

    /// <summary>Shows a message from another player. Its style comes from the other device and is ignored.</summary>
    void ShowMsg(Wolf.PlayerEvent playerEvent)
    {
        var seat = room.PID(playerEvent.uid);
        if (!IsOpen || (leaderboard.Active ? leaderboard.AvatarOf(seat) : playerboard.Item(seat)) is not { } item)
            return;
        foreach (var earlier in msgboard.Parent!.Children.OfType<SpeechBubble>().Where(speech => speech.Speaker == item).ToArray())
            earlier.Destroy();
        msgboard.Parent!.Add(new SpeechBubble(item, playerEvent.msg));
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing || room.HasLeft())
            return;
        if (Status.status == Wolf.StatusID.waiting)
            return;

        playerboard.Refresh(noSound: !hasFinishedShowing);
        // The time to move tiles ends without a message from the room.
        if (controller.selfTurn != IsSelfPlaying
            || pendingBoards.Count > 0 && Clocks.RealTime - lastSentAt >= ResponseTimeout)
        {
            Redraw();
        }

        // In the extra time, the player can't move tiles any more.
        var left = IsOwnTurn ? rules.Rummi_TimeLeft() - WolfRoom.k("rummi_extra_time") : 0;
        if (left / 1000 == i_timeLeft_last)
            return;
        i_timeLeft_last = (int)(left / 1000);
        if (left is < 1000 or >= 6000)
            return;
        controller.board.FlashAlarm();
        AudioSet.playSFX("alert");
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        Platform.Current.Scene.Sequences.Kill(this);
        controller.CancelDrag();
    }

    protected override void Sleep(bool isAsleep)
    {
        controller.CancelDrag();
        pendingBoards.Clear();
        base.Sleep(isAsleep);
    }

    protected override void OnDisconnected()
    {
        pendingBoards.Clear();
        base.OnDisconnected();
    }
}
