using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>The way back into a voice room after a new start, a lost line or a long sleep, and another one where it is gone.</summary>
public sealed class VoiceReturnTests : VoicePlay
{
    [Fact]
    public void After_a_crash_the_voice_room_comes_back_along_with_the_game_and_between_two_games_alone()
    {
        var code = Gather();
        ComeBack("You'll be back in the voice room too.");
        Assert.Equal(code, Ask(1, room => room.ID));

        players[1].Press(Key.Escape);
        Tap(1, "Leave");
        ComeBack("Your voice room is still open. Go back in?");

        void ComeBack(string offer)
        {
            players.Run(1);
            players.Stop(1);
            players.Run(1);
            players.Start(1);
            players.Until(() => players[1].Texts().Any(text => text.EndsWith(offer)));
            Tap(1, "Join");
            players.Until(() => Hears(1, 0) && Hears(0, 1), 30);
            players.Run(1);
        }
    }

    [Fact]
    public void Who_first_looks_at_the_voice_room_while_its_line_is_lost_sees_which_one_it_is()
    {
        Gather();
        players.Stop(1);
        players.Start(1);
        Tap(1, "Join");
        players.Until(() => Hears(1, 0) && Sees(1, Ready), 30);

        var code = Code(1);
        players.Network.Kill();
        players.Until(() => players.Ask(1, () => user.remote.HasLeft()));
        players.Do(1, () => user.remote_menu.Open());
        players.Until(() => Sees(1, "Voice room"));
        Assert.All([.. code.Select(digit => $"{digit}"), "P1"], text => Assert.True(Sees(1, text), string.Join(" | ", players[1].Texts())));
    }

    [Fact]
    public void Nobody_waits_for_who_closes_the_window_and_at_the_next_start_they_may_come_back()
    {
        Gather();
        for (var player = 0; player < 3; player++)
        {
            players[player].Press(Key.Escape);
            Tap(player, Ready);
        }
        Tap(0, Next);
        Tap(0, "Start");
        players.Until(() => Sees(1, "Guess 1 of 10"));

        players.Close(1);
        players.Run(1);
        Assert.True(Ask(0, room => room.Player(Uid(1)).left));
        Assert.Equal(2, players.Ask(0, () => user.remote.d_players.Count));

        players.Start(1);
        players.Until(() => players[1].Texts().Any(text => text.EndsWith("You'll be back in the voice room too.")));
        Tap(1, "Join");
        players.Until(() => Hears(1, 0) && Hears(0, 1) && Sees(1, "Guess 1 of 10") && !Ask(0, room => room.Player(Uid(1)).left), 30);
    }

    [Fact]
    public void Whom_the_game_refuses_after_a_crash_is_back_in_the_voice_room_all_the_same()
    {
        Gather();
        players.Run(1);
        players.Stop(1);
        players.Run(40, frame: .05);

        foreach (var player in (int[])[0, 2])
        {
            players[player].Press(Key.Escape);
            Tap(player, Ready);
        }
        Tap(0, "Next");
        Tap(0, "Start");
        players.Until(() => Sees(2, "Guess 1 of 10"));

        players.Start(1);
        players.Until(() => players[1].Texts().Any(text => text.EndsWith("You'll be back in the voice room too.")));
        Tap(1, "Join");
        Tap(1, "OK");
        players.Until(() => Hears(1, 0) && Hears(0, 1));
    }

    [Theory]
    [InlineData("Not now")]
    [InlineData("Join")]
    public void Who_starts_the_app_by_an_invitation_to_talk_is_offered_the_way_back_after_it(string answer)
    {
        var game = Gather();
        players.Stop(1);
        players.Start(1);
        Invite(1, Code(0));
        players.Run(5);
        Assert.True(Sees(1, "P0 invites you to a voice room. Join it?"));

        Tap(1, answer);
        if (answer == "Join")
        {
            Tap(1, "Join a room");
            players.Until(() => Hears(1, 0));
        }

        players.Run(1);
        players[1].Press(Key.Escape);
        Tap(1, "Join");
        players.Until(() => Ask(1, room => room.ID) == game && Hears(1, 0), 20);
    }

