using System.Security.Cryptography;
using Frolix.Devtools;
using Frolix.Devtools.Samples;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Tests.Services;
using SkiaSharp;

namespace Frolix.Tests.Games;

/// <summary>What everybody round the werewolf table sees together.</summary>
public sealed class WerewolfTableTests
{
    [Fact]
    public void Votes_land_one_by_one_and_who_has_most_ends_on_top_as_the_largest()
    {
        using var stage = Open("vote-result");
        var counted = new HashSet<int>();
        for (var passed = 0.0; passed < 4; passed += .1)
        {
            stage.Run(.1);
            counted.Add(Items(stage).Sum(Counted));
            Assert.DoesNotContain("is voted out", string.Join(' ', stage.Texts()));
        }
        Assert.Equal(Enumerable.Range(0, 13), counted.Order());

        stage.Run(2.5);
        Assert.Contains("is voted out", string.Join(' ', stage.Texts()));
        var items = Items(stage);
        var top = items[0];
        Assert.Equal((4, 6), (top.Seat, Counted(top)));
        Assert.All(items[1..], other => Assert.True(other.WorldPosition.Y < top.WorldPosition.Y && other.Zoom < top.Zoom));
    }

    [Fact]
    public void The_host_ends_the_game_only_on_purpose()
    {
        using var stage = Open("leave");
        stage.Run(2);
        stage.Tap("End game");
        stage.Run(1);
        Assert.Contains("End the game for everyone?", stage.Texts());
        stage.Tap("Cancel");
        stage.Run(1);
        using (stage.Platform.Enter())
            Assert.Equal(Wolf.StateID.day, user.room.roomStatus.state);
    }

    [Fact]
    public void Who_reads_notes_in_the_morning_hears_who_is_gone()
    {
        using var stage = Open("day-start");
        stage.Run(2);
        stage.Tap("Notes");
        Assert.True(stage.RunUntil(() => stage.Texts().Contains("Gone in the night: Christopher, Maximiliana Rose")));
    }

    [Fact]
    public void What_was_said_in_the_evening_is_not_heard_at_dawn()
    {
        using var stage = Open("run-off");
        stage.Run(2);
        stage.Tap("Notes");
        stage.Run(1);
        Enter(stage, Wolf.StateID.day_end);
        Assert.True(stage.RunUntil(() => stage.Sees("Day two is over")));
        Enter(stage, Wolf.StateID.night_start);
        stage.Run(3);
        Enter(stage, Wolf.StateID.day_start);
        stage.Run(2);
        Assert.DoesNotContain(stage.Scene.Root.Children, widget => widget is SpeechNote);
    }

    /// <summary>Who comes back in the middle of a phase.</summary>
    [Theory]
    [InlineData("hunter", "Day two")]
    [InlineData("run-off", "Day two")]
    [InlineData("witch", "Night two")]
    public void The_header_tells_which_day_it_is(string phase, string day)
    {
        using var stage = Open(phase);
        stage.Run(1);
        Assert.Contains(day, stage.Texts());
    }

    [Fact]
    public void The_speakers_clock_tells_how_long_an_empty_chair_is_waited_for()
    {
        using var stage = Open("day-speak");
        Assert.True(stage.RunUntil(() => stage.Sees("1:08")));
        // The speaker sits in seat 9.
        using (stage.Platform.Enter())
            Guests(stage).Break(7);
        Assert.True(stage.RunUntil(() => stage.Sees("0:28")));
    }

    [Fact]
    public void A_seat_shows_the_photo_that_its_player_has_by_now()
    {
        using var stage = Open("day-speak");
        stage.Run(1);
        var avatar = stage.Scene.Root.Tree().OfType<WolfPlayingItem>().Single(seat => seat.uid == SampleRoom.Uid(1)).Avatar;
        using var picture = stage.Picture();
        var photo = picture.Encode(SKEncodedImageFormat.Jpeg, 50).ToArray();
        stage.Platform.Web.Handler = new TestServer { File = _ => photo };

        List<SKImage?> shown = [avatar.Photo];
        foreach (var name in (string[])["one", "two"])
        {
            using (stage.Platform.Enter())
            {
                Guests(stage).Change(1, player =>
                {
                    player.profile_type = 1;
                    player.photo = name;
                });
            }
            Assert.True(stage.RunUntil(() => !shown.Contains(avatar.Photo)));
            shown.Add(avatar.Photo);
        }
    }

