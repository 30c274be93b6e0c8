using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>
/// The base class for the screens of an online room.
/// While its view is on the stack, it handles the room's events, opens the next screen when the room's status changes,
/// and rejoins the room after a lost connection or after the device has slept. It never copies the room's data.
/// </summary>
public abstract class RoomScreen : GenericMenuViewComponent
{
    /// <summary>Seconds. If the game ended longer ago, for example while the computer slept, the result has no fanfare.</summary>
    internal const double NewResultTime = 5;

    /// <summary>Whether the screen has stayed open although the connection to the room was lost.</summary>
    bool hasStayed;

    protected static WolfRoom room => user.room;

    /// <summary>Whether the view is on the stack, perhaps below others. Otherwise the screen ignores the room.</summary>
    protected bool IsOpen => menuViewController?.ContainsView(menuViewComponentType) == true;

    /// <summary>Whether the game is over, and the player looks at the result.</summary>
    protected virtual bool IsResult => false;

    protected internal override bool LeavesForGood => IsResult;

    /// <summary>
    /// Whether the screen leads to drawings that the player may want to save. The screen can't be opened again.
    /// </summary>
    internal virtual bool HasDrawingsToSave => false;

    /// <summary>
    /// Whether this device has everything that the screen still has to show.
    /// Then the screen can stay open without the room.
    /// </summary>
    protected virtual bool IsFullyLoaded => false;

    /// <summary>
    /// Whether the screen has stayed open without the room.
    /// Players leave it through <see cref="MenuController.LeaveResult"/>.
    /// </summary>
    protected bool IsKeptWithoutRoom => hasStayed && room.HasLeft();

    /// <summary>The text key of the message to a player who becomes the host; empty for no message.</summary>
    protected virtual string NewHostKey => "Room_new_host";

    /// <summary>
    /// The current request for actions.
    /// A question to the player is closed when the host requests new actions, but not when the connection is lost.
    /// </summary>
    protected internal override object? QuestionSubject =>
        room.connected && !room.HasLeft() ? (room.ID, room.roomStatus.status, room.roomStatus.call) : null;

    /// <summary>Shows the current state of the room.</summary>
    protected abstract void Redraw();

    /// <summary>Whether this screen is the right one for this status.</summary>
    protected abstract bool AcceptsStatus(Wolf.StatusID status);

    /// <summary>Called when the room's status has changed, or may have changed while this device was away.</summary>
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
        // The host may have marked this player as left just before they returned.
        room.SetTakesPart(true);
    }

    /// <summary>Leaves the result for the next game.</summary>
    protected virtual void GoToLobby() => user.menu.LeaveResult();

    /// <summary>Asks before the player leaves a result that can't be opened again.</summary>
    protected void AskToLeaveResult()
    {
        // Without the room, the hub asks.
        if (room.HasLeft())
            GoToLobby();
        else
            user.dialog.AskToStay(user.loc("Room_result_leave"), "common_btn_leave", GoToLobby, isOver: () => !IsOpen);
    }

    /// <summary>
    /// Shows a message that disappears when the player leaves the room,
    /// but not when the connection is lost and the room is being rejoined.
    /// </summary>
    internal static Toast ShowToast(string key, params object?[] arguments)
    {
        var toast = Toast.Show(key, arguments);
        toast.HideWhen = static () => room.HasLeft() && user.menu.CurrentRoomScreen == null;
        return toast;
    }

    /// <summary>
    /// Creates the message to guests that the game waits for its host.
    /// The screen makes it active while the room is suspended.
    /// </summary>
    protected static DialogPanel CreateHostAwayMessage(Action onLeave)
    {
        var dialog = new DialogPanel
        {
            Active = false,
            Message = { Key = "Room_suspended" },
            Buttons = [new Button(ButtonKind.Soft, "common_btn_leave", "leave", takesBackKey: true) { Tapped = onLeave }],
        };
        dialog.Add(new WhenShown(() => dialog.Message.Arguments = [room.Host()?.name]));
        return dialog;
    }

    /// <summary>Leaves the room on purpose.</summary>
    protected virtual void Quit() => user.menu.Wolf_Quit(Enum.Parse<UIView>(menuViewComponentType));

    /// <summary>Called when the device goes to sleep or has woken up.</summary>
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

    /// <summary>Updates the screen, because the room may have changed since the screen was prepared.</summary>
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
        room.OnDisconnected += WhenOpen(OnDisconnected);
        room.OnSyncTimeout += WhenOpen(OnDisconnected);
        Platform.Current.SleepChanged += OnSuspended;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        Platform.Current.SleepChanged -= OnSuspended;
    }

    /// <summary>Wraps a handler for the room's events, so that it only runs while the view is on the stack.</summary>
    protected Action WhenOpen(Action action) => () =>
    {
        if (IsOpen)
            action();
    };

    /// <summary>Leaves the room after a lost connection, and joins it again.</summary>
    protected virtual void OnDisconnected()
    {
        room.LogLoss();
        if (TryStay())
            RejoinInBackground();
        else
            user.menu.Wolf_Rejoin(OnRejoinFailed, Refresh);
    }

    /// <summary>
    /// Returns whether the screen can stay open although the connection to the room is lost, and remembers the result.
    /// </summary>
    bool TryStay() => hasStayed = IsKeptWithoutRoom || IsResult && IsFullyLoaded;

    void RejoinInBackground()
    {
        room.LeaveToRejoin();
        user.menu.FindAndRejoinRoom().Forget();
    }

    /// <summary>Called when the room can't be rejoined at the moment.</summary>
    void OnRejoinFailed()
    {
        if (!IsOpen)
            return;
        if (!hasStayed)
        {
            user.menu.Wolf_Disconnected(Refresh, IsFullyLoaded ? StayWithoutRoom : null);
            return;
        }
        // The dialog may still be open, if the app began to rejoin the room before there was a result.
        user.menu.RemoveAllViews(UIView.Wolf_Join_Dlink);
        RejoinInBackground();
    }

    /// <summary>
    /// Keeps the screen open without the room, and shows everything that is available.
    /// The app continues to search for the room.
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

    /// <summary>Whether all records for this screen have arrived after rejoining.</summary>
    protected virtual bool IsComplete(Wolf.Response res) => res.settings && res.status && res.players;

    /// <summary>Called when the room has been joined again.</summary>
    protected internal void Refresh(Wolf.Response res)
    {
        if (!IsOpen)
        {
            // The connection was lost just as the player left the room.
            MenuController.QuitRoom();
            return;
        }

        if (!IsComplete(res))
        {
            room.LogError("dc6: the app has joined the room again, but the server didn't send all records");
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
            room.LogError("dc5: the room no longer has this player");
        return isKnown;
    }
}
