using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>Players join a room, get ready and see the settings of the host.</summary>
public sealed class OnlineLobbyTests : OnlinePlay
{
    const string HostChooses = "P0 is choosing the settings";

    [Fact]
    public void Friends_can_join_by_code_or_invitation_and_see_the_hosts_choices()
    {
        var code = HostRoom(0);
        Assert.Equal(5, code.Length);
        Tap(0, "Lobby_btn_qr");
        Tap(0, "Lobby_btn_sg");
        var invitation = players[0].Platform.Clipboard.Text;
        players[0].Press(Key.Escape);

        // Chinese keyboards type full-width digits.
        Join(1, string.Concat(code.Select(c => (char)(c + ('０' - '0')))));
        Tap(2, "Main_btn_join");
        players[2].Platform.Clipboard.Text = invitation;
        players[2].Press(Key.V, control: true);
        players[2].Press(Key.Enter);
        players.WaitUntil(() => Sees(0, "Players: 3") && Sees(1, "Players: 3") && Sees(2, "Players: 3"));

        foreach (var player in (int[])[1, 2])
            Tap(player, Ready);
        Tap(0, Next);
        Assert.True(Sees(0, Next));
        Tap(0, Ready);
        // The second click of a double click doesn't take the readiness back.
        players[0].Tap("wolf_setting_unready");
        players.WaitUntil(() => Sees(1, "Everyone is ready. Waiting for P0") && Sees(0, "Everyone is ready. Go ahead"));

        // A player who is throwing dice also gets to the next screen.
        Tap(2, "btn_dice");
        players.WaitUntil(() => Sees(2, "Roll"));
        Tap(0, Next);
        players.WaitUntil(() => Sees(1, HostChooses) && Sees(2, HostChooses));

        Choose(0, "10");
        players.WaitUntil(() => Sees(1, "10") && Sees(2, "10"));
        Assert.True(IsChosen(0, "10") && !IsChosen(0, "6"));
        // The other players see only the chosen value, and no buttons for the others.
        Assert.False(Sees(1, "6") || Sees(2, "6"));

        players[0].Press(Key.Escape);
        Tap(0, "RoomSetting_btn_lobby");
        players.WaitUntil(() => Sees(0, Next) && Sees(1, "Ready") && Sees(2, "Ready"));
    }

    [Fact]
    public void Late_players_read_which_game_is_played_and_can_join_the_next_one()
    {
        var code = HostRoom(0);
        Join(1, code);
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        players.WaitUntil(() => Sees(1, HostChooses));

        Tap(2, "Main_btn_join");
        players[2].Type(code);
        players[2].Press(Key.Enter);
        players.WaitUntil(() => Sees(2, "They're playing Mastermind. You can join when they're back in the lobby."));

        // The code is still in the field when the player tries again.
        Tap(2, "ok");
        players[0].Press(Key.Escape);
        Tap(0, "RoomSetting_btn_lobby");
        players.WaitUntil(() => Sees(1, "Not yet"));
        Tap(2, "Main_btn_join");
        players[2].Press(Key.Enter);
        players.WaitUntil(() => Sees(0, "Players: 3") && Sees(2, Ready));
    }

    [Fact]
    public void Another_player_becomes_the_host_if_the_host_leaves()
    {
        var code = HostRoom(0);
        Join(1, code);
        Join(2, code);
        players.WaitUntil(() => Sees(2, "Players: 3"));
        Assert.False(Sees(1, Next));

        LeaveLobby(0);
        players.WaitUntil(() => Sees(1, "Players: 2") && Sees(1, Next) && Sees(1, "Host"));
        Assert.False(Sees(2, Next));
        Assert.True(Sees(1, "You're the host now") && !Sees(2, "You're the host now"));

        // The toast disappears if the new host leaves too.
        players[1].Press(Key.Escape);
        players.Run(.4);
        Assert.False(Sees(1, "You're the host now"));
    }

