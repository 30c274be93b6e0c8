namespace Frolix.Room;

/// <summary>
/// Values for the rules and screens of all games. Nothing here changes the room.
/// Only the host's log contains events that were sent as the <c>next</c> of another event.
/// </summary>
partial class WolfRoom
{
    /// <summary>The local player's seat and role. If there are none, a temporary empty record.</summary>
    public Wolf.PlayerInfo selfPlayerInfo => d_playerInfos.GetValueOrDefault(self_uid) ?? new() { uid = self_uid };

    /// <summary>The local player's seat; 0 if there is none.</summary>
    public int self_pid => selfPlayerInfo.pid;

    /// <summary>Whether this player has a seat in the game. Players who arrive later can only watch.</summary>
    public bool IsInGame => d_playerInfos.ContainsKey(self_uid);

    /// <summary>The local player's current action. Setting it sends nothing.</summary>
    public Wolf.PlayerAction selfPlayerAction
    {
        get => PlayerAction(self_uid) ?? (d_playerActions[self_uid] = new() { uid = self_uid });
        set => d_playerActions[self_uid] = value;
    }

    public bool GamePaused => roomStatus.paused;

    public bool IsActionNoTimeLimit => settings.action_time == -1;

    public bool IsSpeakNoTimeLimit => settings.speak_time == -1;

    /// <summary>The player's seat; -1 if there is none.</summary>
    public int PID(string? uid) => d_playerInfos.GetValueOrDefault(uid ?? "")?.pid ?? -1;

    /// <summary>The player in this seat; empty if there is none.</summary>
    public string UID(int pid) => d_playerInfos.Values.FirstOrDefault(info => info.pid == pid)?.uid ?? "";

    /// <summary>
    /// The player's seat and role. For a player without a seat, a temporary record of a living player in seat -99.
    /// </summary>
    public Wolf.PlayerInfo PlayerInfo(string? uid) =>
        d_playerInfos.GetValueOrDefault(uid ?? "") ?? new() { pid = Wolf.PlayerInfo.Placeholder };

    /// <summary>The first player with this role; null if there is none.</summary>
    public Wolf.PlayerInfo? PlayerInfo(Wolf.JobID jobID) => d_playerInfos.Values.FirstOrDefault(info => info.job == jobID);

    public Wolf.PlayerAction? PlayerAction(string? uid) => d_playerActions.GetValueOrDefault(uid ?? "");

    /// <summary>The number of seats.</summary>
    public int ActivePlayerCount() => d_playerInfos.Values.Count(info => info.pid != 0);

    /// <summary>The highest seat number; 0 if there are no seats.</summary>
    public int lastPID() => d_playerInfos.Values.Select(info => info.pid).Append(0).Max();

    /// <summary>The seat of the player whose turn it is.</summary>
    public int CurrentPID() => PidOfDay(roomStatus.day) ?? roomStatus.pid;

    /// <summary>The seat of the player whose turn is next; -1 if there is none.</summary>
    public int NextPID() => PidOfDay(roomStatus.day + 1) ?? -1;

    /// <summary>Finds an event of this day, or of the current day if the day is -1. Null if there is none.</summary>
    public Wolf.RoomEvent? RoomEvent(Wolf.EventID eventID, int day)
    {
        day = day == -1 ? roomStatus.day : day;
        return IsMatch(roomStatus.trigger) ? roomStatus.trigger : roomEvents.FirstOrDefault(IsMatch);

        bool IsMatch(Wolf.RoomEvent? roomEvent) => roomEvent != null && roomEvent.id == eventID && roomEvent.day == day;
    }

    /// <summary>The target of the event; empty if there is no such event.</summary>
    public string RoomEventTarget(Wolf.EventID eventID, int day) => RoomEvent(eventID, day)?.target ?? "";

    /// <summary>The targets of several events of the current day.</summary>
    public List<string> RoomEventTargets(IEnumerable<Wolf.EventID> eventIDs) =>
        [.. eventIDs.Select(id => RoomEventTarget(id, -1))];

    /// <summary>Finds the first action of this kind on this day, or on any day if the day is -1.</summary>
    public Wolf.PlayerAction? PlayerAction(Wolf.PlayerActionID iD, int day) =>
        d_playerActions.Values.FirstOrDefault(action => action.id == iD && (day == -1 || action.day == day));

    public List<Wolf.PlayerInfo> Alive() => [.. d_playerInfos.Values.Where(info => !info.is_dead)];

    /// <summary>Whether the player has a seat in the game and hasn't died.</summary>
    public bool IsAlive(string? uid) => d_playerInfos.TryGetValue(uid ?? "", out var info) && !info.is_dead;

    internal bool IsAbsent(string uid) => Player(uid) is { left: true } or { disconnected: true };

    int? PidOfDay(int day) => roomStatus.pids is { } pids && day >= 1 && day <= pids.Count ? pids[day - 1] : null;
}
