using Frolix.Framework;
using Frolix.Room;
using Frolix.Voice;

namespace Frolix.Online;

/// <summary>A player of an online room on a tile. The screen sets every mark each time it redraws.</summary>
public sealed class WolfPlayerIcon : PlayerTile
{
    readonly PlayerPicture picture = new() { ShowsTalking = false };
    bool isHost, isMC, isReady, isOffline;

    public WolfPlayerIcon()
    {
        Avatar.Add(picture);
        Add(new TalkingGlow(() => uid, strength => TalkingStrength = strength));
    }

    public string uid { get; private set; } = "";

    /// <summary>The seat; -1 where there are none yet.</summary>
    public int pid { get; private set; } = -1;

    public void SetName(string name) => PlayerName = name;

    public void SetHost(bool b)
    {
        isHost = b;
        ShowLobbyRole();
    }

    /// <summary>The player moderates, which says more than being the host.</summary>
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

    /// <summary>The player is in the voice room.</summary>
    public void SetRemote(bool b) => HasMic = b;

    /// <summary>The player at this machine doesn't hear them; on the own tile, the others don't.</summary>
    public void SetMute(bool b)
    {
        if (b != IsMuted)
            IsMuted = b;
    }

    public void SetCallback(Action? a) => Tapped = a;

    public void SetProfile(Wolf.Player player, bool cache) => SetProfile(player, -1, cache);

    /// <summary>Shows who somebody is, and whether the connection holds.</summary>
    /// <param name="cache">False fetches the photo anew.</param>
    public void SetProfile(Wolf.Player player, int pid, bool cache)
    {
        uid = player.uid;
        this.pid = pid;
        isOffline = player.disconnected;
        SetName(player.name);
        ShowState();
        picture.Show(player, cache);
    }

    public void RefreshProfile(Wolf.Player player) => SetProfile(player, pid, cache: false);

    void ShowLobbyRole() => LobbyRoleKey = isMC ? "Lobby_mc"
        : isHost ? "Lobby_host"
        : "";

    void ShowState() => State = isOffline ? PlayerState.Offline
        : isReady ? PlayerState.Ready
        : PlayerState.Waiting;
}
