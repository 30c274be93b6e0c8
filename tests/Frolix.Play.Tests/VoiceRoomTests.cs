using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Online;
using Frolix.Room;
using Frolix.Voice;

namespace Frolix.Play.Tests;

/// <summary>Talking in a voice room, and the ways to join and leave one.</summary>
public sealed class VoiceRoomTests : VoicePlay
{
    bool SeesTalking(int player, int other) => players.Ask(player, () => user.remote.remoteManager.Talking(Uid(other)));

    void Speak(int player, float loudness) =>
        players.Do(player, () => ((MemoryCallFactory)user.remote.remoteManager.CallFactory).Speak(loudness));

    bool IsMarkedMuted(int player, int other) =>
        players[player].Scene.Root.Tree().OfType<WolfPlayerIcon>().First(tile => tile.uid == Uid(other)).IsMuted;

    [Fact]
    public void A_player_who_joins_later_gets_the_events_of_the_voice_room()
    {
        players.Do(0, () => user.remote.Host().Forget());
        players.WaitUntil(() => VoiceCode(0) != "");
        players.Do(0, () => user.remote.UploadRoomEvent(Wolf.EventID.day_kill, Uid(1), null));
        var code = VoiceCode(0);
        players.Do(1, () => user.remote.Join(code).Forget());
        players.WaitUntil(() => players.Ask(1, () => user.remote.roomEvents).Any(roomEvent => roomEvent.target == Uid(1)));
    }

    [Fact]
    public void Friends_can_talk_from_the_lobby_on_and_see_who_is_talking()
    {
        Gather();
        Speak(1, 299.9f);
        players.Run();
        Assert.False(SeesTalking(0, 1));
        Speak(1, 300);
        players.Run();
        Assert.True(SeesTalking(0, 1) && SeesTalking(2, 1) && !SeesTalking(1, 1) && !SeesTalking(0, 2));
        players.Run(2.1);
        Assert.False(SeesTalking(0, 1));

        // In a voice room, music is quieter so that voices can be heard. Songs of the quiz stay louder than other music.
        Assert.InRange(players[0].Platform.Mixer.GetVolume("friends"), -18, -12);
        Assert.InRange(players[0].Platform.Mixer.GetVolume("song"), -10, -6);

        // The back key closes the voice panel, and not the lobby below.
        players[0].Press(Key.Escape);
        players.Run(.5);
        Assert.True(Sees(0, "In voice"));
        Tap(0, "Lobby_voice_joined");
        players.WaitUntil(() => Sees(0, "P1") && Sees(0, "P2"));

        // A player can mute another one for themselves. The mark is shown only in the lobby of the player who mutes.
        foreach (var muted in (bool[])[true, false])
        {
            players.Do(0, () => user.remote.remoteManager.Mute(Uid(2), muted));
            players.Run();
            Assert.Equal((muted, false, false), (IsMarkedMuted(0, 2), IsMarkedMuted(0, 1), IsMarkedMuted(1, 2)));
        }

        // Players who mute themselves can't be heard by the others.
        Tap(1, "Remote_Lobby_btn_mute");
        Speak(1, 3000);
        players.Run();
        Assert.False(SeesTalking(0, 1));

        Tap(1, "common_btn_leave");
        Tap(1, "common_btn_leave");
        players.WaitUntil(() => Sees(1, "Talk while you play. The voice room follows you from game to game."));
        players.Run();
        Assert.False(Hears(0, 1));

        // This opens a separate voice room, without the friends at the table.
        Tap(1, "Remote_Main_btn_host");
        players.WaitUntil(() => Sees(1, "It's lonely in here. Invite someone."));
    }

    [Fact]
    public void New_members_of_the_voice_room_are_announced_and_listed()
    {
        var code = HostRoom(0);
        Tap(0, "Lobby_voice_open");
        players.WaitUntil(() => Sees(0, "Voice room"));
        players[0].Press(Key.Escape);

        Join(1, code);
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Sees(0, "P1 is in the voice room"));
        players.WaitUntil(() => !Sees(0, "P1 is in the voice room"));

