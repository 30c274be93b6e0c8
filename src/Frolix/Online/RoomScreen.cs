using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>
/// The base of the screens of an online room. It listens to the room while its view is on the stack, moves on when
/// the room does, and comes back into the room after a lost connection or after the machine has slept.
/// It keeps no copy of the room.
/// </summary>
public abstract class RoomScreen : GenericMenuViewComponent
{
    /// <summary>Seconds for which a player may look at a result while half of the room is ready for the next game.</summary>
    const double MaxResultTime = 30;

    /// <summary>
    /// Seconds after which they hear of it, as somebody's line may only have blinked, and then again:
    /// something else may have been said over the first note.
    /// </summary>
    const double FirstReminderDelay = 3, LastReminderDelay = 20;

    double resultElapsed;

    /// <summary>The room was lost, and the screen has stayed.</summary>
    bool hasStayed;

    protected static WolfRoom room => user.room;

    /// <summary>The view is on the stack, perhaps under others. Otherwise the room is not this screen's business.</summary>
    protected bool IsOpen => menuViewController?.ContainsView(menuViewComponentType) == true;

    /// <summary>The game is over, and its player may look at this for as long as the others don't wait.</summary>
    protected virtual bool IsResult => false;

    /// <summary>All that is still to be shown here is on this device: nobody is led away when there is no way back into the room.</summary>
    protected virtual bool IsFullyLoaded => false;

    /// <summary>The room is gone and the screen has stayed. Its ways out are <see cref="MenuController.LeaveResult"/>.</summary>
    protected bool IsKeptWithoutRoom => hasStayed && room.HasLeft();

    /// <summary>Key of what a player reads who becomes the host; empty for nothing.</summary>
    protected virtual string NewHostKey => "Room_new_host";

    /// <summary>The room's call for actions: what answers an earlier one is void. A line that has broken ends no question.</summary>
    protected internal override object? QuestionSubject =>
        room.connected && !room.HasLeft() ? (room.ID, room.roomStatus.status, room.roomStatus.call) : null;

    /// <summary>Shows the room as it is now.</summary>
    protected abstract void Redraw();

    /// <summary>Whether a room in this status belongs on this screen.</summary>
    protected abstract bool AcceptsStatus(Wolf.StatusID status);

    /// <summary>The room's status is another one, or may have changed while this device was away.</summary>
    protected virtual void OnStatusChanged()
    {
        if (AcceptsStatus(room.roomStatus.status))
            Redraw();
        else
            user.menu.Refresh();
    }

    void HandleStatusChange()
    {
        OnStatusChanged();
        // The host may have given this player up in the very moment of coming back.
        room.SetTakesPart(true);
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (IsOpen && (IsResult || IsKeptWithoutRoom))
            UpdateResultTime();
        else
            resultElapsed = 0;
    }

    /// <summary>Who looks at a result while half of the room is ready for the next game is told so, and follows them in the end.</summary>
    void UpdateResultTime()
    {
        if (!IsHalfOfRoomReady)
        {
            // The line of somebody who waits may only have blinked.
            resultElapsed = Math.Max(0, resultElapsed - Clocks.UnscaledDelta);
            return;
        }

        var previousElapsed = resultElapsed;
        resultElapsed += Clocks.UnscaledDelta;
        if (previousElapsed < FirstReminderDelay && resultElapsed >= FirstReminderDelay
            || previousElapsed < LastReminderDelay && resultElapsed >= LastReminderDelay)
        {
            Toast.Show("Room_result_others").HideWhen = () => !IsOpen;
        }

        if (resultElapsed < MaxResultTime)
            return;
        resultElapsed = 0;
        GoToLobby();
    }

    /// <summary>Half of those whose lines are there, this player included, are ready.</summary>
    static bool IsHalfOfRoomReady
    {
        get
        {
            var connected = room.d_players.Values.Where(player => !player.disconnected);
            return !room.HasLeft() && 2 * connected.Count(player => player.ready && player.uid != room.self_uid) >= connected.Count();
        }
    }

    /// <summary>From a result to the next game.</summary>
    protected virtual void GoToLobby() => user.menu.LeaveResult();

    /// <summary>
    /// Tells the player something that no longer matters once they have left the room.
    /// A line that is being mended leaves it there.
    /// </summary>
    internal static Toast ShowToast(string key, params object?[] arguments)
    {
        var toast = Toast.Show(key, arguments);
        toast.HideWhen = static () => room.HasLeft() && user.menu.CurrentRoomScreen == null;
        return toast;
    }

    /// <summary>Leaves the room for good.</summary>
    protected virtual void Quit() => user.menu.Wolf_Quit(Enum.Parse<UIView>(menuViewComponentType));

