using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing.Guessing;
using Frolix.Games.Drawing.Telephone;
using Frolix.Games.Mastermind;
using Frolix.Games.Werewolf;
using Frolix.Room;

namespace Frolix.Devtools.TestClient;

/// <summary>
/// Plays all online games without their screens.
/// Shows the records of a room as texts, and the player's possible actions as buttons.
/// Each player in this window has a separate client. The texts aren't translated.
/// </summary>
sealed partial class WolfRoomUI(TestApp app) : Component
{
    /// <summary>A button that is currently needed. If several have the same key, the last one is used.</summary>
    public sealed record ActionData(Action action, string name, int playerActionID, int index);

    readonly Dictionary<int, Button> d_actions = [];
    readonly List<ActionData> l_actionDatas = [];

    public WolfRoom room { get; } = new(app);

    DrawRules DrawRules => new(room);

    PhoneRules PhoneRules => new(room);

    WolfRules WolfRules => new(room);

    public string PlayerName => app.ProfileName;

    /// <summary>Whether the game is waiting for an action of this player.</summary>
    public bool IsActionExpected
    {
        get
        {
            if (room.HasLeft() || room.roomStatus.status != Wolf.StatusID.playing)
                return false;
            return room.roomStatus.state switch
            {
                Wolf.StateID.mastermind_playing => room.IsInGame && !new MMRules(room).Mastermind_HasFinished(room.self_uid),
                Wolf.StateID.choose_seat => OwnInfo.pid == WolfRules.NoSeat || CanContinue,
                Wolf.StateID.choose_card =>
                    possibleActionCount > 0 && !HasCard(Wolf.EventID.assign_card) || MustConfirmCard || CanContinue,
                // In these states, an earlier action may still be stored.
                Wolf.StateID.spy_choose_card => !HasCard(Wolf.EventID.spy_assign_card),
                Wolf.StateID.spy_vote or Wolf.StateID.spy_resolve => possibleActionCount > 0,
                Wolf.StateID.sheriff_speak or Wolf.StateID.sheriff_resolve_speak =>
                    room.roomStatus.pid == OwnInfo.pid && !room.StateFinished,
                _ => possibleActionCount > 0
                    && !room.StateFinished
                    && (canContinueAction || room.PlayerAction(room.self_uid) is not { id: not Wolf.PlayerActionID.none }),
            };
        }
    }

    /// <summary>
    /// Whether the player must confirm that they know their role. A host in a window of the real game waits for this.
    /// </summary>
    bool MustConfirmCard =>
        room.settings.game == Wolf.GameID.wolf
        && !room.isHost
        && HasCard(Wolf.EventID.assign_card)
        && room.PlayerAction(room.self_uid)?.id != Wolf.PlayerActionID.choose_card_confirm;

    /// <summary>Whether the host can continue, because all players have a seat or a card.</summary>
    bool CanContinue =>
        room.isHost
        && d_actions.Values.Any(button => button.Text == "Next")
        && (room.roomStatus.state == Wolf.StateID.choose_seat || AllHaveCards);

    bool AllHaveCards =>
        room.roomEvents.Count(roomEvent => roomEvent.id == Wolf.EventID.assign_card) == room.d_playerInfos.Count;

    protected override void OnCreate()
    {
        ((Widget)Object).Add(Layout());
        Object.Add(room);
        lbl_ip.Text = app.ServerIP.Server;
        lbl_name.Text = app.ProfileName;
        addListeners();
        Title();
    }

    /// <summary>Shows the page for hosting and joining.</summary>
    void Title()
    {
        grid_player.Clear();
        grid_player_waiting.Clear();
        grid_action.Clear();
        d_player.Clear();
        d_player_waiting.Clear();
        d_actions.Clear();
        l_actionDatas.Clear();

        possibleActionCount = 0;
        canContinueAction = false;
        cupid_link_temp = "";
        foreach (var label in (Label[])[lbl_who, lbl_time, lbl_day, lbl_state, lbl_event, lbl_event_prev])
            label.Text = "";

        go_title.Active = true;
        go_room.Active = false;
        go_profile.Active = false;
        go_qr.Active = false;
        CloseBoards();
        UpdateSelfProfile();
    }

    void Quit()
    {
        room.Leave();
        Title();
    }

    public async Task Host(Wolf.GameID game)
    {
        lbl_join.Text = "hosting";
        ApplyEnteredName();
        var serverAddress = ServerAddress.Read(lbl_ip.Text.Trim());
        Enter(await room.HostGame(game, app.ProfilePicType, app.ProfilePicIconID, serverAddress: serverAddress));
    }

    public async Task Join(Wolf.GameID game)
    {
        lbl_join.Text = "joining";
        ApplyEnteredName();
        Enter(await room.JoinGame(game, lbl_room.Text.Trim(), ServerAddress.Read(lbl_ip.Text.Trim())));
    }

    /// <summary>Joins the room of another player in this window.</summary>
    public void JoinRoomOf(WolfRoom other)
    {
        lbl_room.Text = other.ID;
        lbl_ip.Text = other.ip;
        Join(other.settings.game).Forget();
    }

