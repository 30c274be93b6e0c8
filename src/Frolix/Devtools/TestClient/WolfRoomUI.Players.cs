using Frolix.Framework;
using Frolix.Games.Mastermind;
using static Frolix.Room.Wolf;

namespace Frolix.Devtools.TestClient;

/// <summary>
/// The players with all their states, and this player's possible actions. These are buttons, or taps on other players.
/// </summary>
partial class WolfRoomUI
{
    /// <summary>The key of the button with which the host continues without the drawer.</summary>
    const int DisconnectKey = 60;

    readonly Dictionary<string, PlayerButton> d_player = [], d_player_waiting = [];

    /// <summary>
    /// How many actions the game offers to the player now,
    /// and whether one of them confirms or continues an action that was already sent.
    /// </summary>
    int possibleActionCount;
    bool canContinueAction;

    PlayerInfo OwnInfo => room.selfPlayerInfo;

    /// <summary>The players who have a button, in the order of the records.</summary>
    IEnumerable<(PlayerInfo Info, PlayerButton Tile)> PlayerTiles => room.d_playerInfos.Values
        .Where(info => d_player.ContainsKey(info.uid))
        .Select(info => (info, d_player[info.uid]));

    IEnumerable<(PlayerInfo Info, PlayerButton Tile)> LivingPlayerTiles => PlayerTiles.Where(one => !one.Info.is_dead);

    // ---- sending: the same actions as the games' own screens

    void Send(PlayerActionID id, string? target = null, int number = 0, bool confirmed = false) =>
        room.SetSelfPlayerAction(new PlayerAction { id = id, target = target, param_int = number, confirmed = confirmed });

    void SendPart(PlayerActionID id, string target) =>
        room.AddToSelfPlayerAction(new PlayerActionSub { id = id, target = target, confirmed = true });

    /// <summary>Adds a button that sends the current choice again, as the final one.</summary>
    void AddConfirm(int key, PlayerActionID choice)
    {
        if (room.selfPlayerAction.id != choice)
            return;
        AddAction(key, "確定", () => Send(room.selfPlayerAction.id, room.selfPlayerAction.target, confirmed: true), 0);
        canContinueAction = !room.selfPlayerAction.confirmed;
    }

    /// <summary>Adds an action to a player's button. If this client's player is dead, does nothing.</summary>
    void OfferAction(PlayerButton tile, Action onTapped)
    {
        if (!OwnInfo.is_dead)
            tile.SetCallback(onTapped);
    }

    void UpdatePlayers()
    {
        UpdateWaitingPlayers();
        l_actionDatas.Clear();
        if (IsWaitingOrSetting())
        {
            btn_start.Active = room.isHost && room.d_players.Values.All(player => player.ready);
            AddAction(4, room.selfPlayer.ready ? "Unready" : "Ready", () =>
            {
                var player = room.selfPlayer;
                player.ready = !player.ready;
                room.UploadPlayer(player);
            }, 3);
        }

        if (room.isHost)
            AddNavigation();
        UpdateSeats();

        var generalActionCount = l_actionDatas.Count;
        canContinueAction = false;
        AddActions_State();
        AddActions_Role();
        possibleActionCount = l_actionDatas.Skip(generalActionCount).Count(data => data.playerActionID != DisconnectKey)
            + d_player.Values.Count(tile => tile.Tapped != null);
        UpdateActions();
    }

    void UpdateWaitingPlayers()
    {
        UpdateTiles(d_player_waiting, grid_player_waiting, room.d_players.Keys);
        foreach (var player in room.d_players.Values)
        {
            var tile = d_player_waiting[player.uid];
            tile.Text = player.name
                + (player.uid == room.roomStatus.host && room.settings.b_simple ? " (MC)" : "")
                + (player.ready ? " (Ready)" : "");
            tile.Show(player);
            tile.SetCallback(room.isHost && player.uid != room.self_uid ? () => room.TransferHost(player.uid) : null);
        }
    }

