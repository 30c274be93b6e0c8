using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>What friends around one table hear of a game.</summary>
public sealed class WerewolfSoundTests() : WerewolfFriends(6)
{
    const string Click = "sfx_genericBtn";

    [Fact]
    public void At_night_nobody_hears_what_others_touch()
    {
        Gather();
        Begin(0, "-peasant", "guardian");
        HashSet<string> atNight = [], byDay = [];
        ListenUntil("night_oracle_open");

        // Who leaves the table hears everything but the story again, and another device goes on with it.
        for (players.Run(.6); !Sees(0, "Stay"); players.Run(.6))
            players[0].Press(Key.Escape);
        Tap(0, "Leave");
        players.Run(.2);
        Assert.Empty(Tellers("night_oracle_open"));
        players.Run(1);
        players[0].Tap("Charades");
        Assert.Contains(Click, players[0].Sounds());
        players.Stop(0);

        ListenUntil("night_guardian_close");
        Assert.All(atNight, sound => Assert.True(sound == "bgm_wolf" || sound.StartsWith("night_", StringComparison.Ordinal), sound));
        Assert.Contains(Click, byDay);

        void ListenUntil(string clip) => PlayUntil(() =>
        {
            foreach (var player in Present)
            {
                var isNight = IsNight(player);
                if (Sees(player, "Stay"))
                    Touch(player, "Stay");
                else if (isNight && Random.Next(3) == 0)
                    players[player].Press(Key.Escape);
                else
                    Act(player);
                (isNight && IsNight(player) ? atNight : byDay).UnionWith(players[player].Sounds());
            }
            return atNight.Contains(clip);
        });
    }

    [Fact]
    public void The_device_that_was_tried_out_tells_the_story_and_is_then_as_loud_as_before()
    {
        var code = Gather();
        players.Do(0, () => (user.data.bgm, user.data.se) = (.2f, 0));
        players.Run(2);
        Assert.Equal((-14, -80), Volumes(0));
        // A witch might end the game in its first night.
        Begin(0, "-witch", "guardian");
        PlayUntil(() => Tellers("night_wolf_open") is [0]);
        Assert.Equal((0, 0), Volumes(0));

        // The rules go on elsewhere after its line has blinked, the voice doesn't.
        Cut(0, code);
        players.Run(.5);
        Assert.True(IsQuiet(0));
        PlayUntil(() => !Ask(0, room => room.isHost) && Ask(0, room => !room.HasLeft() && room.connected));
        PlayUntil(() => Tellers("night_wolf_close").Length > 0);
        Assert.Equal([0], Tellers("night_wolf_close"));
        Assert.Equal((0, 0), Volumes(0));

        // It starts anew: at the title it's the user's, at the table everybody's.
        players.Stop(0);
        PlayUntil(() => Tellers("day_speak_next").Length > 0);
        players.Start(0);
        players.Run(3);
        Assert.Equal((-14, -80), Volumes(0));
        Assert.True(IsQuiet(0));
        Assert.Empty(players[0].Errors);

        Tap(0, "Join");
        players.Until(() => players[0].Sounds().Contains("bgm_wolf"));
        Assert.Equal((0, 0), Volumes(0));
        players.Run(2);
        Assert.False(IsQuiet(0));

        players[0].Press(Key.Escape);
        Tap(0, "Leave");
        players.Run(1);
        Assert.Equal((-14, -80), Volumes(0));
    }

    [Fact]
    public void Whichever_device_goes_on_with_the_story_is_as_loud_as_was_tried_out()
    {
        var code = Gather();
        foreach (var player in Present.Skip(1))
            players.Do(player, () => (user.data.bgm, user.data.se) = (0, 0));
        Begin(0);
        PlayUntil(() => Sees(0, "Everyone can hear it"));
        players.Do(0, () => user.data.bgm = .5f);
        PlayUntil(() => Tellers("night_wolf_open") is [0]);

        // The host's machine dies in the middle of a call, and the line of the next one breaks just before another.
        players.Stop(0);
        players.Until(() => Tellers("night_wolf_open").Length > 0);
        var second = Next("night_wolf_open");
        Assert.Equal(second, Next("night_witch_open"));
        UntilEndOf("night_witch", second);
        Cut(second, code);
        var third = Next("night_oracle_open");
        Assert.NotEqual(second, third);
        players.Until(() => Volumes(second) == (-80, -80));

        int Next(string clip)
        {
            PlayUntil(() => Tellers(clip).Length > 0);
            var teller = Assert.Single(Tellers(clip));
            Assert.Equal((-6, 0), Volumes(teller));
            return teller;
        }
    }