    /// <summary>The machine goes to sleep, or has woken up.</summary>
    protected virtual void Sleep(bool isAsleep)
    {
        var stays = isAsleep ? TryStay() : IsKeptWithoutRoom;
        if (!stays)
            user.menu.Wolf_Suspend(isAsleep, OnRejoinFailed, Refresh);
        else if (isAsleep)
            user.menu.StopSearch();
        else
            RejoinInBackground();
    }

    /// <summary>The screen listens from now on; the room may have changed since it was prepared.</summary>
    protected override void OnStart()
    {
        base.OnStart();
        if (IsOpen && !room.HasLeft())
            HandleStatusChange();
    }

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerChanged += WhenOpen(Redraw);
        room.OnRoomSettingsChanged += WhenOpen(Redraw);
        room.OnChangedToHost += WhenOpen(Redraw);
        room.OnNamedHost += WhenOpen(() =>
        {
            if (NewHostKey.Length > 0)
                ShowToast(NewHostKey);
        });
        room.OnChangedToClient += WhenOpen(Redraw);
        room.OnRoomStatusChanged += WhenOpen(HandleStatusChange);
        room.OnPlayerEvent += knock => WhenOpen(() => ShowKnock(knock))();
        room.OnDisconnected += WhenOpen(OnDisconnected);
        room.OnSyncTimeout += WhenOpen(OnDisconnected);
        Platform.Current.SleepChanged += OnSuspended;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        Platform.Current.SleepChanged -= OnSuspended;
    }

    /// <summary>Somebody wants to join a game that is under way.</summary>
    void ShowKnock(Wolf.PlayerEvent knock)
    {
        if (room.isHost && !IsInLobby() && !room.d_players.ContainsKey(knock.uid))
            Toast.Show("Room_knock", Wolf.ToSingleLine(knock.msg, Wolf.MaxNameLength)).HideWhen = () => room.HasLeft() || IsInLobby();

        static bool IsInLobby() => room.roomStatus.status == Wolf.StatusID.waiting;
    }

    /// <summary>For the room's events: runs only while the view is on the stack.</summary>
    protected Action WhenOpen(Action action) => () =>
    {
        if (IsOpen)
            action();
    };

    /// <summary>Leaves the room, whose line is dead, and joins it again.</summary>
    protected virtual void OnDisconnected()
    {
        room.LogError("dc4");
        if (TryStay())
            RejoinInBackground();
        else
            user.menu.Wolf_Rejoin(OnRejoinFailed, Refresh);
    }

    /// <summary>The room is being lost: whether its player may look on without noticing.</summary>
    bool TryStay() => hasStayed = IsKeptWithoutRoom || IsResult && IsFullyLoaded;

    void RejoinInBackground()
    {
        room.LeaveToRejoin();
        user.menu.FindAndRejoinRoom().Forget();
    }

    /// <summary>There is no way back into the room at the moment.</summary>
    void OnRejoinFailed()
    {
        if (!IsOpen)
            return;
        if (!hasStayed)
        {
            user.menu.Wolf_Disconnected(Refresh, IsFullyLoaded ? StayWithoutRoom : null);
            return;
        }
        // The way back may have begun before there was a result.
        user.menu.RemoveAllViews(UIView.Wolf_Join_Dlink);
        RejoinInBackground();
    }

    /// <summary>
    /// The player doesn't go back into the room, and sees what there still is to be seen.
    /// The room is looked for all the same.
    /// </summary>
    protected virtual void StayWithoutRoom()
    {
        hasStayed = true;
        OnRejoinFailed();
    }

    void OnSuspended(bool isAsleep)
    {
        if (!IsOpen)
            return;
        if (user.remote_menu.HasSleptLong && !TryStay())
            user.menu.RestartAfterSleep().Forget();
        else
            Sleep(isAsleep);
    }

    /// <summary>Whether coming back brought all records that the screen shows.</summary>
    protected virtual bool IsComplete(Wolf.Response res) => res.settings && res.status && res.players;

    /// <summary>The room was joined again.</summary>
    protected internal void Refresh(Wolf.Response res)
    {
        if (!IsOpen)
        {
            // The line broke in the moment in which the player left.
            MenuController.QuitRoom();
            return;
        }

        if (!IsComplete(res))
        {
            room.LogError("dc6");
        }
        else if (ClaimSeat())
        {
            OnStatusChanged();
            return;
        }
        OnRejoinFailed();
    }

    /// <inheritdoc cref="WolfRoom.ClaimSeat"/>
    protected static bool ClaimSeat()
    {
        var isKnown = room.ClaimSeat();
        if (!isKnown)
            room.LogError("dc5");
        return isKnown;
    }
}
