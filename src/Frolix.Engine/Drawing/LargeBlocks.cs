using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>
/// Pictures live in the C library's memory. Left to itself, the one of Linux keeps ever larger blocks that were given back, and the app
/// grows with every film and drawing.
/// </summary>
static partial class LargeBlocks
{
    const int TrimThreshold = -1, MapThreshold = -3;

    /// <summary>Has large blocks go back to the system as soon as they are free. Smaller ones come and go too often for that.</summary>
    public static void GiveBack()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = SetOption(MapThreshold, 4 << 20);
            _ = SetOption(TrimThreshold, 64 << 20);
        }
        catch (EntryPointNotFoundException)
        {
            // Other C libraries do so by themselves.
        }
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);
}
