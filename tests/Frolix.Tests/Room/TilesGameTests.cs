using Frolix.Framework;
using Frolix.Games.Tiles;
using Frolix.Room;
using Frolix.Server;
using static Frolix.Games.Tiles.Rummi;

namespace Frolix.Tests.Room;

/// <summary>Whole games in which players put down all tiles that they can, while hosts disconnect and return.</summary>
public class TilesGameTests
{
    [Theory]
    [InlineData(2, 1ul)]
    [InlineData(4, 3ul)]
    [InlineData(6, 4ul)]
    public void Games_are_played_to_the_end(int players, ulong seed)
    {
        using var table = new Table();
        JUtils.Random.Seed(seed);
        var seats = table.OpenRoom(Wolf.GameID.rummi, [.. Enumerable.Range(1, players - 1).Select(i => $"p{i}")]);
        seats[0].Start(settings => settings.rummi_turn_time = -1);
        table.Run();
        var id = seats[0].Room.ID;
        var all = Tiles(seats[0]);

        for (var turn = 1; seats[0].Room.roomStatus.status == Wolf.StatusID.playing; turn++)
        {
            Assert.True(turn < 600, "nobody wins");
            var seat = seats.Single(s => s.Room.self_pid == s.Room.roomStatus.turn);
            var before = seat.Room.roomStatus.day;
            if (turn % 7 == 0)
                Reconnect(seats.First(s => s.Room.isHost));
            Play(seat);

            for (var waited = 0;
                seat.Room.roomStatus.status == Wolf.StatusID.playing && seat.Room.roomStatus.day == before;
                waited++)
            {
                Assert.True(waited < 50, "the turn doesn't end");
                table.Run(.2);
            }
            table.Run(.1);

            Assert.All(seats, s =>
            {
                Assert.Equal(
                    Json.Write(seats[0].Room.roomStatus.rummiBoard_current!),
                    Json.Write(s.Room.roomStatus.rummiBoard_current!));
                Assert.Equal(all, Tiles(s));
                Assert.True(IsBoardValid(s.Room.roomStatus.rummiBoard_current!, out _));
            });
        }
        Assert.All(seats, s => Assert.Equal(Wolf.StatusID.rummi_end, s.Room.roomStatus.status));

        void Reconnect(Seat host)
        {
            MemoryNetwork.Break(host.Connection!);
            table.Run(1);
            Assert.False(table.Wait(host.Do(room => room.JoinGame(Wolf.GameID.rummi, id))).failed);
            table.Run();
        }
    }

    /// <summary>All tiles of the game: in the pile, in the hands and on the board.</summary>
    static IEnumerable<int> Tiles(Seat seat)
    {
        var status = seat.Room.roomStatus;
        return status.rummiPile!
            .Concat(status.rummiHands_current!.Values.SelectMany(hand => hand ?? []))
            .Concat(status.rummiBoard_current!.IDs())
            .Order()
            .ToArray();
    }

    /// <summary>Puts down the sets in the hand, and then single tiles that fit the sets on the board.</summary>
    static void Play(Seat seat) => seat.Do(room =>
    {
        var board = ObjectCopier.Clone(room.roomStatus.rummiBoard_current!);
        var hand = room.roomStatus.rummiHands_current![room.self_pid].ToList();
        var rack = new RummiSlots();
        foreach (var sort in new Action[] { rack.SortBySequence, rack.SortByStack })
        {
            rack.Reset(hand);
            sort();
            foreach (var set in Sets(rack.Slots))
                Put(set);
        }

        if (room.selfPlayerInfo.rummi_iceBroke)
            foreach (var id in hand.ToArray())
                foreach (var set in ToSets(ToRows(board)))
                    foreach (var x in new[] { set.lastX + 1, set.x - 1, set.x + set.length / 2 })
                        if (hand.Contains(id))
                            Try(id, x, set.y);

        var playedTiles = room.roomStatus.rummiHands_prev![room.self_pid].Except(hand).ToArray();
        if (playedTiles.Length == 0 || !room.selfPlayerInfo.rummi_iceBroke && !IsWorthFirstMeld(board, playedTiles))
        {
            room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass);
        }
        else
        {
            room.SetSelfPlayerAction(new Wolf.PlayerAction
            {
                id = Wolf.PlayerActionID.rummi_submit,
                rummi_board = board, rummi_hand = hand,
            });
        }

        void Put(List<int> set)
        {
            // The first tile goes to a free cell, and each further tile next to the last one.
            var after = ObjectCopier.Clone(board);
            foreach (var id in set)
            {
                var last = id == set[0] ? null : after.Get(set[set.IndexOf(id) - 1]);
                var x = last?.x + 1 ?? after.maxX;
                var y = last?.y ?? after.minY + JUtils.Random.Next(0, after.height);
                BoardOp(after, id, x, y, out _);
            }
            if (!IsBoardValid(after, out _))
                return;

            var played = set.Concat(room.roomStatus.rummiHands_prev![room.self_pid].Except(hand)).ToArray();
            if (!room.selfPlayerInfo.rummi_iceBroke && !IsInitialMeld(after, played))
                return;
            board = after;
            hand.RemoveAll(set.Contains);
        }

        void Try(int id, int x, int y)
        {
            var after = ObjectCopier.Clone(board);
            if (BoardOp(after, id, Math.Clamp(x, after.minX, after.maxX), y, out _).Length > 0 || !IsBoardValid(after, out _))
                return;
            board = after;
            hand.Remove(id);
        }
    });

    static IEnumerable<List<int>> Sets(IEnumerable<int> slots)
    {
        List<int> set = [];
        foreach (var id in slots)
        {
            if (id != 0)
            {
                set.Add(id);
            }
            else
            {
                if (set.Count >= 3 && TypeOfSet(set) != RummiSetType.INVALID)
                    yield return set;
                set = [];
            }
        }
    }
}
