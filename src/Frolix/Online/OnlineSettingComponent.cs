using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Online;

/// <summary>
/// The screen on which the host chooses the settings of an online game while the others watch.
/// Every change is sent immediately, and all devices show the settings of the room.
/// Each game derives a class with its <see cref="OnlineGame"/>,
/// and shows the <see cref="OnlineGame.Choices"/> or custom content.
/// </summary>
public abstract class OnlineSettingComponent(OnlineGame game) : RoomScreen, IRoomScreen
{
    StagePanel stage = null!;
    Widget go_wait_start = null!;
    Label lbl_wait = null!;
    DialogPanel go_lobby = null!, go_quit = null!, go_suspend = null!;

    /// <summary>
    /// The host's button to start the game, and the text beside it. <see cref="ShowSettings"/> can change both.
    /// </summary>
    protected PrimaryButton btn_start { get; private set; } = null!;
    protected Label lbl_total { get; private set; } = null!;

    protected override bool AcceptsStatus(Wolf.StatusID status) => status == Wolf.StatusID.setting;

    /// <summary>
    /// Called when the host presses the start button. Saves the settings for the next time and starts the game.
    /// </summary>
    protected virtual void StartGame()
    {
        if (!room.isHost)
            return;
        game.SaveSettings();
        Begin();
        user.menu.Refresh();
    }

    /// <summary>Starts the game with the current settings.</summary>
    protected virtual void Begin() => room.StartGame();

    /// <summary>The text key of the question in the header.</summary>
    protected virtual string TitleKey => "RoomSetting_title";

    /// <summary>The additional buttons in the header. Derived classes can add more.</summary>
    protected virtual IReadOnlyList<Widget> CreateExtraButtons() => game.CreateExtraButtons();

    /// <summary>The content between header and counter. By default a card for each choice.</summary>
    protected virtual IReadOnlyList<Widget> CreateContent() => [new ChoiceCards(game.Choices)];

    /// <summary>
    /// Updates the custom content of a derived class, and the start button if the settings may be incomplete.
    /// </summary>
    protected virtual void ShowSettings() { }

    protected override Widget Layout()
    {
        go_lobby = DialogPanel.CreateLeaveQuestion("RoomSetting_quit_host", "RoomSetting_btn_lobby", room.BackFromSettings);
        go_quit = LeaveDialog.Create("RoomSetting_quit_client", Quit);
        // If the host changes, the open question no longer applies.
        go_lobby.GetSubject = go_quit.GetSubject = () => room.isHost;

        return stage = new StagePanel(game.Hue)
        {
            Glow = new(0, 600),
            Top = new TopBar(game.Title)
            {
                BackTapped = Back, Subtitle = { Key = TitleKey },
                Right =
                [
                    VoiceButtons.ForGames(),
                    .. CreateExtraButtons(),
                    new IconButton("settings") { Type = nameof(UIBtn.Settings) },
                ],
            },
            Content = CreateContent(),
            Counter = new Counter
            {
                Children =
                [
                    lbl_total = new Label("Draw_Lobby_players") { Anchor = Anchor.Left, FontSize = Theme.H3, Heavy = true },
                    btn_start = new PrimaryButton("RoomSetting_btn_start", "play")
                    {
                        Anchor = Anchor.Right, Width = 430, Height = 112,
                        Tapped = StartGame,
                    },
                    go_wait_start = new Row
                    {
                        Gap = 36,
                        Children = [new WaitingIndicator(), lbl_wait = new Label("RoomSetting_wait") { FontSize = Theme.H3, Heavy = true }],
                    },
                ],
            },
            Children = [go_suspend = CreateHostAwayMessage(Back), go_lobby, go_quit],
        };
    }

    public virtual void Init()
    {
        // The same screen may be used for several kinds of rooms.
        stage.Top!.Key = (game with { Game = room.settings.game }).Title;
        go_lobby.Active = go_quit.Active = false;
        Redraw();
    }

    protected override void Redraw()
    {
        btn_start.Active = room.isHost;
        go_wait_start.Active = !room.isHost;
        lbl_wait.Arguments = [room.Host()?.name];
        lbl_total.Active = room.isHost;
        lbl_total.Arguments = [room.playerCount];
        go_suspend.Active = room.roomStatus.suspended && !room.isHost && hasFinishedShowing;

        foreach (var cards in go_root!.Tree().OfType<ChoiceCards>())
            cards.Show(room.settings, room.isHost);
        ShowSettings();
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        Redraw();
    }

    /// <summary>Asks before leaving. A screen that follows another settings screen may return to it without asking.</summary>
    protected virtual void Back() => (room.isHost ? go_lobby : go_quit).Active = true;
}
