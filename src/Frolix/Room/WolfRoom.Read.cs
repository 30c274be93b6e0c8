namespace Frolix.Room;

/// <summary>
/// What the rules and the screens of every game ask. Nothing here changes the room.
/// On other devices than the host's the log lacks chained events.
/// </summary>
partial class WolfRoom
{
    /// <summary>The own seat and role; when there is none, an empty record that isn't stored.</summary>
    public Wolf.PlayerInfo selfPlayerInfo => d_playerInfos.GetValueOrDefault(self_uid) ?? new() { uid = self_uid };

    /// <summary>The own seat; 0 without one.</summary>
    public int self_pid => selfPlayerInfo.pid;

    /// <summary>This player was there when the game began. Who came later watches.</summary>
    public bool IsInGame => d_playerInfos.ContainsKey(self_uid);

    /// <summary>What this player does now. Setting it sends nothing.</summary>
    public Wolf.PlayerAction selfPlayerAction
    {
        get => PlayerAction(self_uid) ?? (d_playerActions[self_uid] = new() { uid = self_uid });
        set => d_playerActions[self_uid] = value;
    }

    public bool GamePaused => roomStatus.paused;

    public bool IsActionNoTimeLimit => settings.action_time == -1;

    public bool IsSpeakNoTimeLimit => settings.speak_time == -1;

    /// <summary>The seat; -1 for a player without one.</summary>
    public int PID(string? uid) => d_playerInfos.GetValueOrDefault(uid ?? "")?.pid ?? -1;

    /// <summary>Who has the seat; empty when nobody has.</summary>
    public string UID(int pid) => d_playerInfos.Values.FirstOrDefault(info => info.pid == pid)?.uid ?? "";

    /// <summary>The player's seat and role; for a player without one a living placeholder in seat -99.</summary>
    public Wolf.PlayerInfo PlayerInfo(string? uid) =>
        d_playerInfos.GetValueOrDefault(uid ?? "") ?? new() { pid = Wolf.PlayerInfo.Placeholder };

    /// <summary>The first player with the role; null when nobody has it.</summary>
    public Wolf.PlayerInfo? PlayerInfo(Wolf.JobID jobID) => d_playerInfos.Values.FirstOrDefault(info => info.job == jobID);

    public Wolf.PlayerAction? PlayerAction(string? uid) => d_playerActions.GetValueOrDefault(uid ?? "");

    /// <summary>The number of seats.</summary>
    public int ActivePlayerCount() => d_playerInfos.Values.Count(info => info.pid != 0);

    /// <summary>The highest seat; 0 when there are none.</summary>
    public int lastPID() => d_playerInfos.Values.Select(info => info.pid).Append(0).Max();

    /// <summary>Whose turn it is, as a seat.</summary>
    public int CurrentPID() => PidOfDay(roomStatus.day) ?? roomStatus.pid;

    /// <summary>Whose turn is next; -1 when nobody's is.</summary>
    public int NextPID() => PidOfDay(roomStatus.day + 1) ?? -1;

    /// <summary>The event of a day, -1 for today; null when there was none.</summary>
    public Wolf.RoomEvent? RoomEvent(Wolf.EventID eventID, int day)
    {
        day = day == -1 ? roomStatus.day : day;
        return IsMatch(roomStatus.trigger) ? roomStatus.trigger : roomEvents.FirstOrDefault(IsMatch);

        bool IsMatch(Wolf.RoomEvent? roomEvent) => roomEvent != null && roomEvent.id == eventID && roomEvent.day == day;
    }

    /// <summary>Whom the event was about; empty when there was none.</summary>
    public string RoomEventTarget(Wolf.EventID eventID, int day) => RoomEvent(eventID, day)?.target ?? "";

    /// <summary>The same for several events of today.</summary>
    public List<string> RoomEventTargets(IEnumerable<Wolf.EventID> eventIDs) =>
        [.. eventIDs.Select(id => RoomEventTarget(id, -1))];

    /// <summary>The first player's action of this kind on that day, -1 for any day.</summary>
    public Wolf.PlayerAction? PlayerAction(Wolf.PlayerActionID iD, int day) =>
        d_playerActions.Values.FirstOrDefault(action => action.id == iD && (day == -1 || action.day == day));

    public List<Wolf.PlayerInfo> Alive() => [.. d_playerInfos.Values.Where(info => !info.is_dead)];

    /// <summary>Takes part in the game and has not died.</summary>
    public bool IsAlive(string? uid) => d_playerInfos.TryGetValue(uid ?? "", out var info) && !info.is_dead;

    internal bool IsAbsent(string uid) => Player(uid) is { left: true } or { disconnected: true };

    int? PidOfDay(int day) => roomStatus.pids is { } pids && day >= 1 && day <= pids.Count ? pids[day - 1] : null;
}
