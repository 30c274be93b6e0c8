using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Play.Tests;

/// <summary>Games in one living room: a code is enough.</summary>
public sealed class HomePlayTests : HomePlay
{
    const string Server = "friends.example:5005";

    /// <summary>The third one doesn't talk, and opens the next game on a computer of their own.</summary>
    [Fact]
    public void A_code_is_enough_whoever_hosts_and_who_talks_goes_on_talking()
    {
        players.Do(1, () =>
        {
            using var bitmap = new SKBitmap(64, 64);
            user.data.SaveProfilePic(SKImage.FromBitmap(bitmap));
            user.data.profilePicType = 1;
        });

        TalkOn();
        var next = Host(2);
        Tap(1, "Mastermind");
        Join(1, next);
        players.Until(() => Enumerable.Range(0, 3).All(player =>
            players.Ask(player, () => ProfileController.Instance.GetProfilePic(Uid(1)) != null)));
        Assert.Equal(("192.168.1.12:5005", "192.168.1.10:5005"), players.Ask(1, () => (user.room.ip, user.remote.ip)));

        players.Until(() => Sees(1, "In voice") && Sees(2, "Join voice"));
        Tap(2, "Join voice");
        players.Until(() => Hears(0, 1) && Hears(1, 2) && Hears(2, 0));

        // Who talks opens the next game where the voices are, so its code is known there, whoever's firewall is shut.
        Leave(1);
        Tap(1, "Mastermind");
        next = Host(1);
        Assert.Equal("192.168.1.10:5005", Ask(1, room => room.ip));
        players.Do(2, () => user.remote_menu.Follow(Wolf.GameID.mastermind, next, user.remote.Player(Uid(1)).game_room_at).Forget());
        players.Until(() => Ask(1, room => room.playerCount) == 2);

        players.Do(1, () => user.remote_menu.Leave());
        Leave(1);
        Tap(1, "Mastermind");
        Host(1);
        Assert.Equal(LocalServer.Address, Ask(1, room => room.ip));
    }

    /// <summary>Two computers may swap their addresses, and a player meets more than eight.</summary>
    [Fact]
    public void A_room_is_known_by_its_servers_key_after_any_number_of_others()
    {
        TalkOn();
        var voice = players.Ask(1, () => user.remote.ID);
        players.Do(1, () =>
        {
            for (var i = 0; i < 9; i++)
                user.places.Entered($"{i}", new($"192.168.1.{100 + i}:5005", $"{i}"));
        });

        var home = players.Network.Home;
        (home["192.168.1.10:5005"], home["192.168.1.12:5005"]) = (players.Computers[2], players.Computers[0]);
        players.Network.Break(voice, Uid(1));
        players.Until(() =>
            players.Ask(1, () => (user.remote.ID, user.remote.connected, user.remote.ip)) == (voice, true, "192.168.1.12:5005"), 20);
    }

