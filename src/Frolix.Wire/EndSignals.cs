using System.Runtime.InteropServices;

namespace Frolix.Wire;

/// <summary>
/// Ends a program normally after Ctrl+C, when its terminal is closed, and when the user logs out on Linux.
/// Otherwise a player wouldn't leave the room, and data that is being saved would be lost.
/// </summary>
public static class EndSignals
{
    /// <summary>Kept until the process ends, because the shell and the system both send a signal for a closed terminal.</summary>
    static readonly List<PosixSignalRegistration> Registrations = [];

    /// <param name="end">Makes the main thread end the program. Called on another thread, and again for each signal.</param>
    /// <param name="ignoresTerminal">Whether the program continues after Ctrl+C, and when its terminal is closed.</param>
    public static void Handle(Action end, bool ignoresTerminal = false)
    {
        var isInterrupted = false;
        foreach (var signal in (PosixSignal[])[PosixSignal.SIGINT, PosixSignal.SIGHUP, PosixSignal.SIGTERM])
            Registrations.Add(PosixSignalRegistration.Create(signal, Receive));

        void Receive(PosixSignalContext context)
        {
            context.Cancel = true;
            if (ignoresTerminal && context.Signal != PosixSignal.SIGTERM)
                return;

            var isCtrlC = context.Signal == PosixSignal.SIGINT;
            // If the program hangs, a second Ctrl+C ends it.
            if (isCtrlC && isInterrupted)
                context.Cancel = false;
            isInterrupted |= isCtrlC;
            end();
            // Windows ends the process as soon as this method returns.
            if (OperatingSystem.IsWindows() && !isCtrlC)
                new ManualResetEvent(false).WaitOne();
        }
    }
}
