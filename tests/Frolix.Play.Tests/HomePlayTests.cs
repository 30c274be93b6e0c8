/*
 * Checks how players find, leave and re-enter rooms on three simulated computers in one home
 * network, while addresses change, computers vanish or restart, and settings name a server
 * elsewhere. Many tests edit players.Network.Computers, which maps an address to the computer that
 * answers there, and then break a connection, type a code or open an invitation. Such an edit has
 * to come before the step that is meant to run into it. The outcome is read from the texts on a
 * player's screen and from the code, address and connection that the player's app holds for its
 * room.
 */
using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Play.Tests;

/// <summary>Games in one house, where a room code is enough to join.</summary>
public sealed class HomePlayTests : HomePlay
{
    const string Server = "friends.example:5005";

    /// <summary>The third player isn't in the voice room, and opens the next game on a separate computer.</summary>
    [Fact]
    public void A_room_code_is_enough_at_home_and_the_call_continues_from_game_to_game()
    {
        // The picture is saved before any room is joined, so that the later wait can tell whether
        // it has reached the other players through their rooms.
        players.Do(1, () =>
        {
            using var bitmap = new SKBitmap(64, 64);
            user.data.SaveProfilePic(SKImage.FromBitmap(bitmap));
            user.data.profilePicType = 1;
        });

        LeaveGameAndKeepTalking();
        var nextCode = HostRoom(2);
        Tap(1, "ChooseGame_mm");
        Join(1, nextCode);
        // The first and the third player share no room here. One knows the second player from the
        // voice room and the other from the game, and both must have the picture.
        players.WaitUntil(() => Enumerable.Range(0, 3).All(player =>
            players.Ask(player, () => ProfileController.Instance.GetProfilePic(Uid(1)) != null)));
        // The game now runs on the third player's computer while the call stays on the first
        // player's, so joining a game elsewhere hasn't moved the voice room.
        Assert.Equal(("192.168.1.12:5005", "192.168.1.10:5005"), players.Ask(1, () => (user.room.ip, user.remote.ip)));

        players.Do(2, () => user.remote_menu.Open());
        Tap(2, "Remote_Main_btn_join");
        players[2].Type(players.Ask(1, () => user.remote.ID));
        players[2].Press(Key.Enter);
        // The three checks form a ring, so each player is tested once on either side of the call.
        players.WaitUntil(() => Hears(0, 1) && Hears(1, 2) && Hears(2, 0));

        // A player in a voice room opens the next game on the same server.
        // The others can reach it even if a firewall protects the player's own computer.
        LeaveLobby(1);
        Tap(1, "ChooseGame_mm");
        nextCode = HostRoom(1);
        Assert.Equal("192.168.1.10:5005", Ask(1, room => room.ip));
        // The address comes from what the voice room tells the third player about the second, not
        // from the test.
        players.Do(2, () => user.remote_menu.Follow(Wolf.GameID.mastermind, nextCode, user.remote.Player(Uid(1)).game_room_at));
        players.WaitUntil(() => Ask(1, room => room.playerCount) == 2);

        // Without the voice room there is no shared server to prefer, so the next room must open
        // on the player's own computer.
        players.Do(1, () => user.remote_menu.Leave());
        LeaveLobby(1);
        Tap(1, "ChooseGame_mm");
        HostRoom(1);
        Assert.Equal(LocalServer.Address, Ask(1, room => room.ip));
    }

    /// <summary>Two computers may swap their addresses, and a player may have used many other servers since.</summary>
    [Fact]
    public void A_room_is_found_by_its_servers_key_if_the_address_has_changed()
    {
        LeaveGameAndKeepTalking();
        var voiceCode = players.Ask(1, () => user.remote.ID);
        // Nine other servers are recorded, with addresses ending in 100 to 108. A list of just a
        // few recent servers would have lost the one with the voice room by now.
        players.Do(1, () =>
        {
            for (var i = 0; i < 9; i++)
                user.serverFinder.OnRoomEntered($"{i}", new($"192.168.1.{100 + i}:5005", $"{i}"));
        });

        // The swap comes before the break, so the reconnect finds a computer at the old address,
        // but the wrong one. An answer there is no proof that the room is there.
        var computers = players.Network.Computers;
        (computers["192.168.1.10:5005"], computers["192.168.1.12:5005"]) = (players.Computers[2], players.Computers[0]);
        players.Network.Break(voiceCode, Uid(1));
        players.WaitUntil(() =>
            players.Ask(1, () => (user.remote.ID, user.remote.connected, user.remote.ip)) == (voiceCode, true, "192.168.1.12:5005"), 20);
    }

