using Frolix.Services;

namespace Frolix.Online;

/// <summary>Lets eliminated players see all roles. The first time in each game, they must wait for a short break.</summary>
static class JobAds
{
    public static bool CanSeeRoles => user.data.CanShowJob_Ads(user.room.ID, user.room.roomStatus.round);

    /// <param name="type">The game's name in logged events.</param>
    /// <param name="onDone">Called after the break, if the player is still in the room.</param>
    public static void Watch(string type, Action onDone)
    {
        if (!AdsController.HasRewardOrInterAd)
        {
            user.links.LogEvent("no_ad", ("type", type));
            return;
        }

        var room = user.room.ID;
        AdsController.ShowRewardOrInterAd(() =>
        {
            user.data.ads++;
            user.data.ShowJob_Ads(room, user.room.roomStatus.round);
            var game = user.menu.s_iapGameKey;
            user.links.LogEvent(
                "watch_ad",
                ("type", type), ("game", game), ("game_and_type", $"{game}_{type}"),
                ("locale", Regions.Instance.currentLocale), ("country", Regions.Instance.country ?? ""));
            if (room == user.room.ID)
                onDone();
        });
    }
}
