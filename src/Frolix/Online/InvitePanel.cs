using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>Invites friends to the room with a QR code, through a messenger, or with a text to paste anywhere.</summary>
sealed class InvitePanel : Panel
{
    readonly Texture tex_qr = new() { Width = 504, Height = 504 };
    readonly Label lbl_qr = new() { Width = 504, Height = 72, MaxLines = 2, FontSize = Theme.Body, Colour = Theme.Ink2 };
    readonly Widget go_qr, go_no_qr;
    readonly Column grid_share;
    readonly Button btn_sg, btn_wtsapp, btn_line, btn_tg, btn_fb;
    OnlineGame game = null!;
    SharedRoom room = null!;

    public InvitePanel()
    {
        Active = false;
        btn_sg = new PrimaryButton("Lobby_btn_sg", "copy") { Anchor = Anchor.FillMiddle, Tapped = () => Copy(WolfRoomDynamicLink.ShareSG) };
        btn_wtsapp = CreateMessengerButton("WhatsApp", WolfRoomDynamicLink.ShareWtsapp);
        btn_line = CreateCopyButton("LINE", WolfRoomDynamicLink.ShareLine);
        btn_tg = CreateMessengerButton("Telegram", WolfRoomDynamicLink.ShareTG);
        btn_fb = CreateCopyButton("Messenger", WolfRoomDynamicLink.ShareFB);

        var sheet = new SheetPanel("Lobby_invite", 1240, 820)
        {
            Content =
            [
                go_qr = new Column
                {
                    Anchor = Anchor.BottomLeft, Width = 504, Gap = Theme.Gap3,
                    Children =
                    [
                        new Box { Width = 504, Height = 504, Radius = Theme.FieldRadius, Colour = Theme.White, Children = [tex_qr] },
                        lbl_qr,
                    ],
                },
                go_no_qr = new Label("Lobby_qr_none")
                {
                    Anchor = Anchor.FillLeft, Width = 504,
                    MaxLines = 0, FontSize = Theme.H3, Colour = Theme.Ink,
                },
                grid_share = new Column
                {
                    Anchor = Anchor.BottomRight, Width = 560, Gap = Theme.Gap4, Y = 12,
                    Children = [btn_sg, btn_wtsapp, btn_line, btn_tg, btn_fb],
                },
            ],
        };
        sheet.CloseButton.Tapped = Close;
        Add(sheet);
        Add(new Updater());
    }

    string HostName => room.Host()?.name ?? "";

    /// <summary>Copies the invitation to a room.</summary>
    /// <param name="invitedRoom">The room in the invitation; null for the game's room.</param>
    public void Copy(OnlineGame game, SharedRoom? invitedRoom = null)
    {
        this.game = game;
        room = invitedRoom ?? user.room;
        Share(WolfRoomDynamicLink.ShareSG);
    }

    /// <param name="invitedRoom">The room in the invitation; null for the game's room.</param>
    public void Open(OnlineGame game, SharedRoom? invitedRoom = null)
    {
        this.game = game;
        room = invitedRoom ?? user.room;
        tex_qr.Image = WolfRoomDynamicLink.ShareQR(
            game.Game, room.ID, HostName, game.ShareTitleKey, game.ShareTitleWithoutHostKey);
        go_no_qr.Active = user.serverFinder.IsUnreachableForFriends(room);
        go_qr.Active = !go_no_qr.Active;
        lbl_qr.Key = ServerFinder.IsRoomInHomeNetwork(room.ID) ? "Lobby_qr_desc_home" : "Lobby_qr_desc";

        // The region's most popular messengers come first.
        var prefersLine = game.Game == Wolf.GameID.remote
            ? user.regions.currentLocale != "hk"
            : user.regions.currentLocale == "tw";
        Button[] order = prefersLine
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
        Share(share);
        Toast.Show("common_copied");
    }

    Button CreateMessengerButton(string name, Action<Wolf.GameID, string, string, string, string, string> share) =>
        new SoftButton { Anchor = Anchor.FillMiddle, Text = name, Tapped = () => Share(share) };

    /// <summary>Creates a button for a messenger in which players may have to paste the invitation.</summary>
    Button CreateCopyButton(string name, Action<Wolf.GameID, string, string, string, string, string> share) =>
        new SoftButton { Anchor = Anchor.FillMiddle, Text = name, Tapped = () => Copy(share) };

    /// <summary>Updates the panel when this computer gets a network or loses it.</summary>
    sealed class Updater : Component
    {
        protected override void OnStep()
        {
            var panel = (InvitePanel)Object;
            if (panel.go_no_qr.Active == user.serverFinder.IsUnreachableForFriends(panel.room))
                return;
            panel.Close();
            panel.Open(panel.game, panel.room);
        }
    }

    void Share(Action<Wolf.GameID, string, string, string, string, string> share) =>
        share(game.Game, room.ID, HostName, game.ShareTitleKey, game.ShareTitleWithoutHostKey, game.ShareTextKey);
}
