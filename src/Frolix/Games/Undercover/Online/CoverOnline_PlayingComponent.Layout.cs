using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Undercover;

partial class CoverOnline_PlayingComponent
{
    readonly PhasePanel phase = new() { Anchor = Anchor.FillLeft, Width = 584 };
    readonly PlayerGrid grid_players = new()
    {
        MaxTileSize = new Vector2(760, 1000), MaxAspectRatio = 1.95f,
        Margin = new Edges(584 + Theme.PanelGap, 0, 0, 0),
    };
    readonly VoteCountAnimation voteCountAnimation = new();
    readonly Confetti confetti = new() { Margin = Confetti.BelowHeader };
    readonly Label lbl_title = new() { FontSize = Theme.H3, Heavy = true, Align = TextAlign.Left, Anchor = Anchor.FillMiddle };
    readonly Label lbl_sub = new() { FontSize = Theme.Body, Colour = Theme.WhiteText2, Align = TextAlign.Left, Anchor = Anchor.FillMiddle };
    readonly Chip lbl_votes = new(ChipKind.Veil, "CoverOnline_Playing_voted", "vote", Theme.Lead);
    readonly Chip go_card = new(ChipKind.Now, "Cover_GetCard_open", "eye", Theme.Body) { Anchor = Anchor.TopRight, Y = 52, Active = false };
    readonly HoldButton btn_ads_jobs = new(ButtonKind.Ghost, "Cover_Online_Playing_btn_jobs", "eye") { Height = 112, Silent = true };
    readonly Button btn_next = new PrimaryButton("Cover_Online_Playing_btn_result", "next") { Height = 112, Width = 360 };
    DialogPanel go_exit = null!, go_confirm = null!;
    Label lbl_roles = null!;

    /// <summary>Shows the player's own card, which flies back to this button.</summary>
    public Button btn_card { get; } = new PaperButton("Cover_Online_Playing_btn_card", "draw-tile") { Height = 112 };

    protected override Widget Layout()
    {
        btn_card.Tapped = OpenCard;
        go_card.Touchable = true;
        go_card.Tapped = btn_card.Btn.OnClick;
        btn_next.Tapped = Next;
        btn_ads_jobs.Pressed = ShowAdJobs;

        go_confirm = DialogPanel.CreateConfirmation(
            "CoverOnline_Playing_vote_confirm", "Cover_Playing_btn_confirm", () => { }, isHarmful: true);
        // Votes at once, because the room may go on before the dialog has closed.
        go_confirm.Buttons[^1].Tapped = () =>
        {
            SendVote();
            go_confirm.Close();
        };

        var top = new TopBar(CoverOnline.Online.Title)
        {
            BackTapped = GoBack, Subtitle = { Key = "CoverOnline_Playing_roles" },
            Right = [VoiceButtons.ForGames(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };
        lbl_roles = top.Subtitle;
        go_exit = LeaveDialog.Create("Room_quit_ask", Quit, desc: "Room_quit_desc");
        // The room's status changes before the last votes are counted.
        go_exit.GetSubject = () => IsOver;

        return new StagePanel(CoverOnline.Online.Hue)
        {
            Glow = new(300, 600),
            Top = top,
            BehindContent = [confetti],
            Content = [phase, grid_players],
            Counter = new Counter
            {
                Children =
                [
                    new Row
                    {
                        Anchor = Anchor.FillMiddle, Gap = Theme.Gap4, Justify = 0,
                        Children =
                        [
                            new Column { Grow = 1, Align = 0, Children = [lbl_title, lbl_sub] },
                            lbl_votes, btn_ads_jobs, btn_card, btn_next,
                        ],
                    },
                    go_card,
                ],
            },
            Children =
            [
                voteCountAnimation,
                go_confirm,
                go_exit,
            ],
        };
    }

    /// <summary>Updates the texts and the buttons on the counter.</summary>
    void UpdateControls()
    {
        var isPlaying = OwnTile is { IsDead: false };
        var isVote = result == null && room.roomStatus.state is Wolf.StateID.spy_vote or Wolf.StateID.spy_resolve;
        lbl_votes.Active = isVote;
        lbl_votes.Label.Arguments = [$"{rules.Votes().Count}/{rules.ExpectedVoteCount}"];
        // After the end, the host may already be choosing the roles of the next game.
        if (!hasEnded)
            lbl_roles.Arguments = [room.settings.spies, room.settings.whites];
        foreach (var tile in d_players.Values)
            tile.Touchable = CanVoteFor(tile.uid);

        var onlyWatches = !isPlaying && !isCounting && !hasEnded;
        var meanwhile = room.StateExpired ? "Room_absent" : "CoverOnline_Playing_vote_done_sub";
        var missing = room.Alive().Where(info => !rules.HasActed(info.uid));
        lbl_sub.Arguments = [string.Join(" · ", missing.Select(info => room.Player(info.uid).name))];
        lbl_title.Arguments = [$"{result_votes.Count}/{result_votes.Count}"];
        (lbl_title.Key, lbl_sub.Key) = onlyWatches && OwnTile == null ? ("Room_sits_out", "")
            : onlyWatches ? ("Cover_Online_Playing_elim_self", "")
            : result != null ? ("CoverOnline_Playing_voted", "")
            : room.roomStatus.state == Wolf.StateID.spy_choose_card ? ("Cover_Online_Playing_think", "")
            : !isVote ? ("CoverOnline_Playing_vote", "")
            : HasVoted ? ("CoverOnline_Playing_vote_done", meanwhile)
            : ("CoverOnline_Playing_vote", "CoverOnline_Playing_vote_sub");
        lbl_sub.Active = lbl_sub.Key.Length > 0;

        // A player who had no connection when the cards were dealt gets a card during the game.
        go_card.Active |= OwnTile != null && !btn_card.Active;
        btn_card.Active = OwnTile != null;
        btn_next.Active = result != null && !isCounting && isPlaying;
        UpdateDead();
    }
}
