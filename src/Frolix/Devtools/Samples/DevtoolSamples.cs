using Frolix.Devtools.TestClient;
using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Devtools.Samples;

/// <summary>Tools for whoever builds on the app; docs/devtools.md says how to use them.</summary>
static class DevtoolSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Dev/test-client", () => Show(WolfTest_btns.Screen(new RoomHome(null)))),
        new("Dev/test-client-werewolf", () => Gather(Wolf.GameID.wolf, 6)),
        new("Dev/test-client-moderated", () => Gather(Wolf.GameID.wolf_simple, 6)),
        new("Dev/test-client-mastermind", () => Gather(Wolf.GameID.mastermind, 2)),
        new("Dev/test-client-drawing", () => Gather(Wolf.GameID.draw, 3)),
        new("Dev/test-client-telephone", () => Gather(Wolf.GameID.draw_phone, 4)),
        new("Dev/test-client-playing", () => Gather(Wolf.GameID.draw, 8, host => host.StartGame())),
    ];

    static void Show(Widget screen) => Platform.Current.Scene.Root.Add(screen);

    /// <summary>Players who have met in a room, on a server of their own.</summary>
    static void Gather(Wolf.GameID game, int players, Action<WolfRoomUI>? then = null)
    {
        var screen = WolfTest_btns.Screen(new RoomHome(SampleNetwork.Open()));
        Show(screen);
        _ = Fill();

        async Task Fill()
        {
            var seats = screen.Get<WolfTest_btns>()!;
            await seats.Clients[0].Host(game);
            while (seats.Clients.Count < players)
                seats.Add();
            var host = seats.Clients[0];
            while (host.room.d_players.Values.Count(player => player.ready) < players)
                await Clocks.Delay(.01);
            then?.Invoke(host);
        }
    }
}
