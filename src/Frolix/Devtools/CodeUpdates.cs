using System.Reflection.Metadata;
using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Shell;

[assembly: MetadataUpdateHandler(typeof(CodeUpdates))]

namespace Frolix.Devtools;

/// <summary>
/// Starts the app again with its sample when <c>dotnet watch</c> has replaced code.
/// The sample writes its invented players and settings again, so the old ones are deleted first.
/// </summary>
static class CodeUpdates
{
    static event Action? Applied;

    public static void ReopenSample(Platform platform, StartOptions options) => Applied += () => platform.Post(() =>
    {
        // The screens need the services until the end.
        foreach (var part in platform.Scene.Root.Children.OrderBy(part => part.Name == InitializationOrder.ServicesName).ToArray())
            part.Destroy();
        platform.PreferenceStore.DeleteAll();
        // The new code may paint them differently.
        Pictures.Release("");
        new App().Start(options);
    });

    /// <summary>Called by .NET after it has replaced code.</summary>
    internal static void UpdateApplication(Type[]? _) => Applied?.Invoke();
}
