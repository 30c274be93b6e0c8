using Frolix.Framework;
using Frolix.Room;
using Frolix.Voice;

namespace Frolix.Online;

/// <summary>A tile for a player of an online room. The screen sets all marks whenever it redraws.</summary>
public sealed class WolfPlayerIcon : PlayerTile
{
    readonly PlayerPicture picture = new() { ShowsTalking = false };
    bool isHost, isMC, isReady, isOffline, hasLeft;

    public WolfPlayerIcon()
    {
        Avatar.Add(picture);
        Add(new TalkingGlow(() => uid, strength => TalkingStrength = strength));
    }

    public string uid { get; private set; } = "";

    /// <summary>The seat; -1 if there are no seats yet.</summary>
    public int pid { get; private set; } = -1;

    public void SetName(string name) => PlayerName = name;

    public void SetHost(bool b)
    {
        isHost = b;
        ShowLobbyRole();
    }

    /// <summary>Shows whether the player moderates. This mark replaces the host's.</summary>
    public void SetMC(bool b)
    {
        isMC = b;
        ShowLobbyRole();
    }

    public void SetReady(bool b)
    {
        isReady = b;
        ShowState();
    }

    /// <summary>Shows whether the player is in the voice room.</summary>
    public void SetRemote(bool b) => HasMic = b;

    /// <summary>
    /// Shows whether the local player can't hear this player.
    /// On the local player's tile, whether the others can't hear them.
    /// </summary>
    public void SetMute(bool b)
    {
        if (b != IsMuted)
            IsMuted = b;
    }

    /// <summary>Sets the action of a tap. With null, the tile doesn't react to the pointer.</summary>
    public void SetCallback(Action? a)
    {
        Tapped = a;
        Touchable = a != null;
    }

    public void SetProfile(Wolf.Player player, bool cache) => SetProfile(player, -1, cache);

    /// <summary>Shows a player's name and picture, and whether the player is connected.</summary>
    /// <param name="cache">False to download the photo again.</param>
    public void SetProfile(Wolf.Player player, int pid, bool cache)
    {
        uid = player.uid;
        this.pid = pid;
        isOffline = player.disconnected;
        hasLeft = player.left;
        SetName(player.name);
        ShowState();
        picture.Show(player, cache);
    }

    public void RefreshProfile(Wolf.Player player) => SetProfile(player, pid, cache: false);

    void ShowLobbyRole() => LobbyRoleKey = isMC ? "Lobby_mc"
        : isHost ? "Lobby_host"
        : "";

    void ShowState() => State = isOffline && hasLeft ? PlayerState.Left
        : isOffline ? PlayerState.Offline
        : isReady ? PlayerState.Ready
        : PlayerState.Waiting;
}
