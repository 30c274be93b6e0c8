using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Voice;

namespace Frolix.Online;

/// <summary>Part of an avatar: lets it show a player of the room, with the animal or the photo, and who talks in the voice room.</summary>
public sealed class PlayerPicture : Component
{
    /// <summary>Whose photo is shown or on its way; empty for an animal.</summary>
    string photoUid = "";

    string? photoVersion;

    string uid = "";

    /// <summary>Off where something larger glows while the player talks.</summary>
    public bool ShowsTalking { get; init; } = true;

    /// <summary>In which the player is seen.</summary>
    public SharedRoom Room { get; init; } = user.room;

    Avatar Avatar => (Avatar)Object;

    protected override void OnStart()
    {
        if (ShowsTalking)
            Object.Add(new TalkingGlow(() => uid, strength => Avatar.TalkingStrength = strength));
    }

    /// <param name="cache">False fetches the photo anew.</param>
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
        // No stranger's face in the meantime; who has a photo that can't be had gets an animal after all.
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