    [Fact]
    public void Who_declines_the_way_back_into_game_and_voice_room_is_not_asked_again()
    {
        Gather();
        Restart();
        players.Until(() => Sees(1, "Not now"));
        Tap(1, "Not now");
        Restart();
        players.Run(5);
        Assert.False(Sees(1, "Not now"));

        void Restart()
        {
            players.Run(1);
            players.Stop(1);
            players.Run(1);
            players.Start(1);
        }
    }

    [Fact]
    public void A_voice_room_that_the_server_has_lost_is_opened_again_by_whoever_comes_back()
    {
        Gather();
        foreach (var player in (int[])[0, 1])
            players.Do(player, () => user.remote_menu.Rejoin("80808"));
        players.Until(() => Code(0) == "80808" && Hears(0, 1) && Hears(1, 0), 30);
        Assert.True(Sees(0, "P1"));
    }

    [Fact]
    public void Who_leaves_while_a_lost_voice_room_is_looked_for_does_not_open_it_again()
    {
        players.Do(0, () =>
        {
            Platform.Current.Web.Handler = new Interrupted(players.Network.Http, () => user.remote_menu.Leave());
            user.remote_menu.Rejoin("80808").Forget();
        });
        players.Run(3);
        Assert.True(players.Ask(0, () => user.remote.HasLeft()));
    }

    /// <summary>Something happens while the server thinks about a voice room.</summary>
    sealed class Interrupted(HttpMessageHandler server, Action happens) : DelegatingHandler(server)
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.RequestUri!.AbsolutePath.StartsWith("/query_empty"))
                happens();
            return base.SendAsync(request, cancel);
        }
    }

    [Fact]
    public void Who_does_something_else_by_then_reads_that_it_is_the_voice_room_that_is_gone()
    {
        Host(0);
        Tap(0, "Open voice");
        players.Until(() => Sees(0, "Voice room"));
        players[0].Press(Key.Escape);
        players.Run(1);
        players[0].Press(Key.Escape);
        Tap(0, "Leave");
        players.Run(1);

        players.Network.Kill();
        players.Until(() => players[0].Find("OK") != null, 200);
        Assert.Contains(players[0].Texts(), text => text.StartsWith("You are out of the voice room. "));
    }

    /// <summary>Frolix stays open on everybody's laptop, and tomorrow they open the lids one after another.</summary>
    [Theory]
    [InlineData(20, true)]
    [InlineData(40, false)]
    public void Nobody_talks_on_after_a_long_sleep(int minutes, bool isThere)
    {
        Gather();
        players.Time.Advance(minutes * 60);
        players.Run(20, frame: .05);
        Assert.All(Enumerable.Range(0, 3), player => Assert.Equal(
            (isThere, false),
            players.Ask(player, () => (!user.remote.HasLeft(), user.remote_menu.IsReturning))));
    }

    /// <summary>Two who open it again would sit in two rooms of the same code.</summary>
    [Fact]
    public void Where_the_voice_room_of_a_game_is_gone_its_host_alone_opens_another_and_the_others_buttons_follow()
    {
        MeetWithoutVoiceRoom();
        Tap(1, "Join voice");
        players.Until(() => Sees(1, "The voice room isn't answering. The host can open a new one."));
        Tap(1, "OK");

        Tap(0, "Join voice");
        players.Until(() => Sees(0, "The voice room isn't answering. Open a new one?"));
        Tap(0, "OK");
        players.Until(() => Sees(0, "Voice room"));

        Tap(1, "Join voice");
        players.Until(() => Hears(0, 1) && Hears(1, 0));
        Assert.NotEqual("71234", Code(1));
    }

    [Fact]
    public void Who_is_no_longer_the_host_isn_t_asked_to_open_another_voice_room()
    {
        const string question = "The voice room isn't answering. Open a new one?";
        var code = MeetWithoutVoiceRoom();
        Tap(0, "Join voice");
        players.Until(() => Sees(0, question));

        players.Hanging.Add(0);
        Cut(0, code);
        players.Until(() => Ask(1, room => room.isHost), 20);
        players.Hanging.Clear();
        players.Until(() => Sees(0, "Join voice") && !Sees(0, question));
    }

    /// <summary>Two in a lobby that names a voice room which is gone. Returns the lobby's code.</summary>
    string MeetWithoutVoiceRoom()
    {
        var code = Host(0);
        Join(1, code);
        players.Do(0, () =>
        {
            user.room.settings.remote = "71234";
            user.room.UploadSettings(user.room.settings);
        });
        players.Run(1);
        return code;
    }
}
