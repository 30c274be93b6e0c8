using System.Security.Cryptography;
using Frolix.Devtools;
using Frolix.Devtools.Samples;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Tests.Services;
using SkiaSharp;

namespace Frolix.Tests.Games;

/// <summary>The table of werewolf, as all players see it.</summary>
public sealed class WerewolfTableTests
{
    [Fact]
    public void Votes_are_counted_one_by_one_and_the_player_with_the_most_ends_on_top()
    {
        using var stage = Open("vote-result");
        var voteSums = new HashSet<int>();
        for (var elapsed = 0.0; elapsed < 4; elapsed += .1)
        {
            stage.Run(.1);
            voteSums.Add(VoteItems(stage).Sum(VoteCount));
            Assert.DoesNotContain("is voted out", string.Join(' ', stage.Texts()));
        }
        Assert.Equal(Enumerable.Range(0, 13), voteSums.Order());

        stage.Run(2.5);
        Assert.Contains("is voted out", string.Join(' ', stage.Texts()));
        var items = VoteItems(stage);
        var winner = items[0];
        Assert.Equal((4, 6), (winner.Seat, VoteCount(winner)));
        Assert.All(items[1..], other => Assert.True(other.WorldPosition.Y < winner.WorldPosition.Y && other.Zoom < winner.Zoom));
    }

    [Fact]
    public void The_request_to_sit_down_stays_readable_while_others_take_their_seats()
    {
        using var stage = Open("choose-seat");
        stage.Run(2);
        var request = stage.Scene.Root.ActiveTree().OfType<PlayerText>().Single(text => text.Key == "wolf_txt_seat_wait");
        Assert.True(stage.Shows("Christopher"));
        using (stage.Platform.Enter())
        {
            var guest = user.room.d_playerInfos.Values.First(info => user.room.Player(info.uid).name == "Christopher");
            guest.pid = 4;
            user.room.UploadPlayerInfo(guest);
        }
        for (var frame = 0; frame < 30; frame++)
        {
            stage.Run(1 / 60.0);
            Assert.Equal(1, request.Alpha);
        }
        Assert.Equal(1, stage.Texts().Count(text => text == "Christopher"));
    }

    [Fact]
    public void The_host_must_confirm_to_end_the_game()
    {
        using var stage = Open("leave");
        stage.Run(2);
        stage.Tap("Wolf_Playing_btn_end");
        stage.Run(1);
        Assert.Contains("End the game for everyone?", stage.Texts());
        stage.Tap("common_btn_cancel");
        stage.Run(1);
        using (stage.Platform.Enter())
            Assert.Equal(Wolf.StateID.day, user.room.roomStatus.state);
    }

    [Fact]
    public void Players_who_read_their_notes_are_told_who_died_at_night()
    {
        using var stage = Open("day-start");
        stage.Run(2);
        stage.Tap("Wolf_Playing_btn_note");
        Assert.True(stage.RunUntil(() => stage.Texts().Contains("Gone in the night: Christopher, Maximiliana Rose")));
    }

    [Fact]
    public void A_toast_from_the_evening_is_not_shown_in_the_morning()
    {
        using var stage = Open("run-off");
        stage.Run(2);
        stage.Tap("Wolf_Playing_btn_note");
        stage.Run(1);
        EnterState(stage, Wolf.StateID.day_end);
        Assert.True(stage.RunUntil(() => stage.Shows("Day two is over")));
        EnterState(stage, Wolf.StateID.night_start);
        stage.Run(3);
        EnterState(stage, Wolf.StateID.day_start);
        stage.Run(2);
        Assert.DoesNotContain(stage.Scene.Root.Children, widget => widget is Toast);
    }

    [Fact]
    public void A_player_who_reads_their_notes_until_the_next_game_sees_only_once_that_everyone_is_seated()
    {
        using var stage = Open("after-the-end");
        stage.Run(2);
        stage.Tap("Wolf_Playing_btn_note");
        stage.Run(1);
        using (stage.Platform.Enter())
            WerewolfPlaySamples.Play(6, Wolf.StateID.choose_seat);
        for (var i = 0; i < 30; i++)
        {
            stage.Run(.1);
            Assert.DoesNotContain(stage.Scene.Root.Children, widget => widget is Toast);
        }
        Assert.True(stage.Shows("Everyone is seated"));
    }