        Tap(0, "Lobby_voice_joined");
        players.Run(.1);
        Assert.True(Sees(0, "P1"));
        Assert.False(Sees(1, "P0 is in the voice room"));
    }

    [Fact]
    public void The_copied_code_belongs_to_the_current_voice_room()
    {
        HostRoom(1);
        Tap(1, "Lobby_voice_open");
        players.WaitUntil(() => Sees(1, "Voice room"));
        players[1].Press(Key.Escape);
        LeaveLobby(1);
        Tap(1, "Mastermind");

        var code = HostRoom(0);
        Tap(0, "Lobby_voice_open");
        Join(1, code);
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Hears(0, 1));
        Tap(1, "Lobby_btn_copy");
        Assert.Equal(VoiceCode(0), players[1].Platform.Clipboard.Text);
    }

    [Fact]
    public void Players_are_told_if_they_mix_up_the_codes_of_the_game_and_the_voice_room()
    {
        var code = HostRoom(0);
        Join(1, code);
        players.Do(1, () => user.remote_menu.Open());
        EnterCode(1, code);
        players.WaitUntil(() => SeesPart(1, "You're already in this room (Mastermind)."));

        Tap(0, "Lobby_voice_open");
        players.WaitUntil(() => Sees(0, "Voice room"));
        players[0].Press(Key.Escape);
        LeaveLobby(0);
        Tap(0, "Mastermind");
        EnterCode(0, VoiceCode(0));
        players.WaitUntil(() => SeesPart(0, "You're already in this room (Voice Room)."));

        // A pasted invitation leads to the voice room, and a typed code doesn't.
        EnterCode(2, VoiceCode(0));
        players.WaitUntil(() => SeesPart(2, "That's the voice room's code."));
        Tap(2, "ok");
        EnterCode(2, players.Ask(0, () => new Invitation(Wolf.GameID.remote, user.remote.ID, "P0").ToLink("")));
        Tap(2, "Wolf_Join_Dlink_btn_yes");
        Tap(2, "Main_btn_dialog_join");
        players.WaitUntil(() => Hears(2, 0));

        void EnterCode(int player, string typed)
        {
            Tap(player, "Join a room");
            players[player].Type(typed);
            players[player].Press(Key.Enter);
        }
    }

    [Fact]
    public void A_game_code_in_the_voice_menu_leads_to_the_game()
    {
        var code = HostRoom(0);
        players.Do(1, () => user.remote_menu.Open());
        Tap(1, "Remote_Main_btn_join");
        players[1].Type(code);
        players[1].Press(Key.Enter);
        players.WaitUntil(() => Sees(1, "That's a Mastermind room. Join it anyway?"));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, Ready) && Sees(0, "Players: 2"));
    }

    [Fact]
    public void The_voice_menu_offers_the_voice_room_of_the_players_table()
    {
        const string table = "Talk in this game";
        var code = HostRoom(0);
        Tap(0, "Lobby_voice_open");
        Assert.False(PanelShows(1, table));
        Join(1, code);
        Assert.True(PanelShows(1, table));
        LeaveLobby(1);
        Assert.False(PanelShows(1, table));

        // An accepted invitation stays in the voice menu until the player joins a table.
        var invitedRoom = players.Ask(2, () => user.loc("Main_invited_desc", VoiceCode(0)));
        InviteToTalk(2, VoiceCode(0));
        Tap(2, "Wolf_Join_Dlink_btn_yes");
        players[2].Press(Key.Escape);
        Assert.True(PanelShows(2, invitedRoom));
        Join(2, code);
        Assert.True(PanelShows(2, table));

        // Closing the panel doesn't cancel joining a room.
        players.Do(2, () => user.remote_menu.Open());
        players.Run(1);
        players[2].Tap(table);
        players[2].Press(Key.Escape);
        Assert.True(PanelShows(2, "Mute"));

        bool PanelShows(int player, string text)
        {
            players.Do(player, () => user.remote_menu.Open());
            players.Run(1);
            var shows = Sees(player, text);
            players[player].Press(Key.Escape);
            players.Run(1);
            return shows;
        }
    }

    [Fact]
    public void A_lost_call_is_restored_automatically()
    {
        Gather();
        var code = VoiceCode(1);
        players.Network.Break(code, Uid(1));
        players.Run(.1);
        InviteToTalk(1, code);
        players.WaitUntil(() => VoiceCode(1) == code && Hears(0, 1) && Hears(1, 0), 30);
        players.Run(1);
        Assert.True(Sees(1, "Mute") && Sees(1, "P0") && Sees(1, "P2"));

        // A friend may be scanning the QR code.
        Tap(1, "Lobby_btn_qr");
        players.Network.Break(code, Uid(1));
        players.Run(.1);
        players.WaitUntil(() => Hears(0, 1) && Hears(1, 0), 30);
        players.Run(1);
        Assert.True(Sees(1, "Copy invitation"));

        players[1].Press(Key.Escape);
        players[1].Press(Key.Escape);
        Speak(1, 3000);
        players.Run();
        Assert.True(SeesTalking(0, 1));
    }

    [Fact]
    public void A_microphone_error_is_shown_once_even_if_the_connection_is_lost_repeatedly()
    {
        const string error = "We can't hear you: the microphone won't open.";
        Gather();
        var code = VoiceCode(1);
        players[1].Press(Key.Escape);
        SetMicrophoneError(MicrophoneError.Refused);
        players.WaitUntil(() => Sees(1, error));
        players.WaitUntil(() => !Sees(1, error));

        for (var loss = 0; loss < 2; loss++)
        {
            // A new call doesn't know the state of the microphone yet.
            SetMicrophoneError(null);
            players.Network.Break(code, Uid(1));
            players.Run(.1);
            players.WaitUntil(() => VoiceCode(1) == code && Hears(0, 1) && Hears(1, 0), 30);
            SetMicrophoneError(MicrophoneError.Refused);
            for (var i = 0; i < 10; i++)
            {
                players.Run();
                Assert.False(Sees(1, error));
            }
        }

        // The microphone has worked in between, so the error is shown again.
        SetMicrophoneError(MicrophoneError.None);
        players.Run();
        SetMicrophoneError(MicrophoneError.Refused);
        players.WaitUntil(() => Sees(1, error));

        // The error isn't lost if another toast follows while the eyes are closed.
        SetMicrophoneError(MicrophoneError.None);
        players.Run();
        EyesClosed eyes = null!;
        players.Do(1, () => players[1].Scene.Root.Add(eyes = new EyesClosed()));
        players.Run();
        SetMicrophoneError(MicrophoneError.Refused);
        players.Run();
        players.Do(1, () => Toast.ShowText("Somebody came in"));
        players.Run(1);
        players.Do(1, () => eyes.Open());
        players.WaitUntil(() => Sees(1, error));

        void SetMicrophoneError(MicrophoneError? microphone) =>
            players.Do(1, () => ((MemoryCallFactory)user.remote.remoteManager.CallFactory).Devices = (microphone, false));
    }

    /// <summary>Players at one table must not become players in different places just because some of them talk.</summary>
    [Fact]
    public void A_game_gets_a_voice_room_only_from_its_host()
    {
        Join(1, HostRoom(0));
        players.Do(1, () => user.remote.Host().Forget());
        players.Do(0, () => user.remote.Host().Forget());
        players.Run(1);
        Assert.Equal(("", false), Ask(1, room => (room.settings.remote, room.settings.b_wolfRemote)));
        // The guest can still mute or leave the private call.
        Tap(1, "Lobby_voice_joined");
        players.WaitUntil(() => Sees(1, "Mute"));
        players[1].Press(Key.Escape);

        // The host is already talking with friends, and brings the other players there.
        var code = VoiceCode(0);
        Tap(0, "Lobby_voice_open");
        players.WaitUntil(() => Ask(1, room => (room.settings.remote, room.settings.b_wolfRemote)) == (code, true));
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Hears(0, 1) && Hears(1, 0));
    }

    /// <summary>All players close the voice panel. Player 2 opens another room, and stays in the voice room.</summary>
    void OpenRoomElsewhere()
    {
        foreach (var player in (int[])[0, 1, 2])
            players[player].Press(Key.Escape);
        LeaveLobby(2);
        Tap(2, "Mastermind");
        Tap(2, "Main_btn_host");
    }

    [Fact]
    public void Players_can_follow_a_friend_to_another_game()
    {
        Gather();
        OpenRoomElsewhere();
        players.WaitUntil(() => Sees(2, "In voice"));

        Tap(0, "Lobby_voice_joined");
        Tap(0, "Remote_Lobby_btn_follow");
        // The lobby checks its old room at the same time, which must not interfere.
        players.WaitUntil(() => Ask(0, room => room.ID) == Ask(2, room => room.ID) && Sees(0, "P2") && Sees(0, "In voice"));
        players.Run(2);
        Assert.Equal(Ask(2, room => room.ID), Ask(0, room => room.ID));

        // Friends who are offline can't be followed.
        Tap(1, "Lobby_voice_joined");
        players.HangingPlayers.Add(2);
        Disconnect(2, VoiceCode(1));
        players.WaitUntil(() => Sees(1, "Offline"));
        Assert.Single(players[1].Texts(), text => text == "Join game");
    }

    [Fact]
    public void Players_are_asked_before_they_leave_a_running_game_to_follow_a_friend()
    {
        var code = Gather();
        OpenRoomElsewhere();
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        Tap(0, "Start");
        players.WaitUntil(() => Sees(1, "Guess"));

        players.Do(1, () => user.remote_menu.Open());
        foreach (var answer in (string[])["common_btn_stay", "common_btn_leave"])
        {
            Tap(1, "Remote_Lobby_btn_follow");
            Assert.True(Sees(1, "Leave your game and join P2?"));
            Assert.Equal(code, Ask(1, room => room.ID));
            Tap(1, answer);
        }
        players.WaitUntil(() => Sees(2, "Players: 2"));
    }

    [Fact]
    public void Players_who_cannot_follow_a_friend_stay_in_their_game()
    {
        var code = Gather();
        foreach (var room in (string[])["90909", VoiceCode(0)])
        {
            players.Do(1, () => user.remote_menu.Follow(user.room.settings.game, room));
            players.WaitUntil(() => players[1].Find("ok") != null);
            Tap(1, "ok");
            Assert.Equal((code, 3), Ask(1, room => (room.ID, room.playerCount)));
        }
    }

    /// <summary>Only members of the voice room can join the call, and each of them must prove who they are.</summary>
    [Fact]
    public void Strangers_cannot_join_the_call_or_speak_as_another_player()
    {
        Gather();
        foreach (var address in (string[])["", " x", $" {Uid(1)}", $" {Uid(1)} {Uid(1)}"])
            Assert.Null(players.Network.JoinCall(VoiceCode(0) + address, _ => { }));

        var connection = players.Network.Connect(action => action());
        _ = connection.ConnectAsync();
        players.Run();
        connection.Request("join", [VoiceCode(0), "x"], _ => { });
        players.Run();

        var heardCount = 0;
        var numbers = new List<byte[]>();
        var stranger = players.Network.JoinCall(VoiceCode(0) + " x", frame =>
        {
            if (frame is [0, 0, 1, _, _, ..])
                numbers.AddRange(frame[5..].Chunk(2));
            else if (frame is [_, _, 2, ..])
                heardCount++;
        })!;
        players.Run();
        Assert.Equal(3, numbers.Count);

        foreach (var name in (string[])[Uid(0), Uid(1), "nobody", new('x', 5000)])
        {
            foreach (var number in numbers)
            {
                stranger.PassOn([.. number, 0, .. System.Text.Encoding.UTF8.GetBytes("alive" + name)]);
                stranger.PassOn([.. number, 2, 0x45, 0x7a, 0, 0]); // 4000 as a float
            }
            players.Run();
            Assert.All(Enumerable.Range(0, 3), a => Assert.All(Enumerable.Range(0, 3), b => Assert.False(SeesTalking(a, b))));
        }

        Speak(0, 4000);
        players.Run();
        Assert.True(SeesTalking(1, 0));
        Assert.Equal(0, heardCount);

        // A stranger can't take the place of a member who has left the call either.
        players.Stop(2);
        players.Run(11);
        foreach (var number in numbers.Take(2))
        {
            stranger.PassOn([.. number, 0, .. System.Text.Encoding.UTF8.GetBytes("alive" + Uid(2))]);
            stranger.PassOn([.. number, 2, 0x45, 0x7a, 0, 0]);
        }
        players.Run();
        Assert.False(Hears(0, 2) || Hears(1, 2));
        Speak(0, 4000);
        players.Run();
        Assert.Equal(0, heardCount);
    }

    [Fact]
    public void An_invitation_works_after_an_invitation_to_a_missing_room()
    {
        var code = HostRoom(0);
        Tap(0, "Lobby_voice_open");
        players.WaitUntil(() => Sees(0, "Voice room"));
        InviteToTalk(1, "50000");
        players.WaitUntil(() => Sees(1, "Close"));
        Tap(1, "common_btn_close");

        InviteToTalk(1, VoiceCode(0));
        players.WaitUntil(() => Sees(1, "P0 has invited you to a voice room. Join it?"));
        players.WaitUntil(() => !players[1].Scene.Root.ActiveTree().OfType<WaitingIndicator>().Any());
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => Hears(1, 0));
    }

    [Fact]
    public void An_invitation_that_fails_leaves_the_player_in_the_room_and_the_call()
    {
        var code = Gather();
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.remote, "50000", "P0", "192.168.1.20:5005").ToLink("")));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        Tap(1, "common_btn_close");
        players.Run(1);
        Assert.Equal(
            (code, VoiceCode(0), false),
            players.Ask(1, () => (user.room.ID, user.remote.ID, ServerFinder.FriendsServer != null)));
        Assert.True(Hears(1, 0));
    }
}
