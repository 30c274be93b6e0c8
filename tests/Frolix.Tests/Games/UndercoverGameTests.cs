using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Undercover;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>Several players play undercover on one device.</summary>
public sealed class UndercoverGameTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly ManualClock clock = new();
    Stage stage = null!;
    Platform.Scope scope;

    public UndercoverGameTests() => Open();

    void Open()
    {
        stage = new Stage(
            new App(), new StartOptions { Sample = "Cover_Settings/first-time", Language = "english" },
            clock: clock, folder: folder);
        scope = stage.Platform.Enter();
        Settle();
    }

    void Close()
    {
        scope.Dispose();
        stage.Dispose();
    }

    static CoverGame Game => CoverGame.Instance;

    [Fact]
    public void A_game_can_be_played_to_the_end_and_repeated_with_new_words()
    {
        stage.Tap(stage.Scene.Root.Tree().OfType<Toggle>().Single());
        Tap("Cover_Settings_btn_start");
        Assert.Equal((4, 0, 1), (Game.i_total, Game.i_cover, Game.i_white));

        Tap("Cover_First_btn_next");
        stage.Type("Karen");
        for (var seat = 0; seat < 4; seat++)
        {
            LookAtWord(seat);
            if (seat < 3)
                Tap("Cover_Next_btn_next");
        }
        Assert.Equal(["Karen", "Player two", "Player three", "Player four"], Game.l_players.Select(p => p.s_name));

        Tap("Cover_Tutorial_btn_next");
        stage.Tap(stage.Scene.Root.Tree().OfType<Item_Cover_Playing>().First());
        stage.Run(.8);
        stage.Press(Key.Escape);
        stage.Run(.5);
        Assert.Equal(UIView.Cover_Playing, user.menu.currentViewEnum);

        var blankPlayer = Game.l_players.Find(p => p.role == CoverGame.Role.White)!;
        var civilianWord = Game.s_word_normal;
        var looks = Game.l_players.Select(p => p.Look).ToArray();
        VoteOut(blankPlayer);
        Assert.Contains("The civilians win", stage.Texts());
        Assert.Contains($"《{civilianWord}》", stage.Texts());

        Tap("Cover_Result_btn_restart");
        for (var seat = 0; seat < 4; seat++)
            LookAtWord(seat);
        Tap("Cover_Tutorial_btn_next");
        Assert.Equal(looks, Game.l_players.Select(p => p.Look));
        foreach (var civilian in Game.l_players.FindAll(p => p.role == CoverGame.Role.Normal).Take(2))
        {
            Assert.Equal(CoverGame.State.PLAYING, Game.state);
            VoteOut(civilian);
        }
        Assert.Contains("The undercover side wins", stage.Texts());
    }

    [Fact]
    public void Players_are_known_again_only_if_the_window_was_closed_during_their_game()
    {
        Tap("Cover_Settings_btn_start");
        Tap("Cover_First_btn_next");
        // Choosing an animal first doesn't stop the player from typing.
        stage.Run(.6);
        stage.Tap(stage.Scene.Root.Tree().OfType<CrewTile>().First());
        stage.Type("Karen");
        LookAtWord(0);
        Tap("Cover_Next_btn_next");
        stage.Tap((TextField)stage.Platform.Input.Focused!);
        stage.Type("Bo");
        Tap("Cover_ChooseCard_btn_next");
        Assert.Equal(["Karen", "Bo"], Game.l_players.Take(2).Select(p => p.s_name));
        var looks = Game.l_players.Take(2).Select(p => p.Look).ToArray();
        Close();

        Open();
        Tap("Cover_Settings_btn_start");
        Tap("Cover_First_btn_next");
        Assert.Contains("Over to Karen", stage.Texts());
        Assert.DoesNotContain(stage.Texts(), text => text.StartsWith("Hand over the device"));
        LookAtWord(0);
        Tap("Cover_Next_btn_next");
        // Another person has taken the second seat meanwhile.
        stage.Type("Kim");
        LookAtWord(1);
        Tap("Cover_Next_btn_next");
        Assert.Contains("Who are you?", stage.Texts());
        Assert.Equal(["Karen", "Kim", "Player three", ""], Game.l_players.Select(p => p.s_name));
        Assert.Equal(looks, Game.l_players.Take(2).Select(p => p.Look));

        // The players leave this game on purpose, and play the next one to its end.
        user.menu.Cover_Exit_Confirm();
        Settle();
        StartGameOfStrangers();
        LookAtWord(0);
        Game.VotePlayer(Game.l_players.FindIndex(p => p.role == CoverGame.Role.Cover));
        Close();
        Open();
        StartGameOfStrangers();
        LookAtWord(0);
        Close();

        // Two weeks later, other people may be playing.
        clock.Advance(14 * 24 * 60 * 60);
        Open();
        StartGameOfStrangers();

        void StartGameOfStrangers()
        {
            user.menu.Cover_Settings_Next(4, 1, 0, false);
            Tap("Cover_First_btn_next");
            Assert.Contains("Who are you?", stage.Texts());
        }
    }

    /// <summary>Players tap again if nothing seems to happen. By then, the next screen has a button at the same place.</summary>
    [Fact]
    public void A_second_tap_at_the_same_place_skips_no_screen()
    {
        TapTwice("Cover_Settings_btn_start", UIView.Cover_First);
        TapTwice("Cover_First_btn_next", UIView.Cover_ChooseCard);
        for (var seat = 0; seat < 4; seat++)
        {
            TapTwice("Cover_ChooseCard_btn_next", UIView.Cover_GetCard);
            Tap("Cover_GetCard_open");
            stage.Run(.5);
            TapTwice("Cover_GetCard_btn_next", seat < 3 ? UIView.Cover_Next : UIView.Cover_Tutorial);
            if (seat < 3)
                TapTwice("Cover_Next_btn_next", UIView.Cover_ChooseCard);
        }

        void TapTwice(string text, UIView next)
        {
            stage.Run(1);
            var place = stage.Find(text)!.WorldPosition;
            stage.Tap(place);
            stage.Run(.6);
            stage.Tap(place);
            Settle();
            Assert.Equal(next, user.menu.currentViewEnum);
        }
    }

    [Theory]
    [InlineData("Cover_Playing/4")]
    [InlineData("Cover_Playing/8-two-out")]
    public void A_second_tap_on_a_player_does_not_vote_them_out(string sample)
    {
        Close();
        stage = new Stage(new App(), new StartOptions { Sample = sample, Language = "english" }, folder: folder);
        scope = stage.Platform.Enter();
        stage.Run(3);
        foreach (var tile in stage.Scene.Root.Tree().OfType<Item_Cover_Playing>().Where(tile => !tile.IsOut).ToArray())
        {
            foreach (var pause in (double[])[.5, .9])
            {
                stage.Tap(tile);
                stage.Run(pause);
                stage.Tap(tile.WorldPosition);
                stage.Run(.5);
                Assert.True(stage.Shows("Vote out"));
                Assert.False(tile.IsOut);
                stage.Press(Key.Escape);
                stage.Run(.5);
            }
        }
    }

    [Fact]
    public void No_two_players_look_exactly_the_same()
    {
        Tap("Cover_Settings_btn_start");
        Tap("Cover_First_btn_next");
        LookAtWord(0);
        Tap("Cover_Next_btn_next");

        var first = Game.l_players[0].Look;
        Tap("Profile_btn_icon");
        string[] parts = [AvatarLook.Heads[first.Head].Name, AvatarLook.Bodies[first.Body], AvatarLook.Backs[first.Back]];
        foreach (var part in parts)
            Tap(part);
        Tap("confirm");
        var second = Game.l_players[1].Look;
        Assert.Equal((first.Head, first.Body), (second.Head, second.Body));
        Assert.NotEqual(first, second);
    }

    /// <summary>For example, an accepted invitation ends the game while a player is choosing an avatar.</summary>
    [Fact]
    public void The_next_game_does_not_begin_on_the_avatar_page()
    {
        Tap("Cover_Settings_btn_start");
        Tap("Cover_First_btn_next");
        Tap("Profile_btn_icon");
        user.menu.Cover_Exit_Confirm();
        Settle();
        user.menu.Cover_Settings_Next(4, 1, 0, false);
        Tap("Cover_First_btn_next");
        Assert.Contains("Who are you?", stage.Texts());
    }

    [Fact]
    public void The_blank_can_be_spared_from_speaking_first_in_the_first_round()
    {
        Game.StartGame(4, 0, 1, whiteFirst: true, 0);
        var table = user.menu.Screen<Cover_PlayingComponent>(UIView.Cover_Playing);
        table.InitItems(4);
        for (var i = 0; i < 4; i++)
            Game.GetPlayer(i).s_name = Game.GetPlayer(i).role.ToString();
        user.menu.AddViewOnTop(UIView.Cover_Playing, true, false);
        Settle();

        Game.SetPlaying();
        Assert.DoesNotContain("White", DrawFirstSpeakers());
        Game.GetPlayer(Game.l_players.FindIndex(p => p.role == CoverGame.Role.Normal)).isVoted = true;
        Assert.Contains("White", DrawFirstSpeakers());

        string[] DrawFirstSpeakers() => [.. Enumerable.Range(0, 25).Select(_ =>
        {
            table.UpdateCondition();
            stage.Run(2.5);
            return stage.Texts().Single(t => t is "White" or "Normal");
        })];
    }

    [Fact]
    public void The_counter_has_a_lamp_of_equal_width_for_each_player()
    {
        foreach (var players in (int[])[5, 14])
        {
            user.menu.Cover_Settings_Next(players, 1, 0, false);
            Settle();
            var counter = stage.Scene.Root.Tree().OfType<HandOverStage>().Single(s => s.IsActive).Counter!;
            float[] lamps = [.. counter.Tree().OfType<Lamp>().Select(lamp => lamp.Width)];
            Assert.Equal((players, 1), (lamps.Length, lamps.Distinct().Count()));
            user.menu.Cover_Exit_Confirm();
            Settle();
        }
    }

    /// <summary>The word is visible only from the player's tap on the card to the tap on "Got it".</summary>
    void LookAtWord(int seat)
    {
        var player = Game.GetPlayer(seat);
        Tap("Cover_ChooseCard_btn_next");
        Tap("Cover_GetCard_btn_next");
        Assert.Equal(UIView.Cover_GetCard, user.menu.currentViewEnum);
        Tap("Cover_GetCard_open");
        stage.Run(.5);
        if (player.role == CoverGame.Role.White)
            Assert.Contains(stage.Texts(), t => t.StartsWith("You're the blank"));
        else
            Assert.Contains(Game.GetWord(player.role), stage.Texts());

        stage.Tap("Cover_GetCard_btn_next");
        for (var frame = 0; frame < 60; frame++)
        {
            Assert.DoesNotContain(
                stage.Texts(),
                t => t.StartsWith("You're the blank") || t == Game.s_word_normal || t == Game.s_word_cover);
            stage.Run(1 / 60.0);
        }
    }

    void VoteOut(CoverGame.Player player)
    {
        stage.Tap(stage.Scene.Root.Tree().OfType<Item_Cover_Playing>().ElementAt(Game.l_players.IndexOf(player)));
        stage.Run(.8);
        Tap("Cover_Playing_btn_confirm");
        stage.Run(3);
        Settle();
    }

    void Tap(string text)
    {
        Settle();
        // For a second, another tap at the same place is ignored.
        stage.Run(1);
        stage.Tap(text);
        Settle();
    }

    void Settle()
    {
        stage.Run(.1);
        Assert.True(stage.RunUntil(() => user.menu.viewController is { b_updatedViews: false, IsTweening: false }));
    }

    public void Dispose()
    {
        Close();
        Directory.Delete(folder, recursive: true);
    }
}
