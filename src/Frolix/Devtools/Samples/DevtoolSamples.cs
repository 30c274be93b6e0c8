using Frolix.Devtools.Benches;
using Frolix.Devtools.TestClient;
using Frolix.Devtools.Tuning;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using Frolix.Voice;

namespace Frolix.Devtools.Samples;

/// <summary>Tools for developers. They are described in docs/devtools.md.</summary>
static class DevtoolSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Dev/test-client", () => Show(WolfTest_btns.CreateScreen(new RoomApp(null)))),
        new("Dev/test-client-werewolf", () => OpenTestClient(Wolf.GameID.wolf, 6)),
        new("Dev/test-client-moderated", () => OpenTestClient(Wolf.GameID.wolf_simple, 6)),
        new("Dev/test-client-sheriff", () => OpenTestClient(Wolf.GameID.wolf, 6, host => host.room.settings.b_sheriff = true)),
        new("Dev/test-client-undercover", () => OpenTestClient(Wolf.GameID.spy, 5, host =>
        {
            host.room.settings.spies = 1;
            host.room.UploadSettings(host.room.settings);
        })),
        new("Dev/test-client-mastermind", () => OpenTestClient(Wolf.GameID.mastermind, 2)),
        new("Dev/test-client-drawing", () => OpenTestClient(Wolf.GameID.draw, 3)),
        new("Dev/test-client-telephone", () => OpenTestClient(Wolf.GameID.draw_phone, 4)),
        new("Dev/test-client-playing", () => OpenTestClient(Wolf.GameID.draw, 8, host => host.StartGame())),
        new("Dev/camera", Camera),
        new("Dev/calls", () => Show(ConferenceApp_Drawing.CreateScreen(new NetCallFactory(), user.envars.ServerIP.Server))),
        new("Dev/keywords", () => Show(ToolPages.Keywords())),
        new("Dev/microphone", () => Show(ToolPages.Sound())),
        new("Dev/probes", () => Show(Probes.CreateScreen())),
        new("Dev/qr", () => Show(ToolPages.Qr())),
        new("Dev/records", () => Show(ToolPages.Records())),
        new("Dev/replay", () => Show(ClipTest.CreateScreen())),
        new("Dev/socket", () => Show(ToolPages.Socket())),
        new("Dev/songs", () => Show(ToolPages.Songs())),
        new("Dev/sounds", () => Show(SoundBench.CreateScreen())),
        new("Dev/tiles", () => Show(WolfRoom_RummiTest.CreateScreen())),
        new("Dev/tuning", () => Show(TuningBench.CreateScreen())),
        new("Dev/words", () => Show(ToolPages.Words())),
    ];

    static void Show(Widget screen) => Platform.Current.Scene.Root.Add(screen);

    /// <summary>The picture of the player's own camera with the filter for photos, and sliders for this filter.</summary>
    static void Camera()
    {
        Platform.Current.Camera = new FakeCamera { HasFreckles = true };
        var picture = new Texture { Width = 1280, Height = 720, Radius = Theme.PanelRadius };
        Show(new StagePanel { Top = new TopBar { Text = "Camera" }, Content = [picture] });
        AvatarController.Instance.Prepare(picture);

        var filter = AvatarController.Instance.Filter;
        var settings = DebugGenericSettings.Instance;
        settings.Add("softness", () => filter.Softness, value => filter.Softness = (int)value, 1, 12, 0);
        settings.Add("strength", () => filter.Strength, value => filter.Strength = value, 0, 1, 2);
        settings.Add("skin", () => filter.SkinTolerance, value => filter.SkinTolerance = value, 10, 120, 0);
        settings.Add("light", () => filter.AddedBrightness, value => filter.AddedBrightness = (int)value, 0, 40, 0);
    }

    /// <summary>Opens the test client, and lets players join a room there.</summary>
    static void OpenTestClient(Wolf.GameID game, int players, Action<WolfRoomUI>? then = null)
    {
        var screen = WolfTest_btns.CreateScreen(new RoomApp(SampleNetwork.Open()));
        Show(screen);
        AddPlayers().Forget();

        async Task AddPlayers()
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
