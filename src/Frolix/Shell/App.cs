using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Voice;

namespace Frolix.Shell;

/// <summary>Creates the app on the current platform: the services, the view stack and the first screen.</summary>
public sealed class App : IApp
{
    public void Start(StartOptions options) =>
        InitializationOrder.Begin(ServiceObjects.CreationOrder(options), options.LoadingScreenDelay, () => OpenScreens(options));

    static void OpenScreens(StartOptions options)
    {
        var hub = MenuController.Create(Platform.Current.Scene);
        RemoteMenu.Create(hub);
        if (options.Sample is { } name)
            (Sample.Find(name) ?? throw new ArgumentException($"No sample is called {name}.")).Open();
        else
            hub.AddViewOnTop(UIView.Title, true, false);
    }
}
