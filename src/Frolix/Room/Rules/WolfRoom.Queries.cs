namespace Frolix.Room;

/// <summary>What the rules and the screens ask of a running game. On other devices than the host's the log lacks chained events.</summary>
partial class WolfRoom
{
    /// <summary>
    /// Milliseconds left in the state: until the next one when it has ended, else for the players' actions. Negative when there is no
    /// time limit: ask <see cref="IsActionNoTimeLimit"/> first.
    /// </summary>
    public long TimeLeft => TimeLeftAt(GameNow, TotalRoundTime);

    /// <summary>The state has ended or has a deadline, passed or not: actions come too late. See also <see cref="StateFinished"/>.</summary>
    public bool StateExpired => roomStatus.state_ended || roomStatus.state_end > 0;

    /// <summary>The players' time to act is over.</summary>
    public bool HasFinishedAction => !IsActionNoTimeLimit && TimeLeft <= 0 || StateFinished;

    /// <summary>The speaker's time is over.</summary>
    public bool IsFinishedSpeak => !IsSpeakNoTimeLimit && TimeLeft_Speak <= 0 || StateFinished;

    /// <summary>The event of a day, -1 for today; null when there was none.</summary>
    public Wolf.RoomEvent? RoomEvent(Wolf.EventID eventID, int day)
    {
        day = day == -1 ? roomStatus.day : day;
        return Fits(roomStatus.trigger) ? roomStatus.trigger : roomEvents.FirstOrDefault(Fits);

        bool Fits(Wolf.RoomEvent? roomEvent) => roomEvent != null && roomEvent.id == eventID && roomEvent.day == day;
    }

    /// <summary>Whom the event was about; empty when there was none.</summary>
    public string RoomEventTarget(Wolf.EventID eventID, int day) => RoomEvent(eventID, day)?.target ?? "";

    /// <summary>The same for several events of today.</summary>
    public List<string> RoomEventTargets(IEnumerable<Wolf.EventID> eventIDs) => [.. eventIDs.Select(id => RoomEventTarget(id, -1))];

    /// <summary>The first player's action of this kind on that day, -1 for any day.</summary>
    public Wolf.PlayerAction? PlayerAction(Wolf.PlayerActionID iD, int day) =>
        d_playerActions.Values.FirstOrDefault(action => action.id == iD && (day == -1 || action.day == day));

    public List<Wolf.PlayerInfo> Alive() => [.. d_playerInfos.Values.Where(info => !info.is_dead)];
}
