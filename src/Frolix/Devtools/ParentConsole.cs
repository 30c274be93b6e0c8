using System.Runtime.InteropServices;

namespace Frolix.Devtools;

/// <summary>
/// A published app for Windows has no console, so that no black window appears beside the game.
/// To print its help, it uses the console in which it was started.
/// </summary>
static partial class ParentConsole
{
    const uint ParentProcess = uint.MaxValue;

    /// <summary>Call this before anything is printed. Does nothing if the app wasn't started in a console.</summary>
    public static void Attach()
    {
        if (OperatingSystem.IsWindows())
            AttachConsole(ParentProcess);
    }

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(uint processId);
}
