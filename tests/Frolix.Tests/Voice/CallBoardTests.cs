using Frolix.Devtools.Benches;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Tests.Room;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

/// <summary>A shared canvas in a call, without a room.</summary>
public sealed class CallBoardTests
{
    [Fact]
    public void Callers_see_each_others_strokes_and_latecomers_can_request_all_of_them()
    {
        using var table = new Table();
        Canvas a = new(table, "a"), b = new(table, "b");
        var first = a.Join();
        var second = b.Join();
        Assert.True(table.Wait(first) && table.Wait(second));
        table.Run();

        a.Draw(1);
        table.Run(.3);
        Assert.Empty(b.Strokes);
        table.Run(.4);
        a.Draw(2);
        table.Run(.8);
        Assert.Equal([1, 2], b.Strokes);

        var latecomer = new Canvas(table, "c");
        Assert.True(table.Wait(latecomer.Join()));
        table.Run();
        latecomer.Do(board => board.RequestBucket(latecomer.ConnectedCallers[0]));
        table.Run(1);
        Assert.Empty(latecomer.Strokes); // a disabled canvas sends no strokes

        a.Enabled = true;
        latecomer.Do(board => board.RequestBucket(latecomer.ConnectedCallers[0]));
        table.Run(1);
        Assert.Equal([1, 2], latecomer.Strokes);
    }

    sealed class Canvas : IBoardCanvas
    {
        readonly Seat seat;
        readonly DrawPlayingComponent_Board board;

        public Canvas(Table table, string uid)
        {
            seat = table.AddSeat(uid);
            board = new(new MemoryCallFactory(table.Network), "", this);
            seat.Do(room => room.Object.Parent!.Add(new SceneObject { Components = [board] }));
        }

        public event Action<Drawable.Step>? OnStep;

        public List<int> Strokes { get; } = [];

        public List<int> ConnectedCallers { get; } = [];

        public bool Enabled { get; set; }

        public bool locked { get; set; }

        public Task<bool> Join() => seat.Do(_ => board.Join("board", null, ConnectedCallers.Add));

        public void Do(Action<DrawPlayingComponent_Board> action) => seat.Do(_ => action(board));

        public void Draw(int stroke) => seat.Do(_ => OnStep?.Invoke(new() { stroke = stroke }));

        public void ResetCanvas() => Strokes.Clear();

        public void ReplaySteps(IReadOnlyList<Drawable.Step> steps, bool skipUndo) =>
            Strokes.AddRange(steps.Select(step => step.stroke));

        public void NewStroke() { }

        public void UndoLastStroke() { }

        public void SetPenColour(float r, float g, float b, float a) { }

        public void SetPenWidth(int width) { }
    }
}