    /// <summary>For example, for a player who reconnects in the middle of a phase.</summary>
    [Theory]
    [InlineData("hunter", "Day two")]
    [InlineData("run-off", "Day two")]
    [InlineData("witch", "Night two")]
    public void The_header_shows_the_current_day_or_night(string phase, string day)
    {
        using var stage = Open(phase);
        stage.Run(1);
        Assert.Contains(day, stage.Texts());
    }

    [Fact]
    public void The_game_waits_for_an_absent_speaker_but_does_not_thank_them()
    {
        using var stage = Open("day-speak");
        Assert.True(stage.RunUntil(() => stage.Shows("1:08")));
        // Disconnects the speaker in seat 9.
        using (stage.Platform.Enter())
            FindSampleRoom(stage).Disconnect(7);
        Assert.True(stage.RunUntil(() => stage.Shows("0:28")));
        Assert.True(stage.RunUntil(() => stage.Texts().Any(text => text.Contains("dropped out", StringComparison.Ordinal)), 30));
    }

    [Fact]
    public void A_seat_always_shows_the_players_current_photo()
    {
        using var stage = Open("day-speak");
        stage.Run(1);
        var avatar = stage.Scene.Root.Tree().OfType<WolfPlayingItem>().Single(seat => seat.uid == SampleRoom.Uid(1)).Avatar;
        using var picture = stage.Picture();
        var photo = picture.Encode(SKEncodedImageFormat.Jpeg, 50).ToArray();
        stage.Platform.Web.Handler = new TestServer { File = _ => photo };

        List<SKImage?> shownPhotos = [avatar.Photo];
        foreach (var name in (string[])["one", "two"])
        {
            using (stage.Platform.Enter())
            {
                FindSampleRoom(stage).ChangeGuest(1, player =>
                {
                    player.profile_type = 1;
                    player.photo = name;
                });
            }
            Assert.True(stage.RunUntil(() => !shownPhotos.Contains(avatar.Photo)));
            shownPhotos.Add(avatar.Photo);
        }
    }

    /// <summary>At night, an open card, page or dialog would light up the screen.</summary>
    [Theory]
    [InlineData("Roles in play", "own card")]
    [InlineData("settings")]
    [InlineData("back")]
    [InlineData("Notes")]
    [InlineData("Notes", "New note", "My words", "New word")]
    [InlineData("Marks")]
    public void Everything_above_the_table_closes_at_night(params string[] steps)
    {
        byte[] expected;
        using (var untouched = Open("day-end"))
        {
            untouched.Run(2);
            expected = HashAtNight(untouched);
        }

        using var stage = Open("day-end");
        stage.Run(2);
        if (steps[0] == "Roles in play")
            stage.Tap(VisibleCard().Card);
        foreach (var step in steps)
        {
            stage.Run(2);
            if (stage.Scene.Root.ActiveTree().OfType<IconButton>().FirstOrDefault(button => button.Icon == step) is { } icon)
                stage.Tap(icon);
            else if (step == "own card")
                stage.Tap(VisibleCard().Card);
            else
                stage.Tap(stage.Scene.Root.ActiveTree().OfType<Label>().Last(label => label.Text == step).WorldPosition);
        }
        stage.Run(1);
        Assert.Equal(expected, HashAtNight(stage));

        CardAnimation VisibleCard() => stage.Scene.Root.ActiveTree().OfType<CardAnimation>().Last(card => card.Card.Visible);
    }

    [Fact]
    public void The_back_key_closes_the_current_page_before_it_asks_to_leave()
    {
        using var stage = Open("day-end");
        stage.Run(2);
        stage.Tap("Wolf_Playing_btn_marker");
        foreach (var asksToLeave in new[] { false, true })
        {
            stage.Run(1);
            Assert.DoesNotContain("Stay", stage.Texts());
            stage.Press(Key.Escape);
            stage.Run(1);
            Assert.Equal(asksToLeave, stage.Texts().Contains("Stay"));
        }
    }

