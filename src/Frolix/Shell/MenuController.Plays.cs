namespace Frolix.Shell;

/// <summary>Counts finished games.</summary>
public sealed partial class MenuController
{
    /// <summary>Counts a finished game. The total decides when the player is asked for notifications or a review.</summary>
    internal void CountPlay(string game, string detailsEvent = "", params ReadOnlySpan<(string, object)> values)
    {
        user.data.playTimes++;
        user.links.LogEvent("play_game", ("game", game));
        if (detailsEvent.Length > 0)
            user.links.LogEvent(detailsEvent, values);
    }

    /// <summary>Counts a finished online game on every device. Only the host logs it.</summary>
    internal void CountRoomPlay(string game, string detailsEvent = "", params ReadOnlySpan<(string, object)> values)
    {
        if (user.room.isHost)
            CountPlay(game, detailsEvent, values);
        else
            user.data.playTimes++;
    }
}
