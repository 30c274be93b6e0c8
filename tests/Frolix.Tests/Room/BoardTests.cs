using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Server;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class BoardTests
{
    [Fact]
    public void A_step_is_packed_into_18_bytes_and_damaged_data_is_refused()
    {
        var bucket = new StepBucket
        {
            steps =
            [
                new() { time = 500.7, x = -5, y = 7, x2 = -5, y2 = 300, w = 3, r = 1, g = 0.5f, b = 0.999f, stroke = 2 },
                new() { time = 70_500, stroke = -2 },
            ],
        };
        var bytes = bucket.marshal();
        Assert.Equal(12 + 2 * 18, bytes.Length);

        var read = StepBucket.unmarshal(bytes).steps;
        Assert.Equal(
            (500, 65531, 7, -5, 300, 3, 2),
            (read[0].time, read[0].x, read[0].y, read[0].x2, read[0].y2, read[0].w, read[0].stroke));
        Assert.Equal((1, 127 / 255f, 254 / 255f), (read[0].r, read[0].g, read[0].b));
        Assert.Equal((500 + 4464, -2), (read[1].time, read[1].stroke));

        Assert.Equal(12, new StepBucket().marshal().Length);
        Assert.All(
            new byte[][] { [], [1, 2, 3], bytes[..40], [255, 255, 255, 127, .. bytes[4..]], [255, 255, 255, 255, .. bytes[4..]] },
            damaged => Assert.Throws<InvalidDataException>(() => StepBucket.unmarshal(damaged)));
    }

    /// <summary>Long pauses between buckets are shortened. If the clock is set back, the replay still runs forwards.</summary>
    [Theory]
    [InlineData("0 100|10000 10100", "0 100 3433 3533")]
    [InlineData("0 100||400", "0 100 400")]
    [InlineData("1000 1100|1050 1200", "0 100 100 250")]
    public void Buckets_merge_into_one_replay(string times, string replay)
    {
        var buckets = times.Split('|').Select(Pack).ToList();
        var merged = StepBucket.Merge(null, buckets, 3333)!.steps;
        Assert.Equal(replay, string.Join(' ', merged.Select(step => step.replayTime - merged[0].replayTime)));

        var counts = buckets.Select(bucket => BitConverter.ToInt32(bucket));
        var blocks = buckets.Select(bucket => bucket[4..]);
        Assert.Equal(merged, StepBucket.Merge([.. counts], [.. blocks], 3333)!.steps);
        Assert.Null(StepBucket.Merge(null, [], 3333));

        static byte[] Pack(string bucket)
        {
            var steps = bucket.Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(time => new Drawable.Step { time = double.Parse(time) });
            return new StepBucket { steps = [.. steps] }.marshal();
        }
    }

    [Fact]
    public void Downloads_of_several_boards_are_split()
    {
        var board = new StepBucket { steps = [new() { stroke = 1 }, new(), new()] }.marshal();
        var body = (byte[])[.. "091_1_2_bdx00000042"u8, .. board];
        var (counts, blocks) = WolfRoom.ByteArrayToByteArrayDictionary(body);
        Assert.Equal(3, Assert.Single(counts["1_1_2_bdx"]));
        Assert.Equal(62, Assert.Single(blocks["1_1_2_bdx"]).Length);
        Assert.Equal([3, 0], WolfRoom.ByteArrayToByteArrayList([.. board, .. new byte[12]]).Counts);
        Assert.All(
            new byte[][] { body[..1], body[..5], [.. "zz"u8, .. body], [.. body, 1] },
            damaged => Assert.Throws<InvalidDataException>(() => WolfRoom.ByteArrayToByteArrayDictionary(damaged)));
    }

    [Fact]
    public void A_player_is_told_when_the_server_refuses_more_of_their_drawings()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.draw, "b");
        int refused = 0, seen = 0;
        seats[1].Room.OnPlayerBucketRefused += _ => refused++;
        seats[0].Room.OnPlayerBucket += (_, _) => seen++;

        var bucket = new StepBucket { steps = [.. new Drawable.Step[50_000]] }.marshal();
        var sent = 0;
        while (refused == 0 && sent < 40)
        {
            sent++;
            seats[1].Do(room => room.UploadPlayerBucket("1_1_1_board", bucket));
            table.Run();
        }

        Assert.Equal((1, sent - 1), (refused, seen));
        Assert.NotEqual(0, seen);
    }

    [Fact]
    public void The_others_see_a_drawing_a_little_later_and_latecomers_see_all_of_it()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.draw, "b", "c");
        var drawer = new Board(seats[0]);
        var watcher = new Board(seats[1]);
        var late = new Board(seats[2]);
        drawer.Control.SyncBoard("1_1_1_board", true);
        watcher.Control.SyncBoard("1_1_1_board", false);
        late.Control.SyncBoard("1_1_1_board", false);
        Assert.Equal((true, false, false, true), (drawer.Enabled, drawer.locked, watcher.Enabled, watcher.locked));

        drawer.Draw(1);
        Run(0.3);
        Assert.Empty(watcher.Strokes);
        Run(0.4);
        Assert.Equal([1], watcher.Strokes);

        // The last strokes of a turn are drawn immediately before the board closes.
        drawer.Draw(2);
        drawer.Draw(-1);
        drawer.Control.SyncBoard("1_1_2_board", true);
        Run(1);
        Assert.Equal([1, 2, -1], watcher.Strokes);

        // Steps arrive during a download that already contains them.
        drawer.Control.SyncBoard("1_1_1_board", true);
        drawer.Draw(3);
        var catchingUp = late.Do(control => control.RequestBucket(false));
        drawer.Do(control => control.OnUpdate());
        table.Wait(catchingUp);
        Run(1);
        Assert.Equal([1, 2, -1, 3], late.Strokes);

        // The drawer returns, and can't draw before the earlier strokes have arrived.
        drawer.Control.Close();
        drawer.Control.SyncBoard("1_1_1_board", true);
        var resuming = drawer.Do(control => control.RequestBucket(false));
        Assert.True(drawer.locked);
        table.Wait(resuming);
        Assert.Equal((false, 4), (drawer.locked, drawer.Strokes.Count));

        // A finished drawing is shown completely and ignores later strokes.
        // If the board changes during a download, the new board stays blank.
        table.Wait(watcher.Do(control => control.InitAsStatic("1_1_1_board")));
        drawer.Draw(4);
        Run(1);
        Assert.Equal([1, 2, -1, 3], watcher.Strokes);
        var tooLate = late.Do(control => control.RequestBucket(true));
        late.Control.SyncBoard("1_1_3_board", false);
        table.Wait(tooLate);
        Assert.Empty(late.Strokes);

        void Run(double seconds) => BoardTests.Run(table, seconds, drawer, watcher, late);
    }

    /// <summary>The drawer returns with an empty canvas and draws without waiting.</summary>
    [Fact]
    public void Strokes_drawn_during_a_download_come_after_the_downloaded_strokes()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.draw, "b");
        var drawer = new Board(seats[0]);
        var watcher = new Board(seats[1]);
        drawer.Control.SyncBoard("1_1_1_board", true);
        watcher.Control.SyncBoard("1_1_1_board", false);
        drawer.Draw(1);
        drawer.Draw(2);
        drawer.Control.Close();

        drawer.Control.SyncBoard("1_1_1_board", true);
        var resuming = drawer.Do(control => control.RequestBucket(false));
        drawer.Control.SyncBoard("1_1_1_board", true); // like after every change in the room
        Assert.True(drawer.locked);
        drawer.locked = false; // like a screen that has closed a dialog
        drawer.Draw(1);
        drawer.Draw(-1);
        drawer.Draw(2);
        drawer.Do(control => control.OnUpdate());
        Assert.True(drawer.locked);

        table.Wait(resuming);
        Assert.False(drawer.locked);
        Run(table, 1, drawer, watcher);
        Assert.Equal([1, 2, 3, -3, 4], drawer.Strokes);
        Assert.Equal([1, 2, 3, -3, 4], watcher.Strokes);
    }

    [Fact]
    public void Strokes_drawn_without_a_connection_reach_the_others_later()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.draw, "b");
        var drawer = new Board(seats[0]);
        var watcher = new Board(seats[1]);
        var code = seats[0].Room.ID;
        drawer.Control.SyncBoard("1_1_1_board", true);
        watcher.Control.SyncBoard("1_1_1_board", false);
        drawer.Draw(1);
        Run(table, 1, drawer, watcher);

        table.IsSilent = true; // the connection is lost, but no device has noticed yet
        drawer.Draw(2);
        Run(table, 1, drawer, watcher);

        MemoryNetwork.Break(seats[0].Connection!);
        table.IsSilent = false;
        drawer.Draw(3);
        Run(table, 70, drawer, watcher); // longer than a packed bucket can cover
        drawer.Draw(4);
        Run(table, 1, drawer, watcher);
        Assert.Equal([1], watcher.Strokes);

        Return(strokes: 4);
        Assert.Equal([1, 2, 3, 4], watcher.Strokes);
        Assert.Equal([1, 2, 3, 4], drawer.Strokes);

        // The turn ends before the drawer reconnects.
        MemoryNetwork.Break(seats[0].Connection!);
        drawer.Draw(5);
        drawer.Do(control => control.Close());
        Return(strokes: 5);
        Assert.Equal([1, 2, 3, 4, 5], watcher.Strokes);

        void Return(int strokes)
        {
            seats[0].Do(room => room.Leave());
            Assert.False(table.Wait(seats[0].Do(room => room.JoinGame(GameID.draw, code))).failed);
            for (var i = 0; i < 1000 && watcher.Strokes.Count < strokes; i++)
                Run(table, 0.05, drawer, watcher);
        }
    }

    [Fact]
    public void A_returning_player_sees_the_current_drawing_from_its_first_stroke()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.draw, "b");
        var drawer = new Board(seats[0]);
        var watcher = new Board(seats[1]);
        var code = seats[0].Room.ID;
        watcher.Control.SyncBoard("1_1_1_board", false);

        MemoryNetwork.Break(seats[1].Connection!);
        drawer.Control.SyncBoard("1_1_2_board", true);
        drawer.Draw(1);
        Run(table, 1, drawer, watcher);

        seats[1].Do(room => room.Leave());
        Assert.False(table.Wait(seats[1].Do(room => room.JoinGame(GameID.draw, code))).failed);
        watcher.Control.SyncBoard("1_1_2_board", false);
        drawer.Draw(2);
        Run(table, 1, drawer, watcher);
        Assert.Equal([1, 2], watcher.Strokes);
    }

    static void Run(Table table, double seconds, params Board[] boards)
    {
        for (; seconds > 0.01; seconds -= 0.05)
        {
            table.Run(0.05);
            foreach (var board in boards)
                board.Do(control => control.OnUpdate());
        }
    }

    /// <summary>A canvas that only records the numbers of its strokes.</summary>
    sealed class Board : IBoardCanvas
    {
        readonly Seat seat;

        public Board(Seat seat)
        {
            this.seat = seat;
            Control = new(seat.Room, this);
            seat.Do(room => room.Object.Parent!.Add(new SceneObject { Components = [Control] }));
        }

        public event Action<Drawable.Step>? OnStep;

        public WolfRoom_BoardController Control { get; }
        public List<int> Strokes { get; } = [];
        public bool Enabled { get; set; }
        public bool locked { get; set; }

        public void Draw(int stroke)
        {
            Strokes.Add(stroke);
            seat.Do(_ => OnStep?.Invoke(new() { stroke = stroke }));
        }

        public void Do(Action<WolfRoom_BoardController> action) => seat.Do(_ => action(Control));

        public Task Do(Func<WolfRoom_BoardController, Task> action) => seat.Do(_ => action(Control));

        public void ResetCanvas() => Strokes.Clear();

        public void ReplaySteps(IReadOnlyList<Drawable.Step> steps, bool skipUndo) =>
            Strokes.AddRange(steps.Select(step => step.stroke));

        public void NewStroke() { }

        public void UndoLastStroke() { }

        public void SetPenColour(float r, float g, float b, float a) { }

        public void SetPenWidth(int width) { }
    }
}