    /// <summary>Takes over the typed name before the player joins.</summary>
    void ApplyEnteredName() => app.ProfileName = lbl_name.Text.Trim() is { Length: > 0 } name ? name : app.ProfileName;

    void Enter(Wolf.Response response)
    {
        if (response.failed)
        {
            // A newer attempt has replaced this one.
            if (response.code == Wolf.ResponseCode.DISCONNECTED)
                return;
            room.Leave();
            lbl_join.Text = $"join failed: {response.code}";
            return;
        }

        lbl_join.Text = "";
        lbl_room.Text = lbl_code.Text = room.ID;
        OpenBoards();
        UploadProfilePic().Forget();

        var player = room.selfPlayer;
        player.ready = true;
        room.UploadPlayer(player);
        StatusChanged();
    }

    void ApplyNameInRoom()
    {
        var player = room.selfPlayer;
        if (lbl_name.Text.Trim() is not { Length: > 0 } name || name == player.name)
            return;
        app.ProfileName = player.name = name;
        if (!room.HasLeft())
            room.UploadPlayer(player);
    }

    public void StartGame()
    {
        var settings = room.settings;
        switch (settings.game)
        {
            case Wolf.GameID.wolf or Wolf.GameID.wolf_simple:
                var seats = room.d_players.Count - (settings.b_simple ? 1 : 0);
                if (settings.wolves < settings.selected_wolfs.Count
                    || settings.wolves + settings.peasants + settings.selected_gods.Count != seats)
                {
                    return;
                }
                break;
            case Wolf.GameID.spy:
                settings.word_spy = "_spy";
                settings.word_civ = "_civ";
                break;
            case Wolf.GameID.draw:
                settings.action_time = 30000;
                break;
            case Wolf.GameID.draw_phone:
                settings.draw_phone_start_time = settings.draw_phone_topic_time = settings.draw_phone_draw_time = 20000;
                break;
            case Wolf.GameID.mastermind:
                settings.mastermind_allow_repeat = false;
                settings.mastermind_total_colors = 8;
                break;
        }

        room.UploadSettings(settings);
        room.StartGame();
    }

    bool IsWaitingOrSetting() => room.roomStatus.status is Wolf.StatusID.waiting or Wolf.StatusID.setting;

    // ---- events of the room

    void addListeners()
    {
        room.OnPlayerChanged += OnlyInRoom(() =>
        {
            if (room.isHost)
                UpdateSettingsForNewPlayer_d();
            Refresh();
        });
        room.OnPlayerInfosChanged += OnlyInRoom(UpdatePlayers);
        room.OnPlayerActionsChanged += OnlyInRoom(UpdatePlayers);
        room.OnRoomStatusChanged += OnlyInRoom(StatusChanged);
        room.OnRoomEvent += roomEvent => OnlyInRoom(() =>
        {
            UpdatePlayers();
            UpdateEventLabel(roomEvent);
        })();
        room.OnChangedToHost += OnlyInRoom(Refresh);
        room.OnChangedToClient += OnlyInRoom(Refresh);
        room.OnRoomSettingsChanged += OnlyInRoom(UpdateSettings);
        room.OnProfilePicUpdated += DownloadProfilePic;
        room.OnRestart += OnlyInRoom(StatusChanged);
    }

    Action OnlyInRoom(Action action) => () =>
    {
        if (!room.HasLeft())
            action();
    };

    void StatusChanged()
    {
        var waits = IsWaitingOrSetting();
        var game = room.settings.game;
        go_title.Active = false;
        go_room.Active = true;
        go_settings.Active = waits;
        go_playing.Active = !waits;
        go_settings_wolf.Active = game is Wolf.GameID.wolf or Wolf.GameID.wolf_simple;
        go_settings_spy.Active = game == Wolf.GameID.spy;
        go_settings_game.Active = go_settings_wolf.Active || go_settings_spy.Active;

        Refresh();
        UpdateBoard();
        ArrangeActions();
    }

    void Refresh()
    {
        UpdateSettings();
        UpdateDayLabel();
        UpdateStateLabel();
        UpdateWhoLabel();
        UpdatePlayers();
    }

    protected override void OnStep()
    {
        if (room.HasLeft())
            return;
        UpdateTimeLabel();
        StepBoard();
    }

    // ---- buttons

    void AddAction(int id, string name, Action action, int index) => l_actionDatas.Add(new(action, name, id, index));

    void UpdateActions()
    {
        foreach (var key in d_actions.Keys.Except(l_actionDatas.Select(data => data.playerActionID)).ToArray())
        {
            d_actions.Remove(key, out var removed);
            removed!.Destroy();
        }

        foreach (var data in l_actionDatas)
        {
            if (!d_actions.TryGetValue(data.playerActionID, out var button))
            {
                button = new PaperButton
                {
                    Anchor = Anchor.FillMiddle, Height = 72, FontSize = Theme.Small,
                    Name = $"{data.index}",
                    Label = { AllowsTruncation = true },
                };
                d_actions[data.playerActionID] = button;
                grid_action.Add(button);
            }
            button.Text = data.name;
            button.Tapped = data.action;
        }
    }
}
