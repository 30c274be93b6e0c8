using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Voice;

/// <summary>
/// A member of the voice room. The picture glows while the member talks, and the current game is below the name.
/// </summary>
sealed class RemoteLobbyItem : PaperPanel
{
    const float MinPictureSize = 116, VerticalPadding = 20, GlowWidth = 9;

    readonly Avatar spr = new(MinPictureSize);
    readonly PlayerPicture picture = new() { ShowsTalking = false, Room = user.remote };
    readonly Label lbl_name = new()
    {
        Anchor = Anchor.FillMiddle,
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink,
        Align = TextAlign.Left, AllowsTruncation = true,
    };
    readonly Label lbl_status = new()
    {
        Anchor = Anchor.FillMiddle,
        FontSize = Theme.Body, Colour = Theme.Ink2,
        Align = TextAlign.Left, AllowsTruncation = true,
    };
    readonly SoftButton btn_status_room_join = new("Remote_Lobby_btn_follow", "next") { Height = 84 };
    readonly SliderBar sld_vol = new() { Width = 300 };
    readonly IconButton btn_mute = new("sound", ButtonKind.Soft, 84);
    float glowStrength;

    public RemoteLobbyItem(bool isMe)
    {
        Anchor = Anchor.FillMiddle;
        Padding = isMe ? new(0, 8) : new(24, VerticalPadding);
        if (isMe)
        {
            Ledge = 0;
            Colour = default;
        }
        spr.Add(picture);

        Add(new Row
        {
            Anchor = Anchor.FillMiddle, Gap = Theme.Gap4,
            Children =
            [
                spr,
                new Column { Grow = 1, Align = 0, Gap = 4, Children = [lbl_name, lbl_status] },
                btn_status_room_join,
                sld_vol,
                btn_mute,
            ],
        });

        btn_status_room_join.Active = false;
        sld_vol.Active = btn_mute.Active = !isMe;
        sld_vol.Changed = volume => user.remote.remoteManager.SetVol(uid, volume);
        btn_mute.Tapped = () => user.remote.remoteManager.Mute(uid, !user.remote.remoteManager.IsMuted(uid));
    }

    public string uid { get; private set; } = "";

    /// <summary>The available height for this row. The picture and the texts grow with it.</summary>
    public float AvailableHeight
    {
        set
        {
            spr.Width = spr.Height = Math.Clamp(value - 2 * VerticalPadding, MinPictureSize, 2 * MinPictureSize);
            (lbl_name.FontSize, lbl_status.FontSize) = spr.Width < 1.2f * MinPictureSize ? (Theme.Lead, Theme.Body)
                : spr.Width < 1.6f * MinPictureSize ? (Theme.H3, Theme.Lead)
                : (Theme.H2, Theme.Lead);
        }
    }

    /// <param name="cache">False fetches the photo again.</param>
    public void SetProfile(Wolf.Player player, bool cache)
    {
        uid = player.uid;
        lbl_name.Text = player.name;
        picture.Show(player, cache);
        spr.IsGrey = player.disconnected;
    }

    /// <summary>Shows whether the player is connected and talking, which game they are in, and their volume.</summary>
    public void ShowState(RemoteManager call, Wolf.Player player)
    {
        var isMe = uid == user.remote.self_uid;
        var isHeard = isMe ? call.connected : call.IsConnected(uid);
        var game = player.game is Wolf.GameID.none or Wolf.GameID.remote || string.IsNullOrEmpty(player.game_room)
            ? ""
            : player.game_room;
        lbl_status.Text = player.disconnected ? user.loc("Player_offline")
            : !isHeard || user.remote.HasLeft() ? user.loc("Remote_Lobby_waiting")
            : game.Length == 0 ? user.loc("Remote_Lobby_idle")
            : user.loc("game_title", user.loc($"game_{player.game}")) + (isMe ? "" : " · " + game);

        btn_status_room_join.Active = !isMe && !player.disconnected && game.Length > 0 && game != user.room.ID;
        btn_status_room_join.Tapped = () => user.remote_menu.Follow(player.game, game, player.game_room_at, player.name);

        var muted = call.IsMuted(uid);
        (btn_mute.Icon, btn_mute.Kind) = muted ? ("mute", ButtonKind.Danger) : ("sound", ButtonKind.Soft);
        btn_mute.Enabled = sld_vol.Touchable = isHeard;
        sld_vol.Alpha = isHeard ? 1 : .4f;
        if (!sld_vol.IsHeld)
            sld_vol.Value = call.Vol(uid);

        SetAndRedraw(ref glowStrength, TalkingGlow.Next(glowStrength, call.Talking(uid)));
    }

    protected override void Draw(Painter p)
    {
        base.Draw(p);
        if (glowStrength <= .01f)
            return;
        var side = spr.Width + 2 * GlowWidth;
        p.Box(
            Padding.X - GlowWidth, (Size.Y - side) / 2, side, side,
            Theme.FieldRadius + GlowWidth, Colours.Fade(Theme.Jade, glowStrength));
    }
}
