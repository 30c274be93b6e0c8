using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Mastermind;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Tests.Room;
using Seat = Frolix.Tests.Room.Seat;

namespace Frolix.Tests.Games;

/// <summary>Entering a guess, and whole games with eighteen players.</summary>
public sealed class MastermindPlayTests
{
    static readonly int[] EmptyGuess = [-1, -1, -1, -1];

    [Fact]
    public void A_guess_can_be_entered_by_tapping_dragging_and_typing()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Playing/18-players" });
        stage.Run(3);
        Assert.Equal(EmptyGuess, CurrentGuess(stage));
        var tray = stage.Scene.Root.Tree().OfType<MMPlaying_Bead>().ToArray();

        // The guess changes in the same frame in which the pointer is released.
        stage.Tap(tray[3]);
        Assert.Equal([3, -1, -1, -1], CurrentGuess(stage));
        stage.Tap(tray[3]);
        Assert.Equal([3, -1, -1, -1], CurrentGuess(stage));

        stage.Drag(tray[5].WorldPosition, FindSlot(stage, 2).WorldPosition);
        Assert.Equal([3, -1, 5, -1], CurrentGuess(stage));
        // A bead that is dropped on an earlier guess goes to the current one. On a later guess, nothing happens.
        stage.Drag(tray[6].WorldPosition, FindSlot(stage, 3, column: 0).WorldPosition);
        Assert.Equal([3, -1, 5, 6], CurrentGuess(stage));
        stage.Drag(tray[0].WorldPosition, FindSlot(stage, 1, column: 7).WorldPosition);
        Assert.Equal([3, -1, 5, 6], CurrentGuess(stage));

        stage.Tap(FindSlot(stage, 0));
        stage.Press(Key.Digit8);
        Assert.Equal([7, -1, 5, 6], CurrentGuess(stage));
        stage.Press(Key.Enter);
        stage.Run(.5);
        Assert.Contains("Guess 2 of 10", stage.Texts());

        stage.Press(Key.Backspace);
        stage.Press(Key.Digit1);
        stage.Press(Key.Digit2);
        Assert.Equal([7, 0, 5, 1], CurrentGuess(stage));
        stage.Press(Key.Enter);
        stage.Run(.5);
        Assert.Contains("Guess 3 of 10", stage.Texts());
        Assert.Equal(EmptyGuess, CurrentGuess(stage));

