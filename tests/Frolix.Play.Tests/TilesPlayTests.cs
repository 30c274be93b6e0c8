using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Tiles;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Three players play Rummy with invalid turns, a moved joker and a lost host.</summary>
public sealed class TilesPlayTests() : OnlinePlay(sample: "RM_Main/start")
{
    const string Draw = "Draw a tile", Done = "Done";

    /// <summary>The colours are 0 to 3. The test deals only the first copy of each tile.</summary>
    static int TileId(int colour, int value) => colour * 13 + value;

    [Fact]
    public void A_game_can_be_played_to_its_last_tile()
    {
        const int black = 0, red = 1, blue = 2, yellow = 3, joker = -1;
        var room = GatherInSettings();
        players.Run(1);
        players[0].Tap(players[0].Scene.Root.Tree().OfType<Label>().Single(label => label.Text == "30 s").WorldPosition);
        players.WaitUntil(() => Sees(1, "30 s") && Sees(2, "30 s"));
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Enumerable.Range(0, 3).Count(player => Sees(player, Draw)) == 1);

        Deal(new()
        {
            [1] = [TileId(black, 10), TileId(black, 11), TileId(black, 12), TileId(red, 12), TileId(blue, 1)],
            [2] = [TileId(blue, 10), TileId(blue, 11), TileId(blue, 12), TileId(yellow, 5)],
            [3] = [TileId(red, 10), TileId(red, 11), joker, TileId(red, 13)],
        });
        players.Run(2);

        // The first turn must be worth thirty points. Otherwise the app doesn't send it.
        var first = CurrentPlayer();
        PutTile(first, TileId(black, 10), 3, 4);
        PutTile(first, TileId(black, 11), 4, 4);
        Tap(first, Done);
        players.WaitUntil(() => Texts(first).Any(text => text.StartsWith("Every set needs", StringComparison.Ordinal)));
        PutTile(first, TileId(black, 12), 5, 4);
        Tap(first, Done);
        WaitForNextTurn(first);

        // If the time runs out, the moved tiles return to the hand and the player draws a tile.
        var second = CurrentPlayer();
        PutTile(second, TileId(blue, 10), 3, 2);
        players.WaitUntil(() => Enumerable.Range(0, 3).All(player => Board(player).Count == 4));
        // The room marks the third player as gone, although that player is connected.
        var returningUid = Uid(3 - first - second);
        players.Do(0, () => user.room.SetPlayerLeft(returningUid, true));
        WaitForNextTurn(second, 45);
        Assert.True(Sees(second, "Time's up, so you've drawn a tile."));
        Assert.Equal((3, 5), (Board(0).Count, Hand(second, 2).Count));
        Assert.False(Ask(0, room => room.Player(returningUid).left));

        var third = CurrentPlayer();
        PutTile(third, TileId(red, 10), 3, 2);
        PutTile(third, TileId(red, 11), 4, 2);
        PutTile(third, joker, 5, 2);
        Tap(third, Done);
        WaitForNextTurn(third);

        // The right tile replaces the joker, which can then be used elsewhere.
        Assert.Equal(first, CurrentPlayer());
        PutTile(first, TileId(red, 12), 5, 2);
        PutTile(first, joker, 2, 4);
        PutTile(first, TileId(blue, 1), 9, 1);
        // Tiles from the player's own hand can be taken back.
        Drag(first, TilePosition(first, TileId(blue, 1)), RackPosition(first));
        if (first != 0)
            DisconnectHost(room);
        Tap(first, Done);
        WaitForNextTurn(first);
        Assert.Equal(7, Board(0).Count);

        Assert.Equal(second, CurrentPlayer());
        PutTile(second, TileId(blue, 10), 8, 3);
        PutTile(second, TileId(blue, 11), 9, 3);
        if (first == 0)
            DisconnectHost(room);
        PutTile(second, TileId(blue, 12), 10, 3);
        Tap(second, Done);
        WaitForNextTurn(second);

