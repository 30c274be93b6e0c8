using Frolix.Devtools;
using Frolix.Engine;
using static Frolix.Room.Wolf;

namespace Frolix.Play.Tests;

/// <summary>The sounds of werewolf around a table.</summary>
public sealed class WerewolfSoundTests() : WerewolfFriends(6)
{
    const string ClickSound = "sfx_genericBtn";

    [Fact]
    public void Taps_at_night_make_no_sound()
    {
        Gather();
        Begin(0, "-peasant", "guardian");
        HashSet<string> atNight = [], byDay = [];
        ListenUntil("night_oracle_open");

        // A player who leaves the table has normal sound again, without the narrator. Another device continues the narration.
        for (players.Run(.6); !Sees(0, "Stay"); players.Run(.6))
            players[0].Press(Key.Escape);
        Tap(0, "common_btn_leave");
        players.Run(.2);
        Assert.Empty(Narrators("night_oracle_open"));
        players.Run(1);
        players[0].Tap("ChooseGame_guess");
        Assert.Contains(ClickSound, players[0].PlayingSounds());
        players.Stop(0);

        ListenUntil("night_guardian_close");
        Assert.All(atNight, sound =>
            Assert.True(sound == "bgm_wolf" || sound.StartsWith("night_", StringComparison.Ordinal), sound));
        Assert.Contains(ClickSound, byDay);

        void ListenUntil(string clip) => PlayUntil(() =>
        {
            foreach (var player in ActivePlayers)
            {
                var isNight = IsNight(player);
                if (Sees(player, "Stay"))
                    TryTap(player, "common_btn_stay");
                else if (isNight && Random.Next(3) == 0)
                    players[player].Press(Key.Escape);
                else
                    Act(player);
                (isNight && IsNight(player) ? atNight : byDay).UnionWith(players[player].PlayingSounds());
            }
            return atNight.Contains(clip);
        });
    }

    [Fact]
    public void The_tested_device_narrates_at_full_volume_and_then_returns_to_its_own_volume()
    {
        var code = Gather();
        players.Do(0, () => (user.data.bgm, user.data.se) = (.2f, 0));
        players.Run(2);
        Assert.Equal((-14, -80), Volumes(0));
        // A witch could end the game in the first night.
        Begin(0, "-witch", "guardian");
        PlayUntil(() => Narrators("night_wolf_open") is [0]);
        Assert.Equal((0, 0), Volumes(0));

        // After a short disconnect, another device hosts the game, but the narrator stays on this device.
        Disconnect(0, code);
        players.Run(.5);
        Assert.True(IsMusicMuted(0));
        PlayUntil(() => !Ask(0, room => room.isHost) && Ask(0, room => !room.HasLeft() && room.connected));
        PlayUntil(() => Narrators("night_wolf_close").Length > 0);
        Assert.Equal([0], Narrators("night_wolf_close"));
        Assert.Equal((0, 0), Volumes(0));

        // After a restart, the title screen has the user's volume, and the table the tested one.
        players.Stop(0);
        PlayUntil(() => Narrators("day_speak_next").Length > 0);
        players.Start(0);
        players.Run(3);
        Assert.Equal((-14, -80), Volumes(0));
        Assert.True(IsMusicMuted(0));
        Assert.Empty(players[0].Errors);

        Tap(0, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => players[0].PlayingSounds().Contains("bgm_wolf"));
        Assert.Equal((0, 0), Volumes(0));
        players.Run(2);
        Assert.False(IsMusicMuted(0));

        players[0].Press(Key.Escape);
        Tap(0, "common_btn_leave");
        players.Run(1);
        Assert.Equal((-14, -80), Volumes(0));
    }

    [Fact]
    public void Every_device_that_takes_over_the_narration_has_the_tested_volume()
    {
        var code = Gather();
        foreach (var player in ActivePlayers.Skip(1))
            players.Do(player, () => (user.data.bgm, user.data.se) = (0, 0));
        Begin(0);
        PlayUntil(() => Sees(0, "Everyone can hear it"));
        players.Do(0, () => user.data.bgm = .5f);
        PlayUntil(() => Narrators("night_wolf_open") is [0]);

        // The host's computer stops during a sentence. The next narrator loses the connection just before another sentence.
        players.Stop(0);
        players.WaitUntil(() => Narrators("night_wolf_open").Length > 0);
        var second = PlayUntilNarrated("night_wolf_open");
        Assert.Equal(second, PlayUntilNarrated("night_witch_open"));
        PlayUntilEndOf("night_witch", second);
        Disconnect(second, code);
        var third = PlayUntilNarrated("night_oracle_open");
        Assert.NotEqual(second, third);
        players.WaitUntil(() => Volumes(second) == (-80, -80));

        int PlayUntilNarrated(string clip)
        {
            PlayUntil(() => Narrators(clip).Length > 0);
            var narrator = Assert.Single(Narrators(clip));
            Assert.Equal((-6, 0), Volumes(narrator));
            return narrator;
        }
    }

    /// <summary>The other devices don't repeat the sentence, because this device had already started it.</summary>
    [Fact]
    public void The_narrator_repeats_a_sentence_if_the_app_restarts_in_the_middle_of_it()
    {
        Gather();
        Begin(0);
        PlayUntil(() => Narrators("night_wolf_open") is [0]);
        players.Stop(0);
        players.Run(.5);
        players.Start(0);
        Tap(0, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Narrators("night_wolf_open") is [0]);
    }

