using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Play.Tests;

/// <summary>Friends in one living room, each with a laptop.</summary>
public sealed class HomePlayTests() : OnlinePlay(3, apart: true)
{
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
        players.Until(() => Enumerable.Range(0, 3).All(player => players.Ask(player, () => ProfileController.Instance.GetProfilePic(Uid(1)) != null)));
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
                user.home.Entered($"{i}", new($"192.168.1.{100 + i}:5005", $"{i}"));
        });
        var home = players.Network.Home;
        (home["192.168.1.10:5005"], home["192.168.1.12:5005"]) = (players.Computers[2], players.Computers[0]);
        players.Network.Break(voice, Uid(1));
        players.Until(() => players.Ask(1, () => (user.remote.ID, user.remote.connected, user.remote.ip)) == (voice, true, "192.168.1.12:5005"), 20);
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
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        Tap(0, "Start");
        players.Until(() => Sees(1, "Guess"));

        // Somebody else has got the old one, and would like to know more.
        var home = players.Network.Home;
        (home["192.168.1.10:5005"], home["192.168.1.30:5005"]) = (players.Computers[2], players.Network);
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

    /// <summary>The one computer may have gone home, and the other one not.</summary>
    [Theory]
    [InlineData(0, "Your Mastermind room is still open. Go back in?")]
    [InlineData(2, "Your voice room is still open. Go back in?")]
    public void After_a_new_start_the_game_and_the_voice_room_are_offered_each_by_itself(int gone, string offer)
    {
        TalkOn();
        var code = Host(2);
        Tap(1, "Mastermind");
        Join(1, code);
        players.Run(1);
        players.Stop(1);
        players.Stop(gone);
        players.Computers[gone].Kill();
        players.Start(1);
        players.Until(() => Sees(1, offer), 15);
        Tap(1, "Join");
        players.Until(() => gone == 0 ? Ask(1, room => room.ID) == code : players.Ask(1, () => user.remote.d_players.Count) == 2);
    }

    /// <summary>The app has given up the voice room meanwhile. Its code must not be opened anew at home.</summary>
    [Fact]
    public void Whose_way_back_lasts_longer_than_an_hours_sleep_talks_where_the_friends_do()
    {
        TalkOn();
        var code = Host(2);
        Tap(1, "Mastermind");
        Join(1, code);
        players.Run(1);
        players.Stop(1);
        players.Start(1);
        players.Until(() => Sees(1, "Join"), 15);
        var home = players.Network.Home;
        home.Remove("192.168.1.10:5005");
        home.Remove("192.168.1.12:5005");
        Tap(1, "Join");
        players.Until(() => players[1].Texts().Any(text => text.StartsWith("The room isn't answering.")), 20);
        players.Hanging.Add(1);
        players.Run(3600, frame: 10);
        players.Hanging.Clear();
        home["192.168.1.10:5005"] = players.Network;
        home["192.168.1.12:5005"] = players.Computers[2];
        Tap(1, "Join");
        players.Until(() => Ask(1, room => room.ID) == code && Hears(1, 0) && Hears(0, 1), 20);
    }

    [Fact]
    public void A_voice_room_that_was_opened_before_the_network_was_there_is_found()
    {
        var home = players.Network.Home;
        home.Remove("192.168.1.10:5005");
        var code = Host(0);
        Tap(0, "Open voice");
        players.Run(4);
        home["192.168.1.10:5005"] = players.Network;
        players.Run(4);
        players[0].Press(Key.Escape);
        Join(1, code);
        Tap(1, "Join voice");
        players.Until(() => Hears(1, 0) && Hears(0, 1), 20);
    }

    /// <summary>For a moment the app takes its own computer for a friend's, and then no longer.</summary>
    [Fact]
    public void Who_joins_the_voice_room_on_the_own_computer_as_soon_as_the_network_is_back_finds_a_lost_call_again()
    {
        TalkOn();
        players.Do(0, () => user.remote_menu.Leave());
        players[0].Press(Key.Escape);
        var home = players.Network.Home;
        home.Remove("192.168.1.10:5005");
        players.Until(() => players.Ask(0, () => user.home.IsAlone));
        home["192.168.1.10:5005"] = players.Network;
        Tap(0, "Join voice");
        players.Until(() => Hears(0, 1));
        players.Run(3);
        players.Do(0, () => user.remote.remoteManager.Leave());
        players.Until(() => Hears(0, 1) && Hears(1, 0));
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

    /// <summary>Else each of them talks to nobody, in a room with the same code.</summary>
    [Fact]
    public void Whose_voice_room_is_gone_with_a_friends_computer_talk_again_after_one_tap_each()
    {
        TalkOn();
        var next = Host(2);
        Tap(1, "Mastermind");
        Join(1, next);
        Tap(2, "Join voice");
        players.Until(() => players.Ask(2, () => user.remote.d_players.Count) == 3);
        players[2].Press(Key.Escape);

        players.Stop(0);
        players.Network.Kill();
        players.Until(() => Sees(1, "Voice lost") && Sees(2, "Voice lost"));
        players.Until(() => Sees(2, "Open voice"), 20);
        Assert.True(Sees(1, "Voice lost"));
        Tap(2, "Open voice");
        Tap(1, "Join voice");
        players.Until(() => Hears(1, 2) && Hears(2, 1));
        Assert.Equal(next, Ask(1, room => room.ID));
    }

    /// <summary>The own computer doesn't wait for the friend's.</summary>
    [Fact]
    public void While_the_line_to_the_voice_room_is_lost_a_new_room_opens_at_home_and_the_way_back_goes_on()
    {
        TalkOn();
        Tap(1, "Mastermind");
        players.Network.Home.Remove("192.168.1.10:5005");
        players.Network.Break(players.Ask(1, () => user.remote.ID), Uid(1));
        players.Run(1);
        Host(1);
        Assert.Equal(LocalServer.Address, Ask(1, room => room.ip));
        players.Network.Home["192.168.1.10:5005"] = players.Network;
        players.Until(() => Sees(1, "In voice"), 20);
    }

    /// <summary>By a wrong code while the line is lost, or at a table whose voice room is silent.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_can_t_get_into_another_voice_room_is_back_in_the_one_before(bool types)
    {
        TalkOn();
        var voice = players.Ask(1, () => user.remote.ID);
        var next = Host(2);
        players.Do(2, () =>
        {
            (user.room.settings.remote, user.room.settings.remote_at) = ("71234", "192.168.1.99:5005");
            user.room.UploadSettings(user.room.settings);
        });
        Tap(1, "Mastermind");
        Join(1, next);
        if (types)
        {
            players.Network.Home.Remove("192.168.1.10:5005");
            players.Network.Break(voice, Uid(1));
            players.Do(1, () => user.remote_menu.Open());
            Tap(1, "Join a room");
            players[1].Type("50000");
            players[1].Press(Key.Enter);
            Tap(1, "OK");
            players.Network.Home["192.168.1.10:5005"] = players.Network;
        }
        else
        {
            Tap(1, "Join voice");
            Leave(1);
        }
        players.Until(() => players.Ask(1, () => user.remote.ID == voice && user.remote.d_players.Count == 2), 30);
    }

    /// <summary>Else the host sits alone in a new one.</summary>
    [Fact]
    public void A_voice_room_that_answers_again_by_then_is_joined_and_not_replaced()
    {
        TalkOn();
        var next = Host(2);
        Tap(1, "Mastermind");
        Join(1, next);
        players.Until(() => Sees(2, "Join voice"));
        players.Network.Home.Remove("192.168.1.10:5005");
        Tap(2, "Join voice");
        players.Until(() => Sees(2, "The voice room isn't answering. Open a new one?"), 30);
        players.Network.Home["192.168.1.10:5005"] = players.Network;
        Tap(2, "OK");
        players.Until(() => players.Ask(2, () => user.remote.d_players.Count) == 3);
    }

    [Fact]
    public void Who_follows_an_invitation_to_talk_while_the_voice_room_is_silent_stays_there()
    {
        Host(2);
        var other = KnockAtSilentRoom();
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.remote, other, "P2", "192.168.1.12:5005").ToLink("")));
        Tap(1, "Join");
        Tap(1, "Join a room");
        players.Until(() => Hears(1, 2));
        players.Run(20);
        Assert.True(Hears(1, 2));
    }

    [Fact]
    public void Who_goes_to_another_table_while_the_voice_room_is_silent_isn_t_heard_there_unasked()
    {
        var next = Host(2);
        KnockAtSilentRoom();
        players.Do(1, () =>
        {
            user.remote_menu.Open();
            user.remote_menu.Follow(Wolf.GameID.mastermind, next, "192.168.1.12:5005").Forget();
        });
        players.Run(20);
        Assert.Equal((next, true), players.Ask(1, () => (user.room.ID, user.remote.HasLeft())));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Whether_the_voice_room_answers_late_or_never_nothing_covers_the_screen_on_which_one_is_by_then(bool answers)
    {
        TalkOn();
        var next = Host(2);
        Tap(1, "Mastermind");
        Join(1, next);
        players.Until(() => Sees(2, "Join voice"));
        players.Network.Home.Remove("192.168.1.10:5005");
        Tap(2, "Join voice");
        Tap(2, Ready);
        Tap(1, Ready);
        Tap(2, Next);
        if (answers)
            players.Network.Home["192.168.1.10:5005"] = players.Network;
        players.Until(() => answers ? players.Ask(2, () => user.remote.d_players.Count) == 3 : Sees(2, "The voice room isn't answering. The host can open a new one."), 30);
        players.Run(1);
        Assert.True(Sees(2, "Start"));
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
        Assert.False(players.Ask(1, () => Servers.IsVisiting));
    }

    /// <summary>Whose own settings name a server for friends elsewhere finds those at home all the same, and hosts where these look for rooms.</summary>
    [Fact]
    public void Who_has_a_server_elsewhere_joins_at_home_and_hosts_there_afterwards()
    {
        players.Do(1, () => Servers.Use("rooms = friends.example:5005"));
        Join(1, Host(0));
        Leave(1);
        Tap(1, "Mastermind");
        Join(2, Host(1));
        Assert.Equal("192.168.1.11:5005", Ask(2, room => room.ip));
    }

    /// <summary>The first one talks with friends elsewhere, whose server the others don't know.</summary>
    [Fact]
    public void A_game_at_home_leads_to_a_voice_room_elsewhere_once_the_player_has_agreed()
    {
        players.Network.Home["friends.example:5005"] = players.Network;
        players.Do(0, () =>
        {
            Servers.Use("rooms = friends.example:5005");
            user.remote.Host().Forget();
        });
        players.Until(() => players.Ask(0, () => !user.remote.HasLeft()));
        Join(0, Host(1));
        Tap(1, "Join voice");
        players.Until(() => players[1].Texts().Any(text => text.EndsWith("The room is on another server: friends.example:5005")));
        Tap(1, "Join");
        Tap(1, "Join a room");
        players.Until(() => Hears(0, 1) && Hears(1, 0));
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

    /// <summary>The question must not name a price that nobody pays: friends would rather stay away from the game.</summary>
    [Fact]
    public void Who_talks_with_the_host_reads_of_no_room_to_leave_whichever_address_the_invitation_names()
    {
        players.Network.Home["192.168.1.30:5005"] = players.Network;
        var code = TalkOn();
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.30:5005").ToLink("")));
        players.Until(() => Sees(1, "Not now"));
        Assert.DoesNotContain(players[1].Texts(), text => text.Contains("you leave your rooms"));
    }

    /// <summary>Between two games somebody wants to come in a moment too early. Else the others miss that voice all evening, and nobody is told.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_knocks_while_the_line_blinks_is_back_among_the_friends_in_the_voice_room_afterwards(bool isInvited)
    {
        var code = TalkOn();
        if (isInvited)
        {
            players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.10:5005").ToLink("")));
            Tap(1, "Join");
            players.Until(() => Sees(1, $"Room {code}"));
        }
        else
        {
            Tap(1, "Mastermind");
            Tap(1, "Join a room");
            players[1].Type(code);
        }
        players.Run(1);

        players.Network.Home.Remove("192.168.1.10:5005");
        players.Network.Break(players.Ask(1, () => user.remote.ID), Uid(1));
        players.Run(2);
        players[1].Tap("Join");
        players.Run(6);
        players.Network.Home["192.168.1.10:5005"] = players.Network;
        players.Run(20);
        Assert.Equal(2, players.Ask(1, () => user.remote.d_players.Count));
    }

    [Fact]
    public void Whoever_goes_home_first_reads_that_friends_play_on_their_computer()
    {
        const string Note = "Friends are in a room on this computer. Leave it on and Frolix open until they are done.";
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

    /// <summary>The second player has left the first one's game, and not the voice room beside it. Returns the game's code.</summary>
    string TalkOn()
    {
        var code = Host(0);
        Join(1, code);
        Tap(0, "Open voice");
        Tap(1, "Join voice");
        players.Until(() => Sees(1, "Speakers, no headphones"));
        players[1].Press(Key.Escape);
        Leave(1);
        return code;
    }

    /// <summary>The second player waits for the voice room of the first one's table. Returns that of the third.</summary>
    string KnockAtSilentRoom()
    {
        Tap(2, "Open voice");
        Join(1, Host(0));
        players.Do(0, () =>
        {
            (user.room.settings.remote, user.room.settings.remote_at) = ("71234", "192.168.1.99:5005");
            user.room.UploadSettings(user.room.settings);
        });
        players.Run(1);
        players[1].Tap("Join voice");
        players.Run(1);
        return players.Ask(2, () => user.remote.ID);
    }

    void Leave(int player)
    {
        players.Run(1);
        players[player].Press(Key.Escape);
        Tap(player, "Leave");
        players.Run(1);
    }
}
