using System.Diagnostics;
using Frolix.Engine;
using Microsoft.Win32;

namespace Frolix.Shell;

/// <summary>
/// Makes invitations work by a tap: the system learns that links of this kind are for the app,
/// and a window that is open takes them.
/// </summary>
sealed class InvitationLinks : Component
{
    const string Scheme = "frolix", LinkFile = "link.txt";
    const double CheckInterval = .5;

    double nextCheckAt;

    /// <summary>
    /// Tells Windows or Linux, once for each place that the app is started from.
    /// Other systems are not told: there one pastes the invitation.
    /// </summary>
    public static void Register()
    {
        if (Environment.ProcessPath is not { } app)
            return;
        try
        {
            if (OperatingSystem.IsWindows())
            {
                using var key = Registry.CurrentUser.CreateSubKey($@"Software\Classes\{Scheme}");
                key.SetValue("", "Frolix");
                key.SetValue("URL Protocol", "");
                using var command = key.CreateSubKey(@"shell\open\command");
                command.SetValue("", $"\"{app}\" \"%1\"");
            }
            else if (OperatingSystem.IsLinux())
            {
                var name = $"{Scheme}-link.desktop";
                var folder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "applications");
                // Some openers take the quotes for a part of the name.
                var command = app.Contains(' ') ? $"\"{app}\"" : app;
                var entry = "[Desktop Entry]\nType=Application\nName=Frolix\nNoDisplay=true\n"
                    + $"Exec={command} %u\nIcon={Assets.Find("ui/app-icon.svg")}\n"
                    + $"StartupWMClass=Frolix\nMimeType=x-scheme-handler/{Scheme};\n";

                var file = Path.Combine(folder, name);
                if (File.Exists(file) && File.ReadAllText(file) == entry)
                    return;

                Directory.CreateDirectory(folder);
                File.WriteAllText(file, entry);
                Process.Start(new ProcessStartInfo("xdg-mime", ["default", name, $"x-scheme-handler/{Scheme}"])
                {
                    UseShellExecute = false,
                })?.Dispose();
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or System.ComponentModel.Win32Exception)
        {
            Log.Info($"Links can't be registered: {e.Message}");
        }
    }

    /// <summary>Gives a link to the player's own window, if that is open.</summary>
    public static bool TrySendToOpenWindow(string profilesFolder, string link)
    {
        using var first = ProfileFolder.Claim(profilesFolder, "1");
        if (first != null)
            return false;
        new FileStore(Path.Combine(profilesFolder, "1")).WriteText(LinkFile, link);
        return true;
    }

    /// <summary>
    /// Drops a link that was meant for an earlier run. From the moment on in which the profile is this window's,
    /// links are for it, also while it still starts.
    /// </summary>
    public static void DiscardOldLink(ProfileFolder profile) => new FileStore(profile.Path).Delete(LinkFile);

    protected override void OnStep()
    {
        if (Clocks.RealTime < nextCheckAt)
            return;
        nextCheckAt = Clocks.RealTime + CheckInterval;
        if (Platform.Current.Files.ReadText(LinkFile) is not { } link)
            return;
        Platform.Current.Files.Delete(LinkFile);
        Platform.Current.BringToFront();
        user.links.ReceiveLink(link);
    }
}
