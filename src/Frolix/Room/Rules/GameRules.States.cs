namespace Frolix.Room;

/// <summary>
/// The transitions between the states of a game. A state acts until it schedules the next state.
/// Then the state has ended, and the next one begins at the scheduled time.
/// All data of a running game is in the room's records, so that another device can continue as the host.
/// </summary>
partial class GameRules
{
    /// <summary>Runs every frame of a running game.</summary>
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

    /// <summary>Ends the game early.</summary>
    internal void End() => EnterState(room.Game!.EndState);

    /// <summary>
    /// Enters a state immediately.
    /// If the game is already in this state, the state begins again, but without its <see cref="StateSteps.Enter"/>.
    /// </summary>
    /// <param name="trigger">The event that led to the state; null to keep the previous event.</param>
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

    /// <summary>Enters a pending state such as a death, or else the next state in the game's loop.</summary>
    protected void NextState()
    {
        if (EnterInterrupt())
            return;

        var loop = roomStatus.gameLoop;
        // The loop may come from another device. If all its states are skipped, the game ends instead of searching forever.
        for (var statesToTry = loop.Count; statesToTry > 0; statesToTry--)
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

    /// <summary>
    /// Ends the current state. The game's loop continues after <paramref name="s"/> seconds and the additional delay.
    /// </summary>
    /// <param name="s_delay">Additional seconds that make a short turn longer, to hide how fast a player was.</param>
    protected void NextStateIn(float s, float s_delay = 0, bool checkWin = false, Wolf.RoomEvent? trigger = null)
    {
        roomStatus.next_state_loop = true;
        Schedule(s, s_delay, checkWin, trigger);
    }

    /// <summary>
    /// Ends the current state. The given state begins after <paramref name="s"/> seconds and the additional delay.
    /// </summary>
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
        // The screens show the result from this time on.
        roomStatus.state_end = room.GameNow;
        roomStatus.next_state_extra_delay = (int)(s_delay * 1000);
        roomStatus.next_state_start = room.GameNow + (long)(s * 1000) + roomStatus.next_state_extra_delay;
        roomStatus.next_state_check_win = checkWin;
        roomStatus.trigger = trigger ?? roomStatus.trigger;
        roomStatus.state_ended = true;
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>Sets the deadline for actions to this many seconds from now. The state itself decides what follows.</summary>
    protected void ExpireStateIn(int seconds)
    {
        roomStatus.state_end = room.GameNow + seconds * 1000L;
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>Sets the time at which the screens continue within the state. The caller must send the status.</summary>
    protected void SetStepStart(int seconds) => roomStatus.state_step = room.GameNow + seconds * 1000L;

    /// <summary>
    /// Requests new actions in the same state, for example after a tie. Actions that are still being sent are ignored.
    /// </summary>
    protected void ClearPlayerActions()
    {
        RequestNewActions();
        room.UploadRoomStatus(roomStatus);
        SendClearedActions();
    }

    /// <summary>
    /// The caller must upload the status and then call <see cref="SendClearedActions"/>.
    /// In this order, the turn stays consistent even if the host disconnects between the two.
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
