using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Tests.Framework;

namespace Frolix.Tests.Games;

public sealed class SeatGridTests
{
    [Fact]
    public void The_free_seat_has_the_right_position_in_the_next_room()
    {
        using var emptyStage = new EmptyStage();
        var grid = new SeatGrid(() => { });
        var view = emptyStage.Show(new Panel { Width = 1500, Height = 800, Children = [grid] });
        var positions = new List<Vector2>();
        foreach (var players in (int[])[5, 1, 5, 1])
        {
            view.Active = false;
            foreach (var tile in grid.Children.OfType<Box>().ToArray())
                tile.Destroy();
            for (var i = 0; i < players; i++)
                grid.Insert(0, new Box());
            emptyStage.Scene.Layout();

            view.Active = true;
            emptyStage.Stage.RunFrame();
            var freeSeat = grid.Children.OfType<FreeSeat>().Single();
            positions.Add(freeSeat.Position + freeSeat.Shift);
        }
        Assert.Equal(positions[..2], positions[2..]);
    }
}
