using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>The state that is shown below a player's name.</summary>
public enum PlayerState { None, Waiting, Ready, Offline, Left }

/// <summary>
/// A player in a lobby, with picture, name, state and role. The lamp behind the head shows whether the player is ready.
/// The minimum size is 180 × 230. The picture gets the space that the texts leave.
/// </summary>
public class PlayerTile : Pressable
{
    const float Padding = 12, TextHeight = 127;
    const float LampStart = .66f;
    readonly Label name;
    readonly Chip state, lobbyRole;
    readonly Badge crown, mic;
    bool isMe, hasMic, isMuted;
    float talkingStrength;

    public PlayerTile()
    {
        Width = 282;
        Height = 397;
        Bleed = new Edges(18);
        Add(Avatar = new Avatar { Radius = Theme.FieldRadius + 2 });
        Add(name = new Label { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, AllowsTruncation = true });
        Add(state = new Chip { Active = false });
        Add(lobbyRole = new Chip(ChipKind.Ink, icon: "host", fontSize: Theme.MinFontSize) { Active = false });
        Add(crown = new Badge(54) { Icon = "host", Active = false });
        Add(mic = new Badge(54) { Active = false });
    }

    /// <summary>The player's picture. Set its Look or Photo.</summary>
    public Avatar Avatar { get; }

    public string PlayerName
    {
        get => name.Text;
        set => name.Text = value;
    }

    /// <summary>Whether this is the player on this device. Then the tile has a yellow ring.</summary>
    public bool IsMe
    {
        get => isMe;
        set
        {
            SetAndRedraw(ref isMe, value);
            UpdateMic();
        }
    }

    public PlayerState State
    {
        set
        {
            state.Active = value != PlayerState.None;
            (state.Kind, state.Icon, state.Label.Key) = value switch
            {
                PlayerState.Ready => (ChipKind.Good, "check", "Player_ready"),
                PlayerState.Offline => (ChipKind.Trouble, "offline", "Player_offline"),
                PlayerState.Left => (ChipKind.Plain, "", "Player_left"),
                _ => (ChipKind.Plain, "", "Player_waiting"),
            };
            Avatar.Lamp = value switch
            {
                PlayerState.None => LampState.None,
                PlayerState.Ready => LampState.On,
                _ => LampState.Off,
            };
            Avatar.IsGrey = value is PlayerState.Offline or PlayerState.Left;
        }
    }

    /// <summary>
    /// Key of the player's role in the lobby, for example "Lobby_host". It is shown on the picture. Empty for none.
    /// </summary>
    public string LobbyRoleKey
    {
        get => lobbyRole.Label.Key;
        set
        {
            lobbyRole.Active = crown.Active = value.Length > 0;
            if (value.Length > 0)
            {
                lobbyRole.Label.Key = value;
                lobbyRole.Icon = "host";
            }
        }
    }

    /// <summary>Whether the player is in the voice room.</summary>
    public bool HasMic
    {
        get => hasMic;
        set
        {
            hasMic = value;
            UpdateMic();
        }
    }

    /// <summary>
    /// Whether this device doesn't play the player's voice.
    /// On the local player's tile, whether the others can't hear the player.
    /// </summary>
    public bool IsMuted
    {
        get => isMuted;
        set
        {
            isMuted = value;
            UpdateMic();
        }
    }

    void UpdateMic()
    {
        mic.Active = hasMic || isMuted;
        mic.Icon = !isMuted ? "mic" : isMe ? "mic-off" : "mute";
        mic.Fill = isMuted ? Theme.Red : Theme.Ink;
    }

    /// <summary>How strongly the tile glows because the player talks, from 0 to 1.</summary>
    public float TalkingStrength
    {
        get => talkingStrength;
        set => SetAndRedraw(ref talkingStrength, value);
    }

