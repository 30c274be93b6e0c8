using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Four players play whole games of draw and guess.</summary>
public sealed class DrawAndGuessPlayTests() : OnlinePlay(4, "Draw_Main/start")
{
    List<int> playersInRoom = [0, 1, 2, 3];

    [Fact]
    public void A_game_continues_to_its_end_after_the_host_and_a_drawer_have_left()
    {
        Gather();
        Tap(0, "RoomSetting_btn_start");

        // The first player draws, and another one guesses the word and gets a point.
        var first = BeginToDraw();
        var word = players[first].Texts().Intersect(Topics(first)).Single();
        Scribble(first);
        players.WaitUntil(() => playersInRoom.All(player => StepCount(player) == StepCount(first)));
        var guesser = playersInRoom.First(player => player != first);
        GivePoint(first, guesser);
        foreach (var player in playersInRoom)
        {
            players.WaitUntil(() => Sees(player, $"It was: {word}") && players[player].Find("+1") != null);
            Tap(player, Next);
        }

        // The host leaves during a turn, which may be the host's own.
        var second = BeginToDraw();
        Scribble(second);
        Leave(0);
        if (second != 0)
        {
            Scribble(second);
            players.WaitUntil(() => playersInRoom.All(player => StepCount(player) == StepCount(second)));
            Tap(second, "Draw_Playing_btn_forfeit");
            Tap(second, "Draw_Playing_btn_forfeit");
        }
        ContinueAfterTurn("Nobody got this one");

        // The next drawer also leaves.
        var third = BeginToDraw();
        Leave(third);
        ContinueAfterTurn("Nobody got this one");

        while (!playersInRoom.TrueForAll(player => Sees(player, "Best in show")))
        {
            if (playersInRoom.Exists(player => Sees(player, "Start")))
            {
                var last = BeginToDraw();
                GivePoint(last, playersInRoom.First(player => player != last));
                ContinueAfterTurn("got it");
            }
            players.Run(1);
        }

        // The gallery stays open when the other player returns to the lobby.
        Tap(playersInRoom[0], "Draw_Playing_btn_gallery");
        players.WaitUntil(() => players[playersInRoom[0]].Find(word) is Pressable { Active: true, Enabled: true });
        players[playersInRoom[1]].Press(Key.Escape);
        Tap(playersInRoom[1], "common_btn_leave");
        players.WaitUntil(() => Sees(playersInRoom[1], Ready));
        players.Run(1);
        Tap(playersInRoom[0], word);
        players.WaitUntil(() => Sees(playersInRoom[0], "Save picture"));
    }

    [Fact]
    public void A_quick_next_drawer_does_not_close_the_last_drawing_for_the_others()
    {
        Gather();
        Tap(0, "RoomSetting_btn_start");
        var first = BeginToDraw();
        Scribble(first);
        GivePoint(first, (first + 1) % 4);
        players.WaitUntil(() => playersInRoom.All(player => SeesPart(player, "It was: ")));

        var next = playersInRoom.Single(player => Ask(player, room => room.self_pid == room.CurrentPID()));
        players[next].Press(Key.Escape);
        players.Run(2);
        Assert.True(Sees(next, "Your turn to draw") && !Sees(next, "Start"));
        Assert.DoesNotContain("rmTurn", players[next].PlayingSounds());
        Assert.All(playersInRoom.Where(player => player != next), player => Assert.True(SeesPart(player, "It was: ")));

        players.WaitUntil(() => Sees(next, "Start"));
        Assert.Contains("rmTurn", players[next].PlayingSounds());
    }

    /// <summary>The second click arrives before the server has answered, or while the question fades out.</summary>
    [Fact]
    public void A_double_click_gives_only_one_point()
    {
        var drawer = BeginTimeAttack();
        foreach (var (pointsGiven, gap) in ((double[])[0, .06, .12]).Index())
        {
            var button = OpenPointQuestion(drawer);
            players[drawer].Tap(button);
            if (gap > 0)
                players.Run(gap);
            players[drawer].Platform.Input.PointerDown(button.WorldPosition);
            players.Run(.06);
            players[drawer].Platform.Input.PointerUp(button.WorldPosition);
            players.Run(1);
            Assert.Equal(pointsGiven + 1, Points(drawer));
        }
    }

