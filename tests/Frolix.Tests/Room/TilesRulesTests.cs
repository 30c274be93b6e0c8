using Frolix.Framework;
using Frolix.Room;
using Frolix.Server;

namespace Frolix.Tests.Room;

/// <summary>
/// Turns of the tile game, which the host checks.
/// Black tiles are 1 to 13, red tiles 14 to 26, and so on. -1 is a joker.
/// </summary>
public class TilesRulesTests
{
    static readonly int[] Run = [10, 11, 12], LowRun = [1, 2, 3];

    [Theory]
    [InlineData(4, 50, -2, 104)]
    [InlineData(5, 90, -4, 156)]
    public void Each_player_gets_fourteen_tiles_and_the_pile_has_the_others(int players, int left, int first, int last)
    {
        using var table = new Table();
        var seats = table.OpenRoom(Wolf.GameID.rummi, [.. Enumerable.Range(1, players - 1).Select(i => $"p{i}")]);
        seats[0].Do(room => room.StartGame());
        table.Run();
        var status = seats[^1].Room.roomStatus;
        Assert.Equal((Wolf.StateID.rummi_play_card, 1, left), (status.state, status.turn, status.rummiPile!.Count));
        Assert.Equal(Enumerable.Repeat(14, players), status.rummiHands_current!.Values.Select(hand => hand.Count));
        Assert.Equal(
            Enumerable.Range(first, last - first + 1).Where(id => id != 0),
            status.rummiPile.Concat(status.rummiHands_current.Values.SelectMany(hand => hand)).Order());
    }

    /// <summary>Red 1 to 3 are on the board. Each case has the tiles that a player adds, and whether the turn counts.</summary>
    [Theory]
    [InlineData(false, "10 11 12", 5, true)]
    [InlineData(false, "1 2 3", 5, false)]
    [InlineData(false, "17", 5, false)]
    [InlineData(true, "17", 5, true)]
    [InlineData(true, "1 2 3", 7, true)]
    [InlineData(true, "10 11", 7, false)]
    [InlineData(true, "", 7, false)]
    public void A_turn_counts_or_is_undone_and_costs_a_tile(bool hasBrokenIce, string tiles, int x, bool counts)
    {
        using var table = new Table();
        var (a, b) = Start(table, [1, 2, 3, 10, 11, 12, 17, 40], hasBrokenIce);
        int[] addedTiles = [.. tiles.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse)];

