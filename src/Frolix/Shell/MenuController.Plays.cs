namespace Frolix.Shell;

/// <summary>Finished games are counted.</summary>
public sealed partial class MenuController
{
    /// <summary>Counts a finished play, on which it depends what the player is asked for.</summary>
    internal void CountPlay(string game, string detailsEvent = "", params ReadOnlySpan<(string, object)> values)
    {
        user.data.playTimes++;
        user.links.LogEvent("play_game", ("game", game));
        if (detailsEvent.Length > 0)
            user.links.LogEvent(detailsEvent, values);
    }

    /// <summary>The same for an online game: everybody counts, the host reports.</summary>
    internal void CountRoomPlay(string game, string detailsEvent = "", params ReadOnlySpan<(string, object)> values)
    {
        if (user.room.isHost)
            CountPlay(game, detailsEvent, values);
        else
            user.data.playTimes++;
    }
}