        // The last tile ends the game immediately, even for a player whose computer is asleep.
        Assert.Equal(third, CurrentPlayer());
        players[second].Platform.ReportSleep(true);
        players.Run(2);
        var (_, x, y) = Board(third).Single(tile => tile.Id == TileId(red, 12));
        PutTile(third, TileId(red, 13), x + 1, y);
        players.WaitUntil(() => Sees(third, "All tiles counted"));
        players[second].Platform.ReportSleep(false);
        players.WaitUntil(() => Enumerable.Range(0, 3).All(player =>
            Sees(player, "All tiles counted") && Sees(player, "−1") && Sees(player, "Winner")));
        AssertSameTables();
        for (var player = 0; player < 3; player++)
            Assert.Contains("rummi", players.Ask(player, () => Preferences.GetString("history_entries")), StringComparison.Ordinal);

        // The next game uses the same screens.
        for (var player = 0; player < 3; player++)
            Tap(player, "common_btn_again");
        var host = Enumerable.Range(0, 3).Single(player => Ask(player, room => room.isHost));
        Tap(host, Next);
        Tap(host, "RoomSetting_btn_start");
        players.WaitUntil(() => CurrentPlayer() >= 0);
        players.Run(3);
        for (var player = 0; player < 3; player++)
        {
            var tiles = players[player].Scene.Root.Tree().OfType<RummiTileInstance>();
            Assert.Equal(14, tiles.Select(tile => tile.WorldPosition).Distinct().Count());
        }
    }

    [Fact]
    public void A_player_learns_that_all_others_are_away()
    {
        const string alone = "Nobody else is here right now";
        var room = GatherInSettings();
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => CurrentPlayer() >= 0);
        players.Run(3);
        for (var player = 1; player < 3; player++)
        {
            Assert.False(Sees(0, alone));
            players[player].Press(Key.Escape);
            Tap(player, "common_btn_leave");
        }
        players.WaitUntil(() => Sees(0, alone));

        players.Do(1, () => user.menu.ChooseGame(Wolf.GameID.rummi));
        Tap(1, "Main_btn_join");
        players[1].Type(room);
        players[1].Press(Key.Enter);
        players.WaitUntil(() => Sees(1, "Tiles left") && !Sees(0, alone));
    }

    [Fact]
    public void Players_who_sleep_through_the_end_or_restart_the_app_still_find_the_result()
    {
        players.KeepRooms();
        players.Do(1, () => user.regions.SaveLocale("hk"));
        GatherInSettings();
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => CurrentPlayer() >= 0);
        players.Run(3);

        players[2].Platform.ReportSleep(true);
        players.Do(0, () => user.room.EarlyEndGame());
        players.WaitUntil(() => Sees(0, "All tiles counted") && Sees(1, "All tiles counted"));
        players.Run(1);
        players.Stop(1);
        players.Start(1);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, "All tiles counted") && Sees(1, "Winner"));
        players.Run(1);
        Assert.True(CanSpeak(1));

        Tap(0, "common_btn_again");
        players.WaitUntil(() => Sees(0, Next));
        // A message would reach no player any more.
        Assert.False(CanSpeak(1));

        players[2].Platform.ReportSleep(false);
        players.WaitUntil(() => Sees(2, "All tiles counted") && Sees(2, "Winner"));
        // The fanfare was long ago.
        Assert.DoesNotContain(players[2].PlayingSounds(), sound => sound.Contains("rmWin", StringComparison.Ordinal));
        Assert.All((string[])["P0", "P1", "P2"], name => Assert.True(Sees(2, name)));
        players.Do(2, () =>
        {
            var game = user.data.GetHistoryData(user.data.GetHistoryEntries().Single().id)!;
            Assert.Equal(["P0", "P1", "P2"], Enumerable.Range(1, 3).Select(seat => game.PlayerProfile(game.UID(seat)).name).Order());
        });
        Tap(2, "common_btn_again");
        players.WaitUntil(() => Sees(2, "Not yet"));

        // The result stays open without the server.
        players.Network.KillServer();
        players.Run(60, frameTime: .05);
        Assert.True(Sees(1, "All tiles counted"));
        Tap(1, "common_btn_again");
        players.RestartServer(0);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, Ready));
    }

    /// <summary>Brings all players to the settings of a room. Returns its code.</summary>
    string GatherInSettings()
    {
        var room = HostRoom(0);
        Join(1, room);
        Join(2, room);
        for (var player = 0; player < 3; player++)
            Tap(player, Ready);
        Tap(0, Next);
        return room;
    }

    bool CanSpeak(int player) =>
        players[player].Scene.Root.ActiveTree().OfType<IconButton>().Any(button => button.Icon == "chat");

    /// <summary>
    /// The host loses the connection during a turn.
    /// Another player becomes the host, and the old one returns as a guest.
    /// </summary>
    void DisconnectHost(string room)
    {
        Disconnect(0, room);
        players.WaitUntil(() => Ask(1, room => room.isHost) || Ask(2, room => room.isHost));
        players.WaitUntil(() => Ask(0, room => room.connected) && Board(0).Count > 0, 20);
        players.Run(2);
        AssertSameTables();
    }

    /// <summary>Gives the players these tiles, as if they had been dealt.</summary>
    void Deal(Dictionary<int, List<int>> hands) => players.Do(0, () =>
    {
        var status = user.room.roomStatus;
        status.rummiHands_current = hands;
        status.rummiHands_prev = hands.ToDictionary(hand => hand.Key, hand => hand.Value.ToList());
        status.rummiPile = [.. Enumerable.Range(60, 20)];
        user.room.UploadRoomStatus(status);
    });

    int CurrentPlayer() => Enumerable.Range(0, 3).FirstOrDefault(player =>
        (Sees(player, Draw) || Sees(player, Done)) && Ask(player, room => room.self_pid == room.roomStatus.turn), -1);

    void WaitForNextTurn(int lastPlayer, double maxSeconds = 10)
    {
        players.WaitUntil(() => CurrentPlayer() is >= 0 and var player && player != lastPlayer, maxSeconds);
        players.Run(.5);
        AssertSameTables();
    }

    /// <summary>Checks that all players see the same tiles in the same places, and that no tile is missing.</summary>
    void AssertSameTables()
    {
        for (var player = 1; player < 3; player++)
        {
            Assert.Equal(Board(0).Order(), Board(player).Order());
            foreach (var (id, _, _) in Board(0))
                Assert.True(Vector2.Distance(TilePosition(0, id), TilePosition(player, id)) < 1, $"{id} lies elsewhere for {player}");
        }
        var inHands = Enumerable.Range(1, 3).SelectMany(seat => Hand(0, seat));
        Assert.Equal(13, Board(0).Select(tile => tile.Id).Concat(inHands).Distinct().Count(id => id < 60));
    }

    List<(int Id, int X, int Y)> Board(int player) =>
        Ask(player, room => room.roomStatus.rummiBoard_current?.tiles.ConvertAll(tile => (tile.id, tile.x, tile.y)) ?? []);

    List<int> Hand(int player, int seat) => Ask(player, room => room.roomStatus.rummiHands_current![seat]);

    void PutTile(int player, int id, int x, int y)
    {
        var board = Find<RummiBoard>(player);
        Drag(player, TilePosition(player, id), board.ToWorld(board.PositionOf(x, y)));
        Assert.Contains(Board(player), tile => tile.Id == id);
    }

    void Drag(int player, Vector2 from, Vector2 to)
    {
        players[player].Drag(from, to);
        players.Run(.4);
    }

    Vector2 TilePosition(int player, int id) =>
        players[player].Scene.Root.Tree().OfType<RummiTileInstance>().First(tile => tile.id == id).WorldPosition;

    Vector2 RackPosition(int player) => Find<RummiRack>(player).WorldPosition + new Vector2(100, -50);

    T Find<T>(int player) => players[player].Scene.Root.Tree().OfType<T>().First();

    IReadOnlyList<string> Texts(int player) => players[player].Texts();
}
