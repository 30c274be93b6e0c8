using Frolix.Online;

namespace Frolix.Room;

/// <summary>
/// The frame in which the host runs the <see cref="GameRules"/> of any game. A state is entered, acts until it schedules what follows,
/// and is left when that is due. All that a running game is at lies in the room's status, so that another device can go on as host.
/// </summary>
partial class WolfRoom
{
    /// <summary>Null while this app doesn't know the room's game.</summary>
    OnlineGame? Game => OnlineGame.Find(settings.game);

    GameRules? Rules => Game?.Rules?.Invoke(this);

    /// <summary>Starts the game that the settings name. For the host.</summary>
    /// <param name="lastSeats">The seats of the last werewolf game by uid.</param>
    public void StartGame(Dictionary<string, int>? lastSeats = null)
    {
        b_reportedGameFreeze = false;
        if (Rules is { } rules)
            rules.StartGame(lastSeats);
        else
            LogError($"There are no rules for {settings.game}.");
    }

    /// <summary>Enters a state now. Entering the current state again begins it afresh, but without its first step.</summary>
    /// <param name="trigger">What led to it; null keeps the former.</param>
    internal void EnterState(Wolf.StateID stateID, Wolf.RoomEvent? trigger, int pid, string? target, bool clearActions)
    {
        Log($"{new string('-', 40)}Enter state: {stateID}");
        roomStatus.state_ended = false;
        roomStatus.last_state = roomStatus.state;
        roomStatus.state = stateID;
        roomStatus.state_start = GameNow;
        (roomStatus.state_end, roomStatus.state_step) = (0, GameNow);
        roomStatus.trigger = trigger ?? roomStatus.trigger;
        (roomStatus.target, roomStatus.pid) = (target, pid);
        (roomStatus.extra_round_time, roomStatus.next_state_extra_delay) = (0, 0);
        if (clearActions)
            CallForActions();
        if (Game is { } game && game.EndState == stateID)
            roomStatus.status = game.Ended;
        if (stateID != roomStatus.last_state)
            Rules?.Steps(stateID)?.Enter?.Invoke();
        UploadRoomStatus(roomStatus);
        if (clearActions)
            TellCleared();
    }

    /// <summary>Leaves the state for what is pending, else for the next one of the game's loop.</summary>
    internal void NextState()
    {
        if (Rules?.EnterInterrupt() == true)
            return;
        var loop = roomStatus.gameLoop;
        // The loop may be another device's: an odd one ends the game instead of going round for ever.
        for (var left = loop.Count; left > 0; left--)
        {
            roomStatus.i_gameLoop = (int)((uint)(roomStatus.i_gameLoop + 1) % (uint)loop.Count);
            if (Rules?.IsStateSkippable(loop[roomStatus.i_gameLoop]) == true)
                continue;
            EnterState(loop[roomStatus.i_gameLoop], roomStatus.trigger, -1, null, true);
            return;
        }
        LogError("The game has no state to go on with.");
        EnterState(Game?.EndState ?? Wolf.StateID.early_end, null, -1, null, true);
    }

    /// <summary>Ends the state now; the loop goes on after this many seconds.</summary>
    /// <param name="s_delay">The part of the wait that only makes the turn long enough.</param>
    internal void NextStateIn(float s, float s_delay = 0, bool checkWin = false, Wolf.RoomEvent? trigger = null)
    {
        roomStatus.next_state_loop = true;
        Schedule(s, s_delay, checkWin, trigger);
    }

    /// <summary>Ends the state now; the given one is entered after this many seconds.</summary>
    internal void EnterStateIn(float s, bool checkWin, Wolf.StateID stateID, float s_delay = 0, Wolf.RoomEvent? trigger = null, int pid = -1, string? target = null, bool clearActions = true)
    {
        roomStatus.next_state_loop = false;
        (roomStatus.next_state, roomStatus.next_pid, roomStatus.next_target) = (stateID, pid, target);
        roomStatus.next_state_clear_actions = clearActions;
        Schedule(s, s_delay, checkWin, trigger);
    }

    void Schedule(float s, float s_delay, bool checkWin, Wolf.RoomEvent? trigger)
    {
        // The screens count what they show of the outcome from here.
        roomStatus.state_end = GameNow;
        roomStatus.next_state_extra_delay = (int)(s_delay * 1000);
        roomStatus.next_state_start = GameNow + (long)(s * 1000) + roomStatus.next_state_extra_delay;
        roomStatus.next_state_check_win = checkWin;
        roomStatus.trigger = trigger ?? roomStatus.trigger;
        roomStatus.state_ended = true;
        UploadRoomStatus(roomStatus);
    }

    /// <summary>Closes the time for actions in this many seconds. The state's own step then says what follows.</summary>
    internal void ExpireStateIn(int seconds)
    {
        roomStatus.state_end = GameNow + seconds * 1000L;
        UploadRoomStatus(roomStatus);
    }

    /// <summary>Says when the screens go on within the state. The caller sends the status.</summary>
    internal void StepIn(int seconds) => roomStatus.state_step = GameNow + seconds * 1000L;

    void UpdateState(Wolf.StateID stateID)
    {
        if (!roomStatus.state_ended)
            Rules?.Steps(stateID)?.Tick?.Invoke();
        else if (TimeLeft <= 0 && !(roomStatus.next_state_check_win && Rules?.CheckWinCondition() == true))
            EnterScheduledState();
    }

    void EnterScheduledState()
    {
        if (roomStatus.next_state_loop)
            NextState();
        else
            EnterState(roomStatus.next_state, roomStatus.trigger, roomStatus.next_pid, roomStatus.next_target, roomStatus.next_state_clear_actions);
    }

    /// <summary>A player has done something.</summary>
    void PlayerActionUpdated(Wolf.PlayerAction playerAction)
    {
        if (IsRunning && d_playerInfos.ContainsKey(playerAction.uid))
            Rules?.Steps(roomStatus.state)?.Act?.Invoke(playerAction);
    }

    /// <summary>Asks the players for new actions in the same state, as after a tie. Those on their way are void too.</summary>
    internal void ClearPlayerActions()
    {
        CallForActions();
        UploadRoomStatus(roomStatus);
        TellCleared();
    }

    /// <summary>The status must follow, and then <see cref="TellCleared"/>: a host that is lost between them leaves either turn whole.</summary>
    void CallForActions()
    {
        roomStatus.call++;
        foreach (var action in d_playerActions.Values)
            action.Clear();
    }

    void TellCleared()
    {
        foreach (var action in d_playerActions.Values)
            UploadPlayerAction(action);
        UploadRoomEvent(Wolf.EventID.clear_actions, null, null);
    }
}
