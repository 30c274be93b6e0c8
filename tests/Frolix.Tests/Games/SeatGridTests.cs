using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Tests.Framework;

namespace Frolix.Tests.Games;

public sealed class SeatGridTests
{
    [Fact]
    public void In_the_next_room_the_free_seat_is_where_it_belongs()
    {
        using var world = new EmptyStage();
        var grid = new SeatGrid(() => { });
        var view = world.Show(new Panel { Width = 1500, Height = 800, Children = [grid] });
        var places = new List<Vector2>();
        foreach (var players in (int[])[5, 1, 5, 1])
        {
            view.Active = false;
            foreach (var tile in grid.Children.OfType<Box>().ToArray())
                tile.Destroy();
            for (var i = 0; i < players; i++)
                grid.Insert(0, new Box());
            world.Scene.Layout();

            view.Active = true;
            world.Stage.Frame();
            var free = grid.Children.OfType<FreeSeat>().Single();
            places.Add(free.Position + free.Shift);
        }
        Assert.Equal(places[..2], places[2..]);
    }
}