    [Fact]
    public void A_point_that_was_lost_with_the_server_can_be_given_again_and_counts_once()
    {
        players.KeepRooms();
        var drawer = BeginTimeAttack();
        players[drawer].Tap(OpenPointQuestion(drawer));
        players.RestartServer(1);
        players.WaitUntil(() => playersInRoom.All(player =>
            Ask(player, room => room.connected && !room.HasLeft() && !room.roomStatus.suspended)));
        players.Run(3);
        Assert.Equal(0, Points(drawer));

        Tap(drawer, "Draw_Playing_btn_give");
        players.Run(1);
        Assert.Equal((1, false), (Points(drawer), Sees(drawer, "Give the point")));
    }

    [Fact]
    public void A_question_is_still_open_after_a_short_disconnect()
    {
        var drawer = BeginTimeAttack();
        OpenPointQuestion(drawer);

        Disconnect(drawer, Ask(drawer, room => room.ID));
        players.WaitUntil(() => !Ask(drawer, room => room.connected));
        players.WaitUntil(() => Ask(drawer, room => room.connected && !room.HasLeft()));
        players.Run(2);

        Tap(drawer, "Draw_Playing_btn_give");
        players.Run(1);
        Assert.Equal((1, false), (Points(drawer), Sees(drawer, "Give the point")));
    }

    /// <summary>
    /// The host continues without a drawer who can't decide. Both players still had a question open about that turn.
    /// </summary>
    [Fact]
    public void Questions_close_with_their_turn_and_the_last_player_reads_that_all_others_have_left()
    {
        Gather();
        Tap(0, "RoomSetting_btn_start");

        var drawer = LetAGuestDraw();
        Tap(drawer, "Draw_Playing_btn_score");
        players.Run(17, frameTime: .05);
        Tap(0, "Room_btn_go_on");
        players.WaitUntil(() => SeesPart(0, "Skip "));
        Tap(0, "Room_btn_go_on");
        players.Run(1);
        Assert.False(Sees(drawer, "Who guessed it?"));
        ContinueAfterTurn("Nobody got this one");

        // This drawer decides while the host is still being asked.
        drawer = LetAGuestDraw();
        Tap(drawer, "Draw_Playing_btn_score");
        players.Run(17, frameTime: .05);
        Tap(0, "Room_btn_go_on");
        Tap(drawer, "P0");
        Tap(drawer, "Draw_Playing_btn_give");
        ContinueAfterTurn("got it");
        Assert.False(SeesPart(0, "Skip "));

        drawer = BeginToDraw();
        Tap(drawer, "Draw_Playing_btn_score");
        Assert.True(Sees(drawer, "Who guessed it?"));
        foreach (var player in playersInRoom.Where(player => player != drawer).ToArray())
            Leave(player);
        players.WaitUntil(() => Sees(drawer, "Nobody else is here right now"));

        var code = Ask(drawer, room => room.ID);
        var friend = (drawer + 1) % players.Count;
        players.Do(friend, () => user.room.JoinGame(Wolf.GameID.draw, code).Forget());
        players.WaitUntil(() => Sees(drawer, "Who guessed it?"));
        Tap(drawer, $"P{friend}");
        Tap(drawer, "Draw_Playing_btn_give");
        players.WaitUntil(() => SeesPart(drawer, "got it"));

        int LetAGuestDraw()
        {
            var drawer = BeginToDraw();
            for (; drawer == 0; drawer = BeginToDraw())
            {
                GivePoint(0, 1);
                ContinueAfterTurn("got it");
            }
            return drawer;
        }
    }

    [Fact]
    public void A_player_whose_app_hangs_at_the_end_still_sees_the_winners()
    {
        Gather();
        Tap(0, "RoomSetting_btn_start");
        BeginToDraw();

        players.HangingPlayers.Add(3);
        players.Do(0, () => user.room.EarlyEndGame());
        players.Run(1);
        players.Do(0, () => user.room.RestartGame(false));
        players.Run(1);
        players.HangingPlayers.Clear();

        players.WaitUntil(() => Sees(3, "See gallery"));
        players.Run(2);
        players[3].Press(Key.Escape);
        Tap(3, "common_btn_leave");
        Tap(3, Ready);
    }