        // Keys don't change the guess below a dialog.
        stage.Press(Key.Escape);
        stage.Run(1);
        stage.Press(Key.Digit1);
        Assert.Equal(EmptyGuess, CurrentGuess(stage));
    }

    [Fact]
    public void The_ranking_shows_the_player_on_this_device_in_every_window_size()
    {
        using var stage = new Stage(
            new App(), new StartOptions { Language = "english", Sample = "MM_Playing/ranking-18-players" }, 1024, 768);
        stage.Run(4);
        var ownRow = stage.Scene.Root.Tree().OfType<MMRankingRow>().Single(row => row.IsMe);
        foreach (var (width, height) in ((int, int)[])[(1280, 720), (1024, 768)])
        {
            stage.Resize(width, height);
            stage.Run(.5);
            Assert.True(ownRow.FindUp<ScrollView>()!.Shows(ownRow.WorldPosition), $"{width} x {height}");
        }
    }

    /// <summary>One of four players has found the code.</summary>
    [Fact]
    public void Players_without_a_solution_share_the_place_after_the_last_winner()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Playing/out-of-guesses" });
        stage.Run(4);
        using var app = stage.Platform.Enter();
        user.room.EarlyEndGame();
        stage.Run(1);
        var ranking = stage.Scene.Root.Tree().OfType<MMLeaderboard>().Single();
        Assert.Equal("2", Assert.Single(ranking.Tree().OfType<MMRankingRow>()).Children.OfType<Label>().Last().Text);
    }

    [Fact]
    public void A_sent_guess_cannot_be_changed()
    {
        using var table = new Table();
        var host = table.OpenRoom(Wolf.GameID.mastermind)[0];
        var stage = table.AddApp();
        using var app = stage.Platform.Enter();
        Assert.False(table.Wait(user.room.JoinGame(Wolf.GameID.mastermind, host.Room.ID)).failed);
        user.menu.Refresh();
        table.Run();
        host.Start(settings => settings.action_time = -1);
        table.Run(2);

        var wrongCode = new MMRules(host.Room).CurrentTopic().Split(',').Reverse().Select(int.Parse).ToArray();
        foreach (var colour in wrongCode)
            stage.Tap($"mm_{colour}");
        stage.Tap("MM_Playing_btn_submit");
        // The guess is still on its way to the host.
        foreach (var key in (Key[])[Key.Backspace, Key.Digit1, Key.Enter])
            stage.Press(key);
        stage.Tap(FindSlot(stage, 1));
        stage.Run(.3);
        Assert.Equal(wrongCode, CurrentGuess(stage));

        table.Run(1);
        Assert.Contains("Guess 2 of 10", stage.Texts());
        Assert.Equal(EmptyGuess, CurrentGuess(stage));
        stage.Tap($"mm_{wrongCode[0]}");
        Assert.Equal([wrongCode[0], -1, -1, -1], CurrentGuess(stage));
    }

    [Fact]
    public void Eighteen_players_can_play_to_the_end()
    {
        using var table = new Table();
        Seat[] others = table.OpenRoom(Wolf.GameID.mastermind, [.. Enumerable.Range(1, 16).Select(i => $"guest-{i}")]);
        var host = others[0].Room;
        var stage = table.AddApp();
        using var app = stage.Platform.Enter();
        Assert.False(table.Wait(user.room.JoinGame(Wolf.GameID.mastermind, host.ID)).failed);
        user.menu.Refresh();
        table.Run();
        others[0].Start(settings => settings.action_time = -1);
        table.Run(2);
        Assert.Contains("Guess 1 of 10", stage.Texts());

        // The first player solves the code with the first guess, and the last player never does.
        var code = new MMRules(host).CurrentTopic();
        var wrongCode = string.Join(',', code.Split(',').Reverse());
        for (var guess = 0; guess < 10; guess++)
        {
            for (var i = 0; i < others.Length; i++)
            {
                var solvingGuess = i < others.Length - 1 ? i % 10 : int.MaxValue;
                if (guess <= solvingGuess)
                    others[i].Guess(guess == solvingGuess ? code : wrongCode, guess);
            }
            table.Run(.2);
        }
        Assert.Equal(Wolf.StatusID.playing, host.roomStatus.status);
        Assert.Contains("Solved: 16", stage.Texts());

        foreach (var colour in code.Split(','))
            stage.Tap($"mm_{colour}");
        stage.Tap("MM_Playing_btn_submit");
        table.Run(1);
        Assert.Equal(Wolf.StatusID.mastermind_end, host.roomStatus.status);
        Assert.Contains("Cracked it!", stage.Texts());
        table.Run(3);
        Assert.Contains("Code breakers", stage.Texts());
        Assert.Contains("Not solved", stage.Texts());
        Assert.Equal(18, stage.Scene.Root.Tree().OfType<MMplaying_LeaderboardItem>().Count(item => item.IsActive));

        // The host returns to the lobby, and all players follow.
        others[0].Do(room => room.RestartGame());
        table.Run(2);
        Assert.Contains("I'm ready", stage.Texts());
        Assert.DoesNotContain("Code breakers", stage.Texts());
    }

    static MMPlaying_Item[] Columns(Stage stage) => [.. stage.Scene.Root.Tree().OfType<MMPlaying_Item>()];

    /// <summary>A slot of the guess in this column. By default, of the current guess.</summary>
    static Widget FindSlot(Stage stage, int slot, int column = -1)
    {
        var columns = Columns(stage);
        if (column < 0)
            column = Array.FindLastIndex(columns, c => c.active);
        return columns[column].Children.OfType<MMPlaying_Item_Drop>().ElementAt(slot);
    }

    static int[] CurrentGuess(Stage stage) =>
        [.. Enumerable.Range(0, 4).Select(slot => FindSlot(stage, slot).Children.OfType<Peg>().Single().Kind)];
}
