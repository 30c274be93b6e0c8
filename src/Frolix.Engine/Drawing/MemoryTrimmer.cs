using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>
/// Returns freed memory to the system. Pictures are in the memory of the C library.
/// On Linux, this library keeps large blocks that were freed, and the app would grow with every film and drawing.
/// </summary>
static partial class MemoryTrimmer
{
    const int TrimThreshold = -1, MmapThreshold = -3, MaxArenas = -8;

    /// <summary>
    /// Returns large blocks, such as pictures, to the system as soon as they are freed.
    /// Threads share two heaps, because unused gaps in a separate heap for each thread would add up.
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
            // Other C libraries return the memory without these options.
        }
    }

    /// <summary>
    /// Frees unused objects and returns their memory to the system. This is slow, so call it when nothing else happens.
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