    /// <summary>The server needs some time to notice that a computer without power is gone.</summary>
    [Fact]
    public void Another_device_repeats_a_sentence_if_the_narrators_computer_fails_in_the_middle_of_it()
    {
        var code = Gather();
        Begin(0);
        PlayUntil(() => Narrators("night_wolf_open") is [0]);
        players.HangingPlayers.Add(0);
        players.Run(20, frameTime: .05);
        Assert.Empty(Narrators("night_wolf_open").Except([0]));
        Disconnect(0, code);
        players.WaitUntil(() => Narrators("night_wolf_open").Except([0]).Any());
    }

    /// <summary>The connection is lost during the sentence or up to two seconds after it.</summary>
    [Theory]
    [InlineData(-.5)]
    [InlineData(.1)]
    [InlineData(1)]
    [InlineData(1.5)]
    [InlineData(1.9)]
    public void The_narrator_does_not_repeat_a_sentence_after_a_short_disconnect(double delay)
    {
        var code = Gather();
        Begin(0);
        PlayUntil(() => Narrators("night_wolf_open") is [0]);
        if (delay > 0)
            players.WaitUntil(() => Narrators("night_wolf_open") is []);
        players.Run(Math.Max(.1, delay));
        Disconnect(0, code);
        for (var i = 0; i < 100; i++, players.Run(.05))
            Assert.DoesNotContain(Narrators("night_wolf_open"), player => player > 0 || delay > 0);
    }

    [Fact]
    public void Players_who_missed_their_sentence_are_woken_late()
    {
        var code = Gather();
        Begin(0);
        PlayUntil(() => Narrators("night_start") is [0]);
        Disconnect(0, code);
        PlayUntil(() => !Ask(0, room => room.isHost) && Ask(0, room => !room.HasLeft() && room.connected));

        MissSentence("night_wolf");
        Assert.Equal([0], Narrators("night_witch_open"));

        // The connection is lost, so another device says the sentence. The returning one doesn't repeat it.
        MissSentence("night_witch", () => Disconnect(0, code));
        Assert.NotEqual(0, Assert.Single(Narrators("night_oracle_open")));
        players.WaitUntil(() => Ask(0, room => !room.HasLeft() && room.connected));
        for (var i = 0; i < 20; i++, players.Run(.1))
            Assert.DoesNotContain(0, Narrators("night_oracle_open"));

        MissSentence("night_oracle");
        Assert.Equal([0], Narrators("day_start_safe").Concat(Narrators("day_start_kill")));

        // The narrator's device hangs while the sentence is due.
        void MissSentence(string turn, Action? onMissed = null)
        {
            PlayUntilEndOf(turn, 1);
            players.HangingPlayers.Add(0);
            players.Run(5, frameTime: .1);
            players.HangingPlayers.Remove(0);
            onMissed?.Invoke();
            players.Run(1);
        }
    }

    /// <summary>A repeated sentence would reveal that the narrator's own player has a turn.</summary>
    [Fact]
    public void The_narrator_repeats_no_sentence_while_the_player_of_this_device_uses_a_power()
    {
        var code = StartGame([JobID.witch, JobID.wolf, JobID.peasant, JobID.peasant, JobID.hunter, JobID.wolf], room =>
        {
            room.settings.action_time = 30_000;
            room.UploadSettings(room.settings);
            new GameDirector(room).Enter(StateID.night_witch);
        });
        players.WaitUntil(() => Narrators("night_witch_open") is [0]);
        players.Run(1);
        players[0].Tap("wolf_txt_witch_btn_poison");
        players.WaitUntil(() => Narrators("night_witch_open") is []);
        players.Run(3);
        Disconnect(0, code);
        for (var i = 0; i < 100; i++, players.Run(.05))
            Assert.Empty(Narrators("night_witch_open"));

        // The player hurries after the warning.
        players.WaitUntil(() => Narrators("night_5") is [0], 30);
        players.Run(.8);
        players[0].Tap(Sees(0, "Back") ? "wolf_txt_btn_back" : "wolf_txt_witch_btn_poison");
        players.WaitUntil(() => Narrators("night_5") is [], 1);
    }

    /// <summary>The players may have their eyes closed.</summary>
    [Fact]
    public void The_narrator_announces_that_the_host_has_ended_the_game()
    {
        Gather();
        Begin(0);
        PlayUntil(() => Narrators("night_wolf_open") is [0]);
        players.WaitUntil(() => Narrators("night_wolf_open") is []);
        players.Do(0, () => user.room.EarlyEndGame());
        players.WaitUntil(() => Narrators("ding") is [0], 1);
    }

    /// <summary>Plays until a turn has ended and the next one is about to start.</summary>
    void PlayUntilEndOf(string turn, int player) =>
        PlayUntil(() => Ask(player, room =>
            $"{room.roomStatus.state}" == turn && room.roomStatus.state_ended && room.TimeLeft < 1000));

    int[] Narrators(string clip) => [.. ActivePlayers.Where(player => players[player].PlayingSounds().Contains(clip))];

    /// <summary>Whether the music is muted, regardless of its volume setting.</summary>
    bool IsMusicMuted(int player) => players[player].Platform.Mixer.GetVolume("under_speech") <= -80;

    /// <summary>Decibels of the music and the effects.</summary>
    (int Music, int Effects) Volumes(int player)
    {
        var mixer = players[player].Platform.Mixer;
        return ((int)Math.Round(mixer.GetVolume("bgm")), (int)Math.Round(mixer.GetVolume("sfx")));
    }
}