    void UpdateSeats()
    {
        UpdateTiles(d_player, grid_player, room.d_playerInfos.Values.OrderBy(info => info.pid).Select(info => info.uid));
        foreach (var (info, tile) in PlayerTiles)
        {
            var player = room.Player(info.uid);
            tile.Text = NameOf(info.uid)
                + (info.reveal != JobID.none ? $" ({Helper.JobString(info.reveal)})" : "")
                + (info.is_dead ? " (死亡)" : "");
            if (room.settings.game == GameID.draw)
                tile.Text += player.left ? " (離開)" : $" 畫對:{info.score} 猜對:{info.score2}";
            tile.Show(player);
            tile.SetCallback(null);
        }
    }

    /// <summary>Removes the buttons of players who have left, and adds new ones in this order.</summary>
    static void UpdateTiles(Dictionary<string, PlayerButton> tiles, Engine.UIGrid grid, IEnumerable<string> uids)
    {
        string[] wanted = [.. uids];
        foreach (var uid in tiles.Keys.Except(wanted).ToArray())
        {
            tiles.Remove(uid, out var tile);
            tile!.Destroy();
        }
        foreach (var uid in wanted.Except(tiles.Keys).ToArray())
            grid.Add(tiles[uid] = new PlayerButton { Anchor = Engine.Anchor.FillMiddle });
    }

    void AddNavigation()
    {
        var status = room.roomStatus;
        switch (status.status)
        {
            case StatusID.waiting:
                AddAction(0, "Settings2", room.ToSettings2, 0);
                AddAction(51, "Settings", room.ToSettings, 0);
                break;
            case StatusID.setting:
                if (status.state == StateID.setting)
                    AddAction(0, "Settings2", room.ToSettings2, 0);
                else
                    AddAction(0, "Settings", room.ToSettings, 0);
                AddAction(51, "Waiting", room.BackFromSettings, 0);
                break;
            case StatusID.playing when room.settings.game == GameID.wolf:
                AddAction(0, "提前結束", room.EarlyEndGame, 0);
                break;
        }
    }

    /// <summary>Adds the actions that don't depend on a role, first for all players, then for the host.</summary>
    void AddActions_State()
    {
        var status = room.roomStatus;
        switch (status.state)
        {
            case StateID.draw_phone_topic:
                AddAction(66, "Random topic", () =>
                    Send(PlayerActionID.draw_phone_topic_assign, $"test {OwnInfo.pid}_{status.turn}_topic", confirmed: true), 0);
                AddAction(62, "empty topic", () => Send(PlayerActionID.draw_phone_topic_assign, "", confirmed: true), 0);
                break;
            case StateID.draw_phone_draw:
                AddAction(67, "Finish", () =>
                {
                    drawing_app?.SendBucket();
                    room.SetSelfPlayerAction(PlayerActionID.draw_phone_draw_finish);
                }, 0);
                break;
            case StateID.draw_phone_result_ready:
                AddAction(69, "downloaded", () => Send(PlayerActionID.draw_phone_result_ready_downloaded, number: room.roomStatus.turn), 0);
                break;
            case StateID.mastermind_playing:
                AddAction(71, "Random", () => Send(PlayerActionID.mastermind_submit, RandomGuess(), OwnInfo.deck.Count), 0);
                break;
        }
        if (!room.isHost)
            return;

        switch (status.state)
        {
            case StateID.day_end:
                AddAction(8, "Next night", () => Send(PlayerActionID.next_night), 0);
                break;
            case StateID.simple:
                AddAction(51, "結束遊戲", WolfRules.SimpleEnd, 0);
                break;
            case StateID.draw_phone_result:
                AddRestart();
                AddAction(68, "start", () => room.SetSelfPlayerAction(PlayerActionID.draw_phone_result_start), 0);
                break;
            case StateID.draw_phone_result_watch when status.turn < status.totalTurns:
                AddAction(70, "next", () => room.SetSelfPlayerAction(PlayerActionID.draw_phone_result_next), 0);
                break;
            case StateID.simple_end or StateID.spy_end or StateID.draw_end or StateID.mastermind_end
                or StateID.wolf_win or StateID.peasant_win or StateID.early_end:
                AddRestart();
                break;
        }
    }

    void AddRestart() => AddAction(51, "重新開始", () => room.RestartGame(), 0);

