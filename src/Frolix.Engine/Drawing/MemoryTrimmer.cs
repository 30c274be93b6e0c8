using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>
/// Pictures live in the C library's memory. Left to itself, the one of Linux keeps ever larger blocks that were given back,
/// and the app grows with every film and drawing.
/// </summary>
static partial class MemoryTrimmer
{
    const int TrimThreshold = -1, MmapThreshold = -3, MaxArenas = -8;

    /// <summary>
    /// Has pictures go back to the system as soon as they are free; smaller blocks come and go too often for that.
    /// Those of all threads share a few heaps, or each thread that paints would keep gaps of its own.
    /// </summary>
    public static void Configure()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = SetMallocOption(MmapThreshold, 512 << 10);
            _ = SetMallocOption(MaxArenas, 2);
            _ = SetMallocOption(TrimThreshold, 64 << 20);
        }
        catch (EntryPointNotFoundException)
        {
            // Other C libraries do so by themselves.
        }
    }

    /// <summary>
    /// Gives back what nobody uses any more, and the gaps between smaller blocks.
    /// It takes a while, so there must be nothing else to do.
    /// </summary>
    public static void TrimMemory()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        GC.WaitForPendingFinalizers();
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = MallocTrim(0);
        }
        catch (EntryPointNotFoundException)
        {
        }
    }

    [LibraryImport("libc", EntryPoint = "malloc_trim")]
    private static partial int MallocTrim(nint kept);

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetMallocOption(int option, int value);
}
