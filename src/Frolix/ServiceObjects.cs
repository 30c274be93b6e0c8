using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Server;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix;

/// <summary>The services, in the order in which they need one another.</summary>
public static class ServiceObjects
{
    public static void Create(StartOptions options) =>
        InitializationOrder.Begin(Order(options), double.PositiveInfinity, () => { });

    internal static IReadOnlyList<Func<Component>> Order(StartOptions options)
    {
        var network = options.Network as MemoryNetwork;
        if (network != null)
            Platform.Current.Web.Handler = network.Http;
        var app = new RoomApp(network);
        var call = new RemoteManager(network == null ? new NetCalls() : new MemoryCalls(network));
        return
        [
            () => new Texts { FixedLanguage = options.Language },
            () => new UserDataController(),
            () => new Links(),
            () => new EnvarsController(),
            () => new AudioSourceController(),
            () => new FrameRateController(),
            () => new TiltSensor(),
            () => new SystemNotes(),
            () => new AdsController(),
            () => new ProfileController(),
            () => new AvatarController(),
            () => network == null
                ? RoomPlaces.Real()
                : new RoomPlaces(
                    () => network.Home.Count == 0 ? null : network.HomeAddresses,
                    (heard, _) => network.SearchHome(heard)),
            () => new HomeGuests(() => network != null || LocalServer.IsOffered),
            () => new ConnectionTester(app),
            () => new WolfRoom(app),
            () => call,
            () => new RemoteRoom(app, call),
            .. Views.Services,
            () => new Regions { Fixed = options.Region },
        ];
    }
}
