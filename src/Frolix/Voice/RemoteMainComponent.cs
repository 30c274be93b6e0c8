using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Voice;

/// <summary>
/// The entrance to a voice room.
/// The player opens a new room, types a code, enters the current game's voice room, or accepts an invitation.
/// </summary>
sealed class RemoteMainComponent : StagePanel
{
    readonly ProfilePicSelector profile_selector = new();
    readonly PrimaryButton btn_host;
    readonly Button btn_join, btn_join_game;
    readonly Label go_hint, lbl_loading, lbl_elsewhere;
    readonly Row go_loading;
    readonly Panel go_between;
    readonly JoinDialog go_join;
    readonly RoomEntry roomEntry;

    /// <summary>Whether the panel is set up for the room of an invitation.</summary>
    bool b_dlink;

    /// <summary>The value of <see cref="GameVoiceRoom"/> when the invitation was accepted.</summary>
    string gameVoiceRoomWhenInvited = "";

    public RemoteMainComponent()
    {
        roomEntry = new(profile_selector, () => user.remote, ShowBusy, Host);

        Glow = new(300, 560);
        Top = new TopBar("Remote_Menu_title") { BackTapped = () => user.remote_menu.Close() };
        Content =
        [
            new EntryPanels(profile_selector, new PaperPanel
            {
                Padding = new(28),
                Children =
                [
                    new VoiceRoomAnimation { Anchor = Anchor.Fill, Margin = new Edges(0, 0, 0, 150) },
                    new Label("Remote_Menu_desc")
                    {
                        Anchor = Anchor.FillBottom, Height = 136,
                        FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, MaxLines = 2,
                    },
                ],
            }),
        ];
        Counter = new Counter
        {
            Children =
            [
                go_hint = new Label { Anchor = Anchor.Left, FontSize = Theme.Lead, Align = TextAlign.Left },
                go_loading = new Row
                {
                    Anchor = Anchor.Left, Gap = Theme.PanelGap,
                    Active = false,
                    Children = [new WaitingIndicator(), lbl_loading = new Label { FontSize = Theme.H3, Heavy = true }],
                },
                new Row
                {
                    Anchor = Anchor.FillMiddle, Gap = Theme.Gap4, Justify = 1,
                    Children =
                    [
                        lbl_elsewhere = new Label("Remote_Main_elsewhere") { FontSize = Theme.Lead, Align = TextAlign.Left },
                        btn_join = new Button(ButtonKind.Paper, "Remote_Main_btn_join", "join")
                        {
                            Height = 112, Width = 430,
                        },
                        btn_host = new PrimaryButton("Remote_Main_btn_host", "plus")
                        {
                            Height = 112, Width = 430,
                            Tapped = Host,
                        },
                        go_between = new Panel { Anchor = Anchor.Centre, Grow = 1 },
                        btn_join_game = new PrimaryButton("Remote_Main_btn_join_game", "players")
                        {
                            Height = 112, Width = 640,
                            Tapped = JoinGame,
                        },
                    ],
                },
            ],
        };

        Add((go_join = new JoinDialog(profile_selector, Join, roomEntry.Cancel, "Remote_Main_join_title", "")).Panel);
        Add(new Updater(profile_selector));
    }

    /// <summary>The voice room of the current game. Empty if there is no game or no voice room.</summary>
    static string GameVoiceRoom => user.room.HasLeft() ? "" : user.room.settings.remote;

    public void Init()
    {
        b_dlink = false;
        btn_join.Tapped = () => go_join.Open(Preferences.GetString(RemoteMenu.Online.LastRoomKey));
        SetUp();
    }

    /// <summary>Sets the panel up for the room of an invitation.</summary>
    public void InitDlink(string room)
    {
        b_dlink = true;
        gameVoiceRoomWhenInvited = GameVoiceRoom;
        go_hint.Key = "Main_invited_desc";
        go_hint.Arguments = [room];
        btn_join.Tapped = () => Enter("Main_joining", () => user.remote.Join(room), checksConnection: false, code: room).Forget();
        SetUp();
    }

    /// <summary>
    /// Sets the panel up again. The room of an invitation stays until the voice room of the current game changes.
    /// </summary>
    public void Reopen()
    {
        // The panel still has to handle the response of the room that is being entered.
        if (roomEntry.IsBusy)
            return;
        if (b_dlink && gameVoiceRoomWhenInvited == GameVoiceRoom)
            SetUp();
        else
            Init();
    }

    void SetUp()
    {
        roomEntry.Reset();
        go_join.Panel.Active = false;
        profile_selector.BindUser();
        UpdateStatus();
    }