    [Theory]
    [InlineData("btn_dice")]
    [InlineData("Lobby_voice_open")]
    [InlineData("Lobby_btn_qr")]
    public void A_back_key_that_is_pressed_twice_returns_to_the_lobby_but_does_not_leave_the_room(string button)
    {
        HostRoom(0);
        Tap(0, button);
        players.Run(1);
        foreach (var isInRoom in (bool[])[true, true, false])
        {
            players[0].Press(Key.Escape);
            players.Run(.8);
            Assert.Equal(isInRoom, Ask(0, room => !room.HasLeft()));
        }
    }

    /// <summary>These pages have their arrow at the same place as the lobby.</summary>
    [Theory]
    [InlineData("btn_dice")]
    [InlineData("Lobby_voice_open")]
    public void A_second_tap_on_the_arrow_of_another_page_does_not_leave_the_room(string button)
    {
        HostRoom(0);
        Tap(0, button);
        players.Run(1);
        var arrow = players[0].Scene.Root.ActiveTree().OfType<TopBar>().Last().BackButton.WorldPosition;
        foreach (var isInRoom in (bool[])[true, true, false])
        {
            players[0].Tap(arrow);
            players.Run(.7);
            Assert.Equal(isInRoom, Ask(0, room => !room.HasLeft()));
        }
    }

    [Fact]
    public void The_lobby_shows_the_last_settings_of_its_current_host()
    {
        Join(1, HostRoom(0));
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        Choose(0, "10");
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(1, "Guess 1 of 10"));
        players.Do(0, () => user.room.EarlyEndGame());
        Tap(0, "common_btn_again");
        players.WaitUntil(() => Sees(1, Ready));
        Assert.True(Sees(0, "10") && Sees(1, "10"));

