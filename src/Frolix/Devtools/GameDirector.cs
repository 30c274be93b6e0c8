using Frolix.Room;

namespace Frolix.Devtools;

/// <summary>
/// Puts a room's game into the state that a sample or a test needs. Only game rules can change the state.
/// This class is therefore derived from them, and passes all calls on to the game's real rules.
/// </summary>
sealed class GameDirector(WolfRoom room) : GameRules(room)
{
    readonly GameRules rules = room.Rules!;

    public override void StartGame(Dictionary<string, int>? lastSeats) => rules.StartGame(lastSeats);

    public override StateSteps? Steps(Wolf.StateID state) => rules.Steps(state);

    public override bool IsStateSkippable(Wolf.StateID state) => rules.IsStateSkippable(state);

    public override bool EnterInterrupt() => rules.EnterInterrupt();

    public void Enter(Wolf.StateID state, string? target = null, bool clearActions = true) =>
        EnterState(state, target: target, clearActions: clearActions);

    public void EnterIn(float seconds, Wolf.StateID state, Wolf.RoomEvent trigger, int pid, string target, float delay) =>
        EnterStateIn(seconds, false, state, delay, trigger, pid, target);

    public void Next() => NextState();

    public void NextIn(float seconds) => NextStateIn(seconds);

    public void ClearActions() => ClearPlayerActions();
}
