using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Undercover;

namespace Frolix.Services;

/// <summary>Creates the services, in the order in which they need one another.</summary>
public static class ServiceObjects
{
    /// <param name="language">Keeps the interface in this language whatever the region; null follows the region.</param>
    public static void Create(string? language = null)
    {
        WordListController.Server = Servers.Spreadsheets;
        Platform.Current.Scene.Root.Add(new SceneObject
        {
            Name = "Services",
            Components =
            [
                new LocalizationController { FixedLanguage = language },
                new UserDataController(),
                new NimboController(),
                new EnvarsController(),
                new AudioSourceController(),
                new CoverController(),
                new LocaleController(),
            ],
        });
    }
}
