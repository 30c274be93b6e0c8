using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SongEntry = Frolix.Games.Songs.GuessSongController.SongEntry;

namespace Frolix.Games.Songs;

/// <summary>Which team has won the song quiz, and who knew what.</summary>
public sealed class GuessSong_ResultComponent : GenericMenuViewComponent
{
    /// <summary>Seconds in which nobody knows it yet.</summary>
    const float Suspense = 1.3f;

    /// <summary>
    /// Where the boards begin, what they have below that, and how much larger than usual they get when there is little on them.
    /// </summary>
    const float Above = 264, Room = Theme.CounterTop - 56 - Theme.ContentTop - Above, Largest = 1.7f;

    /// <summary>Boards side by side, and the width that one needs at its usual size.</summary>
    const int Across = 5;
    const float Narrowest = 440;

    readonly Label title = new("GuessSong_Result_title") { FontSize = Theme.H2, Heavy = true, Anchor = Anchor.FillTop, Height = 84 };
    readonly Peg sign = new(0, 124);
    readonly UIAdvLabel name = new() { FontSize = Theme.Mega, Heavy = true, effectList = UIAdvLabel.Triumph(Theme.Game("song")) };
    readonly Row winner = new() { Anchor = Anchor.FillTop, Y = -80, Height = 170, Gap = Theme.PanelGap };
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
        winner.Add(sign);
        winner.Add(name);
        panel.Add(boards);
        panel.Margin = new Edges(-12, Above, -12, -56);
        panel.Padding = new Edges(0, 0, 0, 56);

        return new StagePanel(Theme.Game("song"))
        {
            Glow = new(0, 300),
            Top = new TopBar("game_song"),
            Behind = [confetti],
            Counter = new Counter
            {
                Children =
                [
                    new Button(ButtonKind.Ghost, "common_btn_leave", "leave", back: true)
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
            Content = [title, winner, panel],
        };
    }

    /// <summary>Fills the screen with the round that has just ended.</summary>
    public void Init()
    {
        var game = GuessSongGame.Instance;
        var most = game.d_teamScores.Where(t => t.Key > 0).Max(t => t.Value.Count);
        int[] best = [.. Enumerable.Range(1, game.i_teams).Where(team => most > 0 && game.d_teamScores[team].Count == most)];
        hasWinner = best.Length > 0;

        title.Active = !hasWinner || best.Length == 1 && game.i_teams > 1;
        title.Key = hasWinner ? "GuessSong_Result_title" : "GuessSong_Result_comfort";
        sign.Active = best.Length == 1;
        sign.Kind = best.FirstOrDefault() - 1;
        (name.Key, name.Arguments) = best.Length switch
        {
            0 => ("GuessSong_Result_nobody", []),
            1 => ("GuessSong_team", [TeamTile.TeamName(best[0])]),
            _ => ("GuessSong_Result_tie", (object?[])[]),
        };

        boards.Clear();
        int[] there = [.. Enumerable.Range(1, game.i_teams).Append(0).Where(team => game.d_teamScores[team].Count > 0)];
        if (there.Length > 0)
        {
            var lines = (there.Length + Across - 1) / Across;
            boards.Columns = (there.Length + lines - 1) / lines;
            var height = Board.HeightOf(there.Max(team => game.d_teamScores[team].Count));
            var width = (Theme.StageWidth - 2 * Theme.Side + Theme.TileGap) / boards.Columns - Theme.TileGap;
            var size = Math.Clamp(Math.Min((Room - (lines - 1) * Theme.TileGap) / lines / height, width / Narrowest), 1, Largest);
            boards.Cell = new Vector2(Math.Min(560 * size, width), size * height);
            // What is left over goes above them as well, not only below.
            panel.Margin = panel.Margin with { Top = Above + Math.Max(0, Room - lines * (size * height + Theme.TileGap)) / 3 };
            foreach (var team in there)
                boards.Add(new Board(team, game.d_teamScores[team], best.Contains(team), boards.Cell.X, size));
        }
        JUtils.ResetScroll(panel);
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        winner.Alpha = panel.Alpha = 0;
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        HoldTaps();
        new Sequence(this, unscaled: true).Wait(title.Active ? Suspense : 0).Call(() =>
        {
            winner.Alpha = 1;
            Tween.Pop(winner, .3f, Motion.Show).Play();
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

    /// <summary>A team's songs; those of team 0 were skipped.</summary>
    sealed class Board : PaperPanel
    {
        const float Line = 62, Head = 110;

        /// <summary>A title that fits in none of these sizes takes two lines.</summary>
        static readonly float[] Letters = [Theme.Lead, Theme.Body, Theme.Small, Theme.Least];

        public static float HeightOf(int songs) => Head + songs * Line + 24;

        /// <param name="width">How wide it will be.</param>
        /// <param name="size">How much larger than usual everything on it is.</param>
        public Board(int team, List<SongEntry> songs, bool hasWon, float width, float size)
        {
            Anchor = Anchor.Fill;
            Padding = new(28 * size, 0);
            Add(new Label(team > 0 ? "GuessSong_Result_score" : "GuessSong_Result_skip")
            {
                Arguments = [songs.Count],
                FontSize = Theme.H3 * size, Heavy = true, Colour = team > 0 ? Theme.Ink : Theme.Ink2, Align = TextAlign.Left,
                Anchor = Anchor.FillTop,
                Margin = new Edges(team > 0 ? 92 * size : 0, 0, hasWon ? 76 * size : 0, 0),
                Height = Head * size,
            });
            if (team > 0)
                Add(new Peg(team - 1, 68 * size) { Anchor = Anchor.TopLeft, Y = -20 * size });
            if (hasWon)
            {
                Add(new Badge(64 * size)
                {
                    Icon = "crown", Fill = Theme.Yolk, Colour = Theme.Ink,
                    Anchor = Anchor.TopRight, Y = -22 * size,
                });
            }

            for (var i = 0; i < songs.Count; i++)
            {
                var song = songs[i].Parts().Main;
                // As large as the line allows: they are read from the sofa.
                var letters = Letters.FirstOrDefault(one =>
                    !TextLayout.Fit(song, one * size, heavy: false, width - 2 * Padding.X, 1).IsCut);
                Add(new Label
                {
                    Text = song,
                    FontSize = Math.Max(letters, Theme.Least) * size,
                    Lines = letters > 0 ? 1 : 2,
                    Colour = team > 0 ? Theme.Ink : Theme.Ink2, Align = TextAlign.Left,
                    Anchor = Anchor.FillTop, Y = -(Head + i * Line) * size, Height = Line * size,
                });
            }
        }
    }
}
