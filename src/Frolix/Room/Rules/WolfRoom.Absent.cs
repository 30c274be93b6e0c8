namespace Frolix.Room;

/// <summary>Players whose connection dropped, in games without a time limit.</summary>
partial class WolfRoom
{
    /// <summary>For how many seconds the others wait for somebody who is gone.</summary>
    internal const int WaitForAbsent = 30;

    internal bool IsAbsent(string uid) => Player(uid) is { left: true } or { disconnected: true };

    /// <summary>Says whether this player takes part in the game. Nobody waits for who has left on purpose; who comes back after all plays on.</summary>
    internal void TakePart(bool takesPart) => MarkLeft(self_uid, !takesPart);

    internal void MarkLeft(string uid, bool left)
    {
        if (!d_players.TryGetValue(uid, out var player) || player.left == left)
            return;
        player.left = left;
        UploadPlayer(player);
    }

    /// <summary>
    /// True once only players who are gone keep the state from ending, and the others have waited for them. Ask in every tick:
    /// meanwhile the state has a deadline, and loses it when somebody comes back.
    /// </summary>
    internal bool HasWaitedForAbsent(IEnumerable<Wolf.PlayerInfo> awaited, int seconds = WaitForAbsent)
    {
        var missing = awaited.ToArray();
        var onlyAbsent = missing.Length > 0 && missing.All(info => IsAbsent(info.uid));
        if (onlyAbsent && !StateExpired)
        {
            ExpireStateIn(seconds);
        }
        else if (!onlyAbsent && missing.Length > 0 && roomStatus.state_end > GameNow + 1000)
        {
            roomStatus.state_end = 0;
            UploadRoomStatus(roomStatus);
        }
        return onlyAbsent && StateFinished;
    }
}
