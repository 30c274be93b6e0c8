using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The werewolf table on every player's device, from the choice of seats to the end of the game.
/// It keeps no copy of the game: each redraw reads the room.
/// The player's choices are sent as actions, and the host's rules decide about them.
/// Each phase has a file in the folder Phases. Its EnterState methods show texts and offer choices.
/// </summary>
sealed partial class WolfPlayingComponent : RoomScreen, IPlayingScreen, IOwnCardTable
{
    /// <summary>Whether the game was running when the status last changed.</summary>
    bool playing;

    static Wolf.RoomStatus status => room.roomStatus;

    static WolfRules rules => new(room);

    /// <summary>
    /// The player's record. A player who was absent when the roles were dealt can only watch, like a dead player.
    /// </summary>
    static Wolf.PlayerInfo self => room.IsInGame
        ? room.selfPlayerInfo
        : new() { uid = room.self_uid, pid = Wolf.PlayerInfo.Placeholder, job = Wolf.JobID.none, is_dead = true };

    /// <summary>
    /// Whether the players are in different places.
    /// Then every device plays the narrator's voice, and all players keep their eyes open.
    /// </summary>
    static bool isRemote => room.settings.b_wolfRemote;

    /// <summary>The players choose their cards on another screen, and then return.</summary>
    protected override bool AcceptsStatus(Wolf.StatusID id) =>
        id is Wolf.StatusID.playing or Wolf.StatusID.wolf_end
        && (status.state != Wolf.StateID.choose_card || HasCard || !room.IsInGame);

    /// <summary>A game counts as played when the player sees its end.</summary>
    protected override void OnStatusChanged()
    {
        if (playing && status.status == Wolf.StatusID.wolf_end)
            user.menu.CountRoomPlay("狼人殺", "play_wolf_simple_details", ("players", room.d_players.Count));
        playing = status.status == Wolf.StatusID.playing;
        base.OnStatusChanged();
    }

    protected override bool IsResult => status.status == Wolf.StatusID.wolf_end && !go_finale.Active;

    protected override bool IsFullyLoaded => iconState == IconState.end;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerInfosChanged += WhenOpen(Redraw);
        room.OnPlayerActionsChanged += WhenOpen(Redraw);
        room.OnRoomEvent += OnRoomEvent;
        user.texts.OnLocalizationUpdate += HandleLanguageChange;
        user.wolf_marker.OnMarked += UpdateMarkers;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.texts.OnLocalizationUpdate -= HandleLanguageChange;
        user.wolf_marker.OnMarked -= UpdateMarkers;
    }

    void OnRoomEvent(Wolf.RoomEvent ev)
    {
        if (IsOpen && ev.id == Wolf.EventID.wolf_resolve)
            AskWolvesAgain();
    }

    public void Init(bool showcard)
    {
        table.Seats = [];
        d_players_idx.Clear();
        go_exit.Active = false;
        go_end.Active = false;
        go_eyes.Active = false;
        closedEyes = false;
        HideDay();
        b_adsShowingJobs = false;
        playing = status.status == Wolf.StatusID.playing;

        if (showcard)
            comp_card.Reset(notes: false);
        comp_deck.Reset();

        InitNotes();
        card.Init(self.job, false);
        ResetState();
        Redraw();
    }

    /// <summary>Forgets the shown phase, so that the next redraw shows it again from the beginning.</summary>
    void ResetState()
    {
        slices.Clear();
        go_finale.Active = false;
        state = DescState.none;
        state_pid = -1;
        state_start = 0;
        ComposeSingleLine("");
        desc.HideAuxBtn();
        ClearIconCallbacks();
        SetIconState(IconState.init);
    }

    void HandleLanguageChange()
    {
        if (!IsOpen || IsKeptWithoutRoom)
            return;
        ResetState();
        Redraw();
    }

    protected override void Redraw()
    {
        if (IsKeptWithoutRoom || !AcceptsStatus(status.status))
            return;
        UpdatePlayers();
        UpdateState();
        UpdateIconState();
        UpdateDead();
        UpdateControls();
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        if (room.HasLeft())
            return;
        stage.Hue = hue;
        ResetState();
        Redraw();
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        Redraw();
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        slices.Clear();
        user.audio.StopSpeech();
        user.data.isNarrating = false;
        CloseDialogs();
        go_suspend.Active = false;
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing)
            return;
        // For the host, this button takes all players to the lobby, so it waits until they have seen the finale.
        btn_again.Enabled = !room.isHost || !MightOthersWatchFinale;
        if (room.HasLeft())
            return;

        StepVolumes();
        slices.Run();
        UpdateWakeUp();
        StepTimer();
        WriteNotes();

        // The card and the closed lids cover the header, so its back button doesn't handle the key.
        if (!Platform.Current.Input.BackPressed || user.menu.currentViewEnum != UIView.Wolf_Playing || user.remote_menu.IsOpen)
            return;
        if (comp_card.b_showing || go_finale.Active || closedEyes && !go_exit.Active)
            OnBack();
    }

    protected override void OnDisconnected()
    {
        if (IsFullyLoaded)
            KeepOnlyResult();
        else
            ResetState();
        base.OnDisconnected();
    }

    /// <summary>Prepares the result to stay without the room. Cards, notes and the record of the votes need the room.</summary>
    void KeepOnlyResult()
    {
        go_finale.Active = false;
        notebook.Close();
        go_tools.Active = false;
        PutCardsAway();
        if (room.IsInGame)
            card.Init(self.job, showing: true);
        card.Picked = null;
    }

    protected override void Sleep(bool isAsleep)
    {
        if (status.status == Wolf.StatusID.wolf_end && !IsKeptWithoutRoom)
            return;
        if (isAsleep && !IsKeptWithoutRoom)
            ResetState();
        base.Sleep(isAsleep);
    }

    void OnBack()
    {
        if (go_finale.Active)
            ShowOwnRole();
        else if (comp_card.b_showing)
            HideCardFromGetCard();
        else if (comp_deck.IsOpen)
            HideCardFromDeck();
        else if (b_showingMarkers)
            ShowIconMarkers(false);
        else if (status.status != Wolf.StatusID.wolf_end && !IsKeptWithoutRoom)
            go_exit.Active = true;
        else if (btn_again.Enabled)
            GoToLobby();
        else
            Motion.Shake(btn_again);
    }

    protected override void GoToLobby()
    {
        if (IsKeptWithoutRoom)
            base.GoToLobby();
        else if (room.isHost)
            room.RestartGame();
        else
            EndRefresh().Forget();
    }

    /// <summary>Returns from the end of the game to the lobby.</summary>
    async Task EndRefresh()
    {
        if (!room.connected || (await room.DownloadPlayers()).failed)
        {
            user.menu.Wolf_Disconnected();
            return;
        }
        if (ClaimSeat())
        {
            user.menu.Refresh();
            return;
        }

        room.Leave();
        await user.menu.AutoRejoin(user.data.lastJoinedRoom, user.menu.Wolf_Disconnected, _ => user.menu.Refresh());
    }
}
