using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Framework;

/// <summary>A player of an online room on a tile. The screen sets every mark each time it redraws.</summary>
public sealed class WolfPlayerIcon : PlayerTile
{
    bool isHost, isMC, isReady, isOffline;

    /// <summary>Whose photo is shown or on its way; empty for an animal.</summary>
    string photoOf = "";

    public string uid { get; private set; } = "";

    /// <summary>The seat; -1 where there are none yet.</summary>
    public int pid { get; private set; } = -1;

    public void SetName(string name) => PlayerName = name;

    public void SetHost(bool b)
    {
        isHost = b;
        ShowOffice();
    }

    /// <summary>The player moderates, which says more than being the host.</summary>
    public void SetMC(bool b)
    {
        isMC = b;
        ShowOffice();
    }

    public void SetReady(bool b)
    {
        isReady = b;
        ShowState();
    }

    /// <summary>The player is in the voice room.</summary>
    public void SetRemote(bool b) => HasMic = b;

    public void SetMute(bool b) => IsMuted = b;

    public void SetCallback(Action? a) => Tapped = a;

    public void SetProfile(Wolf.Player player, bool cache) => SetProfile(player, -1, cache);

    /// <summary>Shows who somebody is, and whether the connection holds.</summary>
    /// <param name="cache">False fetches the photo anew.</param>
    public void SetProfile(Wolf.Player player, int pid, bool cache)
    {
        (uid, this.pid, isOffline) = (player.uid, pid, player.disconnected);
        SetName(player.name);
        ShowState();
        if (player.profile_type != 1)
        {
            photoOf = "";
            Avatar.Photo = null;
            Avatar.Alpha = 1;
            user.icon.set(Avatar, player.profile_icon);
        }
        else if (photoOf != uid || !cache)
            _ = FetchPhoto(cache);
    }

    public void RefreshProfile(Wolf.Player player) => SetProfile(player, pid, cache: false);

    async Task FetchPhoto(bool cache)
    {
        var wanted = photoOf = uid;
        // No stranger's face in the meantime; who has a photo that can't be had gets an animal after all.
        if (Avatar.Photo == null)
            Avatar.Alpha = 0;
        await ProfileController.Instance.DownloadProfilePic(wanted, (_, photo) =>
        {
            if (photoOf == wanted && !IsDestroyed)
                Avatar.Photo = photo;
        }, cache);
        if (photoOf == wanted && !IsDestroyed)
            Avatar.Alpha = 1;
    }

    void ShowOffice() => OfficeKey = isMC ? "Lobby_mc" : isHost ? "Lobby_host" : "";

    void ShowState() => State = isOffline ? PlayerState.Offline : isReady ? PlayerState.Ready : PlayerState.Waiting;
}
