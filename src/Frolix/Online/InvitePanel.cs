using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>Asks friends into the room: a QR code to scan, messengers, and the invitation as a text to paste anywhere.</summary>
sealed class InvitePanel : Panel
{
    readonly Texture tex_qr = new() { Width = 504, Height = 504 };
    readonly Column grid_share;
    readonly Button btn_sg, btn_wtsapp, btn_line, btn_tg, btn_fb;
    OnlineGame game = null!;
    SharedRoom room = null!;

    public InvitePanel(TopBar header)
    {
        Active = false;
        btn_sg = new PrimaryButton("Lobby_btn_sg", "copy") { Anchor = Anchor.FillMiddle, Tapped = () => Copy(WolfRoomDynamicLink.ShareSG) };
        btn_wtsapp = Messenger("WhatsApp", WolfRoomDynamicLink.ShareWtsapp);
        btn_line = Messenger("LINE", WolfRoomDynamicLink.ShareLine);
        btn_tg = Messenger("Telegram", WolfRoomDynamicLink.ShareTG);
        btn_fb = new SoftButton { Anchor = Anchor.FillMiddle, Text = "Messenger", Tapped = () => Copy(WolfRoomDynamicLink.ShareFB) };

        var sheet = new SheetPanel("Lobby_invite", 1240, 820)
        {
            Content =
            [
                new Column
                {
                    Anchor = Anchor.BottomLeft, Width = 504, Gap = Theme.Gap3,
                    Children =
                    [
                        new Box { Width = 504, Height = 504, Radius = Theme.FieldRadius, Colour = Theme.White, Children = [tex_qr] },
                        new Label("Lobby_qr_desc") { Width = 504, Height = 72, Lines = 2, FontSize = Theme.Body, Colour = Theme.Ink2 },
                    ],
                },
                grid_share = new Column
                {
                    Anchor = Anchor.BottomRight, Width = 560, Gap = Theme.Gap4, Y = 12,
                    Children = [btn_sg, btn_wtsapp, btn_line, btn_tg, btn_fb],
                },
            ],
        };
        sheet.Close.Tapped = Close;
        Add(sheet);
        Add(new OwnsBack(header));
    }

    string HostName => room.Host()?.name ?? "";

    /// <summary>Puts the invitation to a room on the clipboard.</summary>
    /// <param name="into">The room that one is invited to; the game's when null.</param>
    public void Copy(OnlineGame game, SharedRoom? into = null)
    {
        this.game = game;
        room = into ?? user.room;
        Send(WolfRoomDynamicLink.ShareSG);
    }

    /// <param name="into">The room that one is invited to; the game's when null.</param>
    public void Open(OnlineGame game, SharedRoom? into = null)
    {
        this.game = game;
        room = into ?? user.room;
        tex_qr.Image = WolfRoomDynamicLink.ShareQR(game.Game, room.ID, HostName, game.ShareTitle, game.ShareTitleUnknown);

        // What the region's friends use most comes first.
        var likesLine = game.Game == Wolf.GameID.remote
            ? user.regions.currentLocale != "hk"
            : user.regions.currentLocale == "tw";
        Button[] order = likesLine
            ? [btn_sg, btn_line, btn_wtsapp, btn_tg, btn_fb]
            : [btn_sg, btn_wtsapp, btn_line, btn_tg, btn_fb];
        foreach (var button in order)
            grid_share.Add(button);

        Active = true;
    }

    public void Close()
    {
        Active = false;
        var old = tex_qr.Image;
        tex_qr.Image = null;
        old?.Dispose();
    }

    void Copy(Action<Wolf.GameID, string, string, string, string, string> share)
    {
        Send(share);
        SpeechNote.Say("common_copied");
    }

    Button Messenger(string name, Action<Wolf.GameID, string, string, string, string, string> share) =>
        new SoftButton { Anchor = Anchor.FillMiddle, Text = name, Tapped = () => Send(share) };

    void Send(Action<Wolf.GameID, string, string, string, string, string> share) =>
        share(game.Game, room.ID, HostName, game.ShareTitle, game.ShareTitleUnknown, game.ShareText);
}
