using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Server;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix;

/// <summary>Creates the services, in the order in which they need each other.</summary>
public static class ServiceObjects
{
    public static void Create(StartOptions options) =>
        InitializationOrder.Begin(CreationOrder(options), double.PositiveInfinity, () => { });

    internal static IReadOnlyList<Func<Component>> CreationOrder(StartOptions options)
    {
        var network = options.Network as MemoryNetwork;
        if (network != null)
            Platform.Current.Web.Handler = network.Http;
        var app = new RoomApp(network);
        var remoteManager = new RemoteManager(network == null ? new NetCallFactory() : new MemoryCallFactory(network));
        return
        [
            () => new Texts { FixedLanguage = options.Language },
            () => new UserDataController(),
            () => new Links(),
            () => new EnvarsController(),
            () => new AudioSourceController(),
            () => new FrameRateController(),
            () => new TiltSensor(),
            () => new SystemErrorToasts(),
            () => new AdsController(),
            () => new ProfileController(),
            () => new AvatarController(),
            () => network == null
                ? ServerFinder.CreateForNetwork()
                : new ServerFinder(
                    () => network.Computers.Count == 0 ? null : network.HomeAddresses,
                    (onFound, _) => network.SearchHome(onFound)),
            () => new HomeGuests(() => network != null || LocalServer.IsEnabled),
            () => new ConnectionTester(app),
            () => new WolfRoom(app),
            () => remoteManager,
            () => new RemoteRoom(app, remoteManager),
            .. Views.ServiceFactories,
            () => new Regions { FixedRegion = options.Region },
        ];
    }
}
