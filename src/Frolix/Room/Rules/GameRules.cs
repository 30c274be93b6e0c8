using Frolix.Framework;

namespace Frolix.Room;

/// <summary>The work of a state: when it begins, in every frame until it ends, and for each action of a player.</summary>
/// <param name="Act">Called again for the current actions after a change of host.</param>
public sealed record StateSteps(Action? Enter = null, Action? Tick = null, Action<Wolf.PlayerAction>? Act = null);

/// <summary>
/// The rules of one online game. The host's device runs them, and screens use them to read the game.
/// They contain no data, because all data of a game is in the room's records
/// and another device can continue as the host. So new rules can be created whenever they are needed.
/// </summary>
public abstract partial class GameRules(WolfRoom room)
{
    /// <summary>Seconds for which the others wait for an absent player.</summary>
    protected const int AbsentTimeout = 30;

    /// <summary>
    /// Seconds for which the others wait for a player who has left on purpose,
    /// or for whom they have already waited once. The time is short because they wait again in every turn.
    /// </summary>
    const int LeftTimeout = 3;

    /// <summary>
    /// Milliseconds by which the clocks of two devices may differ.
    /// A deadline that has passed for one host may still be ahead for the next.
    /// </summary>
    const int MaxClockDifference = 200;

    protected WolfRoom room { get; } = room;

    protected Wolf.Settings settings => room.settings;

    protected Wolf.RoomStatus roomStatus => room.roomStatus;

    /// <summary>Seats the players and enters the first state.</summary>
    /// <param name="lastSeats">The seats in the last game, by uid, if they are known.</param>
    public abstract void StartGame(Dictionary<string, int>? lastSeats);

    /// <summary>Null if nothing happens in the state.</summary>
    public abstract StateSteps? Steps(Wolf.StateID state);

    /// <summary>Whether the game's loop skips this state now.</summary>
    public virtual bool IsStateSkippable(Wolf.StateID state) => false;

    /// <summary>Enters a state that must come first, for example after a death. False if there is none.</summary>
    public virtual bool EnterInterrupt() => false;

    /// <summary>
    /// Ends the game if somebody has won, and returns true. Called before a scheduled state that requires it.
    /// </summary>
    public virtual bool CheckWinCondition() => false;

    /// <summary>Whether the host can do this for everybody, even without a seat in the game.</summary>
    public virtual bool IsHostAction(Wolf.PlayerActionID action) => false;

    /// <summary>Whether the state should have ended long ago.</summary>
    public virtual bool IsFrozen() => false;

    /// <summary>The choices with the most votes, in the order in which they were first chosen.</summary>
    public static string[] MostVoted(IEnumerable<string> choices)
    {
        var counts = choices.CountBy(choice => choice).ToArray();
        return [.. counts.Where(choice => choice.Value == counts.Max(other => other.Value)).Select(choice => choice.Key)];
    }

    /// <summary>
    /// Whether the time for actions is over, or the others have waited long enough
    /// because only absent players could still act.
    /// </summary>
    protected bool IsDoneWaitingFor(IEnumerable<Wolf.PlayerInfo> awaited, int seconds = AbsentTimeout) =>
        IsDoneWaitingFor(awaited, room.HasFinishedAction, settings.action_time, seconds);

    /// <param name="limit">The time limit of the state in milliseconds; -1 if there is none.</param>
    protected bool IsDoneWaitingFor(IEnumerable<Wolf.PlayerInfo> awaited, bool isTimeUp, int limit, int seconds = AbsentTimeout)
    {
        if (!isTimeUp)
            return HasWaitedForAbsent(awaited, seconds, limit);
        StopWaitingFor(awaited);
        return true;
    }

    /// <summary>
    /// Whether only absent players keep the state from ending, and the others have waited long enough.
    /// Call it in every tick: it sets a deadline for the state, and removes the deadline if a player returns.
    /// </summary>
    /// <param name="limit">
    /// The time limit of the state in milliseconds; -1 if there is none. The deadline is never later.
    /// </param>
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

    /// <summary>Marks absent players as left, so that the others wait only briefly for them until they return.</summary>
    protected virtual void StopWaitingFor(IEnumerable<Wolf.PlayerInfo> awaited)
    {
        foreach (var info in awaited.Where(info => room.IsAbsent(info.uid)).ToArray())
            room.SetPlayerLeft(info.uid, true);
    }

    /// <summary>The same seats in the same order, but beginning with a random one.</summary>
    protected static int[] FromRandomStart(IEnumerable<int> seats)
    {
        int[] all = [.. seats];
        var first = JUtils.Random.Next(0, Math.Max(1, all.Length));
        return [.. all[first..], .. all[..first]];
    }

    /// <summary>A timing of the rules, see <see cref="WolfRoom.k"/>.</summary>
    protected static int k(string key) => WolfRoom.k(key);
}
