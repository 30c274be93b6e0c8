using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>A room's code, and how to pass it on.</summary>
sealed class CodePanel : PaperPanel
{
    /// <summary>What stands below it begins here.</summary>
    public const float PanelHeight = 366;

    readonly CodeTiles lbl_room = new() { Anchor = Anchor.FillTop, Y = -48 };

    readonly Action copyInvitation;

    /// <param name="onInvite">Offers more ways to invite, such as a QR code.</param>
    /// <param name="copyInvitation">Copies the whole invitation: the code alone leads to no server elsewhere.</param>
    public CodePanel(Action onInvite, Action copyInvitation)
    {
        this.copyInvitation = copyInvitation;
        Height = PanelHeight;
        Add(new Label("Lobby_room") { Anchor = Anchor.TopLeft, FontSize = Theme.Body, Colour = Theme.Ink2, Y = 12 });
        Add(lbl_room);
        Add(new Row
        {
            Anchor = Anchor.FillBottom, Gap = Theme.Gap3,
            Children =
            [
                new SoftButton("Lobby_btn_copy", "copy") { Height = 72, Grow = 1, Tapped = Copy },
                new SoftButton("Lobby_btn_qr", "qr") { Height = 72, Grow = 1, Tapped = onInvite },
            ],
        });
    }

    public string Code
    {
        set => lbl_room.Code = value.ToUpperInvariant();
    }

    void Copy()
    {
        if (ServerFinder.IsInHomeNetwork(user.envars.ServerIPForJoining(lbl_room.Code).Server))
            Platform.Current.Clipboard.Text = lbl_room.Code;
        else
            copyInvitation();
        Toast.Show("common_copied");
    }
}
