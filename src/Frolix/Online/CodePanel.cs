using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>Shows a room's code, with buttons to copy it and to invite friends.</summary>
sealed class CodePanel : PaperPanel
{
    /// <summary>The fixed height, so that other panels can be placed below.</summary>
    public const float PanelHeight = 366;

    readonly CodeTiles lbl_room = new() { Anchor = Anchor.FillTop, Y = -48 };

    readonly Action copyInvitation;

    /// <param name="onInvite">Opens more ways to invite friends, such as a QR code.</param>
    /// <param name="copyInvitation">Copies the whole invitation. The code alone is enough only in the home network.</param>
    public CodePanel(Action onInvite, Action copyInvitation)
    {
        this.copyInvitation = copyInvitation;
        Height = PanelHeight;
        Add(new Label("Lobby_room") { Anchor = Anchor.TopLeft, FontSize = Theme.Body, Colour = Theme.Ink2, Y = 12 });
        lbl_room.Touchable = true;
        lbl_room.Tapped = Copy;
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
        if (ServerFinder.IsRoomInHomeNetwork(lbl_room.Code))
            Platform.Current.Clipboard.Text = lbl_room.Code;
        else
            copyInvitation();
        Toast.Show("common_copied");
    }
}
