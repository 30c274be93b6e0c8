using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Online;

/// <summary>
/// Where the host decides how an online game is played, while the others watch. Every change is sent at once,
/// and every device, the host's too, shows what the room's settings say. A game derives its own with its
/// <see cref="OnlineGame"/>, and shows its <see cref="OnlineGame.Choices"/> or a content of its own.
/// </summary>
public abstract class OnlineSettingComponent(OnlineGame game) : RoomScreen, IRoomScreen
{
    StagePanel stage = null!;
    Widget go_wait_start = null!;
    DialogPanel go_quit = null!, go_suspend = null!;

    /// <summary>The host's way on, and beside it what there is to know; for <see cref="ShowSettings"/>.</summary>
    protected PrimaryButton btn_start { get; private set; } = null!;
    protected Label lbl_total { get; private set; } = null!;

    protected override bool AcceptsStatus(Wolf.StatusID status) => status == Wolf.StatusID.setting;

    /// <summary>What the host's button does: keeps the settings for the next time, and begins.</summary>
    protected virtual void StartGame()
    {
        if (!room.isHost)
            return;
        game.SaveSettings();
        Begin();
        user.menu.Refresh();
    }

    /// <summary>Starts the game with what has been chosen.</summary>
    protected virtual void Begin() => room.StartGame();

    /// <summary>Key of the page's question.</summary>
    protected virtual string TitleKey => "RoomSetting_title";

    /// <summary>More buttons for the header: those of the game, to which a page may add its own.</summary>
    protected virtual IReadOnlyList<Widget> CreateExtraButtons() => game.CreateExtraButtons();

    /// <summary>What stands between header and counter; by default a card for each choice.</summary>
    protected virtual IReadOnlyList<Widget> CreateContent() => [new ChoiceCards(game.Choices)];

    /// <summary>Shows the room's settings in a content of one's own, and whether they are complete.</summary>
    protected virtual void ShowSettings() { }

    protected override Widget Layout()
    {
        var top = new TopBar(game.Title)
        {
            BackTapped = Back, Subtitle = { Key = TitleKey },
            Right = [VoiceButtons.ForGames(), .. CreateExtraButtons(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };
        return stage = new StagePanel(game.Hue)
        {
            Glow = new(0, 600),
            Top = top,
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
                        Children = [new WaitingIndicator(), new Label("RoomSetting_wait") { FontSize = Theme.H3, Heavy = true }],
                    },
                ],
            },
            Children =
            [
                go_suspend = new DialogPanel
                {
                    Active = false,
                    Message = { Key = "Room_suspended" },
                    Buttons = [new Button(ButtonKind.Soft, "common_btn_leave", "leave", takesBackKey: true) { Tapped = Back }],
                },
                go_quit = LeaveDialog.Create(top, "", Leave),
            ],
        };
    }

    public virtual void Init()
    {
        // The page may serve rooms of several kinds.
        stage.Top!.Key = (game with { Game = room.settings.game }).Title;
        go_quit.Active = false;
        Redraw();
    }

    protected override void Redraw()
    {
        btn_start.Active = room.isHost;
        go_wait_start.Active = !room.isHost;
        lbl_total.Active = room.isHost;
        lbl_total.Arguments = [room.playerCount];

        (go_quit.Key, go_quit.Buttons[0].Key, go_quit.Buttons[0].Icon) = room.isHost
            ? ("RoomSetting_quit_host", "RoomSetting_btn_lobby", "home")
            : ("RoomSetting_quit_client", "common_btn_leave", "leave");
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

    /// <summary>Asks first; a page that follows another one may just go back to it.</summary>
    protected virtual void Back() => go_quit.Active = true;

    void Leave()
    {
        if (room.isHost)
            room.BackFromSettings();
        else
            Quit();
    }
}
