using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>A room's code, and how to pass it on.</summary>
sealed class CodePanel : PaperPanel
{
    /// <summary>What stands below it begins here.</summary>
    public const float Tall = 366;

    readonly CodeTiles lbl_room = new() { Anchor = Anchor.FillTop, Y = -48 };

    /// <param name="invite">Offers more ways to invite, such as a QR code.</param>
    public CodePanel(Action invite)
    {
        Height = Tall;
        Add(new Label("Lobby_room") { Anchor = Anchor.TopLeft, FontSize = Theme.Body, Colour = Theme.Ink2, Y = 12 });
        Add(lbl_room);
        Add(new Row
        {
            Anchor = Anchor.FillBottom, Gap = Theme.Gap3,
            Children = [new SoftButton("Lobby_btn_copy", "copy") { Height = 72, Grow = 1, Tapped = Copy }, new SoftButton("Lobby_btn_qr", "qr") { Height = 72, Grow = 1, Tapped = invite }],
        });
    }

    public string Code
    {
        set => lbl_room.Code = value.ToUpperInvariant();
    }

    void Copy()
    {
        Platform.Current.Clipboard.Text = lbl_room.Code;
        SpeechNote.Say("common_copied");
    }
}
