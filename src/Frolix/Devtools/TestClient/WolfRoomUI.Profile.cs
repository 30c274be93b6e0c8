using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Devtools.TestClient;

/// <summary>The player's picture, and invitations for other devices.</summary>
partial class WolfRoomUI
{
    readonly Avatar self_profile = new(120);
    readonly Panel go_profile = new() { Active = false };
    readonly Panel go_qr = new() { Active = false };
    readonly Texture tex_qr = new() { Width = 700, Height = 700 };
    SKImage? profile_tex;

    static Widget FillOverlay(Panel panel, Widget content, Action? onClosed = null)
    {
        panel.Add(new Box
        {
            Anchor = Anchor.Fill, Colour = Theme.Dimmer,
            Touchable = true,
            Tapped = () =>
            {
                panel.Active = false;
                onClosed?.Invoke();
            },
        });
        panel.Add(new PaperPanel { Children = [content] });
        return panel;
    }

    Widget LayOutProfiles()
    {
        profile_tex = FakeCamera.Paint(512, 512);
        WolfRoomUI_ProfileBtn[] l_profileBtns = [new(), new(), new(), new(), new(profile_tex)];
        foreach (var button in l_profileBtns)
        {
            button.Tapped = () =>
            {
                (app.ProfilePicType, app.ProfilePicIconID) = button.ProfileType() ? (1, "") : (0, button.ProfileIcon());
                go_profile.Active = false;
                ApplyNameInRoom();
                UploadProfilePic().Forget();
            };
        }

        lbl_name.Submitted = _ =>
        {
            go_profile.Active = false;
            ApplyNameInRoom();
        };

        var choice = new Column
        {
            Gap = Theme.PanelGap,
            Children =
            [
                WithCaption("Name", lbl_name),
                new Row { Gap = Theme.TileGap, Children = l_profileBtns },
            ],
        };
        return FillOverlay(go_profile, choice, ApplyNameInRoom);
    }

    Widget LayOutQR() => FillOverlay(go_qr, tex_qr);

    void UpdateSelfProfile()
    {
        self_profile.Photo = app.ProfilePicType == 1 ? profile_tex : null;
        user.icon.set(self_profile, app.ProfilePicIconID);
    }

    /// <summary>Publishes the player's photo, if there is one, and updates the player's record in the room.</summary>
    async Task UploadProfilePic()
    {
        UpdateSelfProfile();
        if (app.ProfilePicType == 1 && await ProfileController.Publish(app.UID, profile_tex!, room.server) is { } error)
        {
            Log.Warning($"The photo of {app.ProfileName} could not be published: {error}");
            return;
        }
        if (IsDestroyed || room.HasLeft())
            return;

        if (app.ProfilePicType == 1)
            room.UpdateProfilePic();
        var player = room.selfPlayer;
        player.profile_type = app.ProfilePicType;
        player.profile_icon = app.ProfilePicIconID;
        room.UploadPlayer(player);
    }

    void DownloadProfilePic(string uid)
    {
        foreach (var tiles in new[] { d_player, d_player_waiting })
            if (tiles.TryGetValue(uid, out var tile))
                tile.Show(room.Player(uid), cache: false);
    }

    /// <summary>
    /// The room's code. If the typed text is a whole invitation, also takes over its server and shows its game.
    /// </summary>
    string ReadInvitation(string typed)
    {
        if (!typed.Contains("://") || Invitation.Find(typed) is not { } invitation)
            return typed;

        lbl_room.SelectAll();
        if (invitation.Server.Length > 0)
            lbl_ip.Text = invitation.Server;
        var name = Games.FirstOrDefault(game => game.Game == invitation.Game).Name ?? $"{invitation.Game}";
        lbl_join.Text = $"invited to {name}";
        return invitation.Room;
    }

    string CreateLink() => WolfRoomDynamicLink.GetSharableLink(room.settings.game, room.ID, "", false, "", "", "");

    void Share()
    {
        Platform.Current.Clipboard.Text = $"MESSAGE (room ID: {room.ID})\n{CreateLink()}";
        Toast.Show("common_copied");
    }

    void ShareQR()
    {
        var last = tex_qr.Image;
        tex_qr.Image = JUtils.GenerateBarcode(CreateLink());
        last?.Dispose();
        go_qr.Active = true;
    }

    protected override void OnDestroy()
    {
        self_profile.Photo = null;
        tex_qr.Image = null;
        profile_tex?.Dispose();
    }
}