    /// <summary>As on the next evening, with the app still open.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whose_old_address_the_host_has_by_now_finds_the_room(bool isInvited)
    {
        Join(1, Host(2));
        Leave(1);
        players.Run(6);

        var home = players.Network.Home;
        (home["192.168.1.10:5005"], home["192.168.1.11:5005"]) = (players.Computers[1], players.Computers[0]);
        var code = Host(0);
        if (isInvited)
        {
            players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.11:5005").ToLink("")));
            Tap(1, "Join");
            Tap(1, "Join");
            players.Until(() => Ask(1, room => room.ID) == code);
            return;
        }
        Tap(1, "Mastermind");
        Join(1, code);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_has_lost_the_line_or_starts_anew_finds_the_own_seat_also_when_the_host_has_another_address(bool startsAnew)
    {
        var code = Host(0);
        Join(1, code);
        Begin();

        // Somebody else has got the old one, and would like to know more.
        var home = players.Network.Home;
        home["192.168.1.10:5005"] = players.Computers[2];
        home["192.168.1.30:5005"] = players.Network;
        Cut(1, code);
        if (startsAnew)
        {
            players.Stop(1);
            players.Start(1);
            players.Until(() => Sees(1, "Join"), 20);
            Tap(1, "Join");
        }

        players.Until(() => Sees(1, "Guess") && Ask(0, room => room.Player(Uid(1)).disconnected == false), 20);
        Assert.Equal("192.168.1.30:5005", Ask(1, room => room.ip));
    }

    /// <summary>One friend's computer was left on with its window open, and another one perhaps with the question.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_is_led_into_yesterdays_lobby(bool wasAsked)
    {
        const string Question = "Your Mastermind room is still open. Go back in?";
        Join(1, Host(0));
        players.Run(1);
        players.Close(1);
        if (wasAsked)
        {
            players.Start(1);
            players.Until(() => Sees(1, Question));
        }

        players.Run(13 * 60 * 60, frame: 60);
        if (!wasAsked)
            players.Start(1);
        players.Run(15);
        Assert.False(Sees(1, Question));
        Assert.True(Ask(0, room => room.connected));
    }

    /// <summary>Dinner is over, and all start the app again.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_starts_before_the_host_is_asked_back_as_soon_as_the_host_is_there_and_only_then_led_there(bool stays)
    {
        const string question = "Your Mastermind room is still open. Go back in?";
        var code = Host(0);
        Join(1, code);
        players.Run(1);
        players.Close(1);
        players.Close(0);

        players.Start(1);
        players.Run(30);
        players.Start(0);
        players.Run(90, frame: .05);
        Tap(0, "Join");
        players.Until(() => Sees(1, question));

        if (!stays)
        {
            Leave(0);
            Tap(1, "Join");
            players.Until(() => Sees(1, "There is no such room. A typo, or has it closed?"));
            Tap(1, "OK");
            Tap(0, "Mastermind");
            Tap(0, "OK"); // a greeting
            Join(0, code);
            players.Until(() => Sees(1, question));
        }

        Tap(1, "Join");
        players.Until(() => Ask(1, room => room.ID) == code && Sees(1, Ready));
    }

    /// <summary>The host's computer starts anew, and the host taps last.</summary>
    [Fact]
    public void Who_has_lost_the_line_waits_in_the_lobby_for_the_host()
    {
        players.KeepRooms();
        Join(1, Host(0));
        players.Stop(0);
        players.Network.Kill();
        players.Until(() => Sees(1, "You have lost the connection. Join your room again?"), 60);

        players.KeepRooms();
        players.Start(0);
        Tap(1, "Join");
        Tap(0, "Join");
        players.Until(() => Ask(0, room => room.playerCount) == 2 && Sees(1, Ready));
    }

    /// <summary>Else the last digit and Enter lead into the old one.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_is_asked_about_the_last_room_while_typing_the_code_of_the_next(bool enters)
    {
        Join(1, Host(0));
        var next = Host(2);
        players.Run(1);
        players.Stop(1);
        players.Network.Home.Remove("192.168.1.10:5005");

        players.Start(1);
        Tap(1, "Play");
        Tap(1, "That's us");
        Tap(1, "Mastermind");
        Tap(1, "OK"); // a greeting
        Tap(1, "Join a room");
        players[1].Type(next[..4]);

        players.Network.Home["192.168.1.10:5005"] = players.Network;
        players.Run(8);
        players[1].Type(next[4..]);
        players.Run(1);
        if (enters)
        {
            players[1].Press(Key.Enter);
            players.Until(() => Ask(1, room => room.ID) == next && Sees(1, Ready));
            Leave(1);
        }

        for (; !Sees(1, "What shall we play?"); players.Run(1))
            players[1].Press(Key.Escape);
        players.Run(5);
        Assert.Equal(!enters, Sees(1, "Your Mastermind room is still open. Go back in?"));
    }

    [Fact]
    public void An_invitation_leads_there_too_and_costs_nothing_until_its_room_is_found()
    {
        var code = Host(0);
        Tap(0, "QR code");
        Tap(0, "Copy invitation");
        var invitation = players[0].Platform.Clipboard.Text;
        Assert.Contains("http://192.168.1.10:5005/frolix?param=", invitation);

        // Pasted where the code goes, it is as good as that.
        Tap(1, "Join a room");
        players[1].Platform.Clipboard.Text = invitation;
        players[1].Press(Key.V, control: true);
        players[1].Press(Key.Enter);
        players.Until(() => Sees(1, Ready) && Ask(0, room => room.playerCount) == 2);

        // The host's machine has another address by now.
        var home = players.Network.Home;
        home.Remove("192.168.1.10:5005");
        home["192.168.1.30:5005"] = players.Network;
        var own = Host(2);
        players.Do(2, () => user.links.ReceiveLink(invitation[invitation.IndexOf("http")..]));
        players.Until(() => Sees(2, "P0 invites you to Mastermind. Join the room?"));
        Assert.Equal(own, Ask(2, room => room.ID));
        Tap(2, "Join");
        players.Until(() => !Sees(2, "Not now"));
        Tap(2, "Join");
        players.Until(() => Ask(2, room => room.ID) == code && Ask(0, room => room.playerCount) == 3);

        // The host's second window is at home.
        players.Do(0, () => Assert.False(new Invitation(Wolf.GameID.mastermind, code, "", "192.168.1.30:5005").IsElsewhere));
    }

    /// <summary>Older versions left visits to computers at home, too.</summary>
    [Theory]
    [InlineData("friends.example:5005")]
    [InlineData("192.168.1.99:5005")]
    public void A_code_is_enough_also_when_the_server_of_another_evening_is_silent(string server)
    {
        var code = Host(0);
        players.Do(1, () => Preferences.SetString("friends_server", server));
        players.Run(1);
        Join(1, code);
        Leave(1);
        Assert.False(players.Ask(1, () => RoomPlaces.Friends != null));
    }

    [Fact]
    public void Nobody_else_decides_where_the_own_rooms_are()
    {
        var code = Host(0);
        Join(1, code);
        players.Do(1, () => user.places.AsksFirst(Wolf.GameID.mastermind, code, "192.168.1.12:5005", ""));
        Assert.Equal("192.168.1.10:5005", players.Ask(1, () => user.places.PlaceOf(code)!.Server));
    }

    /// <summary>The lid is shut while the line is being looked for, and the friends play on.</summary>
    [Fact]
    public void Whose_way_back_a_long_sleep_has_cut_short_is_offered_it_afterwards()
    {
        var code = Host(0);
        Join(1, code);
        players.Network.Home.Remove("192.168.1.10:5005");
        Cut(1, code);
        players.Until(() => Sees(1, "Taking you back to your room"));

        players.Hanging.Add(1);
        players.Network.Home["192.168.1.10:5005"] = players.Network;
        players.Run(45 * 60, frame: 5);
        players.Hanging.Remove(1);
        players[1].Platform.Suspend(true);
        players[1].Platform.Suspend(false);

        players.Until(() => Sees(1, "Your Mastermind room is still open. Go back in?"), 30);
        Tap(1, "Join");
        players.Until(() => Ask(0, room => room.playerCount) == 2);
    }

    /// <summary>The way back that has begun in that moment must not take the next room away.</summary>
    [Fact]
    public void Who_leaves_in_the_moment_in_which_a_friends_computer_dies_keeps_the_next_room()
    {
        Join(1, Host(0));
        players.Run(1);
        players[1].Press(Key.Escape);
        players.Run(1);
        players[1].Tap("Leave");
        players.Network.Kill();

        Tap(1, "Mastermind");
        var next = Host(1);
        players.Run(25);
        Assert.Equal((next, true), Ask(1, room => (room.ID, room.connected)));
        Assert.False(Sees(1, "Not now"));
    }

    /// <summary>
    /// Whose own settings name a server for friends elsewhere finds those at home all the same.
    /// Only the player knows who will play next.
    /// </summary>
    [Theory]
    [InlineData("Here", "127.0.0.1:5005")]
    [InlineData("Their server", Server)]
    public void Who_has_a_server_elsewhere_says_once_an_evening_where_to_host_after_a_game_at_home(string answer, string server)
    {
        players.AddServer(Server);
        players.Do(1, () => Servers.Use($"rooms = {Server}"));
        var code = Host(0);
        for (var games = 0; games < 2; games++)
        {
            Join(1, code);
            Leave(1);
            Tap(1, "Mastermind");
            Tap(1, "New room");
            if (games == 0)
                Tap(1, answer);
            players.Until(() => Sees(1, Ready));
            Assert.Equal(server, Ask(1, room => room.ip));
            Leave(1);
            Tap(1, "Mastermind");
        }
    }

    [Fact]
    public void Who_has_said_that_rooms_open_here_may_change_that_in_the_settings_or_by_a_new_start()
    {
        players.AddServer(Server);
        players.Do(1, () => Servers.Use($"rooms = {Server}"));
        Join(1, Host(0));
        Leave(1);
        Tap(1, "Mastermind");
        Tap(1, "New room");
        Tap(1, "Here");
        players.Until(() => Sees(1, Ready));
        Leave(1);

        players.Stop(1);
        players.Start(1);
        players.Do(1, () => Servers.Use($"rooms = {Server}"));
        Assert.True(players.Ask(1, () => user.places.IsUndecided));

        players.Do(1, () => user.menu.AddViewOnTop(UIView.Settings, false, false));
        players.Until(() => Sees(1, "New rooms open on this computer"));
        Tap(1, "Change back");
        Assert.Equal((Server, false), players.Ask(1, () => (user.envars.ServerIP.Server, user.places.IsUndecided)));
        Assert.False(Sees(1, "Change back"));
    }

    /// <summary>Only the server was away, or the own Wi-Fi.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_couldn_t_reach_the_own_server_for_a_moment_opens_the_next_room_there_again(bool wasAlone)
    {
        players.AddServer(Server);
        foreach (var player in (int[])[0, 1])
            players.Do(player, () => Servers.Use($"rooms = {Server}"));
        var home = players.Network.Home;
        home.Remove(Server);
        if (wasAlone)
            home.Remove("192.168.1.10:5005");

        players.Run(4);
        Tap(0, "New room");
        Tap(0, "OK");

        home[Server] = players.Computers[3];
        home["192.168.1.10:5005"] = players.Network;
        players.Run(4);
        if (!wasAlone)
        {
            Host(1);
            Join(0, Ask(1, room => room.ID));
            Leave(0);
            Tap(0, "Mastermind");
        }

        Tap(0, "New room");
        players.Until(() => Sees(0, Ready));
        Assert.Equal(Server, Ask(0, room => room.ip));
    }

    /// <summary>It isn't asked for where the voices are at home.</summary>
    [Fact]
    public void Who_talks_at_home_opens_a_game_there_also_while_the_own_server_elsewhere_is_silent()
    {
        players.Do(1, () => Servers.Use($"rooms = {Server}"));
        TalkOn();
        players.Do(1, () => RoomPlaces.Choose(null));
        players.Run(1);
        Tap(1, "Mastermind");
        Tap(1, "New room");
        players.Until(() => Sees(1, Ready));
        Assert.Equal("192.168.1.10:5005", Ask(1, room => room.ip));
    }

    /// <summary>By that or as its own, it is one server.</summary>
    [Fact]
    public void Whose_settings_name_the_own_computer_by_its_address_gets_the_own_seat_back()
    {
        players.Do(0, () => Servers.Use("rooms = 192.168.1.10:5005"));
        var code = Host(0);
        Join(1, code);
        Begin();
        players.Until(() => Sees(0, "Guess 1 of 10"));

        players.Do(0, () => user.menu.Wolf_Quit(UIView.MM_Playing));
        Tap(0, "Mastermind");
        Tap(0, "Join a room");
        players[0].Type(code);
        players[0].Press(Key.Enter);
        players.Until(() => Sees(0, "Guess 1 of 10"));
    }

    /// <summary>All talk there, and the others can only be reached at home.</summary>
    [Fact]
    public void Once_the_lid_of_the_computer_with_the_voice_room_is_shut_a_new_room_opens_at_home()
    {
        TalkOn();
        Tap(1, "Mastermind");
        players.Network.Home.Remove("192.168.1.10:5005");
        Tap(1, "New room");
        players.Until(() => Sees(1, Ready), 5);
        Assert.Equal(LocalServer.Address, Ask(1, room => room.ip));
    }

    /// <summary>The host's computer has another address by now.</summary>
    [Fact]
    public void An_old_invitation_that_was_tapped_without_a_network_leads_to_its_room_later()
    {
        var code = Host(0);
        var home = players.Network.Home;
        home.Remove("192.168.1.10:5005");

        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.10:5005").ToLink("")));
        players.Until(() => Sees(1, "Join"));
        Tap(1, "Join");
        players.Until(() => players[1].Texts().Any(text => text.StartsWith("The room isn't answering.")));

        home["192.168.1.30:5005"] = players.Network;
        Tap(1, "Join");
        players.Until(() => !Sees(1, "Not now"));
        Tap(1, "Join");
        players.Until(() => Ask(1, room => room.ID) == code);
    }

    [Fact]
    public void Who_is_in_a_room_already_stays_there_whichever_address_of_its_computer_an_invitation_names()
    {
        // It has a cable and Wi-Fi, or had another address when the invitation was sent.
        players.Network.Home["192.168.1.30:5005"] = players.Network;
        var code = Host(0);
        Join(1, code);

        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.30:5005").ToLink("")));
        players.Run(2);
        if (Sees(1, "Not now"))
            Tap(1, "Join");
        players.Run(2);
        Assert.False(Sees(1, "You are already in this room in another window. Close that one to play on here."));
        Assert.Equal(code, Ask(1, room => room.ID));
    }

    /// <summary>The app asks only from time to time who is there. Later on their lines may just be away.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(6, false)]
    public void The_window_closes_by_itself_when_the_last_friend_turns_out_to_have_gone_just_before(double stays, bool closes)
    {
        const string question = "Friends are in a room on this computer.";
        Join(1, Host(0));
        players.Until(() => players.Ask(0, () => user.guests.Count) == 1);

        var closed = 0;
        if (closes)
            players.Close(1);
        Assert.False(players.Ask(0, () => user.menu.MayClose(() => closed++)));
        players.Run(1);
        Assert.Contains(players[0].Texts(), text => text.StartsWith(question));

        players.Run(stays);
        if (!closes)
            players.Close(1);
        players.Until(() => !players[0].Texts().Any(text => text.StartsWith(question)));
        players.Run(6);
        Assert.Equal(closes ? 1 : 0, closed);
    }

    [Fact]
    public void Who_reads_an_invitation_over_the_question_whether_to_close_the_window_can_accept_it_when_the_friends_go()
    {
        Join(1, Host(0));
        var other = Host(2);
        players.Until(() => players.Ask(0, () => user.guests.Count) == 1);

        var closed = false;
        Assert.False(players.Ask(0, () => user.menu.MayClose(() => closed = true)));
        players.Do(0, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, other, "P2", "192.168.1.12:5005").ToLink("")));

