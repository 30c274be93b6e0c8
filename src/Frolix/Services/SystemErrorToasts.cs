using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>Tells the player what this machine refuses to do: to show a link, or to keep anything.</summary>
public sealed class SystemErrorToasts : Component
{
    bool hasReportedDisk;

    protected override void OnCreate() => Platform.Current.AddressNotOpened += CopyRefusedAddress;

    protected override void OnDestroy() => Platform.Current.AddressNotOpened -= CopyRefusedAddress;

    protected override void OnStep()
    {
        // Whoever has just said more about it is heard out.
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
