using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Mastermind;

partial class MMPlayingComponent
{
    readonly MMPlaying_Answer col_result = new();
    readonly MMPlaying_Players players = new();
    readonly TimerChip timer = new() { Active = false };

    MMPlaying_Item[] l_cols = [];
    MMLeaderboard leaderboard = null!;
    MMBoard board = null!;
    MMTable table = null!;
    MMTray tray = null!;
    Label lbl_setting = null!, lbl_guess = null!, lbl_hint = null!, lbl_result = null!, lbl_waiting = null!;
    Widget go_beads = null!, go_endcontrols = null!, go_waiting = null!;
    Button btn_submit = null!, btn_openleaderboard = null!, btn_finish = null!, btn_again = null!;
    DialogPanel go_exit = null!;

    protected override Widget Layout()
    {
        l_cols = [.. Enumerable.Range(0, MMCode.MaxGuesses).Select(_ => new MMPlaying_Item(OnDrop, HighlightSlot))];
        leaderboard = new MMLeaderboard { Changed = UpdateControls };

        var top = new TopBar(MM.Online.Title)
        {
            BackTapped = OnBack,
            Right = [VoiceButtons.ForGames(), CreateLegend(), timer, new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };
        lbl_setting = top.Subtitle;
        leaderboard.Add(new BackKeyBlocker(top));
        board = new MMBoard(l_cols, col_result, leaderboard);
        go_exit = LeaveDialog.Create("Room_quit_ask", Quit);

        return new StagePanel(MM.Online.Hue)
        {
            Glow = new(-340, 560),
            MinWidth = Theme.MinStageWidth,
            Top = top,
            Content = [table = new MMTable(board, players)],
            Counter = new Counter(Theme.TrayTop)
            {
                Children = [go_beads = CreateGuessControls(), go_endcontrols = CreateEndControls()],
            },
            Children = [go_exit],
        };
    }

    Row CreateGuessControls() => new()
    {
        Anchor = Anchor.FillMiddle, Gap = 34, Justify = 0,
        Components = [new KeyListener(OnKey)],
        Children =
        [
            tray = new MMTray(OnClickBtn),
            btn_submit = new PrimaryButton("MM_Playing_btn_submit", "check") { Width = 372, Height = 112, Tapped = OnClickSubmit },
            new Column
            {
                Grow = 1, Align = 1, Gap = 6,
                Children =
                [
                    lbl_guess = new Label("MM_Playing_guess")
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.H3, Heavy = true, Align = TextAlign.Right,
                    },
                    lbl_hint = new Label
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.Small, Colour = Theme.WhiteText2, Align = TextAlign.Right,
                    },
                ],
            },
        ],
    };

    Row CreateEndControls() => new()
    {
        Anchor = Anchor.FillMiddle, Gap = Theme.Gap4, Justify = 0, Active = false,
        Children =
        [
            go_waiting = new WaitingIndicator(3, 100) { Margin = new Edges(0, 0, 12, 0) },
            new Column
            {
                Grow = 1, Align = 0, Gap = 4,
                Children =
                [
                    lbl_result = new Label
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.H2, Heavy = true, Align = TextAlign.Left,
                    },
                    lbl_waiting = new Label
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.Body, Colour = Theme.WhiteText2, Align = TextAlign.Left,
                    },
                ],
            },
            btn_openleaderboard = new PaperButton("MM_Playing_btn_ranking", "star")
            {
                Width = 330, Height = 112,
                Tapped = () => leaderboard.Open(),
            },
            btn_finish = new GhostButton("MM_Playing_btn_finish", "leave")
            {
                Width = 400, Height = 112,
                Tapped = OnBack,
            },
            btn_again = new PlayAgainButton(OnBack) { Width = 400 },
        ],
    };

    /// <summary>Explains the two kinds of pegs.</summary>
    static Widget CreateLegend() => new Box
    {
        Colour = Theme.Paper, Radius = 32, Height = 64, Margin = new Edges(0, 0, 8, 0),
        Children =
        [
            new Row
            {
                Margin = new Edges(26, 0), Gap = Theme.Gap2,
                Children =
                [
                    new Marks(1, 15) { RightPlaceCount = 1 },
                    CreateLegendText("MM_Playing_place"),
                    new Marks(1, 15) { WrongPlaceCount = 1, Margin = new Edges(Theme.Gap3, 0, 0, 0) },
                    CreateLegendText("MM_Playing_colour"),
                ],
            },
        ],
    };

    static Label CreateLegendText(string key) => new(key) { FontSize = Theme.Small, Colour = Theme.Ink };

    /// <summary>Highlights the slot that the dragged colour would fill. It is always in the current guess.</summary>
    void HighlightSlot(int slot, bool on)
    {
        if (Guesses.Count < l_cols.Length)
            l_cols[Guesses.Count].HighlightSlot(slot, on);
    }

    /// <summary>Shows the tray during the player's game, and afterwards the result and the buttons to continue.</summary>
    void ShowControls(bool ended)
    {
        go_beads.Active = !ended;
        go_endcontrols.Active = ended;
        UpdateControls();
    }

    void UpdateControls()
    {
        var guessingPlayers = room.d_playerInfos.Keys.Where(uid => !rules.Mastermind_HasFinished(uid)).ToArray();
        // When the last player has finished, the host ends the game a moment later.
        var isOver = guessingPlayers.Length == 0;
        btn_openleaderboard.Active = !leaderboard.active;
        // The final ranking shows the same players and uses the space.
        table.ShowsPlayers = MMPlaying_Players.HasOthers && !(isOver && leaderboard.active);
        if (IsKeptWithoutRoom)
            return;

        var canSubmit = CanSubmit();
        btn_submit.Enabled = canSubmit;
        lbl_guess.Arguments = [Math.Min(Guesses.Count + 1, MMCode.MaxGuesses), MMCode.MaxGuesses];
        lbl_hint.Key = canSubmit || IsGuessSent ? "MM_Playing_filled" : "MM_Playing_fill";
        foreach (var bead in tray.Beads)
        {
            bead.IsDisabled = IsGuessSent || IsTaken(bead.Colour);
            bead.draggable = CanGuess && !bead.IsDisabled;
        }

        go_waiting.Active = !isOver;
        lbl_result.Key = rules.Mastermind_HasWon(room.self_uid) ? "MM_Playing_cracked"
            : rules.Mastermind_HasLost(room.self_uid) ? "MM_Playing_out"
            : "MM_Playing_time_up";
        lbl_waiting.Active = room.ActivePlayerCount() > 1;
        lbl_waiting.Arguments = [string.Join(" · ", guessingPlayers.Select(uid => room.Player(uid).name))];
        lbl_waiting.Key = isOver ? "MM_Playing_over"
            : guessingPlayers.All(room.IsAbsent) ? "Room_absent"
            : "MM_Playing_finished";
        btn_finish.Active = !isOver;
        btn_again.Active = isOver;
        btn_again.Enabled = IsResult;
    }
}
