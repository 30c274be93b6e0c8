using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SongEntry = Frolix.Games.Songs.GuessSongController.SongEntry;

namespace Frolix.Games.Songs;

/// <summary>The result of the song quiz: the winner, and the songs that each team has guessed.</summary>
public sealed class GuessSong_ResultComponent : GenericMenuViewComponent
{
    /// <summary>Seconds before the winner is shown.</summary>
    const float SuspenseTime = 1.3f;

    /// <summary>
    /// The distance from the top of the content to the boards, the height that is available for them,
    /// and the maximum zoom of boards with few songs.
    /// </summary>
    const float BoardsTop = 264, AvailableHeight = Theme.CounterTop - 56 - Theme.ContentTop - BoardsTop, MaxBoardZoom = 1.7f;

    /// <summary>The maximum number of boards side by side, and the minimum width of a board that isn't enlarged.</summary>
    const int MaxColumns = 5;
    const float MinBoardWidth = 440;

    readonly Label title = new("GuessSong_Result_title") { FontSize = Theme.H2, Heavy = true, Anchor = Anchor.FillTop, Height = 84 };
    readonly Peg winnerPeg = new(0, 124);
    readonly UIAdvLabel winnerName = new()
    {
        FontSize = Theme.Mega, Heavy = true,
        effectList = UIAdvLabel.WinnerEffects(Theme.Game("song")),
    };
    readonly Row winnerRow = new() { Anchor = Anchor.FillTop, Y = -80, Height = 170, Gap = Theme.PanelGap };
    readonly UIGrid boards = new()
    {
        Anchor = Anchor.FillTop,
        Gap = Theme.TileGap, LineGap = Theme.TileGap, Align = Anchor.Top, Margin = new Edges(12),
    };
    readonly ScrollView panel = new();
    readonly Confetti confetti = new() { Margin = Confetti.BelowHeader };

    bool hasWinner;

    protected override Widget Layout()
    {
        winnerRow.Add(winnerPeg);
        winnerRow.Add(winnerName);
        panel.Add(boards);
        panel.Margin = new Edges(-12, BoardsTop, -12, -56);
        panel.Padding = new Edges(0, 0, 0, 56);

        return new StagePanel(Theme.Game("song"))
        {
            Glow = new(0, 300),
            Top = new TopBar("game_song"),
            BehindContent = [confetti],
            Counter = new Counter
            {
                Children =
                [
                    new Button(ButtonKind.Ghost, "common_btn_leave", "leave", takesBackKey: true)
                    {
                        Name = "btn_quit",
                        Anchor = Anchor.Left, Height = 112,
                        Tapped = () => user.menu.GuessSong_Result_Quit(),
                    },
                    new PrimaryButton("common_btn_again", "repeat")
                    {
                        Name = "btn_restart",
                        Anchor = Anchor.Right, Width = 520, Height = 112,
                        Tapped = () => user.menu.GuessSong_Result_Restart(),
                    },
                ],
            },
            Content = [title, winnerRow, panel],
        };
    }