        var player = Player(a, b);
        // Red 4 continues the row on the board.
        var y = addedTiles is [17] ? 4 : 3;
        Send(player, Wolf.PlayerActionID.rummi_update, addedTiles, x, y);
        Send(player, Wolf.PlayerActionID.rummi_submit, addedTiles, x, y);
        table.Run(.5);
        if (!counts)
        {
            Assert.Equal(1, a.Room.roomStatus.turn);
            player.Do(room => room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass));
        }
        table.Run(1.5);

        foreach (var status in new[] { a.Room.roomStatus, b.Room.roomStatus })
        {
            Assert.Equal(2, status.turn);
            Assert.Equal(counts ? 3 + addedTiles.Length : 3, status.rummiBoard_current!.tiles.Count);
            Assert.Equal(counts ? 8 - addedTiles.Length : 9, status.rummiHands_current![1].Count);
            Assert.Equal(counts ? addedTiles : [], status.rummiBoard_current.highlighted ?? []);
        }
    }

    /// <summary>The board comes from another device, so it may contain anything.</summary>
    [Fact]
    public void Tiles_are_neither_lost_nor_made_up()
    {
        using var table = new Table();
        var (a, b) = Start(table, [1, 2, 3, 10, 11, 12], true);
        var player = Player(a, b);
        var before = Json.Write(a.Room.roomStatus.rummiBoard_current!);

        Action<RummiBoardData, List<int>>[] spoilers =
        [
            (board, _) => board.tiles.RemoveAt(0),
            (board, hand) => board.tiles[0].id = 60,
            (_, hand) => hand.Clear(),
            (_, hand) => hand.Add(1),
            (board, hand) => { hand.Add(board.tiles[0].id); board.tiles.RemoveAt(0); },
            (board, _) => board.tiles[0].x = board.tiles[1].x,
            (board, _) => board.tiles[0].y = 7,
            (board, _) => board.maxY = 1_000_000_000,
        ];
        foreach (var spoil in spoilers)
        {
            player.Do(room =>
            {
                var board = ObjectCopier.Clone(room.roomStatus.rummiBoard_current!);
                var hand = room.roomStatus.rummiHands_current![1].ToList();
                spoil(board, hand);
                room.SetSelfPlayerAction(new Wolf.PlayerAction
                {
                    id = Wolf.PlayerActionID.rummi_update,
                    rummi_board = board, rummi_hand = hand,
                });
            });
            table.Run(.2);
            Assert.Equal(before, Json.Write(a.Room.roomStatus.rummiBoard_current!));
            Assert.Equal([1, 2, 3, 10, 11, 12], a.Room.roomStatus.rummiHands_current![1]);
        }

        Send(player == a ? b : a, Wolf.PlayerActionID.rummi_pass, [], 7, 3);
        table.Run(1.5);
        Assert.Equal(1, a.Room.roomStatus.turn);
    }

    /// <summary>If the pile is empty, an invalid turn ends the game, but no player wins it.</summary>
    [Fact]
    public void Throwing_all_tiles_on_the_table_wins_nothing()
    {
        using var table = new Table();
        var (a, b) = Start(table, Run, false);
        a.Do(room => room.roomStatus.rummiPile!.Clear());
        Send(Player(a, b), Wolf.PlayerActionID.rummi_update, [10, 12], 7, 2);
        table.Run(.2);
        Player(a, b).Do(room => room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass));
        table.Run(.5);
        Assert.Equal((Wolf.StatusID.rummi_end, 3), (b.Room.roomStatus.status, b.Room.roomStatus.rummiBoard_current!.tiles.Count));
        Assert.Equal(Run, b.Room.roomStatus.rummiHands_current![1]);
    }

    [Fact]
    public void The_last_tile_ends_the_game_at_once()
    {
        using var table = new Table();
        var (a, b) = Start(table, Run, false);
        Send(Player(a, b), Wolf.PlayerActionID.rummi_update, Run, 7, 2);
        table.Run(.5);
        Assert.Equal(Wolf.StatusID.rummi_end, b.Room.roomStatus.status);
        Assert.Equal(
            (0, 1),
            (b.Room.roomStatus.rummiHands_current![1].Count, b.Room.d_playerInfos.Values.Count(info => info.rummi_iceBroke)));
    }

    /// <summary>
    /// With a time limit, a turn ends when the time is up.
    /// The others wait half a minute for an absent player, and only a moment for a player who has left on purpose.
    /// </summary>
    [Theory]
    [InlineData(30_000, false, 36, 39.0)]
    [InlineData(-1, false, 300, null)]
    [InlineData(-1, true, 29, 33.0)]
    [InlineData(120_000, true, 29, 33.0)]
    [InlineData(-1, true, 2, 6.0, true)]
    public void A_turn_ends_automatically(int limit, bool leaves, double before, double? after, bool onPurpose = false)
    {
        using var table = new Table();
        var (a, b) = Start(table, LowRun, true, limit);
        // The other player has to leave, not the host. So the host's turn is skipped.
        if (Player(a, b) == a)
        {
            a.Do(room => room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass));
            table.Run(1.2);
            if (!leaves && limit != -1)
            {
                before -= 5;
                after -= 5;
            }
        }

        var turn = a.Room.roomStatus.turn;
        if (leaves)
        {
            b.Do(room =>
            {
                if (onPurpose)
                    room.SetTakesPart(false);
                room.Leave();
            });
        }

        table.Run(before);
        Assert.Equal(turn, a.Room.roomStatus.turn);
        if (after is not { } end)
            return;
        table.Run(end - before);
        Assert.NotEqual(turn, a.Room.roomStatus.turn);
    }

    [Fact]
    public void After_one_long_wait_an_absent_player_is_skipped_quickly_until_they_return()
    {
        using var table = new Table();
        var (a, b) = Start(table, LowRun, true);
        var id = a.Room.ID;
        b.Do(room => room.Leave());
        Skip(33);
        Skip(6);

        Assert.False(table.Wait(b.Do(room => room.JoinGame(Wolf.GameID.rummi, id))).failed);
        b.Do(room => room.ClaimSeat());
        a.Do(room => room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass));
        table.Run(20);
        Assert.Equal(b.Room.self_pid, a.Room.roomStatus.turn);

        void Skip(double seconds)
        {
            if (Player(a, b) == a)
                a.Do(room => room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass));
            table.Run(1.2 + seconds);
            Assert.Equal(a.Room.self_pid, a.Room.roomStatus.turn);
        }
    }

    /// <summary>
    /// There is no host for a moment, so no device handles the player's moves.
    /// The player's device has to send them again.
    /// </summary>
    [Fact]
    public void A_turn_continues_if_the_host_disconnects()
    {
        using var table = new Table();
        var (a, b) = Start(table, [1, .. Run], false);
        if (Player(a, b) == a)
        {
            a.Do(room => room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass));
            table.Run(1.2);
        }

        var seat = b.Room.self_pid;
        var run = b.Room.roomStatus.rummiHands_current![seat][1..];
        MemoryNetwork.Break(a.Connection!);
        Send(b, Wolf.PlayerActionID.rummi_update, run, 7, 2);
        Send(b, Wolf.PlayerActionID.rummi_submit, run, 7, 2);
        table.Run(3);
        Assert.True(b.Room.isHost);
        Assert.Equal(
            (6, 1),
            (b.Room.roomStatus.rummiBoard_current!.tiles.Count, b.Room.roomStatus.rummiHands_current![seat].Count));
    }

    /// <summary>
    /// Starts a game for two.
    /// Red 1 to 3 are on the board, and both players have this hand, the second one with the copies of the tiles.
    /// </summary>
    static (Seat A, Seat B) Start(Table table, int[] hand, bool hasBrokenIce, int limit = -1)
    {
        var seats = table.OpenRoom(Wolf.GameID.rummi, "b");
        seats[0].Start(settings => settings.rummi_turn_time = limit);
        seats[0].Do(room =>
        {
            var status = room.roomStatus;
            var tiles = Enumerable.Range(0, 3).Select(i => new RummiTileData { id = 14 + i, x = 2 + i, y = 4 });
            RummiBoardData board = new() { tiles = [.. tiles] };
            status.rummiHands_current = new() { [1] = [.. hand], [2] = [.. hand.Select(id => id + 52)] };
            status.rummiBoard_current = board;
            status.rummiBoard_prev = ObjectCopier.Clone(board);
            status.rummiHands_prev = ObjectCopier.Clone(status.rummiHands_current);

            foreach (var info in room.d_playerInfos.Values)
            {
                info.rummi_iceBroke = hasBrokenIce;
                room.UploadPlayerInfo(info);
            }
        });
        table.Run();
        return (seats[0], seats[1]);
    }

    static Seat Player(Seat a, Seat b) => a.Room.self_pid == a.Room.roomStatus.turn ? a : b;

    /// <summary>Puts these tiles side by side on the board as it was at the beginning of the turn.</summary>
    static void Send(Seat seat, Wolf.PlayerActionID id, IEnumerable<int> tiles, int x, int y) => seat.Do(room =>
    {
        var status = room.roomStatus;
        var board = ObjectCopier.Clone(status.rummiBoard_prev!);
        var hand = status.rummiHands_prev![room.self_pid].ToList();
        foreach (var tile in tiles)
        {
            board.tiles.Add(new() { id = tile, x = x++, y = y });
            hand.Remove(tile);
        }
        room.SetSelfPlayerAction(new Wolf.PlayerAction { id = id, confirmed = true, rummi_board = board, rummi_hand = hand });
    });
}
