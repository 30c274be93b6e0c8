using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Online;

/// <summary>
/// The entry screen of an online game: the player's name and picture, the guide, and buttons to host or join a room.
/// The hub chooses the next screen.
/// Each game derives a class and passes its <see cref="OnlineGame"/>, or several if it has several kinds of rooms.
/// </summary>
public abstract class OnlineMainComponent : GenericMenuViewComponent, IEntryScreen
{
    static readonly Vector2 GlowPosition = new(300, 560);

    readonly OnlineGame[] games;
    readonly ProfilePicSelector profile_selector = new();
    readonly RoomEntry roomEntry;

    StagePanel stage = null!;
    GroundReveal reveal = null!;
    PaperPanel go_guide = null!;
    AutoScrollGuide? guide;
    Label lbl_status = null!, lbl_loading = null!;
    Widget go_loading = null!;
    Label go_hint = null!;
    PrimaryButton btn_host = null!;
    Button btn_join = null!;
    JoinDialog go_join = null!;

    OnlineGame game;

    /// <summary>Whether the players are in different places.</summary>
    bool remote;

    protected OnlineMainComponent(params OnlineGame[] games)
    {
        this.games = games;
        game = games[0];
        roomEntry = new(profile_selector, () => user.room, ShowBusy, () => Host(remote).Forget());
    }

