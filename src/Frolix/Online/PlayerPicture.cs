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
    string photoOf = "";

    string? photo;

    string uid = "";

    /// <summary>Off where something larger glows while the player talks.</summary>
    public bool ShowsTalking { get; init; } = true;

    /// <summary>In which the player is seen.</summary>
    public SharedRoom Room { get; init; } = user.room;

    Avatar Avatar => (Avatar)Object;

    protected override void OnStart()
    {
        if (ShowsTalking)
            Object.Add(new TalkingGlow(() => uid, strength => Avatar.Talking = strength));
    }

    /// <param name="cache">False fetches the photo anew.</param>
    public void Show(Wolf.Player player, bool cache = true)
    {
        uid = player.uid;
        if (player.profile_type != 1)
        {
            photoOf = "";
            Avatar.Photo = null;
            Avatar.Alpha = 1;
            user.icon.set(Avatar, player.profile_icon);
        }
        else if (photoOf != player.uid || photo != player.photo || !cache)
        {
            FetchPhoto(player.uid, player.photo, cache).Forget();
        }
    }

    async Task FetchPhoto(string uid, string? which, bool cache)
    {
        if (photoOf != uid)
        {
            Avatar.Photo = null;
            Avatar.Look = default;
        }
        photoOf = uid;
        photo = which;
        // No stranger's face in the meantime; who has a photo that can't be had gets an animal after all.
        if (Avatar.Photo == null)
            Avatar.Alpha = 0;

        await ProfileController.Instance.DownloadProfilePic(uid, Room.ip, cached: cache, photo: which, done: (_, photo) =>
        {
            if (photoOf == uid && !IsDestroyed)
                Avatar.Photo = photo;
        });
        if (photoOf == uid && !IsDestroyed)
            Avatar.Alpha = 1;
    }
}
