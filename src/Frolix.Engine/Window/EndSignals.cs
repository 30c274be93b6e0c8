using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>
/// Closes the app normally after Ctrl+C, when its terminal is closed, and when the user logs out on Linux.
/// Otherwise the player wouldn't leave the room, and a game that is being saved would be lost.
/// </summary>
public static class EndSignals
{
    /// <summary>Kept until the process ends, because the shell and the system both send a signal for a closed terminal.</summary>
    static readonly List<PosixSignalRegistration> Registrations = [];

    /// <param name="close">Makes the main thread end the app. Called on another thread, and again for each signal.</param>
    public static void Handle(Action close)
    {
        var isInterrupted = false;
        foreach (var signal in (PosixSignal[])[PosixSignal.SIGINT, PosixSignal.SIGHUP, PosixSignal.SIGTERM])
            Registrations.Add(PosixSignalRegistration.Create(signal, Receive));

        void Receive(PosixSignalContext context)
        {
            var isCtrlC = context.Signal == PosixSignal.SIGINT;
            // If the app hangs, a second Ctrl+C ends it.
            context.Cancel = !(isCtrlC && isInterrupted);
            isInterrupted |= isCtrlC;
            close();
            // Windows ends the process as soon as this method returns.
            if (OperatingSystem.IsWindows() && !isCtrlC)
                new ManualResetEvent(false).WaitOne();
        }
    }
}