    string RandomGuess() => MMRules.Mastermind_IntListToStr(
        Enumerable.Range(0, MMCode.Length).Select(_ => JUtils.Random.Next(0, room.settings.mastermind_total_colors)));

    void AddActions_Role()
    {
        switch (room.roomStatus.state)
        {
            case StateID.spy_choose_card:
                AddCards(EventID.spy_assign_card, PlayerActionID.spy_choose_card);
                break;
            case StateID.spy_vote:
                AddVotes(LivingPlayerTiles, PlayerActionID.spy_vote);
                break;
            case StateID.spy_resolve:
                AddVotes(RunOffTiles, PlayerActionID.spy_resolve_vote);
                break;
            case StateID.draw_start:
                if (DrawRules.IsDrawing())
                    AddAction(56, "Ready", () => Send(PlayerActionID.draw_ready), 0);
                else if (room.isHost)
                    AddDisconnect();
                break;
            case StateID.drawing or StateID.drawing_timeout:
                AddActions_Drawing();
                break;
            default:
                AddActions_Wolf();
                break;
        }
    }

    IEnumerable<(PlayerInfo Info, PlayerButton Tile)> RunOffTiles =>
        PlayerTiles.Where(one => WolfRules.RoomTargets().Contains(one.Info.pid));

    void AddActions_Drawing()
    {
        if (DrawRules.IsDrawing())
        {
            foreach (var (info, tile) in PlayerTiles.Where(one => one.Info.uid != room.self_uid && !room.Player(one.Info.uid).left))
                tile.SetCallback(() => room.SetSelfPlayerAction(PlayerActionID.draw_score, info.uid));
            AddAction(58, "跳過", () => room.SetSelfPlayerAction(PlayerActionID.draw_skip), 0);
            AddAction(59, "timeout", () => room.SetSelfPlayerAction(PlayerActionID.draw_timeout), 0);
            AddAction(49, room.selfPlayer.paused ? "Unpause" : "Pause", () => room.SetSelfPlayerPause(!room.selfPlayer.paused), 0);
            AddAction(61, "Answer wrong", () =>
            {
                if (room.PlayerAction(PlayerActionID.draw_answer, -1) is { } answer)
                    room.SetSelfPlayerAction(PlayerActionID.draw_answer_wrong, answer.uid);
            }, 0);
        }
        else if (room.settings.b_sayAnswer)
        {
            AddAction(62, "Answer", () => room.SetSelfPlayerAction(PlayerActionID.draw_answer), 0);
        }
        if (room.isHost)
            AddDisconnect();
    }

    void AddDisconnect() =>
        AddAction(DisconnectKey, "disconnect", () => room.SetSelfPlayerAction(PlayerActionID.draw_disconnect), 0);

    /// <summary>Adds a button for each face-down card.</summary>
    void AddCards(EventID assigned, PlayerActionID choose)
    {
        var taken = room.roomEvents.Where(roomEvent => roomEvent.id == assigned).ToArray();
        var hasChosen = taken.Any(card => card.target == room.self_uid);
        for (var i = 0; i < room.d_playerInfos.Count; i++)
        {
            var card = i;
            var owner = taken.FirstOrDefault(one => one.param_int == card);
            var mark = owner == null ? ""
                : owner.target == room.self_uid ? " (選擇)"
                : " (已被選擇)";
            AddAction(card, $"選擇{card + 1}號牌{mark}", () =>
            {
                if (!hasChosen)
                    Send(choose, number: card);
            }, card);
        }
    }

    int CountVotes(string target, params PlayerActionID[] ids) =>
        room.d_playerActions.Values.Count(action => ids.Contains(action.id) && action.target == target);

    static string FormatVotes(int votes) => votes > 0 ? $" {votes}票" : "";

    /// <summary>Adds the votes of Undercover. They can't be changed.</summary>
    void AddVotes(IEnumerable<(PlayerInfo Info, PlayerButton Tile)> candidates, PlayerActionID vote)
    {
        foreach (var (info, tile) in candidates)
        {
            tile.Text += FormatVotes(CountVotes(info.uid, vote));
            if (room.selfPlayerAction.id != vote)
                OfferAction(tile, () => Send(vote, info.uid, room.roomStatus.day));
        }
    }
}