    void UpdateStatus()
    {
        // If the current game has a voice room, its button stands apart, and the buttons for other rooms are small.
        var offersGameVoiceRoom = !b_dlink && GameVoiceRoom.Length > 0;
        var offersOtherRooms = offersGameVoiceRoom && !go_loading.Active;
        btn_join_game.Active = offersGameVoiceRoom;
        btn_join_game.Key = user.remote_menu.CanOpenGameVoiceRoom ? "Remote_Main_btn_host_game" : "Remote_Main_btn_join_game";

        lbl_elsewhere.Active = go_between.Active = offersOtherRooms;
        btn_join.Active = !offersGameVoiceRoom || offersOtherRooms;
        btn_host.Active = !b_dlink && btn_join.Active;

        btn_join.Key = b_dlink ? "Main_btn_dialog_join" : "Remote_Main_btn_join";
        btn_join.Kind = b_dlink ? ButtonKind.Primary
            : offersGameVoiceRoom ? ButtonKind.Ghost
            : ButtonKind.Paper;
        btn_host.Kind = offersGameVoiceRoom ? ButtonKind.Ghost : ButtonKind.Primary;
        foreach (var button in (Button[])[btn_join, btn_host])
            (button.Width, button.Height) = offersGameVoiceRoom ? (320, 84) : (430, 112);

        go_hint.Active = b_dlink && !go_loading.Active;
    }

    void Host() => EnterOrReturn(() => Enter("Main_hosting", () => user.remote.Host()));

    void Join(string room, string server) =>
        EnterOrReturn(() => Enter("Main_joining", () => user.remote.Join(room), code: room, server: server));

    /// <summary>
    /// Tries to enter another voice room. If that fails, the player returns to the previous one.
    /// Does nothing during such an attempt, so that an impatient tap doesn't interrupt it.
    /// </summary>
    void EnterOrReturn(Func<Task> enter)
    {
        if (!roomEntry.IsBusy)
            user.remote_menu.EnterOrReturn(enter).Forget();
    }

    void JoinGame()
    {
        if (GameVoiceRoom.Length == 0)
            return;
        var key = user.remote_menu.CanOpenGameVoiceRoom ? "Main_hosting" : "Main_joining";
        Enter(key, EnterGameVoiceRoom).Forget();

        static async Task<Wolf.Response> EnterGameVoiceRoom() =>
            await user.remote_menu.EnterGameVoiceRoom() ? new() : Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
    }

    /// <inheritdoc cref="RoomEntry.Enter"/>
    async Task Enter(
        string key, Func<Task<Wolf.Response>> enter, bool checksConnection = true, string code = "", string server = "")
    {
        if (await roomEntry.Enter(key, enter, checksConnection, code, server) is not { } response)
            return;

        go_join.Panel.Active = false;
        if (!response.failed)
        {
            Preferences.SetString(RemoteMenu.Online.LastRoomKey, user.remote.ID);
        }
        else if (response.code == Wolf.ResponseCode.ROOM_TYPE_MISMATCH && user.room.HasLeft())
        {
            user.remote.Leave();
            if (!user.remote_menu.IsAsking)
                user.remote_menu.Close();
            user.menu.RoomRedirect(code, response.game);
        }
        else
        {
            roomEntry.ShowError(response, code);
            if (b_dlink)
                Init();
        }
    }

    void ShowBusy(string key)
    {
        var busy = key.Length > 0;
        go_loading.Active = busy;
        if (busy)
            lbl_loading.Key = key;
        btn_host.Enabled = btn_join.Enabled = btn_join_game.Enabled = !busy;
        go_join.IsBusy = busy;
        UpdateStatus();
    }

    /// <summary>Publishes changes of the player's profile before the panel is hidden.</summary>
    public void OnBeginHide() => ProfileController.Instance.UpdateSelfProfile().Forget();

    /// <summary>Shows changes of the player's profile, and keeps the buttons up to date.</summary>
    sealed class Updater(ProfilePicSelector profile) : Component
    {
        (string, bool) shownState;

        protected override void OnEnable() => ProfileController.Instance.BeginUpdateSelfProfile += profile.Reinit;

        protected override void OnDisable() => ProfileController.Instance.BeginUpdateSelfProfile -= profile.Reinit;

        /// <summary>The current game may get or lose a voice room at any time.</summary>
        protected override void OnStep()
        {
            var state = (GameVoiceRoom, user.remote_menu.CanOpenGameVoiceRoom);
            if (shownState != state)
                ((RemoteMainComponent)Object).UpdateStatus();
            shownState = state;
        }
    }
}