    /// <summary>The others take it for the device that has called.</summary>
    [Fact]
    public void An_app_that_died_in_the_middle_of_a_call_and_is_back_at_once_calls_again()
    {
        Gather();
        Begin(0);
        PlayUntil(() => Tellers("night_wolf_open") is [0]);
        players.Stop(0);
        players.Run(.5);
        players.Start(0);
        Tap(0, "Join");
        players.Until(() => Tellers("night_wolf_open") is [0]);
    }

    /// <summary>Nobody knows at first: the line of a computer without power is dead only when the server has waited for it.</summary>
    [Fact]
    public void Another_device_calls_when_the_narrators_computer_stands_still_in_the_middle_of_it()
    {
        var code = Gather();
        Begin(0);
        PlayUntil(() => Tellers("night_wolf_open") is [0]);
        players.Hanging.Add(0);
        players.Run(20, frame: .05);
        Assert.Empty(Tellers("night_wolf_open").Except([0]));
        Cut(0, code);
        players.Until(() => Tellers("night_wolf_open").Except([0]).Any());
    }

    /// <summary>Whenever its line blinks: in the middle of the sentence, or before the music is back.</summary>
    [Theory]
    [InlineData(-.5)]
    [InlineData(.1)]
    [InlineData(1)]
    [InlineData(1.5)]
    [InlineData(1.9)]
    public void A_call_that_was_heard_to_its_end_is_not_said_again(double after)
    {
        var code = Gather();
        Begin(0);
        PlayUntil(() => Tellers("night_wolf_open") is [0]);
        if (after > 0)
            players.Until(() => Tellers("night_wolf_open") is []);
        players.Run(Math.Max(.1, after));
        Cut(0, code);
        for (var i = 0; i < 100; i++, players.Run(.05))
            Assert.DoesNotContain(Tellers("night_wolf_open"), player => player > 0 || after > 0);
    }

    [Fact]
    public void Who_is_to_open_their_eyes_is_called_late_rather_than_never()
    {
        var code = Gather();
        Begin(0);
        PlayUntil(() => Tellers("night_start") is [0]);
        Cut(0, code);
        PlayUntil(() => !Ask(0, room => room.isHost) && Ask(0, room => !room.HasLeft() && room.connected));

        MissCall("night_wolf");
        Assert.Equal([0], Tellers("night_witch_open"));

        // The line was dead: another device calls, and the one that comes back doesn't call again.
        MissCall("night_witch", () => Cut(0, code));
        Assert.NotEqual(0, Assert.Single(Tellers("night_oracle_open")));
        players.Until(() => Ask(0, room => !room.HasLeft() && room.connected));
        for (var i = 0; i < 20; i++, players.Run(.1))
            Assert.DoesNotContain(0, Tellers("night_oracle_open"));

        MissCall("night_oracle");
        Assert.Equal([0], Tellers("day_start_safe").Concat(Tellers("day_start_kill")));

        // Nothing comes through to the device that tells the story, just then.
        void MissCall(string turn, Action? then = null)
        {
            UntilEndOf(turn, 1);
            players.Hanging.Add(0);
            players.Run(5, frame: .1);
            players.Hanging.Remove(0);
            then?.Invoke();
            players.Run(1);
        }
    }

    /// <summary>The next turn is about to begin.</summary>
    void UntilEndOf(string turn, int player) =>
        PlayUntil(() => Ask(player, room => $"{room.roomStatus.state}" == turn && room.roomStatus.state_ended && room.TimeLeft < 1000));

    int[] Tellers(string clip) => [.. Present.Where(player => players[player].Sounds().Contains(clip))];

    /// <summary>No music is heard, however loud it is set to.</summary>
    bool IsQuiet(int player) => players[player].Platform.Mixer.GetFloat("under_speech") <= -80;

    /// <summary>Decibels of music and effects.</summary>
    (int Music, int Effects) Volumes(int player)
    {
        var mixer = players[player].Platform.Mixer;
        return ((int)Math.Round(mixer.GetFloat("bgm")), (int)Math.Round(mixer.GetFloat("sfx")));
    }
}
