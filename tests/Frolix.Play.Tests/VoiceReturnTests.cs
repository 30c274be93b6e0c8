using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Returning to a voice room after a restart, a lost connection or a long sleep, and replacing a lost one.</summary>
public sealed class VoiceReturnTests : VoicePlay
{
    [Fact]
    public void After_a_crash_players_return_to_the_game_and_from_there_to_its_voice_room()
    {
        var code = Gather();
        players.Run(1);
        players.Stop(1);
        players.Run(1);
        players.Start(1);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Ask(1, room => room.ID) == code);
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Hears(1, 0) && Hears(0, 1), 30);
    }

    [Fact]
    public void The_panel_shows_the_code_of_a_voice_room_that_is_reconnecting()
    {
        Gather();
        players.Stop(1);
        players.Start(1);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, Ready));
        players.Do(1, () => user.room.JoinRemoteRoom().Forget());
        players.WaitUntil(() => Hears(1, 0), 30);

        var code = VoiceCode(1);
        players.Network.KillServer();
        players.WaitUntil(() => players.Ask(1, () => user.remote.HasLeft()));
        players.Do(1, () => user.remote_menu.Open());
        players.WaitUntil(() => Sees(1, "Voice room"));
        Assert.All(
            [.. code.Select(digit => $"{digit}"), "P1", "Connecting..."],
            text => Assert.True(Sees(1, text), string.Join(" | ", players[1].Texts())));
    }

    [Fact]
    public void Players_who_close_the_window_leave_the_game_and_can_return_at_the_next_start()
    {
        Gather();
        for (var player = 0; player < 3; player++)
        {
            players[player].Press(Key.Escape);
            Tap(player, Ready);
        }
        Tap(0, Next);
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(1, "Guess 1 of 10"));

        players.Close(1);
        players.Run(1);
        Assert.True(Ask(0, room => room.Player(Uid(1)).left));
        Assert.Equal(2, players.Ask(0, () => user.remote.d_players.Count));

        players.Start(1);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, "Guess 1 of 10") && !Ask(0, room => room.Player(Uid(1)).left), 30);
    }

    [Theory]
    [InlineData("Not now")]
    [InlineData("Join")]
    public void After_an_invitation_at_the_start_players_are_asked_back_into_their_last_room(string answer)
    {
        var game = Gather();
        players.Stop(1);
        players.Start(1);
        InviteToTalk(1, VoiceCode(0));
        players.Run(5);
        Assert.True(Sees(1, "P0 has invited you to a voice room. Join it?"));

        Tap(1, answer);
        if (answer == "Join")
        {
            Tap(1, "Main_btn_dialog_join");
            players.WaitUntil(() => Hears(1, 0));
        }

        players.Run(1);
        players[1].Press(Key.Escape);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Ask(1, room => room.ID) == game, 20);
    }

    [Fact]
    public void Players_who_decline_to_return_are_not_asked_again()
    {
        Gather();
        Restart();
        players.WaitUntil(() => Sees(1, "Not now"));
        Tap(1, "Wolf_Join_Dlink_btn_no");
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
    public void Players_who_return_reopen_a_voice_room_that_the_server_has_lost()
    {
        Gather();
        foreach (var player in (int[])[0, 1])
            players.Do(player, () => user.remote_menu.Rejoin("80808"));
        players.WaitUntil(() => VoiceCode(0) == "80808" && Hears(0, 1) && Hears(1, 0), 30);
        Assert.True(Sees(0, "P1"));
    }

    [Fact]
    public void Leaving_stops_the_search_for_a_lost_voice_room()
    {
        var server = new SlowServer(players.Network.Http);
        players.Do(0, () =>
        {
            Platform.Current.Web.Handler = server;
            user.remote_menu.Rejoin("80808").Forget();
        });
        players.WaitUntil(() => server.IsSearching);
        players.Do(0, () => user.remote_menu.Leave());
        server.Response.SetResult();
        players.Run(3);
        Assert.True(players.Ask(0, () => user.remote.HasLeft()));
    }

    /// <summary>Searches for a voice room until <see cref="Response"/> is completed.</summary>
    sealed class SlowServer(HttpMessageHandler server) : DelegatingHandler(server)
    {
        public TaskCompletionSource Response { get; } = new();

        public bool IsSearching { get; private set; }

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.RequestUri!.AbsolutePath.StartsWith("/query_empty"))
            {
                IsSearching = true;
                await Response.Task;
            }
            return await base.SendAsync(request, cancel);
        }
    }

    [Fact]
    public void The_message_about_a_lost_voice_room_names_it_on_other_screens()
    {
        HostRoom(0);
        Tap(0, "Lobby_voice_open");
        players.WaitUntil(() => Sees(0, "Voice room"));
        players[0].Press(Key.Escape);
        LeaveLobby(0);

        players.Network.KillServer();
        players.WaitUntil(() => players[0].Find("ok") != null, 200);
        Assert.Contains(players[0].Texts(), text => text.StartsWith("You're out of the voice room. "));
    }

    /// <summary>The app stays open on all laptops, and they wake up one after another.</summary>
    [Theory]
    [InlineData(20, true)]
    [InlineData(40, false)]
    public void The_voice_room_ends_only_after_a_long_sleep(int minutes, bool staysInRoom)
    {
        Gather();
        players.Clock.Advance(minutes * 60);
        players.Run(20, frameTime: .05);
        Assert.All(Enumerable.Range(0, 3), player => Assert.Equal(
            (staysInRoom, false),
            players.Ask(player, () => (!user.remote.HasLeft(), user.remote_menu.IsReturning))));
    }

    [Theory]
    [InlineData(5)]
    [InlineData(-5)]
    public void A_corrected_clock_ends_neither_the_room_nor_the_voice_room(int hours)
    {
        Gather();
        players.Clock.CorrectTime(hours * 3600);
        players.Run(20, frameTime: .05);
        Assert.All(Enumerable.Range(0, 3), player => Assert.Equal(
            (false, false),
            players.Ask(player, () => (user.room.HasLeft(), user.remote.HasLeft()))));
    }

    /// <summary>If two players opened the lost room again, they would be in separate rooms with the same code.</summary>
    [Fact]
    public void Only_the_host_can_replace_a_lost_voice_room_and_the_others_join_the_new_one()
    {
        GatherWithoutVoiceRoom();
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Sees(1, "The voice room isn't answering. P0 can open a new one."));
        Tap(1, "ok");

        Tap(0, "Lobby_voice_join");
        players.WaitUntil(() => Sees(0, "The voice room isn't answering. Open a new one?"));
        Tap(0, "ok");
        players.WaitUntil(() => Sees(0, "Voice room"));

        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Hears(0, 1) && Hears(1, 0));
        Assert.NotEqual("71234", VoiceCode(1));
    }

    [Fact]
    public void A_former_host_is_no_longer_asked_to_open_another_voice_room()
    {
        const string question = "The voice room isn't answering. Open a new one?";
        var code = GatherWithoutVoiceRoom();
        Tap(0, "Lobby_voice_join");
        players.WaitUntil(() => Sees(0, question));

        players.HangingPlayers.Add(0);
        Disconnect(0, code);
        players.WaitUntil(() => Ask(1, room => room.isHost), 20);
        players.HangingPlayers.Clear();
        players.WaitUntil(() => Sees(0, "Join voice") && !Sees(0, question));
    }

    /// <summary>Brings two players into a lobby that names a lost voice room. Returns the code of the lobby.</summary>
    string GatherWithoutVoiceRoom()
    {
        var code = HostRoom(0);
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
