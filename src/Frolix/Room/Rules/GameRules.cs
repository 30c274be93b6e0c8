using Frolix.Framework;

namespace Frolix.Room;

/// <summary>What a state does: once when it begins, every frame until it has ended, and for each action of a player meanwhile.</summary>
/// <param name="Act">Sees an action again after the host has changed.</param>
public sealed record StateSteps(Action? Enter = null, Action? Tick = null, Action<Wolf.PlayerAction>? Act = null);

/// <summary>
/// The rules of one online game. The host's device runs them, and screens ask them about the game.
/// They keep nothing: all that a running game is at lies in the room's records, so that another device can go on as host.
/// So they are made anew wherever they are needed.
/// </summary>
public abstract partial class GameRules(WolfRoom room)
{
    /// <summary>For how many seconds the others wait at most for somebody who is gone.</summary>
    protected const int AbsentTimeout = 30;

    /// <summary>The same for who has left on purpose, or was awaited in vain. Short, for it comes round again and again.</summary>
    const int LeftTimeout = 3;

    /// <summary>
    /// Milliseconds by which two devices' clocks may differ: a deadline that one has let pass may lie ahead for the next host.
    /// </summary>
    const int MaxClockDifference = 200;

    protected WolfRoom room { get; } = room;

    protected Wolf.Settings settings => room.settings;

    protected Wolf.RoomStatus roomStatus => room.roomStatus;

    /// <summary>Seats the players and enters the first state.</summary>
    /// <param name="lastSeats">The seats of the game before by uid, when they are known.</param>
    public abstract void StartGame(Dictionary<string, int>? lastSeats);

    /// <summary>Null for a state in which nothing happens.</summary>
    public abstract StateSteps? Steps(Wolf.StateID state);

    /// <summary>The game's loop passes over the state now.</summary>
    public virtual bool IsStateSkippable(Wolf.StateID state) => false;

    /// <summary>Enters the state of what must be dealt with before the game goes on; false when nothing is pending.</summary>
    public virtual bool EnterInterrupt() => false;

    /// <summary>True when it has ended the game. Asked before a state that was scheduled so.</summary>
    public virtual bool CheckWinCondition() => false;

    /// <summary>What the host does for all counts also when that player only watches the game.</summary>
    public virtual bool IsHostAction(Wolf.PlayerActionID action) => false;

    /// <summary>The state should have ended long ago.</summary>
    public virtual bool IsFrozen() => false;

    /// <summary>The choices with the most votes, in the order in which they were first named.</summary>
    public static string[] MostVoted(IEnumerable<string> choices)
    {
        var counts = choices.CountBy(choice => choice).ToArray();
        return [.. counts.Where(choice => choice.Value == counts.Max(other => other.Value)).Select(choice => choice.Key)];
    }

    /// <summary>The time to act is over, or only those who are gone could still do something.</summary>
    protected bool IsDoneWaitingFor(IEnumerable<Wolf.PlayerInfo> awaited, int seconds = AbsentTimeout) =>
        IsDoneWaitingFor(awaited, room.HasFinishedAction, settings.action_time, seconds);

    /// <param name="limit">The state's own time in milliseconds; -1 for none.</param>
    protected bool IsDoneWaitingFor(IEnumerable<Wolf.PlayerInfo> awaited, bool isTimeUp, int limit, int seconds = AbsentTimeout)
    {
        if (!isTimeUp)
            return HasWaitedForAbsent(awaited, seconds, limit);
        StopWaitingFor(awaited);
        return true;
    }

    /// <summary>
    /// True once only players who are gone keep the state from ending, and the others have waited for them. Ask in every tick:
    /// meanwhile the state has a deadline, and loses it when somebody comes back.
    /// </summary>
    /// <param name="limit">The state's own time in milliseconds, which the deadline never prolongs; -1 for none.</param>
    protected bool HasWaitedForAbsent(IEnumerable<Wolf.PlayerInfo> awaited, int seconds = AbsentTimeout, int limit = -1)
    {
        var missing = awaited.ToArray();
        var onlyAbsent = missing.Length > 0 && missing.All(info => room.IsAbsent(info.uid));
        if (onlyAbsent && !room.StateExpired)
        {
            if (missing.All(info => room.Player(info.uid).left))
                seconds = Math.Min(seconds, LeftTimeout);
            if (limit == -1 || room.TimeLeftFor(limit) > seconds * 1000)
                ExpireStateIn(seconds);
        }
        else if (!onlyAbsent && missing.Length > 0 && roomStatus.state_end > room.GameNow + MaxClockDifference)
        {
            roomStatus.state_end = 0;
            room.UploadRoomStatus(roomStatus);
        }

        if (!onlyAbsent || !room.StateFinished)
            return false;
        StopWaitingFor(missing);
        return true;
    }

    /// <summary>Until they are back, nobody waits long again for those who were gone when it mattered.</summary>
    protected virtual void StopWaitingFor(IEnumerable<Wolf.PlayerInfo> awaited)
    {
        foreach (var info in awaited.Where(info => room.IsAbsent(info.uid)).ToArray())
            room.SetLeft(info.uid, true);
    }

    /// <summary>The same seats in turn, beginning with any of them.</summary>
    protected static int[] FromRandomStart(IEnumerable<int> seats)
    {
        int[] all = [.. seats];
        var first = JUtils.Random.Next(0, Math.Max(1, all.Length));
        return [.. all[first..], .. all[..first]];
    }

    /// <summary>A timing of the rules, see <see cref="WolfRoom.k"/>.</summary>
    protected static int k(string key) => WolfRoom.k(key);
}
