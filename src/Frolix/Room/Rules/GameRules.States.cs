namespace Frolix.Room;

/// <summary>
/// How a game goes from state to state. One is entered, acts until it schedules what follows, and is left when that is due.
/// All that a running game is at lies in the room's status, so that another device can go on as host.
/// </summary>
partial class GameRules
{
    /// <summary>One frame of a running game.</summary>
    internal void Step()
    {
        if (!roomStatus.state_ended)
        {
            Steps(roomStatus.state)?.Tick?.Invoke();
            return;
        }
        if (room.TimeLeft > 0)
            return;
        if (roomStatus.next_state_check_win && CheckWinCondition())
            return;

        if (roomStatus.next_state_loop)
            NextState();
        else
            EnterState(roomStatus.next_state, null, roomStatus.next_pid, roomStatus.next_target, roomStatus.next_state_clear_actions);
    }

    /// <summary>Ends the game before its time.</summary>
    internal void End() => EnterState(room.Game!.EndState);

    /// <summary>Enters a state now. Entering the current state again begins it afresh, but without its first step.</summary>
    /// <param name="trigger">What led to it; null keeps the former.</param>
    protected void EnterState(
        Wolf.StateID stateID,
        Wolf.RoomEvent? trigger = null,
        int pid = -1, string? target = null,
        bool clearActions = true)
    {
        room.Log($"{new string('-', 40)}Enter state: {stateID}");
        roomStatus.state_ended = false;
        roomStatus.last_state = roomStatus.state;
        roomStatus.state = stateID;
        roomStatus.state_start = room.GameNow;
        roomStatus.state_end = 0;
        roomStatus.state_step = room.GameNow;
        roomStatus.trigger = trigger ?? roomStatus.trigger;
        roomStatus.target = target;
        roomStatus.pid = pid;
        roomStatus.extra_round_time = 0;
        roomStatus.next_state_extra_delay = 0;

        if (clearActions)
            RequestNewActions();
        if (room.Game!.EndState == stateID)
            roomStatus.status = room.Game.EndedStatus;
        if (stateID != roomStatus.last_state)
            Steps(stateID)?.Enter?.Invoke();

        room.UploadRoomStatus(roomStatus);
        if (clearActions)
            SendClearedActions();
    }

    /// <summary>Leaves the state for what is pending, else for the next one of the game's loop.</summary>
    protected void NextState()
    {
        if (EnterInterrupt())
            return;

        var loop = roomStatus.gameLoop;
        // The loop may be another device's: an odd one ends the game instead of going round for ever.
        for (var left = loop.Count; left > 0; left--)
        {
            roomStatus.i_gameLoop = (int)((uint)(roomStatus.i_gameLoop + 1) % (uint)loop.Count);
            if (IsStateSkippable(loop[roomStatus.i_gameLoop]))
                continue;
            EnterState(loop[roomStatus.i_gameLoop]);
            return;
        }

        room.LogError("The game has no state to go on with.");
        End();
    }

    /// <summary>Ends the state now; the loop goes on after this many seconds.</summary>
    /// <param name="s_delay">The part of the wait that only makes the turn long enough.</param>
    protected void NextStateIn(float s, float s_delay = 0, bool checkWin = false, Wolf.RoomEvent? trigger = null)
    {
        roomStatus.next_state_loop = true;
        Schedule(s, s_delay, checkWin, trigger);
    }

    /// <summary>Ends the state now; the given one is entered after this many seconds.</summary>
    protected void EnterStateIn(
        float s, bool checkWin,
        Wolf.StateID stateID,
        float s_delay = 0,
        Wolf.RoomEvent? trigger = null,
        int pid = -1, string? target = null,
        bool clearActions = true)
    {
        roomStatus.next_state_loop = false;
        roomStatus.next_state = stateID;
        roomStatus.next_pid = pid;
        roomStatus.next_target = target;
        roomStatus.next_state_clear_actions = clearActions;
        Schedule(s, s_delay, checkWin, trigger);
    }

    void Schedule(float s, float s_delay, bool checkWin, Wolf.RoomEvent? trigger)
    {
        // The screens count what they show of the outcome from here.
        roomStatus.state_end = room.GameNow;
        roomStatus.next_state_extra_delay = (int)(s_delay * 1000);
        roomStatus.next_state_start = room.GameNow + (long)(s * 1000) + roomStatus.next_state_extra_delay;
        roomStatus.next_state_check_win = checkWin;
        roomStatus.trigger = trigger ?? roomStatus.trigger;
        roomStatus.state_ended = true;
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>Closes the time for actions in this many seconds. The state's own step then says what follows.</summary>
    protected void ExpireStateIn(int seconds)
    {
        roomStatus.state_end = room.GameNow + seconds * 1000L;
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>Says when the screens go on within the state. The caller sends the status.</summary>
    protected void SetStepStart(int seconds) => roomStatus.state_step = room.GameNow + seconds * 1000L;

    /// <summary>Asks the players for new actions in the same state, as after a tie. Those on their way are void too.</summary>
    protected void ClearPlayerActions()
    {
        RequestNewActions();
        room.UploadRoomStatus(roomStatus);
        SendClearedActions();
    }

    /// <summary>
    /// The status must follow, and then <see cref="SendClearedActions"/>: a host that is lost between them leaves either turn whole.
    /// </summary>
    void RequestNewActions()
    {
        roomStatus.call++;
        foreach (var action in room.d_playerActions.Values)
            action.Clear();
    }

    void SendClearedActions()
    {
        foreach (var action in room.d_playerActions.Values)
            room.UploadPlayerAction(action);
        room.UploadRoomEvent(Wolf.EventID.clear_actions, null, null);
    }
}
