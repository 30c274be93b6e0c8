using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Tiles;
using Frolix.Room;

namespace Frolix.Devtools.Samples;

/// <summary>Rummy, from the entry to the last tile.</summary>
static class TilesSamples
{
    // Rows from the top. A tile is a colour (K, R, B, Y) and a number, J is a joker, and a point is a free cell.
    // An apostrophe marks the second copy of a tile.
    static readonly string[] SmallBoard = ["K4 K5 K6 . R9 B9 Y9", "", "", ""];
    static readonly string[] MediumBoard = ["K1 K2 K3 . R4 R5 R6 R7", "B9 R9 Y9 . K10 K11 K12 K13", "Y1 Y2 Y3 Y4 Y5 . J B7 B8", "B11 Y11 K11'"];
    static readonly string[] InvalidBoard = ["K4 K5 K6 . R9 B9 Y9", "R2 R3 . K9 K10 B11", "", ""];

    /// <summary>All tiles except the jokers.</summary>
    static readonly string[] FullBoard = [.. Enumerable.Range(0, 7).Select(FullRow)];

    static string FullRow(int row)
    {
        var run = Run("KRBYKRB"[row], 1, 13, isCopy: row > 3);
        return row < 3 ? $"{run} . {Run('Y', 1 + 4 * row, 4, isCopy: true)}" : run;
    }

