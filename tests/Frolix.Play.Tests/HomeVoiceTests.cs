using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>The voice room is on one of the laptops, and that may be silent or gone.</summary>
public sealed class HomeVoiceTests : HomePlay
{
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
        players.Until(() => players.Ask(0, () => user.places.IsAlone));
        home["192.168.1.10:5005"] = players.Network;
        Tap(0, "Join voice");
        players.Until(() => Hears(0, 1));

        players.Run(3);
        players.Do(0, () => user.remote.remoteManager.Leave());
        players.Until(() => Hears(0, 1) && Hears(1, 0));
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

    [Fact]
    public void Who_is_out_of_the_voice_room_while_they_play_reads_so_without_a_box_over_the_game()
    {
        TalkOn();
        var next = Host(2);
        Tap(1, "Mastermind");
        Join(1, next);

        players.Network.Home.Remove("192.168.1.10:5005");
        players.Network.Break(players.Ask(1, () => user.remote.ID), Uid(1));
        players.Until(() => players[1].Texts().Any(text => text.StartsWith("You are out of the voice room. ")), 120);
        players.Run(1);
        Assert.True(Sees(1, Ready) && !Sees(1, "OK"));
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
        NameSilentVoiceRoom(2);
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

    /// <summary>They have gone on to another one while a laptop slept in mid-game.</summary>
    [Theory]
    [InlineData(true, true)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public void Whose_friends_talk_in_another_voice_room_is_shown_the_way_there_and_keeps_the_one_before_however_often_they_tap(
        bool answers, bool isMutedBefore)
    {
        const string table = "Talk with our table";
        TalkOn();
        var before = players.Ask(1, () => user.remote.ID);

        var next = Host(2);
        Tap(2, "Open voice");
        players[2].Press(Key.Escape);
        Tap(1, "Mastermind");
        Join(1, next);
        Tap(1, Ready);
        Tap(2, Ready);
        if (!answers)
            NameSilentVoiceRoom(2);

        Tap(2, Next);
        Tap(2, "Start");
        players.Until(() => Sees(1, "Guess 1 of 10"));
        Assert.NotEqual(ButtonKind.Good, Microphone(1));

        players.Do(1, () => user.remote_menu.Open());
        players.Run(1);
        players.Do(1, () => user.remote.remoteManager.SelfMute(isMutedBefore));
        Assert.True(Sees(1, table));
        for (var taps = 0; taps < 3 && Sees(1, table); taps++)
        {
            players[1].Tap(table);
            players.Run(.3);
        }
        if (!isMutedBefore)
            players.Do(1, () => user.remote.remoteManager.SelfMute(true));

        if (answers)
        {
            // By then something else stands there.
            players.Until(() => Sees(1, "Invite friends"));
            players[1].Tap("Invite friends");
            players.Run(1);
            Assert.False(Sees(1, "Copy invitation"));
        }

        players.Until(() => players.Ask(1, () => user.remote.d_players.Count) == 2, 40);
        Assert.Equal(answers ? players.Ask(2, () => user.remote.ID) : before, players.Ask(1, () => user.remote.ID));
        Assert.True(players.Ask(1, () => user.remote.remoteManager.b_mute));
        Assert.Equal(answers, Microphone(1) == ButtonKind.Good);

        ButtonKind Microphone(int player) =>
            players[player].Scene.Root.ActiveTree().OfType<IconButton>()
                .First(button => button.Type == nameof(UIBtn.Remote)).Kind;
    }

    /// <summary>Else the host sits alone in a new one.</summary>
    [Fact]
    public void A_voice_room_that_answers_again_by_then_is_joined_and_not_replaced()
    {
        KnockAsHost();
        players.Until(() => Sees(2, "The voice room isn't answering. Open a new one?"), 30);
        players.Network.Home["192.168.1.10:5005"] = players.Network;
        Tap(2, "OK");
        players.Until(() => players.Ask(2, () => user.remote.d_players.Count) == 3);
    }

    /// <summary>All others still talk there.</summary>
    [Fact]
    public void A_host_whose_own_network_is_gone_is_offered_no_other_voice_room()
    {
        KnockAsHost();
        players.Network.Home.Remove("192.168.1.12:5005");
        players.Until(() => Sees(2, "The room isn't answering. Are you online, and are your friends' computers still on?"), 30);
        Tap(2, "OK");
        players.Network.Home["192.168.1.10:5005"] = players.Network;
        players.Network.Home["192.168.1.12:5005"] = players.Computers[2];
        Tap(2, "Join voice");
        players.Until(() => players.Ask(2, () => user.remote.d_players.Count) == 3);
    }

    [Fact]
    public void Who_hosts_a_game_and_talks_elsewhere_can_still_answer_whether_to_open_another_voice_room()
    {
        TalkOn();
        Tap(1, "Mastermind");
        Host(1);
        NameSilentVoiceRoom(1);

        Tap(1, "Join voice");
        players.Until(() => Sees(1, "The voice room isn't answering. Open a new one?"), 30);
        players.Until(() => players.Ask(1, () => user.remote.d_players.Count) == 2);
        Tap(1, "OK");
        players.Until(() => Ask(1, room => room.IsInRemoteRoom));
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
        KnockAsHost();
        Tap(2, Ready);
        Tap(1, Ready);
        Tap(2, Next);
        if (answers)
            players.Network.Home["192.168.1.10:5005"] = players.Network;
        players.Until(() => answers
            ? players.Ask(2, () => user.remote.d_players.Count) == 3
            : Sees(2, "The voice room isn't answering. The host can open a new one."), 30);
        players.Run(1);
        Assert.True(Sees(2, "Start"));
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

    /// <summary>
    /// Between two games somebody wants to come in a moment too early.
    /// Else the others miss that voice all evening, and nobody is told.
    /// </summary>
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

    /// <summary>The player's room names a voice room that nobody answers for.</summary>
    void NameSilentVoiceRoom(int player) => players.Do(player, () =>
    {
        user.room.settings.remote = "71234";
        user.room.settings.remote_at = "192.168.1.99:5005";
        user.room.UploadSettings(user.room.settings);
    });

    /// <summary>The second player waits for the voice room of the first one's table. Returns that of the third.</summary>
    string KnockAtSilentRoom()
    {
        Tap(2, "Open voice");
        Join(1, Host(0));
        NameSilentVoiceRoom(0);

        players.Run(1);
        players[1].Tap("Join voice");
        players.Run(1);
        return players.Ask(2, () => user.remote.ID);
    }

    /// <summary>
    /// The third one has opened the next game, and taps the voice room that the second one is in.
    /// Its computer is silent by then.
    /// </summary>
    void KnockAsHost()
    {
        TalkOn();
        var next = Host(2);
        Tap(1, "Mastermind");
        Join(1, next);
        players.Until(() => Sees(2, "Join voice"));
        players.Network.Home.Remove("192.168.1.10:5005");
        Tap(2, "Join voice");
    }
}
