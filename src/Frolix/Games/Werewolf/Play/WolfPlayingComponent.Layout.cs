using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Werewolf;

partial class WolfPlayingComponent
{
    static readonly Hue DayHue = Theme.Game("werewolf") with { Next = Theme.Night };

    readonly DescPanel desc = new();
    readonly TimerChip timer = new() { Active = false };
    readonly EyesClosed go_eyes = new() { Active = false };
    readonly Finale finale = new();
    readonly Confetti confetti = new() { Margin = Confetti.BelowHeader };

    const float CardWidth = 340;

    StagePanel stage = null!;
    RoundTable table = null!;
    Label lbl_day = null!, lbl_dead = null!;
    Button go_btn_end = null!, btn_ads_jobs = null!, btn_again = null!;
    Widget go_dead = null!;
    Curtain go_finale = null!;
    DialogPanel go_exit = null!, go_end = null!, go_suspend = null!;

    protected override Widget Layout()
    {
        var top = new TopBar("game_wolf")
        {
            BackTapped = OnBack,
            Right = [VoiceButtons.ForGames(), timer, CreateTools(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };
        finale.Ended = ShowOwnRole;
        lbl_day = top.Subtitle;
        desc.Graph.PositionOfSeat = pid => d_players_idx.TryGetValue(pid, out var seat) ? seat.WorldPosition : default;
        desc.Graph.Counted = () => PlayEffect("card_push");

        go_end = DialogPanel.CreateConfirmation(
            "Wolf_Playing_end_ask", "Wolf_Playing_btn_end", EndGame,
            isHarmful: true, messageKey: "Wolf_Playing_end_desc");
        go_end.GetSubject = () => go_btn_end.Active;

        return stage = new StagePanel(DayHue)
        {
            Glow = new(-230, 640),
            BehindContent = [confetti],
            Top = top,
            Content = [table = new RoundTable { AsideWidth = CardWidth, Middle = [desc], Aside = [CreateAside()] }],
            Children =
            [
                go_eyes,
                go_finale = new Curtain { Active = false, Content = [finale] },
                go_end,
                go_suspend = CreateHostAwayMessage(() => go_exit.Active = true),
                go_exit = LeaveDialog.Create(
                    "Room_quit_ask", Quit, desc: "Room_quit_desc",
                    extraButton: go_btn_end = new SoftButton("Wolf_Playing_btn_end", "close")
                    {
                        Tapped = () => go_end.Active = true,
                    }),
            ],
        };
    }

    Column CreateAside() => new()
    {
        Anchor = Anchor.Fill, Gap = Theme.Gap4, Justify = .5f, Align = 0,
        Children =
        [
            btn_again = new PlayAgainButton(GoToLobby) { Width = CardWidth },
            go_dead = new Column
            {
                Gap = Theme.Gap3,
                Children =
                [
                    lbl_dead = new Label { Width = CardWidth, FontSize = Theme.Body, MaxLines = 3 },
                    btn_ads_jobs = new GhostButton(icon: "eye") { Width = CardWidth, Tapped = ToggleAdJobs },
                ],
            },
            card,
        ],
    };

    static void EndGame()
    {
        if (room.isHost)
            room.EarlyEndGame();
    }

    /// <summary>Shows or hides the widgets around the table.</summary>
    void UpdateControls()
    {
        // The column tells a player who isn't in this game why they can't sit down.
        table.HasAside = status.state != Wolf.StateID.choose_seat || !room.IsInGame;
        var hasBegun = status.state is not (Wolf.StateID.choose_seat or Wolf.StateID.choose_card);
        go_tools.Active = hasBegun;
        // Until all players have their cards, the roles can still change.
        btn_ads_jobs.Active = hasBegun;
        // At night the card is dimmed, because its red back would light up a dark room.
        card.Active = room.IsInGame;
        card.Picked = ShowCard;
        card.Alpha = IsNight ? .5f : 1;

        btn_again.Active = iconState == IconState.end;
        go_btn_end.Active = room.isHost && status.status == Wolf.StatusID.playing && hasBegun;
        go_suspend.Active = status.suspended && !room.isHost && hasFinishedShowing;
    }
}
