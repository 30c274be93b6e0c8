using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Play.Tests;

/// <summary>The voice room is on one of the laptops, which may be closed or unreachable.</summary>
public sealed class HomeVoiceTests : HomePlay
{
    [Fact]
    public void A_voice_room_that_was_opened_without_a_network_is_found_later()
    {
        var computers = players.Network.Computers;
        computers.Remove("192.168.1.10:5005");
        var code = HostRoom(0);
        Tap(0, "Lobby_voice_open");
        players.Run(4);
        computers["192.168.1.10:5005"] = players.Network;
        players.Run(4);

        players[0].Press(Key.Escape);
        Join(1, code);
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Hears(1, 0) && Hears(0, 1), 20);
    }

    /// <summary>For a moment, the app mistakes its own computer for a friend's.</summary>
    [Fact]
    public void A_lost_call_is_restored_if_the_voice_room_is_on_the_players_own_computer()
    {
        LeaveGameAndKeepTalking();
        players.Do(0, () => user.remote_menu.Leave());
        players[0].Press(Key.Escape);

        var computers = players.Network.Computers;
        computers.Remove("192.168.1.10:5005");
        players.WaitUntil(() => players.Ask(0, () => user.serverFinder.HasNoHomeNetwork));
        computers["192.168.1.10:5005"] = players.Network;
        Tap(0, "Lobby_voice_join");
        players.WaitUntil(() => Hears(0, 1));

        players.Run(3);
        players.Do(0, () => user.remote.remoteManager.Leave());
        players.WaitUntil(() => Hears(0, 1) && Hears(1, 0));
    }

    /// <summary>
    /// If each player's app opened the lost room again,
    /// all players would be alone in separate rooms with the same code.
    /// </summary>
    [Fact]
    public void Friends_can_open_a_new_voice_room_if_the_computer_of_the_old_one_is_gone()
    {
        var nextCode = JoinNextGameAndKeepTalking();
        Tap(2, "Lobby_voice_join");
        players.WaitUntil(() => players.Ask(2, () => user.remote.d_players.Count) == 3);
        players[2].Press(Key.Escape);

        players.Stop(0);
        players.Network.KillServer();
        players.WaitUntil(() => Sees(1, "Voice lost") && Sees(2, "Voice lost"));
        players.WaitUntil(() => Sees(2, "Voice chat"), 20);
        Assert.True(Sees(1, "Voice lost"));
        Tap(2, "Lobby_voice_open");
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Hears(1, 2) && Hears(2, 1));
        Assert.Equal(nextCode, Ask(1, room => room.ID));
    }

    /// <summary>The player's computer opens the room without waiting for the friend's computer.</summary>
    [Fact]
    public void A_new_room_opens_at_home_while_the_voice_room_reconnects()
    {
        LeaveGameAndKeepTalking();
        Tap(1, "ChooseGame_mm");
        players.Network.Computers.Remove("192.168.1.10:5005");
        players.Network.Break(players.Ask(1, () => user.remote.ID), Uid(1));
        players.Run(1);

        HostRoom(1);
        Assert.Equal(LocalServer.Address, Ask(1, room => room.ip));
        players.Network.Computers["192.168.1.10:5005"] = players.Network;
        players.WaitUntil(() => Hears(1, 0), 20);
    }

    [Fact]
    public void A_lost_voice_room_is_reported_without_a_dialog_over_the_game()
    {
        JoinNextGameAndKeepTalking();
        players.Network.Computers.Remove("192.168.1.10:5005");
        players.Network.Break(players.Ask(1, () => user.remote.ID), Uid(1));
        players.WaitUntil(() => players[1].Texts().Any(text => text.StartsWith("You're out of the voice room. ")), 120);
        players.Run(1);
        Assert.True(Sees(1, Ready) && !Sees(1, "OK"));
    }

    /// <summary>Either the code is wrong, or the voice room of the table doesn't answer.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Players_return_to_their_voice_room_if_they_cannot_join_another(bool typesCode)
    {
        LeaveGameAndKeepTalking();
        var voiceCode = players.Ask(1, () => user.remote.ID);

        var nextCode = HostRoom(2);
        SetSilentVoiceRoom(2);
        Tap(1, "ChooseGame_mm");
        Join(1, nextCode);

        if (typesCode)
        {
            players.Network.Computers.Remove("192.168.1.10:5005");
            players.Network.Break(voiceCode, Uid(1));
            players.Do(1, () => user.remote_menu.Open());
            Tap(1, "Join a room");
            players[1].Type("50000");
            players[1].Press(Key.Enter);
            Tap(1, "ok");
            // The next time, the app doesn't suggest the wrong code.
            Assert.Equal("", players.Ask(1, () => Preferences.GetString("last_remote_room")));
            players.Network.Computers["192.168.1.10:5005"] = players.Network;
        }
        else
        {
            Tap(1, "Lobby_voice_join");
            LeaveLobby(1);
        }
        players.WaitUntil(() => players.Ask(1, () => user.remote.ID == voiceCode && user.remote.d_players.Count == 2), 30);
    }

    /// <summary>The friends have changed to another voice room while the player's laptop was asleep.</summary>
    [Theory]
    [InlineData(true, true)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public void Players_can_join_the_voice_room_of_their_table_or_keep_the_old_one_if_it_fails(
        bool voiceRoomAnswers, bool mutesFirst)
    {
        LeaveGameAndKeepTalking();
        var previousCode = players.Ask(1, () => user.remote.ID);

        var nextCode = HostRoom(2);
        Tap(2, "Lobby_voice_open");
        Tap(1, "ChooseGame_mm");
        Join(1, nextCode);
        if (!voiceRoomAnswers)
            SetSilentVoiceRoom(2);

        players.Do(1, () => user.remote.remoteManager.SelfMute(mutesFirst));
        players.Run(1);
        List<string> errors = [];
        players[1].Platform.Logged += (level, text) =>
        {
            if (level == LogLevel.Error)
                errors.Add(text);
        };
        Tap(1, "Lobby_voice_join");
        if (!mutesFirst)
            players.Do(1, () => user.remote.remoteManager.SelfMute(true));

        if (voiceRoomAnswers)
        {
            // A second tap was meant for the lobby, and must not press a button of the panel.
            players.WaitUntil(() => Sees(1, "Invite friends"));
            players[1].Tap("Lobby_invite");
            players.Run(1);
            Assert.False(Sees(1, "Copy invitation"));
            Assert.Empty(errors);
        }

        players.WaitUntil(() => players.Ask(1, () => user.remote.d_players.Count) == 2, 40);
        Assert.Equal(
            voiceRoomAnswers ? players.Ask(2, () => user.remote.ID) : previousCode,
            players.Ask(1, () => user.remote.ID));
        Assert.True(players.Ask(1, () => user.remote.remoteManager.b_mute));
    }

    /// <summary>In a new voice room, the host would be alone.</summary>
    [Fact]
    public void A_voice_room_that_answers_again_is_joined_instead_of_replaced()
    {
        JoinSilentVoiceRoomAsHost();
        players.WaitUntil(() => Sees(2, "The voice room isn't answering. Open a new one?"), 30);
        players.Network.Computers["192.168.1.10:5005"] = players.Network;
        Tap(2, "ok");
        players.WaitUntil(() => players.Ask(2, () => user.remote.d_players.Count) == 3);
    }

    /// <summary>All other players still talk in the old voice room.</summary>
    [Fact]
    public void A_host_without_a_network_is_not_asked_to_open_another_voice_room()
    {
        JoinSilentVoiceRoomAsHost();
        players.Network.Computers.Remove("192.168.1.12:5005");
        players.WaitUntil(() => Sees(2, "The room isn't answering. Are you on the same Wi-Fi as your friends, and are their computers still on?"), 30);
        Tap(2, "ok");
        players.Network.Computers["192.168.1.10:5005"] = players.Network;
        players.Network.Computers["192.168.1.12:5005"] = players.Computers[2];
        Tap(2, "Lobby_voice_join");
        players.WaitUntil(() => players.Ask(2, () => user.remote.d_players.Count) == 3);
    }

    [Fact]
    public void A_host_who_talks_in_another_voice_room_can_still_open_one_for_the_game()
    {
        LeaveGameAndKeepTalking();
        Tap(1, "ChooseGame_mm");
        HostRoom(1);
        SetSilentVoiceRoom(1);

        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Sees(1, "The voice room isn't answering. Open a new one?"), 30);
        players.WaitUntil(() => players.Ask(1, () => user.remote.d_players.Count) == 2);
        Tap(1, "ok");
        players.WaitUntil(() => Ask(1, room => room.IsInRemoteRoom));
    }

    [Fact]
    public void An_invitation_to_another_voice_room_ends_the_wait_for_a_silent_one()
    {
        HostRoom(2);
        var otherCode = JoinSilentVoiceRoom();
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.remote, otherCode, "P2", "192.168.1.12:5005").ToLink("")));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => Hears(1, 2));
        players.Run(20);
        Assert.True(Hears(1, 2));
    }

    [Fact]
    public void Players_who_go_to_another_table_stop_joining_the_old_voice_room()
    {
        var nextCode = HostRoom(2);
        JoinSilentVoiceRoom();
        players.Do(1, () =>
        {
            user.remote_menu.Open();
            user.remote_menu.Follow(Wolf.GameID.mastermind, nextCode, "192.168.1.12:5005");
        });
        players.Run(20);
        Assert.Equal((nextCode, true), players.Ask(1, () => (user.room.ID, user.remote.HasLeft())));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_voice_room_that_answers_late_or_never_opens_nothing_over_the_current_screen(bool voiceRoomAnswers)
    {
        JoinSilentVoiceRoomAsHost();
        Tap(2, Ready);
        Tap(1, Ready);
        Tap(2, Next);
        if (voiceRoomAnswers)
            players.Network.Computers["192.168.1.10:5005"] = players.Network;
        players.WaitUntil(() => voiceRoomAnswers
            ? players.Ask(2, () => user.remote.d_players.Count) == 3
            : Sees(2, "The voice room isn't answering. Open a new one?"), 30);
        players.Run(1);
        Assert.True(Sees(2, "Start"));
    }

    /// <summary>The first player talks on a server elsewhere, which the others don't know.</summary>
    [Fact]
    public void Players_must_agree_before_they_join_a_voice_room_on_another_server()
    {
        players.Network.Computers["friends.example:5005"] = players.Network;
        players.Do(0, () =>
        {
            Servers.ReplaceAddresses("rooms = friends.example:5005");
            user.remote.Host().Forget();
        });
        players.WaitUntil(() => players.Ask(0, () => !user.remote.HasLeft()));

        HostRoom(1);
        SetVoiceRoom(1, players.Ask(0, () => user.remote.ID), "friends.example:5005");
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => players[1].Texts().Any(text => text.EndsWith("The room is on another server: friends.example:5005")));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => Hears(0, 1) && Hears(1, 0));
    }

    /// <summary>
    /// The player tries to join a game just when the connection fails.
    /// Afterwards the app must still return to the voice room.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_who_try_to_join_a_game_during_a_short_disconnect_return_to_the_voice_room(bool isInvited)
    {
        var code = LeaveGameAndKeepTalking();
        if (isInvited)
        {
            players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.10:5005").ToLink("")));
            Tap(1, "Wolf_Join_Dlink_btn_yes");
            players.WaitUntil(() => Sees(1, $"Check your name and picture, then join room {code}."));
        }
        else
        {
            Tap(1, "ChooseGame_mm");
            Tap(1, "Main_btn_join");
            players[1].Type(code);
        }
        players.Run(1);

        players.Network.Computers.Remove("192.168.1.10:5005");
        players.Network.Break(players.Ask(1, () => user.remote.ID), Uid(1));
        players.Run(2);
        players[1].Tap("Main_btn_dialog_join");
        players.Run(6);
        players.Network.Computers["192.168.1.10:5005"] = players.Network;
        players.Run(20);
        Assert.Equal(2, players.Ask(1, () => user.remote.d_players.Count));
    }

    /// <summary>Sets a voice room for the host's game whose server doesn't answer.</summary>
    void SetSilentVoiceRoom(int host) => SetVoiceRoom(host, "71234", "192.168.1.99:5005");

    /// <summary>Sets a voice room for the host's game, as if an earlier host had opened it.</summary>
    void SetVoiceRoom(int host, string code, string server) => players.Do(host, () =>
    {
        user.room.settings.remote = code;
        user.room.settings.remote_at = server;
        user.room.UploadSettings(user.room.settings);
    });

    /// <summary>
    /// The second player talks with the first one, and joins the third player's game, which has the same voice room.
    /// Returns the code of that game.
    /// </summary>
    string JoinNextGameAndKeepTalking()
    {
        LeaveGameAndKeepTalking();
        var code = HostRoom(2);
        SetVoiceRoom(2, players.Ask(1, () => user.remote.ID), "192.168.1.10:5005");
        Tap(1, "ChooseGame_mm");
        Join(1, code);
        return code;
    }

    /// <summary>
    /// The second player tries to join the silent voice room of the first player's table.
    /// Returns the code of the third player's voice room.
    /// </summary>
    string JoinSilentVoiceRoom()
    {
        Tap(2, "Lobby_voice_open");
        Join(1, HostRoom(0));
        SetSilentVoiceRoom(0);

        players.Run(1);
        players[1].Tap("Lobby_voice_join");
        players.Run(1);
        return players.Ask(2, () => user.remote.ID);
    }

    /// <summary>
    /// The third player hosts a game, and tries to join its voice room. The computer with that room doesn't answer.
    /// </summary>
    void JoinSilentVoiceRoomAsHost()
    {
        JoinNextGameAndKeepTalking();
        players.Network.Computers.Remove("192.168.1.10:5005");
        Tap(2, "Lobby_voice_join");
    }
}
