using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Voice;

namespace Frolix.Online;

/// <summary>
/// Shows a player of a room on an avatar: the animal or the photo, and a glow while the player talks in the voice room.
/// </summary>
public sealed class PlayerPicture : Component
{
    /// <summary>The uid of the player whose photo is shown or being downloaded; empty for an animal.</summary>
    string photoUid = "";

    string? photoVersion;

    string uid = "";

    /// <summary>Whether the avatar glows while the player talks. False if a larger widget glows instead.</summary>
    public bool ShowsTalking { get; init; } = true;

    /// <summary>The player's room. Photos are downloaded from its server.</summary>
    public SharedRoom Room { get; init; } = user.room;

    Avatar Avatar => (Avatar)Object;

    protected override void OnStart()
    {
        if (ShowsTalking)
            Object.Add(new TalkingGlow(() => uid, strength => Avatar.TalkingStrength = strength));
    }

    /// <param name="cache">False to download the photo again.</param>
    public void Show(Wolf.Player player, bool cache = true)
    {
        uid = player.uid;
        if (player.profile_type != 1)
        {
            photoUid = "";
            Avatar.Photo = null;
            Avatar.Alpha = 1;
            user.icon.set(Avatar, player.profile_icon);
        }
        else if (photoUid != player.uid || photoVersion != player.photo || !cache)
        {
            FetchPhoto(player.uid, player.photo, cache).Forget();
        }
    }

    async Task FetchPhoto(string uid, string? version, bool cache)
    {
        if (photoUid != uid)
        {
            Avatar.Photo = null;
            Avatar.Look = default;
        }
        photoUid = uid;
        photoVersion = version;
        // Hides the previous player's face during the download. If the download fails, the avatar shows an animal.
        if (Avatar.Photo == null)
            Avatar.Alpha = 0;

        await ProfileController.Instance.DownloadProfilePic(uid, Room.ip, cached: cache, photoId: version, done: (_, photo) =>
        {
            if (photoUid == uid && !IsDestroyed)
                Avatar.Photo = photo;
        });
        if (photoUid == uid && !IsDestroyed)
            Avatar.Alpha = 1;
    }
}