    [Fact]
    public void Players_whose_laptops_sleep_through_the_end_still_see_the_drawings()
    {
        var word = PlayFirstTurn();
        players[2].Platform.ReportSleep(true);
        players[3].Platform.ReportSleep(true);
        players.Do(0, () => user.room.EarlyEndGame());
        players.Run(6);
        players[2].Platform.ReportSleep(false);
        players.WaitUntil(() => Sees(2, "Best in show"));
        players.Run(.5);
        Assert.DoesNotContain("prize", players[2].PlayingSounds());

        players.Do(0, () => user.room.RestartGame(false));
        players.Run(1);
        players[3].Platform.ReportSleep(false);
        players.WaitUntil(() => players[3].Find(word) is Pressable { Enabled: true });
    }

    [Fact]
    public void A_player_who_restarts_the_app_at_the_end_still_sees_the_drawings()
    {
        var word = PlayToWinners();
        players.Stop(1);
        players.Run(5);
        players.Start(1);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, "Best in show"));
        players.Run(.5);
        Assert.DoesNotContain("prize", players[1].PlayingSounds());
        Tap(1, "Draw_Playing_btn_gallery");
        players.WaitUntil(() => players[1].Find(word) is Pressable { Enabled: true });

        // The lobby stays open if the player has already left the drawings.
        Tap(1, "Draw_Phone_Result_btn_quit");
        players.WaitUntil(() => Sees(1, Ready));
        Disconnect(1, Ask(0, room => room.ID));
        players.Run(5);
        Assert.True(Sees(1, Ready));
    }

    /// <summary>The server runs on a laptop that was closed.</summary>
    [Fact]
    public void Drawings_stay_available_to_all_players_without_the_server()
    {
        players.KeepRooms();
        var word = PlayToWinners();
        players.Run(3);

        Tap(1, "Draw_Playing_btn_gallery");
        players.Network.KillServer();
        players.Run(60, frameTime: .05);
        Tap(0, "Draw_Playing_btn_gallery");
        players[0].Platform.ReportSleep(true);
        players.Run(1);
        players[0].Platform.ReportSleep(false);
        players.Run(30, frameTime: .05);

        foreach (var player in (int[])[0, 1])
        {
            Tap(player, word);
            Tap(player, "Draw_Result_btn_pic_save");
            Assert.Single(Directory.GetFiles(players[player].Platform.Albums.Pictures));
            players[player].Press(Key.Escape);
        }

        // A friend invites the player back into the lost room, and the player declines.
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.draw, user.data.lastJoinedRoom, "P2").ToLink("")));
        Tap(1, "Wolf_Join_Dlink_btn_no");

        // "Play again" asks whether to reconnect. After "Not now", the player can stay in the gallery.
        Tap(0, "common_btn_again");
        Tap(0, "Wolf_Join_Dlink_btn_no");
        Tap(0, "common_btn_stay");
        Assert.NotNull(players[0].Find(word));

        // All players are back in the room as soon as the server runs, including the player who stayed in the gallery.
        players.RestartServer(0);
        players.Run(5);
        Assert.All(playersInRoom, player => Assert.True(Ask(player, room => room.connected && !room.HasLeft())));
        foreach (var player in playersInRoom)
        {
            players[player].Press(Key.Escape);
            Tap(player, "common_btn_leave");
        }
        players.WaitUntil(() => playersInRoom.All(player => Sees(player, Ready) && Sees(player, "Players: 4")));
    }

    /// <summary>
    /// The question whether to leave was open during sleep. The player is already back in the room when it is answered.
    /// </summary>
    [Fact]
    public void Players_who_leave_the_drawings_also_leave_the_room()
    {
        players.KeepRooms();
        Gather();
        Tap(0, "RoomSetting_btn_start");
        BeginToDraw();
        players.Do(0, () => user.room.EarlyEndGame());
        players.WaitUntil(() => Sees(1, "See gallery"));
        players.Run(3);

        players.Network.KillServer();
        players.Run(60, frameTime: .05);
        players[1].Press(Key.Escape);
        Tap(1, "Wolf_Join_Dlink_btn_no");
        players.Run(1);

        players.RestartServer(0);
        foreach (var player in (int[])[0, 1])
            players[player].Platform.ReportSleep(true);
        players.Run(1);
        foreach (var player in (int[])[0, 1])
            players[player].Platform.ReportSleep(false);
        players.WaitUntil(() => ((int[])[0, 1]).All(player => Ask(player, room => room.connected && !room.HasLeft())));
        players.Run(1);

        Tap(1, "common_btn_leave");
        players.WaitUntil(() => Sees(1, "What shall we play?") && Ask(0, room => room.Player(Uid(1)).left));
        Assert.Equal("", players.Ask(1, () => user.data.lastJoinedRoom));
    }

    int BeginTimeAttack()
    {
        Gather();
        Tap(0, "Draw_Setting_btn_mode_b");
        Tap(0, "RoomSetting_btn_start");
        return BeginToDraw();
    }

    /// <summary>Opens the question who gets a point, and returns the button that gives it to the next player.</summary>
    Widget OpenPointQuestion(int drawer)
    {
        Tap(drawer, "Draw_Playing_btn_score");
        Tap(drawer, $"P{(drawer + 1) % players.Count}");
        players.Run(1);
        return players[drawer].Find("Draw_Playing_btn_give")!;
    }

    int Points(int player) => Ask(player, room => room.selfPlayerInfo.score);

    void Gather()
    {
        var code = HostRoom(0);
        foreach (var player in playersInRoom[1..])
            Join(player, code);
        foreach (var player in playersInRoom)
            Tap(player, Ready);
        Tap(0, Next);
    }

    /// <summary>Plays a game with a single drawing. Returns its word.</summary>
    string PlayToWinners()
    {
        var word = PlayFirstTurn();
        players.Do(0, () => user.room.EarlyEndGame());
        players.WaitUntil(() => playersInRoom.All(player => Sees(player, "Best in show")));
        return word;
    }

    /// <summary>Starts a game. The first drawer's word is guessed. Returns the word.</summary>
    string PlayFirstTurn()
    {
        Gather();
        Tap(0, "RoomSetting_btn_start");
        var drawer = BeginToDraw();
        var word = players[drawer].Texts().Intersect(Topics(drawer)).Single();
        Scribble(drawer);
        GivePoint(drawer, (drawer + 1) % 4);
        ContinueAfterTurn("got it");
        return word;
    }

    /// <summary>The player whose turn it is taps "Start". Returns that player.</summary>
    int BeginToDraw()
    {
        players.WaitUntil(() => playersInRoom.Exists(player => Sees(player, "Start") && Sees(player, "Your turn to draw")), 40);
        var drawer = playersInRoom.Find(player => Sees(player, "Your turn to draw"));
        Tap(drawer, "Draw_Playing_btn_ready");
        players.WaitUntil(() => playersInRoom.All(player =>
            player == drawer ? Sees(player, "Guessed") : SeesPart(player, "is drawing. Shout it out")));
        return drawer;
    }

    void Scribble(int player)
    {
        players.Run(.5);
        var middle = players[player].Find("sheet")!.WorldPosition;
        var stepsBefore = StepCount(player);
        players[player].Drag(middle - new Vector2(300, stepsBefore), middle + new Vector2(200, 100 - stepsBefore));
        Assert.True(StepCount(player) > stepsBefore);
        players.Run(.5);
    }

    void GivePoint(int drawer, int guesser)
    {
        Tap(drawer, "Draw_Playing_btn_score");
        Tap(drawer, $"P{guesser}");
        Tap(drawer, "Draw_Playing_btn_give");
    }

    /// <summary>All players close the result of the last drawing.</summary>
    void ContinueAfterTurn(string text)
    {
        foreach (var player in playersInRoom)
        {
            players.WaitUntil(() => SeesPart(player, text), 40);
            Tap(player, Next);
        }
    }

    void Leave(int player)
    {
        players[player].Press(Key.Escape);
        Tap(player, "common_btn_leave");
        playersInRoom = [.. playersInRoom.Where(other => other != player)];
        players.Run(1);
    }

    int StepCount(int player) => ((RemoteDrawable)players[player].Find("sheet")!).Drawing.steps.Count;

    IEnumerable<string> Topics(int player) => Ask(player, room => room.roomStatus.topics!);
}
