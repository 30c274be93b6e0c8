using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>
/// The lobby of an online game: its players, whether they are ready, and ways to invite friends.
/// The host continues to the settings from here, and everybody returns here after a game.
/// Each game derives a class and passes its <see cref="OnlineGame"/>, or several if it has several kinds of rooms.
/// </summary>
public abstract partial class OnlineLobbyComponent : RoomScreen, IRoomScreen
{
    /// <summary>Seconds of real time between two checks of the connection, and before the first one.</summary>
    const double intv_dc_check = 5, FirstCheckDelay = 2;

    readonly OnlineGame[] games;
    readonly Dictionary<string, WolfPlayerIcon> d_player_waiting = [];
    OnlineGame game;

    /// <summary>Whether the next tap on a player makes them the host or the moderator.</summary>
    bool b_setting_h;

    double next_dc_check = intv_dc_check;
    CancellationTokenSource? currentCancelTokenSource;

    protected OnlineLobbyComponent(params OnlineGame[] games)
    {
        this.games = games;
        game = games[0];
    }

    static bool IsEveryoneReady => room.d_players.Values.All(player => player.ready);

    /// <summary>Whether all other players are ready and wait for the player on this device.</summary>
    static bool IsLastToBeReady => room.d_players.Count > 1
        && !room.selfPlayer.ready
        && room.d_players.Values.All(player => player.ready || player.uid == room.self_uid);

    bool HasEnoughPlayers => room.d_players.Count >= game.MinPlayers;

    protected override bool AcceptsStatus(Wolf.StatusID status) => status == Wolf.StatusID.waiting || status == game.EndedStatus;

    protected internal override bool LeavesForGood => true;

    /// <summary>Prepares the screen for the current room.</summary>
    public virtual void Init()
    {
        CancelCheck();
        UpdateAppearance(games.FirstOrDefault(g => g.Game == room.settings.game) ?? game);
        go_invite.Close();
        go_guide.Active = false;
        b_setting_h = false;
        lbl_room.Code = room.ID;

        foreach (var tile in d_player_waiting.Values)
            tile.Destroy();
        d_player_waiting.Clear();

        if (room.isHost)
        {
            room.RemoveDisconnected();
            PrepareNextGame();
        }
        Redraw();
    }

    /// <summary>
    /// Called when a host arrives in the lobby, or when this player becomes the host here.
    /// Ends the last game and shows the settings of the next one.
    /// </summary>
    void PrepareNextGame()
    {
        if (room.roomStatus.status == game.EndedStatus)
            room.RestartGame(!game.KeepsEvents);
        if (game.Choices.Count > 0)
            LoadSettings();
    }

    /// <summary>Replaces the room's settings with the last ones of this host.</summary>
    protected void LoadSettings()
    {
        game.LoadSettings();
        room.UploadSettings(room.settings);
    }

    protected override void Redraw()
    {
        b_setting_h = room.isHost && (b_setting_h || game.HasModerator && !room.roomStatus.selectedMC);
        UpdatePlayers("");
        UpdateBtns();
    }

    /// <param name="target_redownload">The player whose photo is downloaded again; empty for none.</param>
    void UpdatePlayers(string target_redownload)
    {
        if (!room.d_players.ContainsKey(room.self_uid))
            return;
        foreach (var uid in d_player_waiting.Keys.Except(room.d_players.Keys).ToArray())
        {
            d_player_waiting.Remove(uid, out var gone);
            gone!.Destroy();
        }

        // If the moderator is absent for a moment, another player is the host.
        var moderator = room.d_players.ContainsKey(room.roomStatus.main_host ?? "")
            ? room.roomStatus.main_host
            : room.roomStatus.host;
        foreach (var player in room.d_players.Values)
        {
            if (!d_player_waiting.TryGetValue(player.uid, out var tile))
                d_player_waiting[player.uid] = tile = AddTile(player.uid);
            tile.SetRemote(player.remote);
            tile.SetReady(player.ready);
            tile.SetProfile(player, cache: player.uid != target_redownload);
            tile.SetHost(player.uid == room.roomStatus.host && !game.HasModerator);
            tile.SetMC(player.uid == moderator && game.HasModerator && room.roomStatus.selectedMC);
            tile.SetCallback(b_setting_h ? () => ChooseHost(player.uid) : null);
        }
        grid_player_waiting.Limit = room.settings.limit;
    }

    /// <summary>The local player's tile comes first.</summary>
    WolfPlayerIcon AddTile(string uid)
    {
        var isMe = uid == room.self_uid;
        var tile = new WolfPlayerIcon { IsMe = isMe };
        grid_player_waiting.AddPlayer(tile, isMe ? 0 : d_player_waiting.Count);
        if (hasFinishedShowing)
            Tween.Pop(tile).Play();
        return tile;
    }

    void UpdateBtns()
    {
        // Until there is a moderator, the host is always asked to choose one.
        btn_change_ch.Active = room.isHost && game.CanChangeHost && room.d_players.Count > 1
            && (!game.HasModerator || room.roomStatus.selectedMC);
        go_setting_h.Active = b_setting_h;
        go_set_next.Active = !b_setting_h;
        lamps.Active = !b_setting_h;

        ShowConnection();
        lamps.Show([.. room.d_players.Values.OrderBy(player => player.uid != room.self_uid).Select(player => player.ready)]);
        ShowNextStep();
        lbl_players.Key = room.playerCount == 1 ? "Lobby_alone" : "Draw_Lobby_players";
        lbl_players.Arguments = [room.playerCount];

        (btn_ready.Key, btn_ready.Kind, btn_ready.Icon) = room.selfPlayer.ready
            ? ("wolf_setting_unready", ButtonKind.Ghost, "")
            : ("wolf_setting_ready", ButtonKind.Good, "check");
        btn_next.Active = room.isHost;
        btn_next.Enabled = HasEnoughPlayers && IsEveryoneReady;

        go_settings.Show(room.settings);
    }