        players.Close(1);
        players.Run(4);
        Assert.False(closed);
        Tap(0, "Join");
        Tap(0, "Join");
        players.Until(() => Ask(0, room => room.ID) == other);
    }

    [Fact]
    public void Whoever_goes_home_first_reads_that_friends_play_on_their_computer()
    {
        const string Note = "Friends are in a room on this computer. Keep it on, and Frolix open, until they are done.";
        var code = Host(0);
        players[0].Press(Key.Escape);
        players.Run(5);
        Assert.False(Sees(0, Note));
        Tap(0, "Stay");

        Join(1, code);
        players.Run(5);
        foreach (var player in (int[])[1, 0])
        {
            players[player].Press(Key.Escape);
            players.Run(1);
            Assert.Equal(player == 0, Sees(player, Note));
            Tap(player, player == 0 ? "Leave" : "Stay");
        }

        // Wherever the host is by now.
        players.Run(1);
        players[0].Press(Key.Escape);
        players.Run(1);
        Assert.True(players[0].Platform.KeepsAwake);
        players.Do(0, () => user.dialog.Show("Something else", null));
        Assert.False(players.Ask(0, () => user.menu.MayClose(() => { })));
        players.Run(1);
        Assert.True(Sees(0, Note));

        Leave(1);
        players.Until(() => !Sees(0, Note));
        Assert.False(players[0].Platform.KeepsAwake);
        Assert.True(players.Ask(0, () => user.menu.MayClose(() => { })));
    }
}