    /// <summary>A card, a page of settings or a question would shine through the dark room.</summary>
    [Theory]
    [InlineData("In play", "own card")]
    [InlineData("settings")]
    [InlineData("back")]
    [InlineData("Notes")]
    [InlineData("Notes", "New note", "My words", "New word")]
    [InlineData("Marks")]
    public void Night_takes_away_whatever_lies_over_the_table(params string[] steps)
    {
        byte[] expected;
        using (var untouched = Open("day-end"))
        {
            untouched.Run(2);
            expected = AtNight(untouched);
        }

        using var stage = Open("day-end");
        stage.Run(2);
        if (steps[0] == "In play")
            stage.Tap(Card().Card);
        foreach (var step in steps)
        {
            stage.Run(2);
            if (stage.Scene.Root.ActiveTree().OfType<IconButton>().FirstOrDefault(button => button.Icon == step) is { } icon)
                stage.Tap(icon);
            else if (step == "own card")
                stage.Tap(Card().Card);
            else
                stage.Tap(stage.Scene.Root.ActiveTree().OfType<Label>().Last(label => label.Text == step).WorldPosition);
        }
        stage.Run(1);
        Assert.Equal(expected, AtNight(stage));

        CardAnimation Card() => stage.Scene.Root.ActiveTree().OfType<CardAnimation>().Last(card => card.Card.Visible);
    }

    [Fact]
    public void The_back_key_first_takes_away_what_one_is_at()
    {
        using (var stage = Open("day-end"))
        {
            stage.Run(2);
            stage.Tap("Marks");
            foreach (var asks in new[] { false, true })
            {
                stage.Run(1);
                Assert.DoesNotContain("Stay", stage.Texts());
                stage.Press(Key.Escape);
                stage.Run(1);
                Assert.Equal(asks, stage.Texts().Contains("Stay"));
            }
        }

        using var end = Open("peasants-win");
        end.Run(4);
        end.Press(Key.Escape);
        end.Run(2);
        end.Tap("Play again");
        end.Run(1);
        Assert.Contains("Not yet", end.Texts());
    }

    [Fact]
    public void Whoever_sees_all_roles_is_not_offered_to_mark_them()
    {
        using (var dead = Open("dead"))
        {
            dead.Run(2);
            dead.Tap("Marks");
            dead.Run(1);
            dead.Tap("Show roles");
            Assert.True(dead.RunUntil(() => dead.Sees("Hide roles"), 30));
            dead.Run(1);
            Assert.DoesNotContain("Close", dead.Texts());
            dead.Tap("Hide roles");
            dead.Run(1);
            Assert.Contains("Marks", dead.Texts());
        }

        using var end = Open("after-the-end");
        end.Run(2);
        Assert.Contains("Notes", end.Texts());
        Assert.DoesNotContain("Marks", end.Texts());
    }

    static byte[] AtNight(Stage stage)
    {
        Enter(stage, Wolf.StateID.night_start);
        stage.Run(2);
        using var picture = stage.Picture();
        using var pixels = picture.PeekPixels();
        return SHA256.HashData(pixels.GetPixelSpan());
    }

    static SampleRoom Guests(Stage stage) =>
        stage.Scene.Root.Tree().Select(o => o.Get<SampleRoom>()).OfType<SampleRoom>().Single();

    static void Enter(Stage stage, Wolf.StateID state)
    {
        using (stage.Platform.Enter())
            new GameDirector(user.room).Enter(state);
    }

    static Stage Open(string sample) =>
        new(new App(), new StartOptions { Language = "english", Sample = $"Wolf_Playing/{sample}" });

    static VoteItem[] Items(Stage stage) => [.. stage.Scene.Root.Tree().OfType<VoteItem>().Where(item => item.IsActive)];

    static int Counted(VoteItem item)
    {
        var votes = item.Children.OfType<Badge>().Last().Children.OfType<Label>().Single();
        return int.Parse(votes.Text, System.Globalization.CultureInfo.InvariantCulture);
    }
}