    static string Run(char colour, int first, int count, bool isCopy) =>
        string.Join(' ', Enumerable.Range(first, count).Select(i => $"{colour}{i}{(isCopy ? "'" : "")}"));

    public static IEnumerable<Sample> All =>
    [
        new("RM_Main/start", () => user.menu.ChooseGame(Wolf.GameID.rummi)),
        new("RM_Lobby/3-players", () => SampleRoom.Open(Wolf.GameID.rummi, 2, room =>
        {
            room.ChangeGuest(0, player => player.ready = true);
            user.menu.Refresh();
        })),
        new("RM_Setting/host", () => Setting(true)),
        new("RM_Setting/guest", () => Setting(false)),
        new("RM_Playing/start", () => Play(2)),
        new("RM_Playing/middle", () => Play(3, MediumBoard, hand: 11)),
        new("RM_Playing/placed", () => Play(3, MediumBoard, hand: 11, then: _ => DragTileToBoard())),
        new("RM_Playing/wrong", () => Play(1, InvalidBoard, then: _ =>
        {
            DragTileToBoard();
            new Sequence(null).Wait(.5).Call(() => ButtonTapper.Tap("RM_Playing_btn_submit"));
        })),
        new("RM_Playing/crowded", () => Play(4, FullBoard, hand: 17, limit: -1)),
        new("RM_Playing/others-turn", () => Play(3, MediumBoard, turn: 2)),
        new("RM_Playing/alone", () => Play(2, MediumBoard, turn: 2, then: sample =>
        {
            for (var guest = 0; guest < 2; guest++)
                sample.ChangeGuest(guest, player => player.left = true);
        })),
        new("RM_Playing/no-tiles-left", () => Play(3, MediumBoard, then: _ =>
        {
            user.room.roomStatus.rummiPile!.Clear();
            user.room.UploadRoomStatus(user.room.roomStatus);
            new Sequence(null).Wait(.3).Call(() => ButtonTapper.Tap("RM_Playing_btn_end"));
        })),
        new("RM_Playing/say-something", () => Play(3, SmallBoard, turn: 3, then: _ => ButtonTapper.Tap("RM_Playing_btn_msg"))),
        new("RM_Playing/said", () => Play(3, SmallBoard, turn: 3, then: _ => user.room.UploadSelfPlayerEvent(user.loc("rm_msg_hk_4"), 0))),
        new("RM_Playing/paused", () => Play(2, SmallBoard, then: _ => user.room.SetGamePause(true))),
        new("RM_Playing/leaving", () => Play(2, SmallBoard, then: _ => Platform.Current.Input.Back())),
        new("RM_Playing/result", () => Play(3, MediumBoard, hand: 0, then: _ => End())),
        new("RM_Playing/result-tie", () => Play(4, MediumBoard, then: _ =>
        {
            // The second copy of a tile has the same points.
            var hands = user.room.roomStatus.rummiHands_current!;
            hands[2] = hands[2][..3];
            hands[3] = [.. hands[2].Select(id => id > 52 ? id - 52 : id + 52)];
            End();
        })),
        new("RM_Playing/result-6-players", () => Play(5, MediumBoard, hand: 24, then: _ => End())),
        new("RM_History/game", () => SampleRoom.Open(Wolf.GameID.rummi, 3, _ =>
        {
            Deal(MediumBoard, 3, 1, 60_000);
            user.menu.ShowHistory(user.data.CreateHistoryEntryFromRoom(), Wolf.GameID.rummi);
        })),
    ];

    static void Setting(bool isHost) => SampleRoom.Open(Wolf.GameID.rummi, 3, _ =>
    {
        var room = user.room;
        room.settings.rummi_turn_time = 60_000;
        room.UploadSettings(room.settings);
        room.ToSettings();
        if (!isHost)
            room.TransferHost(SampleRoom.Uid(0));
        user.menu.Refresh();
    });

    /// <param name="board">The tiles on the board. Null for a new game.</param>
    /// <param name="hand">The number of tiles that the player has.</param>
    static void Play(
        int others, string[]? board = null, int turn = 1, int hand = 14, int limit = 60_000,
        Action<SampleRoom>? then = null) =>
        SampleRoom.Open(Wolf.GameID.rummi, others, sample =>
        {
            // Quick messages exist only in some regions.
            user.data.locale = "hk";
            Deal(board, hand, turn, limit);
            user.menu.Refresh();
            if (then != null)
                user.menu.AfterTweening(() => new Sequence(null).Wait(.3).Call(() => then(sample)));
        });

    static void Deal(string[]? board, int hand, int turn, int limit)
    {
        var room = user.room;
        room.settings.rummi_turn_time = limit;
        room.UploadSettings(room.settings);
        SampleRoom.StartGame();

        var status = room.roomStatus;
        // Gives the first seat to the user.
        var first = room.d_playerInfos.Values.First(info => info.pid == 1);
        (first.pid, room.selfPlayerInfo.pid) = (room.self_pid, 1);

        if (board != null)
        {
            var table = ParseBoard(board);
            var tiles = room.d_playerInfos.Count < 5 ? 104 : 156;
            List<int> pile = [.. Enumerable.Range(1, tiles).Except(table.IDs()).OrderBy(id => id * 37 % 157), -2];
            foreach (var seat in status.rummiHands_current!.Keys)
            {
                var count = Math.Min(pile.Count, seat == 1 ? hand : 3 + seat * 5 % 11);
                status.rummiHands_current[seat] = pile[..count];
                pile.RemoveRange(0, count);
            }
            status.rummiBoard_current = table;
            status.rummiPile = pile;
            status.rummiBoard_prev = ObjectCopier.Clone(table);
            status.rummiHands_prev = ObjectCopier.Clone(status.rummiHands_current);
            status.day = 9;
            room.selfPlayerInfo.rummi_iceBroke = true;
        }

        status.turn = turn;
        new GameDirector(room).Enter(Wolf.StateID.rummi_play_card);
    }

    static RummiBoardData ParseBoard(string[] rows)
    {
        var board = new RummiBoardData();
        if (rows.Length > 4)
            (board.minX, board.maxX, board.minY, board.maxY) = (-1, 17, 0, 6);
        foreach (var (row, text) in rows.Index())
            foreach (var (column, tile) in text.Split(' ').Index())
                if (tile is not ("." or ""))
                    board.tiles.Add(new() { id = ParseTile(tile), x = board.minX + column, y = board.maxY - row });
        board.highlighted = rows.Length == 4 ? [.. board.tiles.TakeLast(3).Select(tile => tile.id)] : null;
        return board;
    }

    static int ParseTile(string tile)
    {
        if (tile == "J")
            return -1;
        var colour = "KRBY".IndexOf(tile[0], StringComparison.Ordinal);
        var number = int.Parse(tile[1..].TrimEnd('\''), CultureInfo.InvariantCulture);
        var isCopy = tile.EndsWith('\'');
        return colour * 13 + number + (isCopy ? 52 : 0);
    }

    /// <summary>Drags the first tile of the user's hand to the board.</summary>
    static void DragTileToBoard()
    {
        var tiles = Platform.Current.Scene.Root.Tree().OfType<RummiTileInstance>().ToArray();
        var own = tiles.First(tile => tile.id == user.room.roomStatus.rummiHands_current![1][0]);
        var board = Platform.Current.Scene.Root.Tree().OfType<RummiBoard>().Single();
        var input = Platform.Current.Input;
        input.PointerDown(own.WorldPosition);
        input.PointerMoved(board.ToWorld(board.PositionOf(11, 1)));
        input.PointerUp(board.ToWorld(board.PositionOf(11, 1)));
    }

    static void End() => new GameDirector(user.room).Enter(Wolf.StateID.rummi_end);
}
