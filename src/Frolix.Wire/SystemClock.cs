using System.Runtime.InteropServices;

namespace Frolix.Wire;

/// <summary>
/// The computer's clock. On every system, its timestamps continue while the computer sleeps,
/// and don't change when the user corrects the time. The timestamps of .NET stop during sleep, except on Windows.
/// </summary>
public sealed partial class SystemClock : TimeProvider
{
    const int LinuxBootTime = 7, MacMonotonicRaw = 4;
    const long NanosecondsPerSecond = 1_000_000_000;

    static readonly bool IsLinux = OperatingSystem.IsLinux(), IsMac = OperatingSystem.IsMacOS();

    public override long TimestampFrequency => IsLinux || IsMac ? NanosecondsPerSecond : base.TimestampFrequency;

    public override long GetTimestamp()
    {
        if (IsMac)
            return (long)GetMacTime(MacMonotonicRaw);
        if (!IsLinux)
            return base.GetTimestamp();
        _ = GetLinuxTime(LinuxBootTime, out var time);
        return time.Seconds * NanosecondsPerSecond + time.Nanoseconds;
    }

    [LibraryImport("libc", EntryPoint = "clock_gettime")]
    private static partial int GetLinuxTime(int clock, out LinuxTime time);

    [LibraryImport("libc", EntryPoint = "clock_gettime_nsec_np")]
    private static partial ulong GetMacTime(int clock);

    struct LinuxTime
    {
        public nint Seconds, Nanoseconds;
    }
}