    /// <summary>Shows what the lobby is waiting for.</summary>
    void ShowNextStep()
    {
        lbl_next.Key = game.HasModerator && !room.roomStatus.selectedMC ? "Wolf_Lobby_mc_client"
            : !HasEnoughPlayers ? "Lobby_too_few"
            : room.playerCount == 1 ? "Lobby_solo"
            : IsLastToBeReady ? "Lobby_wait_self"
            : !IsEveryoneReady ? "Draw_Lobby_wait_ready"
            : room.isHost ? "Lobby_host_go_on"
            : "Draw_Lobby_wait_start";
        lbl_next.Arguments = [lbl_next.Key == "Lobby_too_few" ? game.MinPlayers : room.Host()?.name];
    }

    void ShowConnection() => (chip_connection.Kind, chip_connection.Icon, chip_connection.Key) =
        !room.connected ? (ChipKind.Trouble, "offline", "Player_offline")
        : user.serverFinder.IsUnreachableForFriends(room) ? (ChipKind.Veil, "online", "Lobby_alone_here")
        : (ChipKind.Veil, "online", "Lobby_connected");

    void ToggleReady()
    {
        Platform.Current.Input.IgnoreRepeatedTap();
        var player = room.selfPlayer;
        player.ready = !player.ready;
        room.UploadPlayer(player);
    }

    protected override string NewHostKey =>
        game.HasModerator && room.roomStatus.main_host == room.self_uid ? "Wolf_MC_title" : base.NewHostKey;

    void ToggleHostMode()
    {
        b_setting_h = !b_setting_h;
        Redraw();
    }

    /// <summary>Makes the tapped player the host or the moderator.</summary>
    void ChooseHost(string uid)
    {
        if (!room.isHost || room.Player(uid).disconnected)
            return;

        b_setting_h = false;
        if (game.HasModerator)
        {
            room.roomStatus.selectedMC = true;
            room.roomStatus.main_host = uid;
        }
        if (uid != room.self_uid)
        {
            room.roomStatus.host = uid;
            room.TransferHost(uid);
        }
        room.UploadRoomStatus(room.roomStatus);
    }

    /// <summary>Takes everybody to the settings.</summary>
    protected virtual void ToSettings()
    {
        LoadSettings();
        room.roomStatus.status = Wolf.StatusID.setting;
        room.roomStatus.suspendable = false;
        room.UploadRoomStatus(room.roomStatus);
    }

    void Invite() => go_invite.Open(game);

    /// <summary>Leaves the room. If the host is choosing another host, the back key only ends the choice.</summary>
    void Back()
    {
        var mustChoose = game.HasModerator && !room.roomStatus.selectedMC;
        if (b_setting_h && !mustChoose && Platform.Current.Input.BackPressed)
            ToggleHostMode();
        else
            Quit();
    }

    // ---- the connection

    protected override void addListeners()
    {
        base.addListeners();
        room.OnProfilePicUpdated += uid => WhenOpen(() => UpdatePlayers(uid))();
        room.OnConnected += WhenOpen(() => next_dc_check = Clocks.RealTime + intv_dc_check);
        room.OnChangedToHost += WhenOpen(PrepareNextGame);
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        next_dc_check = Clocks.RealTime + FirstCheckDelay;
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing)
            return;
        foreach (var (uid, tile) in d_player_waiting)
            tile.SetMute(user.remote.remoteManager.IsMuted(uid));

        if (!room.connected || room.HasLeft())
            return;
        ShowConnection(); // a network cable may have been plugged in or pulled out
        if (ChecksConnection && currentCancelTokenSource == null && Clocks.RealTime > next_dc_check)
            CheckConnection().Forget();
    }

    /// <summary>Whether to check regularly if this player is still in the room.</summary>
    protected virtual bool ChecksConnection => true;

    async Task CheckConnection()
    {
        next_dc_check = Clocks.RealTime + intv_dc_check;
        var check = currentCancelTokenSource = new();
        var isInRoom = await room.DisconnectionCheck(check);
        if (check != currentCancelTokenSource)
            return;

        currentCancelTokenSource = null;
        if (!IsOpen || isInRoom == null)
            return;
        if (isInRoom == true)
            OnStatusChanged();
        else
            OnDisconnected();
    }

    void CancelCheck()
    {
        room.CancelDisconnectionCheck(currentCancelTokenSource);
        currentCancelTokenSource = null;
    }

    protected override void OnDisconnected()
    {
        CancelCheck();
        base.OnDisconnected();
        ShowConnection();
    }

    /// <summary>A player in a lobby stays in the room while the device sleeps.</summary>
    protected override void Sleep(bool isAsleep)
    {
        if (isAsleep)
        {
            CancelCheck();
            return;
        }
        next_dc_check = Clocks.RealTime + intv_dc_check;
        Refresh().Forget();
    }

    async Task Refresh()
    {
        if (!room.connected)
            return;
        await Clocks.Delay(WolfRoom.kDownloadDelay * .001);
        if ((await room.DownloadPlayers()).failed || !IsOpen || !room.connected)
            return;

        if (!ClaimSeat())
        {
            user.menu.Wolf_Disconnected();
            return;
        }

        await room.DownloadRoomStatus(true);
        if (IsOpen)
            OnStatusChanged();
    }
}