    /// <summary>Fills the screen with the result of the last round.</summary>
    public void Init()
    {
        var game = GuessSongGame.Instance;
        var maxSongs = game.d_teamScores.Where(t => t.Key > 0).Max(t => t.Value.Count);
        int[] bestTeams =
        [
            .. Enumerable.Range(1, game.i_teams)
                .Where(team => maxSongs > 0 && game.d_teamScores[team].Count == maxSongs),
        ];
        hasWinner = bestTeams.Length > 0;

        title.Active = !hasWinner || bestTeams.Length == 1 && game.i_teams > 1;
        title.Key = hasWinner ? "GuessSong_Result_title" : "GuessSong_Result_comfort";
        winnerPeg.Active = bestTeams.Length == 1;
        winnerPeg.Kind = bestTeams.FirstOrDefault() - 1;
        (winnerName.Key, winnerName.Arguments) = bestTeams.Length switch
        {
            0 => ("GuessSong_Result_nobody", []),
            1 => ("GuessSong_team", [TeamTile.TeamName(bestTeams[0])]),
            _ => ("GuessSong_Result_tie", (object?[])[]),
        };

        boards.Clear();
        int[] shownTeams = [.. Enumerable.Range(1, game.i_teams).Append(0).Where(team => game.d_teamScores[team].Count > 0)];
        if (shownTeams.Length > 0)
        {
            var lineCount = (shownTeams.Length + MaxColumns - 1) / MaxColumns;
            boards.Columns = (shownTeams.Length + lineCount - 1) / lineCount;
            var height = Board.HeightOf(shownTeams.Max(team => game.d_teamScores[team].Count));
            var width = (Theme.StageWidth - 2 * Theme.ScreenMargin + Theme.TileGap) / boards.Columns - Theme.TileGap;
            var zoom = Math.Clamp(
                Math.Min((AvailableHeight - (lineCount - 1) * Theme.TileGap) / lineCount / height, width / MinBoardWidth),
                1, MaxBoardZoom);
            boards.CellSize = new Vector2(Math.Min(560 * zoom, width), zoom * height);
            // A third of the spare height is above the boards.
            panel.Margin = panel.Margin with
            {
                Top = BoardsTop + Math.Max(0, AvailableHeight - lineCount * (zoom * height + Theme.TileGap)) / 3,
            };
            foreach (var team in shownTeams)
                boards.Add(new Board(team, game.d_teamScores[team], bestTeams.Contains(team), boards.CellSize.X, zoom));
        }
        JUtils.ResetScroll(panel);
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        winnerRow.Alpha = panel.Alpha = 0;
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        IgnoreTaps();
        new Sequence(this, unscaled: true).Wait(title.Active ? SuspenseTime : 0).Call(() =>
        {
            winnerRow.Alpha = 1;
            Tween.Pop(winnerRow, .3f, Motion.Show).Play();
            Tween.Fade(panel, 0, 1, Motion.Scene, Motion.Scene).Play();
            if (!hasWinner)
                return;
            confetti.Burst();
            AudioSet.playSFX("prize");
        });
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        Platform.Current.Scene.Sequences.Kill(this);
        confetti.Stop();
    }

    /// <summary>The songs that a team has guessed. Team 0 has the skipped songs.</summary>
    sealed class Board : PaperPanel
    {
        const float LineHeight = 62, HeadHeight = 110;

        /// <summary>If a title is too long for all of these sizes, it takes two lines.</summary>
        static readonly float[] FontSizes = [Theme.Lead, Theme.Body, Theme.Small, Theme.MinFontSize];

        public static float HeightOf(int songs) => HeadHeight + songs * LineHeight + 24;

        /// <param name="width">The width that the board will have.</param>
        /// <param name="zoom">How much everything on the board is enlarged.</param>
        public Board(int team, List<SongEntry> songs, bool hasWon, float width, float zoom)
        {
            Anchor = Anchor.Fill;
            Padding = new(28 * zoom, 0);
            Add(new Label(team > 0 ? "GuessSong_Result_score" : "GuessSong_Result_skip")
            {
                Arguments = [songs.Count],
                FontSize = Theme.H3 * zoom, Heavy = true, Colour = team > 0 ? Theme.Ink : Theme.Ink2, Align = TextAlign.Left,
                Anchor = Anchor.FillTop,
                Margin = new Edges(team > 0 ? 92 * zoom : 0, 0, hasWon ? 76 * zoom : 0, 0),
                Height = HeadHeight * zoom,
            });
            if (team > 0)
                Add(new Peg(team - 1, 68 * zoom) { Anchor = Anchor.TopLeft, Y = -20 * zoom });
            if (hasWon)
            {
                Add(new Badge(64 * zoom)
                {
                    Icon = "crown", Fill = Theme.Yolk, Colour = Theme.Ink,
                    Anchor = Anchor.TopRight, Y = -22 * zoom,
                });
            }

            for (var i = 0; i < songs.Count; i++)
            {
                var song = songs[i].SplitTitle().Main;
                // The titles are as large as possible, to be read from the sofa.
                var fittingSize = FontSizes.FirstOrDefault(fontSize => Fits(song, fontSize));
                Add(new Label
                {
                    Text = song,
                    FontSize = Math.Max(fittingSize, Theme.MinFontSize) * zoom,
                    MaxLines = fittingSize > 0 ? 1 : 2,
                    Colour = team > 0 ? Theme.Ink : Theme.Ink2, Align = TextAlign.Left,
                    Anchor = Anchor.FillTop, Y = -(HeadHeight + i * LineHeight) * zoom, Height = LineHeight * zoom,
                });
            }

            bool Fits(string song, float fontSize) =>
                !TextLayout.Fit(song, fontSize * zoom, heavy: false, width - 2 * Padding.X, 1).IsTruncated;
        }
    }
}