    /// <summary>On the next evening, the addresses may have changed while the app was left open.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_room_is_found_even_if_its_host_now_has_the_players_old_address(bool isInvited)
    {
        Join(1, HostRoom(2));
        LeaveLobby(1);
        players.Run(6);

        // The first and the second player's computers trade addresses. The room to be joined is
        // then at the address that the second player's own computer had before, which the app must
        // not mistake for itself.
        var computers = players.Network.Computers;
        (computers["192.168.1.10:5005"], computers["192.168.1.11:5005"]) = (players.Computers[1], players.Computers[0]);
        var code = HostRoom(0);
        if (isInvited)
        {
            players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.11:5005").ToLink("")));
            Tap(1, "Wolf_Join_Dlink_btn_yes");
            Tap(1, "Join");
            players.WaitUntil(() => Ask(1, room => room.ID) == code);
            return;
        }
        // Without an invitation, nothing but the typed code leads to the room, so the app has to
        // find the address itself.
        Tap(1, "ChooseGame_mm");
        Join(1, code);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_get_their_seats_back_even_if_the_host_has_a_new_address(bool restartsApp)
    {
        var code = HostRoom(0);
        Join(1, code);
        BeginGame();

        // Another computer now has the host's old address.
        var computers = players.Network.Computers;
        // The old address still answers, but from the third player's computer, so the player can't
        // get the seat back by simply trying it again. The connection is cut after both entries
        // are set.
        computers["192.168.1.10:5005"] = players.Computers[2];
        computers["192.168.1.30:5005"] = players.Network;
        Disconnect(1, code);
        if (restartsApp)
        {
            players.Stop(1);
            players.Start(1);
            players.WaitUntil(() => Sees(1, "Join"), 20);
            Tap(1, "Wolf_Join_Dlink_btn_yes");
        }

        // Both sides are checked: the player sees the game again, and the host's room no longer
        // counts the player as disconnected.
        players.WaitUntil(() => Sees(1, "Guess") && Ask(0, room => room.Player(Uid(1)).disconnected == false), 20);
        Assert.Equal("192.168.1.30:5005", Ask(1, room => room.ip));
    }

    /// <summary>
    /// The host's computer was left on with the room open.
    /// A friend may have started the app earlier and not answered its question.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_are_not_asked_back_into_yesterdays_lobby(bool wasAsked)
    {
        const string Question = "Your Mastermind room is still open. Join it again?";
        Join(1, HostRoom(0));
        players.Run(1);
        players.Close(1);
        if (wasAsked)
        {
            players.Start(1);
            players.WaitUntil(() => Sees(1, Question));
        }

        // The night passes in 780 frames of a minute. In one case the question is already open
        // during that time, in the other the app starts afterwards.
        players.Run(13 * 60 * 60, frameTime: 60);
        if (!wasAsked)
            players.Start(1);
        // The app gets 15 seconds in which it could ask. Without them, the next assertion would
        // pass before the app had a chance to be wrong.
        players.Run(15);
        Assert.False(Sees(1, Question));
        // The room still exists, so the question isn't missing merely because there is nothing to
        // return to.
        Assert.True(Ask(0, room => room.connected));
    }

    /// <summary>All players restart the app after a break.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Players_who_start_before_the_host_are_asked_back_once_the_host_has_returned(bool hostStays)
    {
        const string question = "Your Mastermind room is still open. Join it again?";
        var code = HostRoom(0);
        Join(1, code);
        players.Run(1);
        players.Close(1);
        players.Close(0);

        players.Start(1);
        players.Run(30);
        players.Start(0);
        // The run lasts 1800 short frames. The guest's app has been open for 30 seconds before the
        // host's starts, so it has to notice the room later, without another restart.
        players.Run(90, frameTime: .05);
        Tap(0, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, question));

        if (!hostStays)
        {
            // The host leaves while the guest's question is open, so accepting it must end in a
            // message. When the host enters the same code again, the guest must be asked a second
            // time.
            LeaveLobby(0);
            Tap(1, "Wolf_Join_Dlink_btn_yes");
            players.WaitUntil(() => Sees(1, "We can't find that room any more. Ask your friends for a new code."));
            Tap(1, "ok");
            Tap(0, "ChooseGame_mm");
            Tap(0, "ok"); // closes a greeting
            Join(0, code);
            players.WaitUntil(() => Sees(1, question));
        }

        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Ask(1, room => room.ID) == code && Sees(1, Ready));
    }

    /// <summary>The host's computer restarts, and the host returns last.</summary>
    [Fact]
    public void After_a_server_restart_a_guest_can_return_before_the_host()
    {
        // Rooms are kept from before the first one opens, and this is repeated before the host's
        // app starts again, so that the room outlives its server.
        players.KeepRooms();
        Join(1, HostRoom(0));
        players.Stop(0);
        players.Network.KillServer();
        players.WaitUntil(() => Sees(1, "You've lost the connection. Join your room again?"), 60);

        players.KeepRooms();
        players.Start(0);
        // The guest accepts before the host does. The test is about this order, so don't swap the
        // two taps.
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        Tap(0, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Ask(0, room => room.playerCount) == 2 && Sees(1, Ready));
    }

    /// <summary>A question would take the last digit and Enter as the answer, and lead into the old room.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_are_not_asked_about_the_last_room_while_they_type_a_code(bool joins)
    {
        Join(1, HostRoom(0));
        var nextCode = HostRoom(2);
        players.Run(1);
        players.Stop(1);
        // While the old host can't be reached, the app has no reason to ask at its start. The
        // question can then come up only in the middle of typing.
        players.Network.Computers.Remove("192.168.1.10:5005");

        players.Start(1);
        Tap(1, "Title_btn_start");
        Tap(1, "Locale_btn_confirm");
        Tap(1, "ChooseGame_mm");
        Tap(1, "ok"); // closes a greeting
        Tap(1, "Main_btn_join");
        // A code such as 12345 is typed as 1234 and later 5. In between, the old room becomes
        // reachable again, and 8 seconds pass in which the app must hold its question back.
        players[1].Type(nextCode[..4]);

        players.Network.Computers["192.168.1.10:5005"] = players.Network;
        players.Run(8);
        players[1].Type(nextCode[4..]);
        players.Run(1);
        if (joins)
        {
            players[1].Press(Key.Enter);
            players.WaitUntil(() => Ask(1, room => room.ID) == nextCode && Sees(1, Ready));
            LeaveLobby(1);
        }

        // Escape is pressed once a second until the choice of games appears, however many screens
        // lie in between. If it is already there, nothing is pressed.
        for (; !Sees(1, "What shall we play?"); players.Run(1))
            players[1].Press(Key.Escape);
        players.Run(5);
        // The question was only postponed, so it appears after the player has given up typing.
        // After joining the next room, the old one is no longer the last room, and no question
        // comes.
        Assert.Equal(!joins, Sees(1, "Your Mastermind room is still open. Join it again?"));
    }

    [Fact]
    public void Players_stay_in_their_own_room_until_an_invitation_has_found_the_other_one()
    {
        var code = HostRoom(0);
        Tap(0, "Lobby_btn_qr");
        Tap(0, "Lobby_btn_sg");
        var invitation = players[0].Platform.Clipboard.Text;
        Assert.Contains("http://192.168.1.10:5005/frolix?param=", invitation);

        // A pasted invitation works like a code.
        Tap(1, "Main_btn_join");
        players[1].Platform.Clipboard.Text = invitation;
        players[1].Press(Key.V, control: true);
        players[1].Press(Key.Enter);
        players.WaitUntil(() => Sees(1, Ready) && Ask(0, room => room.playerCount) == 2);

        // The host's computer has a new address now.
        var computers = players.Network.Computers;
        computers.Remove("192.168.1.10:5005");
        computers["192.168.1.30:5005"] = players.Network;
        var ownCode = HostRoom(2);
        // The copied text has words before the link, so it is cut at "http". The earlier assertion
        // on the clipboard ensures that the index isn't -1, which would make the range throw.
        players.Do(2, () => user.links.ReceiveLink(invitation[invitation.IndexOf("http")..]));
        players.WaitUntil(() => Sees(2, "P0 has invited you to play Mastermind. Join the room?"));
        // Receiving the invitation must not move the player. The own room is left only after the
        // question is accepted and the other room is found at its new address.
        Assert.Equal(ownCode, Ask(2, room => room.ID));
        Tap(2, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => !Sees(2, "Not now"));
        Tap(2, "Main_btn_dialog_join");
        players.WaitUntil(() => Ask(2, room => room.ID) == code && Ask(0, room => room.playerCount) == 3);

        // The host's own address doesn't count as another server.
        players.Do(0, () => Assert.False(new Invitation(Wolf.GameID.mastermind, code, "", "192.168.1.30:5005").IsOnOtherServer));
    }

    /// <summary>Older versions also saved servers in the home network as friends' servers.</summary>
    [Theory]
    [InlineData("friends.example:5005")]
    [InlineData("192.168.1.99:5005")]
    public void A_code_is_enough_even_if_the_last_friends_server_does_not_answer(string server)
    {
        var code = HostRoom(0);
        // The setting is written directly, as if it had been saved on an earlier evening. No
        // server is added at that address, so joining by code has to succeed without it.
        players.Do(1, () => Preferences.SetString("friends_server", server));
        players.Run(1);
        Join(1, code);
        LeaveLobby(1);
        Assert.False(players.Ask(1, () => ServerFinder.FriendsServer != null));
    }

    [Fact]
    public void An_invitation_cannot_change_the_address_of_the_players_current_room()
    {
        var code = HostRoom(0);
        Join(1, code);
        // The code is that of the current room, but the address is the third player's. The server
        // remembered for the code must remain the first player's.
        players.Do(1, () => user.serverFinder.TryAskBeforeJoining(Wolf.GameID.mastermind, code, "192.168.1.12:5005", ""));
        Assert.Equal("192.168.1.10:5005", players.Ask(1, () => user.serverFinder.ServerOf(code)!.Server));
    }

    /// <summary>The laptop is closed during the reconnect, while the friends continue to play.</summary>
    [Fact]
    public void Players_are_asked_back_if_a_long_sleep_has_interrupted_a_reconnect()
    {
        var code = HostRoom(0);
        Join(1, code);
        // The server has to be gone before the disconnect. Otherwise the reconnect could succeed
        // at once, and there would be nothing to interrupt.
        players.Network.Computers.Remove("192.168.1.10:5005");
        Disconnect(1, code);
        players.WaitUntil(() => Sees(1, "Taking you back to your room"));

        // The app hangs before the server returns, so it can't finish the reconnect during the 45
        // minutes, which pass in 540 frames. It must run again before the sleep and the waking are
        // reported.
        players.HangingPlayers.Add(1);
        players.Network.Computers["192.168.1.10:5005"] = players.Network;
        players.Run(45 * 60, frameTime: 5);
        players.HangingPlayers.Remove(1);
        players[1].Platform.ReportSleep(true);
        players[1].Platform.ReportSleep(false);

        players.WaitUntil(() => Sees(1, "Your Mastermind room is still open. Join it again?"), 30);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Ask(0, room => room.playerCount) == 2);
    }

    /// <summary>The reconnect starts at the same moment at which the player leaves.</summary>
    [Fact]
    public void A_late_reconnect_does_not_replace_the_next_room()
    {
        Join(1, HostRoom(0));
        players.Run(2);
        // No frame runs between the key press and the loss of the server, so leaving and
        // reconnecting really coincide.
        players[1].Press(Key.Escape);
        players.Network.KillServer();

        Tap(1, "Mastermind");
        var nextCode = HostRoom(1);
        // An old reconnect gets 25 seconds to finish and do harm. Checking earlier could miss it.
        players.Run(25);
        Assert.Equal((nextCode, true), Ask(1, room => (room.ID, room.connected)));
        Assert.False(Sees(1, "Not now"));
    }

    /// <summary>
    /// Players with their own server elsewhere can still join rooms at home. Only they know where the next friends are.
    /// </summary>
    [Theory]
    [InlineData("All here with me", "127.0.0.1:5005")]
    [InlineData("Somewhere else", Server)]
    public void After_a_game_at_home_players_with_a_server_elsewhere_choose_once_where_to_host(
        string answer, string expectedServer)
    {
        players.AddServer(Server);
        players.Do(1, () => Servers.ReplaceAddresses($"rooms = {Server}"));
        var code = HostRoom(0);
        // The first round must ask where to host, and the second must not: there nobody taps an
        // answer, so a repeated question would keep "Ready" from appearing.
        for (var games = 0; games < 2; games++)
        {
            Join(1, code);
            LeaveLobby(1);
            Tap(1, "ChooseGame_mm");
            Tap(1, "Main_btn_host");
            if (games == 0)
                Tap(1, answer);
            players.WaitUntil(() => Sees(1, Ready));
            Assert.Equal(expectedServer, Ask(1, room => room.ip));
            LeaveLobby(1);
            Tap(1, "ChooseGame_mm");
        }
    }

    [Fact]
    public void The_choice_to_open_rooms_here_can_be_changed_in_the_settings_or_by_a_restart()
    {
        players.AddServer(Server);
        players.Do(1, () => Servers.ReplaceAddresses($"rooms = {Server}"));
        Join(1, HostRoom(0));
        LeaveLobby(1);
        Tap(1, "ChooseGame_mm");
        Tap(1, "Main_btn_host");
        Tap(1, "Main_server_here");
        players.WaitUntil(() => Sees(1, Ready));
        LeaveLobby(1);

        players.Stop(1);
        players.Start(1);
        // The restarted app is given the server's address again. The choice from before the
        // restart must not count any more, so the app needs a new one.
        players.Do(1, () => Servers.ReplaceAddresses($"rooms = {Server}"));
        Assert.True(players.Ask(1, () => user.serverFinder.NeedsServerChoice));

        players.Do(1, () => user.menu.AddViewOnTop(UIView.Settings, false, false));
        players.WaitUntil(() => Sees(1, "New rooms open on this computer"));
        Tap(1, "Settings_btn_own_server");
        Assert.Equal((Server, false), players.Ask(1, () => (user.envars.ServerIP.Server, user.serverFinder.NeedsServerChoice)));
        Assert.False(Sees(1, "Change back"));
    }

    /// <summary>Either only the server was unreachable, or the player's whole network.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_a_short_failure_new_rooms_open_on_the_players_own_server_again(bool wasOffline)
    {
        players.AddServer(Server);
        foreach (var player in (int[])[0, 1])
            players.Do(player, () => Servers.ReplaceAddresses($"rooms = {Server}"));
        var computers = players.Network.Computers;
        // Removing the server alone leaves the first player's network intact. Removing the
        // player's own address as well imitates a network that is down altogether.
        computers.Remove(Server);
        if (wasOffline)
            computers.Remove("192.168.1.10:5005");

        players.Run(4);
        Tap(0, "Main_btn_host");
        Tap(0, "ok");

        // Index 3 is the added server, after the three players' computers at 0 to 2.
        computers[Server] = players.Computers[3];
        computers["192.168.1.10:5005"] = players.Network;
        players.Run(4);
        if (!wasOffline)
        {
            // The room has opened without the server.
            LeaveLobby(0);
            Tap(0, "ChooseGame_mm");
            HostRoom(1);
            Join(0, Ask(1, room => room.ID));
            LeaveLobby(0);
            Tap(0, "ChooseGame_mm");
        }

        Tap(0, "Main_btn_host");
        players.WaitUntil(() => Sees(0, Ready));
        Assert.Equal(Server, Ask(0, room => room.ip));
    }

    /// <summary>The player's own server isn't needed if the voice room is at home.</summary>
    [Fact]
    public void Players_who_talk_at_home_can_open_a_game_there_without_their_own_server()
    {
        // The server is named in the settings but not added to the network, so a room can't open
        // there.
        players.Do(1, () => Servers.ReplaceAddresses($"rooms = {Server}"));
        LeaveGameAndKeepTalking();
        players.Do(1, () => ServerFinder.ChooseServer(null));
        players.Run(1);
        Tap(1, "ChooseGame_mm");
        Tap(1, "Main_btn_host");
        players.WaitUntil(() => Sees(1, Ready));
        Assert.Equal("192.168.1.10:5005", Ask(1, room => room.ip));
    }

    /// <summary>The address from the settings and the local one belong to the same server.</summary>
    [Fact]
    public void Hosts_whose_settings_name_their_own_computer_get_their_seats_back()
    {
        players.Do(0, () => Servers.ReplaceAddresses("rooms = 192.168.1.10:5005"));
        var code = HostRoom(0);
        Join(1, code);
        BeginGame();
        players.WaitUntil(() => Sees(0, "Guess 1 of 10"));

        players.Do(0, () => user.menu.Wolf_Quit(UIView.MM_Playing));
        Tap(0, "Mastermind");
        Tap(0, "Main_btn_join");
        players[0].Type(code);
        players[0].Press(Key.Enter);
        players.WaitUntil(() => Sees(0, "Guess 1 of 10"));
    }

    /// <summary>The other players are at home, so the new room must open at home too.</summary>
    [Fact]
    public void A_new_room_opens_on_this_computer_if_the_computer_with_the_voice_room_is_gone()
    {
        LeaveGameAndKeepTalking();
        // The game is chosen while the computer with the voice room still answers. It vanishes
        // just before the tap on the host button, so the app must fall back within the short wait.
        Tap(1, "ChooseGame_mm");
        players.Network.Computers.Remove("192.168.1.10:5005");
        Tap(1, "Main_btn_host");
        players.WaitUntil(() => Sees(1, Ready), 5);
        Assert.Equal(LocalServer.Address, Ask(1, room => room.ip));
    }

    /// <summary>The host's computer has a new address by then.</summary>
    [Fact]
    public void An_invitation_that_was_accepted_without_a_network_works_later()
    {
        var code = HostRoom(0);
        var computers = players.Network.Computers;
        computers.Remove("192.168.1.10:5005");

        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.10:5005").ToLink("")));
        players.WaitUntil(() => Sees(1, "Join"));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        // The question stays open after the failed attempt, so the same button can be tapped again
        // once the computer is back at another address.
        players.WaitUntil(() => players[1].Texts().Any(text => text.StartsWith("The room isn't answering.")));

        computers["192.168.1.30:5005"] = players.Network;
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => !Sees(1, "Not now"));
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => Ask(1, room => room.ID) == code);
    }

    [Fact]
    public void An_invitation_to_the_current_room_changes_nothing_even_with_another_address()
    {
        // The computer may have both a cable and Wi-Fi, or a new address since the invitation was sent.
        players.Network.Computers["192.168.1.30:5005"] = players.Network;
        var code = HostRoom(0);
        Join(1, code);

        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.30:5005").ToLink("")));
        players.Run(2);
        // The app may ask or stay silent, and the test allows both. What counts is that no error
        // appears and that the player is still in the same room.
        if (Sees(1, "Not now"))
            Tap(1, "Join");
        players.Run(2);
        Assert.False(Sees(1, players.Ask(1, () => user.loc("error_already_here"))));
        Assert.Equal(code, Ask(1, room => room.ID));
    }

    /// <summary>
    /// The app checks only now and then who is connected.
    /// A friend who disappears later may just have lost the connection.
    /// </summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(6, false)]
    public void The_window_closes_automatically_only_if_the_last_friend_had_already_left(double waitTime, bool friendLeavesFirst)
    {
        const string question = "Your friends are in a room on this computer.";
        Join(1, HostRoom(0));
        // The host's app learns of its guest with a delay. Without this wait, it might see nobody
        // and let the window close at once.
        players.WaitUntil(() => players.Ask(0, () => user.guests.Count) == 1);

        var closeCount = 0;
        if (friendLeavesFirst)
            players.Close(1);
        // A result of false means that the window stays open for now. The callback is what closes
        // it later, so the counter shows whether and how often that happens.
        Assert.False(players.Ask(0, () => user.menu.ConfirmClosing(() => closeCount++)));
        players.Run(1);
        Assert.Contains(players[0].Texts(), text => text.StartsWith(question));

        players.Run(waitTime);
        if (!friendLeavesFirst)
            players.Close(1);
        players.WaitUntil(() => !players[0].Texts().Any(text => text.StartsWith(question)));
        // Six more seconds leave time for a late or a second call. A friend who left first must
        // lead to exactly one call, and one who disappears later to none.
        players.Run(6);
        Assert.Equal(friendLeavesFirst ? 1 : 0, closeCount);
    }

    [Fact]
    public void An_invitation_can_be_accepted_while_the_app_asks_whether_to_close()
    {
        Join(1, HostRoom(0));
        var otherCode = HostRoom(2);
        players.WaitUntil(() => players.Ask(0, () => user.guests.Count) == 1);

        var isClosed = false;
        Assert.False(players.Ask(0, () => user.menu.ConfirmClosing(() => isClosed = true)));
        players.Do(0, () =>
            user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, otherCode, "P2", "192.168.1.12:5005").ToLink("")));

        // With the last guest gone, the window could now close by itself. The invitation that
        // arrived in the meantime must prevent this, so that it can still be answered.
        players.Close(1);
        players.Run(4);
        Assert.False(isClosed);
        Tap(0, "Wolf_Join_Dlink_btn_yes");
        Tap(0, "Join");
        players.WaitUntil(() => Ask(0, room => room.ID) == otherCode);
    }

    [Fact]
    public void Hosts_who_leave_first_are_told_to_keep_their_computer_on()
    {
        const string Note = "Your friends are in a room on this computer. Don't switch it off or close Frolix until they're done.";
        Join(1, HostRoom(0));
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        players.Run(5);
        // A host who takes everybody back to the lobby doesn't leave.
        players[0].Press(Key.Escape);
        players.Run(1);
        Assert.True(Sees(0, "Take everyone back to the lobby?") && !Sees(0, Note));

        // The second player now leads the room, but it still runs on the first player's computer.
        // That is why the first player's Escape now offers to leave and shows the note.
        players.Do(0, () => user.room.TransferHost(Uid(1)));
        players.WaitUntil(() => Sees(1, "Start") && !Sees(0, "Take everyone back to the lobby?"));
        players[0].Press(Key.Escape);
        players.Run(1);
        Assert.True(Sees(0, "Leave this room?") && Sees(0, Note));
        Tap(0, "common_btn_stay");

        Tap(1, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(0, "Guess"));
        players.Run(5);
        // The second player goes first and stays, so there is still a friend in the room when the
        // first player leaves. The note depends on whose computer runs the room, not on who leads
        // it.
        foreach (var player in (int[])[1, 0])
        {
            players[player].Press(Key.Escape);
            players.Run(1);
            Assert.Equal(player == 0, Sees(player, Note));
            Tap(player, player == 0 ? "common_btn_leave" : "common_btn_stay");
        }

        // The host also reads the note when closing the app on another screen.
        players.Run(1);
        Assert.True(players[0].Platform.KeepsScreenOn);
        // Another dialog is already open, and the note must still appear when the player tries to
        // close the app.
        players.Do(0, () => user.dialog.Show("Something else", null));
        Assert.False(players.Ask(0, () => user.menu.ConfirmClosing(() => { })));
        players.Run(1);
        Assert.True(Sees(0, Note));

        // When the last friend is gone, the note disappears, the screen may turn off again, and
        // closing is allowed without a question.
        players.Close(1);
        players.WaitUntil(() => !Sees(0, Note));
        Assert.False(players[0].Platform.KeepsScreenOn);
        Assert.True(players.Ask(0, () => user.menu.ConfirmClosing(() => { })));
    }
}