    protected override Widget Layout()
    {
        var top = new TopBar(game.Title)
        {
            BackButton = { Type = nameof(UIBtn.Back), Active = true },
            Right = [VoiceButtons.ForMenus(), .. game.CreateExtraButtons(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };
        lbl_status = top.Subtitle;
        lbl_status.AllowsTruncation = true;
        go_join = new JoinDialog(profile_selector, (room, server) => Join(room, server).Forget(), roomEntry.Cancel);

        stage = new StagePanel(game.Hue)
        {
            Glow = GlowPosition,
            Top = top,
            Content = [new EntryPanels(profile_selector, go_guide = new PaperPanel { Padding = new(28) })],
            Counter = new Counter
            {
                Children =
                [
                    go_hint = new Label("Main_host_desc") { Anchor = Anchor.Left, FontSize = Theme.Lead, Align = TextAlign.Left },
                    go_loading = new Row
                    {
                        Anchor = Anchor.Left, Gap = Theme.PanelGap, Active = false,
                        Children = [new WaitingIndicator(), lbl_loading = new Label { FontSize = Theme.H3, Heavy = true }],
                    },
                    new Row
                    {
                        Anchor = Anchor.Right, Gap = Theme.Gap4,
                        Children =
                        [
                            btn_join = new Button(ButtonKind.Paper, "Main_btn_join", "join")
                            {
                                Height = 112, Width = 430,
                            },
                            btn_host = new PrimaryButton("Main_btn_host", "plus")
                            {
                                Height = 112, Width = 430,
                                Tapped = () => Host(remote).Forget(),
                            },
                        ],
                    },
                ],
            },
            Children = [go_join.Panel],
        };
        stage.Insert(1, reveal = new GroundReveal(GlowPosition));
        return stage;
    }

    /// <summary>Prepares the screen for hosting rooms of a game, and for joining any room by its code.</summary>
    public void Init(Wolf.GameID id, bool remote)
    {
        this.remote = remote;
        SetUp(id);
        btn_host.Active = true;
        go_hint.Key = "Main_host_desc";
        btn_join.Kind = ButtonKind.Paper;
        btn_join.Key = "Main_btn_join";
        btn_join.Tapped = () => go_join.Open(Preferences.GetString(game.LastRoomKey));
    }

    /// <summary>Prepares the screen for joining a single room.</summary>
    public void InitDlink(string room, Wolf.GameID id)
    {
        SetUp(id);
        btn_host.Active = false;
        go_hint.Key = "Main_invited_desc";
        go_hint.Arguments = [room];
        btn_join.Kind = ButtonKind.Primary;
        btn_join.Key = "Main_btn_dialog_join";
        btn_join.Tapped = () => JoinDlink(room).Forget();
    }

    void SetUp(Wolf.GameID id)
    {
        game = games.FirstOrDefault(g => g.Game == id) ?? games[0];
        roomEntry.Reset();
        go_join.Panel.Active = false;
        stage.Hue = game.Hue;
        stage.Top!.Key = game.Title;
        guide?.Destroy();
        go_guide.Add(guide = new AutoScrollGuide
        {
            Anchor = Anchor.Fill, Radius = Theme.FieldRadius,
            timePerPage = GuidePage.ReadingTime, Pages = game.CreateGuidePages(),
        });
        profile_selector.BindUser();
        UpdateStatus();
    }

    /// <summary>Shows the game's line of text from the remote variables.</summary>
    void UpdateStatus()
    {
        var translated = $"{game.StatusVariable}_{user.texts.CurrentLanguage}";
        var key = user.envars.Contains(translated) ? translated : game.StatusVariable;
        lbl_status.Text = user.envars.Contains(game.StatusVariable) ? user.envars.Get(key) : "";
    }

    /// <summary>Creates a room.</summary>
    async Task Host(bool remote)
    {
        var response = await roomEntry.Enter(
            "Main_hosting",
            () => user.room.HostGame(game.Game, _remote: WolfRoom.CurrentVoiceRoom, wolf_remote: remote));
        if (response == null)
            return;

        if (response.failed)
            roomEntry.ShowError(response);
        else
            OpenRoomScreen(user.room.ID);
    }

    /// <summary>Joins the room with the typed code. If it belongs to another game, offers to join it there.</summary>
    async Task Join(string room, string server)
    {
        var response = await roomEntry.Enter(
            "Main_joining",
            () => user.room.JoinGame(game.Game, room),
            code: room, server: server);
        if (response == null)
            return;

        go_join.Panel.Active = false;
        if (!response.failed)
        {
            OpenRoomScreen(room);
        }
        else if (response.code == Wolf.ResponseCode.ROOM_TYPE_MISMATCH && response.game != Wolf.GameID.remote)
        {
            user.room.Leave();
            user.menu.RoomRedirect(room, response.game);
        }
        else
        {
            ShowJoinError(response, room);
        }
    }

    /// <summary>
    /// Joins the room of an invitation.
    /// After a failure, the screen offers to host and join like any other entry screen.
    /// </summary>
    async Task JoinDlink(string room)
    {
        var response = await roomEntry.Enter(
            "Main_joining",
            () => user.room.JoinGame(game.Game, room),
            checksConnection: false, code: room);
        if (response == null)
            return;

        if (!response.failed)
        {
            OpenRoomScreen(user.room.ID);
            return;
        }
        ShowJoinError(response, room);
        Init(game.Game, remote: false);
    }

    /// <summary>Shows why a room couldn't be joined. The code is saved for another attempt.</summary>
    void ShowJoinError(Wolf.Response response, string room)
    {
        Preferences.SetString(game.LastRoomKey, room);
        roomEntry.ShowError(response, room);
    }

    void OpenRoomScreen(string room)
    {
        Preferences.SetString(game.LastRoomKey, room);
        user.menu.Refresh();
    }

    /// <param name="key">The key of the current task; empty when it is finished.</param>
    void ShowBusy(string key)
    {
        var isBusy = key.Length > 0;
        go_loading.Active = isBusy;
        go_hint.Active = !isBusy;
        if (isBusy)
            lbl_loading.Key = key;
        btn_host.Enabled = btn_join.Enabled = !isBusy;
        go_join.IsBusy = isBusy;
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        guide?.Reset();
        reveal.Play();
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        if (user.menu.currentBaseViewEnum == UIView.ChooseGame)
            reveal.Close();
        roomEntry.Cancel();
        ProfileController.Instance.UpdateSelfProfile().Forget();
    }

    protected override void addListeners()
    {
        base.addListeners();
        user.envars.OnUpdatedEnvars += OnVariablesUpdated;
        ProfileController.Instance.BeginUpdateSelfProfile += OnProfileUpdated;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.envars.OnUpdatedEnvars -= OnVariablesUpdated;
        ProfileController.Instance.BeginUpdateSelfProfile -= OnProfileUpdated;
    }

    void OnVariablesUpdated(System.Text.Json.JsonElement _) => UpdateStatus();

    void OnProfileUpdated()
    {
        if (menuViewController?.ContainsView(menuViewComponentType) == true)
            profile_selector.Reinit();
    }
}