    /// <summary>The host takes all players to the lobby, and they can't return to the result.</summary>
    [Theory]
    [InlineData(false, "Not yet")]
    [InlineData(true, "I'm ready")]
    public void The_host_cannot_end_the_finale_of_the_others(bool usesBackKey, string lobbyText)
    {
        using var stage = Open("peasants-win");
        stage.Run(4);
        // Closes the finale. The second key press has no effect.
        stage.Press(Key.Escape);
        stage.Run(.3);
        stage.Press(Key.Escape);
        stage.Run(1);

        var button = stage.Scene.Root.ActiveTree().OfType<PlayAgainButton>().Single();
        Assert.False(button.Enabled);
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.True(stage.Shows("The good side wins"));

        Assert.True(stage.RunUntil(() => button.Enabled));
        if (usesBackKey)
            stage.Press(Key.Escape);
        else
            stage.Tap(button);
        Assert.True(stage.RunUntil(() => stage.Shows(lobbyText)));
    }

    [Fact]
    public void A_repeated_back_key_closes_the_notes_but_does_not_leave_the_result()
    {
        using var stage = Open("after-the-end");
        stage.Run(2);
        stage.Tap("Wolf_Playing_btn_note");
        stage.Run(1);
        for (var i = 0; i < 2; i++)
        {
            stage.Press(Key.Escape);
            stage.Run(.5);
        }
        stage.Run(1);
        Assert.True(stage.Shows("The good side wins"));
    }

    [Fact]
    public void The_question_whether_to_leave_does_not_cover_the_roles_when_the_host_ends_the_game()
    {
        using var stage = Open("leave");
        stage.Run(2);
        Assert.True(stage.Shows("Stay"));
        using (stage.Platform.Enter())
            user.room.EarlyEndGame();
        stage.Run(1);
        Assert.False(stage.Shows("Stay"));
        Assert.True(stage.Shows("Play again"));
    }

    [Fact]
    public void Dead_players_see_no_turn_of_the_wolves_if_only_the_gargoyle_is_left()
    {
        using var stage = Open("dead");
        stage.Run(1);
        using (stage.Platform.Enter())
        {
            WerewolfPlaySamples.MarkDead(user.room, 2, 5);
            var gargoyle = user.room.PlayerInfo(Wolf.JobID.wolf_lady)!;
            gargoyle.job = Wolf.JobID.gargoyle;
            user.room.UploadPlayerInfo(gargoyle);
        }
        EnterState(stage, Wolf.StateID.night_wolf);
        Assert.True(stage.RunUntil(() => stage.Shows("The wolves won't wake up tonight")));
        Assert.True(stage.RunUntil(() => user.room.roomStatus.state_ended, 20));
        stage.Run(1);
        Assert.True(stage.Shows("The wolves won't wake up tonight"));
    }

    [Fact]
    public void Players_who_see_all_roles_cannot_mark_them()
    {
        using (var dead = Open("dead"))
        {
            dead.Run(2);
            dead.Tap("Wolf_Playing_btn_marker");
            dead.Run(1);
            dead.Tap("wolf_txt_ads_show");
            Assert.True(dead.RunUntil(() => dead.Shows("Hide roles"), 30));
            dead.Run(1);
            Assert.DoesNotContain("Close", dead.Texts());
            dead.Tap("wolf_txt_ads_hide");
            dead.Run(1);
            Assert.Contains("Marks", dead.Texts());
        }

        using var end = Open("after-the-end");
        end.Run(2);
        Assert.Contains("Notes", end.Texts());
        Assert.DoesNotContain("Marks", end.Texts());
    }

    static byte[] HashAtNight(Stage stage)
    {
        EnterState(stage, Wolf.StateID.night_start);
        stage.Run(2);
        using var picture = stage.Picture();
        using var pixels = picture.PeekPixels();
        return SHA256.HashData(pixels.GetPixelSpan());
    }

    static SampleRoom FindSampleRoom(Stage stage) =>
        stage.Scene.Root.Tree().Select(o => o.Get<SampleRoom>()).OfType<SampleRoom>().Single();

    static void EnterState(Stage stage, Wolf.StateID state)
    {
        using (stage.Platform.Enter())
            new GameDirector(user.room).Enter(state);
    }

    static Stage Open(string sample) =>
        new(new App(), new StartOptions { Language = "english", Sample = $"Wolf_Playing/{sample}" });

    static VoteItem[] VoteItems(Stage stage) => [.. stage.Scene.Root.Tree().OfType<VoteItem>().Where(item => item.IsActive)];

    static int VoteCount(VoteItem item)
    {
        var votes = item.Children.OfType<Badge>().Last().Children.OfType<Label>().Single();
        return int.Parse(votes.Text, System.Globalization.CultureInfo.InvariantCulture);
    }
}
