using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>Tells the player if the system can't open a link, or if files can't be saved.</summary>
public sealed class SystemErrorToasts : Component
{
    bool hasReportedDisk;

    protected override void OnCreate() => Platform.Current.AddressNotOpened += CopyRefusedAddress;

    protected override void OnDestroy() => Platform.Current.AddressNotOpened -= CopyRefusedAddress;

    protected override void OnStep()
    {
        // The current toast may already explain the error.
        if (hasReportedDisk || !Platform.Current.Files.HasFailed || Toast.IsShown)
            return;
        hasReportedDisk = true;
        Toast.Show("common_not_saved");
    }

    static void CopyRefusedAddress(string address)
    {
        if (address.Length == 0)
            return;
        var file = Uri.TryCreate(address, UriKind.Absolute, out var uri) && uri.IsFile ? uri.LocalPath : null;
        Platform.Current.Clipboard.Text = file ?? address;
        Toast.Show(file == null ? "common_no_browser" : "common_no_opener");
    }
}
