using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>Tells the player what this machine refuses to do: to show a link, or to keep anything.</summary>
public sealed class SystemNotes : Component
{
    bool toldOfDisk;

    protected override void OnCreate() => Platform.Current.AddressRefused += OfferLink;

    protected override void OnDestroy() => Platform.Current.AddressRefused -= OfferLink;

    protected override void OnStep()
    {
        // Whoever has just said more about it is heard out.
        if (toldOfDisk || !Platform.Current.Files.HasFailed || SpeechNote.IsShown)
            return;
        toldOfDisk = true;
        SpeechNote.Say("common_not_saved");
    }

    static void OfferLink(string address)
    {
        if (address.Length == 0)
            return;
        var file = Uri.TryCreate(address, UriKind.Absolute, out var uri) && uri.IsFile ? uri.LocalPath : null;
        Platform.Current.Clipboard.Text = file ?? address;
        SpeechNote.Say(file == null ? "common_no_browser" : "common_no_opener");
    }
}
