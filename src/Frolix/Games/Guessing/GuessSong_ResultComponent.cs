using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SongEntry = Frolix.Games.Guessing.GuessSongController.SongEntry;

namespace Frolix.Games.Guessing;

/// <summary>Which team has won the song quiz, and who knew what.</summary>
public sealed class GuessSong_ResultComponent : GenericMenuViewComponent
{
    /// <summary>Seconds in which nobody knows it yet.</summary>
    const float Suspense = 1.3f;

    readonly Label title = new("GuessSong_Result_title") { FontSize = Theme.H2, Heavy = true, Anchor = Anchor.FillTop, Height = 84 };
    readonly Label winner = new() { FontSize = Theme.Mega, Heavy = true, Anchor = Anchor.FillTop, Y = -80, Height = 170 };
    readonly UIGrid boards = new() { Anchor = Anchor.FillTop, Gap = Theme.TileGap, LineGap = Theme.TileGap, Align = Anchor.Top, Margin = new Edges(12) };
    readonly ScrollView panel = new();
    readonly Confetti confetti = new() { Margin = Confetti.BelowHeader };

    bool hasWinner;

    protected override Widget Layout()
    {
        panel.Add(boards);
        panel.Margin = new Edges(-12, 264, -12, -56);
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
                    new Button(ButtonKind.Ghost, "common_btn_leave", "leave", back: true) { Name = "btn_quit", Anchor = Anchor.Left, Height = 112, Tapped = () => user.menu.GuessSong_Result_Quit() },
                    new PrimaryButton("common_btn_again", "repeat") { Name = "btn_restart", Anchor = Anchor.Right, Width = 520, Height = 112, Tapped = () => user.menu.GuessSong_Result_Restart() },
                ],
            },
            Content = [title, winner, panel],
        };
    }

    /// <summary>Fills the screen with the round that has just ended.</summary>
    public void Init()
    {
        var game = GuessSongGame.Instance!;
        var most = game.d_teamScores.Where(t => t.Key > 0).Max(t => t.Value.Count);
        int[] best = [.. Enumerable.Range(1, game.i_teams).Where(team => most > 0 && game.d_teamScores[team].Count == most)];
        hasWinner = best.Length > 0;
        title.Active = best.Length == 1 && game.i_teams > 1;
        (winner.Key, winner.Arguments) = best.Length switch
        {
            0 => ("GuessSong_Result_nobody", []),
            1 => ("GuessSong_team", [TeamTile.TeamName(best[0])]),
            _ => ("GuessSong_Result_tie", (object?[])[]),
        };
        boards.Clear();
        foreach (var team in Enumerable.Range(1, game.i_teams).Append(0))
            if (game.d_teamScores[team] is { Count: > 0 } songs)
                boards.Add(new Board(team, songs, best.Contains(team)));
        boards.Columns = Math.Clamp(boards.Children.Count, 1, 5);
        boards.Cell = new Vector2(Math.Min(660, (2148 - (boards.Columns - 1) * Theme.TileGap) / boards.Columns), 0);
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

        public Board(int team, List<SongEntry> songs, bool hasWon)
        {
            (Anchor, Height, Padding) = (Anchor.FillTop, Head + songs.Count * Line + 24, new(28, 0));
            Add(new Label(team > 0 ? "GuessSong_Result_score" : "GuessSong_Result_skip") { Arguments = [songs.Count], FontSize = Theme.H3, Heavy = true, Colour = team > 0 ? Theme.Ink : Theme.Ink2, Align = TextAlign.Left, Anchor = Anchor.FillTop, Margin = new Edges(team > 0 ? 92 : 0, 0, hasWon ? 76 : 0, 0), Height = Head });
            if (team > 0)
                Add(new Peg(team - 1, 68) { Anchor = Anchor.TopLeft, Y = -20 });
            if (hasWon)
                Add(new Badge(64) { Icon = "crown", Fill = Theme.Yolk, Colour = Theme.Ink, Anchor = Anchor.TopRight, Y = -22 });
            for (var i = 0; i < songs.Count; i++)
                Add(new Label { Text = songs[i].Parts().Main, FontSize = Theme.Body, Colour = team > 0 ? Theme.Ink : Theme.Ink2, Align = TextAlign.Left, Anchor = Anchor.FillTop, Y = -Head - i * Line, Height = Line });
        }
    }
}