        LeaveLobby(0);
        players.WaitUntil(() => Sees(1, Next) && !Sees(1, "10"));
    }

    [Fact]
    public void Players_return_to_the_room_after_a_lost_connection_and_after_sleep()
    {
        var code = HostRoom(0);
        Join(1, code);
        Disconnect(1, code);
        players.WaitUntil(() => Sees(1, "Taking you back to your room"));
        players.WaitUntil(() => !Sees(1, "Taking you back to your room") && Sees(1, "Players: 2"));
        // The player wanted to close the dialog.
        players.Run(.5);
        players[1].Press(Key.Escape);

        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        players.WaitUntil(() => Sees(1, HostChooses));
        players[1].Platform.ReportSleep(true);
        players.Run(3);
        Choose(0, "10");
        players[1].Platform.ReportSleep(false);
        players.WaitUntil(() => !Sees(1, "Taking you back to your room") && IsChosen(1, "10"));
        players.Run(2);
        Assert.True(Sees(1, HostChooses));
    }

    /// <summary>Even a player who closed the window may want to return, because friends may already have the code.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_are_asked_back_if_the_app_and_the_server_restart_together(bool closesWindow)
    {
        players.KeepRooms();
        HostRoom(0);
        players.Run(1);
        if (closesWindow)
        {
            players.Close(0);
            players.Run(1);
        }
        else
        {
            players.Stop(0);
        }

        players.Start(0);
        players.RestartServer(.8);
        players.WaitUntil(() => Sees(0, "Your Mastermind room is still open. Join it again?"));
    }

    [Fact]
    public void Players_can_stop_a_reconnect_and_try_again_later()
    {
        var code = HostRoom(0);
        Join(1, code);
        Disconnect(1, code);
        players.WaitUntil(() => Sees(1, "Taking you back to your room"));

        // From here on, no messages are delivered.
        players[1].Run(6);
        players[1].Tap("Wolf_Join_Dlink_btn_no");
        players[1].Run(1);
        // Many players press Escape when something seems to hang. They keep their seat.
        players[1].Press(Key.Escape);
        players[1].Run(1);
        Assert.Contains("You've lost the connection. Join your room again?", players[1].Texts());
        players[1].Press(Key.Enter);
        players[1].Run(25);
        Assert.Contains("The room isn't answering. Are you on the same Wi-Fi as your friends, and are their computers still on?", players[1].Texts());

        players[1].Tap("Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(0, "Players: 2") && Sees(1, "Players: 2"));
    }

    /// <summary>The buttons that lead to the settings and start the game are at the same place.</summary>
    [Fact]
    public void A_second_tap_on_the_lobbys_button_does_not_start_the_game()
    {
        Join(1, HostRoom(0));
        Tap(0, Ready);
        Tap(1, Ready);
        players.Run(1);
        var place = players[0].Find(Next)!.WorldPosition;
        foreach (var status in (Wolf.StatusID[])[Wolf.StatusID.setting, Wolf.StatusID.setting, Wolf.StatusID.playing])
        {
            players[0].Tap(place);
            players.Run(.8);
            Assert.Equal(status, Ask(0, room => room.roomStatus.status));
        }
    }

    [Fact]
    public void A_new_screen_shows_changes_that_arrive_while_it_opens()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Playing/start" });
        stage.Run(2);
        using (stage.Platform.Enter())
        {
            user.room.RestartGame();
            user.room.settings.mastermind_total_colors = 10;
            user.room.UploadSettings(user.room.settings);
        }
        stage.Run(1);
        Assert.Contains("10", stage.Texts());
    }

    /// <summary>A player who joins types the code first and then the name.</summary>
    [Fact]
    public void Players_without_a_name_are_asked_for_it_before_they_enter_a_room()
    {
        var code = HostRoom(0);
        HostRoom(1);
        LeaveLobby(1);
        players.Do(1, () => user.data.profileName = "");

        Tap(1, "Mastermind");
        Tap(1, "Main_btn_host");
        Assert.True(Sees(1, "Enter your name first, so your friends know who you are."));

        Tap(1, "Main_btn_join");
        players[1].Type(code);
        players[1].Press(Key.Enter);
        Assert.True(Sees(1, "Who are you?"));
        players[1].Press(Key.Enter);
        players[1].Type("Bob");
        players[1].Press(Key.Enter);
        players.WaitUntil(() => Sees(0, "Bob") && Sees(1, Ready));
    }

    [Fact]
    public void A_name_that_was_typed_in_the_voice_menu_is_also_used_for_games()
    {
        HostRoom(0);
        LeaveLobby(0);
        players.Do(0, () => user.data.profileName = "");

        Tap(0, "Mastermind");
        players.Do(0, () => user.remote_menu.Open());
        Tap(0, "Remote_Main_btn_host");
        players[0].Type("Ann");
        players.Do(0, () => user.remote_menu.Close());
        Tap(0, "Main_btn_host");
        players.WaitUntil(() => Sees(0, "Ann") && Sees(0, Ready));
    }

    [Fact]
    public void A_player_who_was_ready_during_a_short_disconnect_can_leave_and_join_again()
    {
        var code = HostRoom(0);
        Join(1, code);
        Tap(1, Ready);
        Disconnect(1, code);
        players.WaitUntil(() => Sees(1, "Taking you back to your room"));
        players.WaitUntil(() => !Sees(1, "Taking you back to your room") && Sees(1, "Not yet"));

        LeaveLobby(1);
        Tap(1, "Mastermind");
        Join(1, code);
    }

    [Fact]
    public void An_error_while_joining_is_shown_and_the_player_can_open_a_room_afterwards()
    {
        Tap(0, "Main_btn_join");
        players[0].Type("99999");
        players[0].Press(Key.Enter);
        players.WaitUntil(() => players[0].Texts().Any(text => text.StartsWith("We can't find that room here. Is the code right?")));
        Tap(0, "ok");
        Assert.Equal(5, HostRoom(0).Length);
    }

    [Fact]
    public void Players_can_cancel_joining_a_room()
    {
        var code = HostRoom(0);
        Tap(1, "Main_btn_join");
        players[1].Type(code);
        players[1].Press(Key.Enter);
        // No messages are delivered meanwhile.
        players[1].Run(.5);
        Assert.Contains("Knocking on the door...", players[1].Texts());

        players[1].Tap("common_btn_cancel");
        players.Run(3);
        Assert.False(Sees(1, "OK"));
        Assert.Equal(5, HostRoom(1).Length);
        Assert.True(Sees(0, "You can play alone too") && Sees(0, "It's lonely in here. Invite someone."));
    }

    [Fact]
    public void A_double_click_that_confirms_the_avatar_does_not_open_a_room()
    {
        Tap(0, "Profile_btn_icon");
        players.WaitUntil(() => Sees(0, "Confirm"));
        players.Run(1);
        var confirm = players[0].Find("confirm")!.WorldPosition;
        players[0].Tap(confirm);
        players[0].Tap(confirm);
        players.Run(2);
        Assert.True(Sees(0, "New room") && Ask(0, room => room.HasLeft()));
    }

    [Fact]
    public void Players_can_open_a_room_even_if_their_photo_cannot_be_sent()
    {
        var file = Path.Combine(Directory.CreateTempSubdirectory("frolix-").FullName, "me.png");
        players.Run(1);
        players[0].SavePicture(file);
        players[0].Platform.FileDialogs = new FixedFileDialog(file);
        Tap(0, "Profile_btn_crop");
        Tap(0, "Profile_btn_use");
        players[0].Platform.Web.Handler = new SilentServer();
        Assert.Equal(5, HostRoom(0).Length);
        Directory.Delete(Path.GetDirectoryName(file)!, recursive: true);
    }

    [Fact]
    public void The_host_can_choose_another_host_with_a_tap()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Lobby/naming-a-host" });
        stage.Run(3);
        const string hint = "Tap the player who should take over as host. Tap yourself to keep the job.";
        Assert.Contains(hint, stage.Texts());
        for (var i = 0; i < 2; i++)
        {
            stage.Press(Key.Escape);
            stage.Run(.5);
            Assert.DoesNotContain(hint, stage.Texts());
        }

        stage.Tap("Lobby_btn_change_host");
        Assert.Contains(hint, stage.Texts());
        stage.Tap("阿樂");
        Assert.DoesNotContain(hint, stage.Texts());
        Assert.Contains(Next, stage.Texts());

        stage.Tap("Lobby_btn_change_host");
        stage.Tap("Karen");
        stage.Run(1);
        Assert.DoesNotContain(Next, stage.Texts());
        Assert.DoesNotContain("Change host", stage.Texts());
        Assert.Single(stage.Texts(), text => text == "Host");
    }

    [Fact]
    public void A_moderated_game_continues_only_after_a_moderator_was_chosen()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Lobby/naming-a-moderator" });
        stage.Run(3);
        Assert.DoesNotContain(Next, stage.Texts());
        stage.Tap("阿樂");
        stage.Run(1);
        Assert.Contains(Next, stage.Texts());
        Assert.Contains("Change moderator", stage.Texts());
        Assert.Single(stage.Texts(), text => text == "Moderator");
    }

    [Fact]
    public void A_host_who_has_to_choose_a_moderator_can_leave_with_the_back_key()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Lobby/naming-a-moderator" });
        stage.Run(3);
        stage.Press(Key.Escape);
        stage.Run(2);
        Assert.Contains("What shall we play?", stage.Texts());
    }

    /// <summary>Taps one of several options that share a frame.</summary>
    void Choose(int player, string text)
    {
        players.WaitUntil(() => Sees(player, text));
        players.Run(.6);
        players[player].Tap(Labels(player, text).First().WorldPosition);
    }

    /// <summary>The chosen option is written in a heavier font.</summary>
    bool IsChosen(int player, string text) => Labels(player, text).Any(l => l.Heavy);

    IEnumerable<Label> Labels(int player, string text) =>
        players[player].Scene.Root.Tree().OfType<Label>().Where(l => l.IsActive && l.Text == text);

    sealed class FixedFileDialog(string file) : IFileDialogs
    {
        public Task<string?> ChooseFile(string kind, params string[] extensions) => Task.FromResult<string?>(file);
    }

    sealed class SilentServer : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            new TaskCompletionSource<HttpResponseMessage>().Task.WaitAsync(cancel);
    }
}
