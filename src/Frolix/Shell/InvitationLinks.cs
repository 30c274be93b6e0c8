using System.Diagnostics;
using Frolix.Engine;
using Microsoft.Win32;

namespace Frolix.Shell;

/// <summary>
/// Opens invitations that players tap outside of the app.
/// Registers the app for its links, and passes a link to the window that is already open.
/// </summary>
sealed class InvitationLinks : Component
{
    const string Scheme = "frolix", LinkFile = "link.txt";
    const double CheckInterval = .5;

    double nextCheckAt;

    /// <summary>
    /// Registers the links on Windows or Linux, for the path from which the app was started.
    /// On other systems, players paste the invitation.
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
                var entry = "[Desktop Entry]\nType=Application\nName=Frolix\nNoDisplay=true\n"
                    + $"Exec={QuoteIfNecessary(app)} %u\nIcon={Assets.Find("ui/app-icon.svg")}\n"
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

    /// <summary>
    /// Quotes a path for a desktop file. Paths without special characters stay as they are,
    /// because some programs take the quotes for a part of the path.
    /// </summary>
    internal static string QuoteIfNecessary(string path)
    {
        if (path.All(c => char.IsLetterOrDigit(c) || c is '/' or '.' or '_' or '-'))
            return path;
        var escaped = path.Select(c => c switch
        {
            '%' => "%%",
            '\\' => @"\\\\",
            '"' or '`' or '$' => $@"\\{c}",
            _ => $"{c}",
        });
        return $"\"{string.Concat(escaped)}\"";
    }

    /// <summary>Sends a link to the window with the player's first profile. False if that window isn't open.</summary>
    public static bool TrySendToOpenWindow(string profilesFolder, string link)
    {
        using var first = ProfileFolder.Claim(profilesFolder, "1");
        if (first != null)
            return false;
        new FileStore(Path.Combine(profilesFolder, "1")).WriteText(LinkFile, link);
        return true;
    }

    /// <summary>
    /// Deletes a link that was sent to an earlier run.
    /// Links that arrive from now on are for this window, even while it is still starting.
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
