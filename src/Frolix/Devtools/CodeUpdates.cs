using System.Reflection.Metadata;
using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Shell;

[assembly: MetadataUpdateHandler(typeof(CodeUpdates))]

namespace Frolix.Devtools;

/// <summary>Opens the current sample again when <c>dotnet watch</c> has replaced code in the running app.</summary>
static class CodeUpdates
{
    static event Action? Applied;

    public static void ReopenSample(Platform platform, StartOptions options) => Applied += () => platform.Post(() =>
    {
        // The services stay: the screens need them until the end.
        foreach (var part in platform.Scene.Root.Children.Where(part => part.Name != InitializationOrder.ServicesName).ToArray())
            part.Destroy();
        // The new code may paint them differently.
        Pictures.Release("");
        App.OpenScreens(options);
    });

    /// <summary>Called by .NET after it has replaced code.</summary>
    internal static void UpdateApplication(Type[]? _) => Applied?.Invoke();
}