    protected override void ArrangeChildren()
    {
        var width = Size.X - 2 * Padding;
        var height = Math.Max(60, Size.Y - Padding - TextHeight);
        var top = Size.Y / 2;
        PlaceChild(Avatar, new Vector2(0, top - Padding - height / 2), new Vector2(width, height));
        PlaceChild(name, new Vector2(0, top - Padding - height - 38), new Vector2(width, name.FontSize * 1.45f));
        PlaceChip(state, 0, top - Padding - height - 88);

        // A long text is shown without its icon. Otherwise it would cover the lamp.
        if (lobbyRole.Measure().X > width * LampStart)
            lobbyRole.Icon = "";
        PlaceChip(lobbyRole, -1, top - 46);

        // On a small picture, the text would cover the face, so only an icon is shown.
        lobbyRole.Visible = height > 150;
        crown.Visible = !lobbyRole.Visible;
        PlaceChild(crown, new Vector2(35 - width / 2, top - Padding - 35), new Vector2(54));

        // The lower right corner of the picture, where the microphone covers neither the lamp nor the role.
        PlaceChild(mic, new Vector2(width / 2 - 35, top - Padding - height + 35), new Vector2(54));

        void PlaceChip(Chip chip, int side, float y)
        {
            var size = Vector2.Min(chip.Measure(), new Vector2(width, 100));
            PlaceChild(chip, new Vector2(side * (width / 2 - Padding - size.X / 2), y), size);
        }
    }

    protected override void Draw(Painter p)
    {
        if (!isMe)
            p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Theme.PanelLedgeColour);
        if (talkingStrength > .01f)
        {
            p.Box(-14, -14, Size.X + 28, Size.Y + 28, Theme.PanelRadius + 14, Colours.Fade(Theme.White, talkingStrength));
            p.Box(-10, -10, Size.X + 20, Size.Y + 20, Theme.PanelRadius + 10, Colours.Fade(Theme.Jade, talkingStrength));
        }
        if (isMe)
            p.Box(-8, -8, Size.X + 16, Size.Y + 16, Theme.PanelRadius + 8, Theme.Yolk);

        var hoverStrength = Tapped == null ? 0 : .5f * HoverProgress;
        var face = Colours.Mix(Theme.Paper, Theme.Paper2, Math.Max(PressProgress, hoverStrength));
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, face);
        DrawFocus(p, Theme.PanelRadius, ringWidth: isMe ? 8 : 0);
    }
}

/// <summary>
/// An empty place in a lobby.
/// A tap usually invites players. Further empty places are only outlines, see <see cref="PaintOutline"/>.
/// </summary>
public sealed class FreeSeat : Pressable, ICaptioned
{
    internal static readonly float[] Dashes = [18, 16];

    /// <param name="key">Key of the text that says what a tap does.</param>
    public FreeSeat(string key = "Lobby_invite")
    {
        Width = 282;
        Height = 397;
        Add(Label = new Label(key) { FontSize = Theme.Small + 2, Heavy = true });
    }

    public Label Label { get; }

    /// <summary>Paints the outline of an empty place.</summary>
    internal static void PaintOutline(Painter p, float x, float y, Vector2 size, float strength) =>
        p.Frame(x + 3, y + 3, size.X - 6, size.Y - 6, Theme.PanelRadius - 2, Colours.Fade(Theme.White, strength), 4, Dashes);

    protected override void ArrangeChildren() => PlaceChild(Label, new Vector2(0, -42), new Vector2(Size.X - 32, 60));

    protected override void Draw(Painter p)
    {
        var face = Colours.Mix(Colours.Fade(Theme.Shade, .16f), Theme.Veil, Math.Max(HoverProgress, PressProgress));
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, face);
        PaintOutline(p, 0, 0, Size, .5f + .3f * HoverProgress);
        p.Icon("plus", Size.X / 2, Size.Y / 2 - 34, 72 * (1 - .1f * PressProgress), Colours.Fade(Theme.White, .85f));
        DrawFocus(p, Theme.PanelRadius);
    }
}
