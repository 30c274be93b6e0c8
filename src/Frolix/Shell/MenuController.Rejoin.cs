using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>The ways out of an online room, and back into it after a pause, a lost connection or a restart of the app.</summary>
public sealed partial class MenuController
{
    /// <summary>Seconds that the room server on this computer needs after a long sleep to remove the old rooms.</summary>
    const double ServerWakeTime = 3;

    /// <summary>
    /// How many times the app checks whether the last room exists.
    /// The host may return only after two minutes, and a computer that has just woken up may have no network yet.
    /// </summary>
    const int MaxRoomChecks = 130;

    /// <summary>Whether the room was left for a pause, or is being rejoined.</summary>
    bool b_suspending;

    bool b_autoRejoining;

    /// <summary>Opens the question about returning to a room again. Null if another question was opened last.</summary>
    Action? reopenReturnQuestion;

    internal bool IsAskedToReturn => reopenReturnQuestion != null && HasView(UIView.Wolf_Join_Dlink);

    static WolfJoinByDlinkComponent RoomQuestion => WolfJoinByDlinkComponent.Instance;

    void OpenRoomQuestion()
    {
        reopenReturnQuestion = null;
        PauseGame();
        Open(UIView.Wolf_Join_Dlink);
    }

    /// <summary>
    /// Asks whether to return to a room.
    /// An invitation can replace the question. If the player declines the invitation, the question opens again.
    /// </summary>
    void AskToReturn(Action initQuestion)
    {
        initQuestion();
        OpenRoomQuestion();
        reopenReturnQuestion = () => AskToReturn(initQuestion);
    }

    /// <summary>Leaves the room of any game for good.</summary>
    /// <param name="view">The screen that the player leaves.</param>
    public void Wolf_Quit(UIView view)
    {
        Log.Info($"Left the room from {view}");
        QuitRoom();
        BackToChooser();
    }

    /// <summary>
    /// Leaves the room on purpose, so that the others don't wait for this player.
    /// Call it wherever a player leaves on purpose.
    /// </summary>
    /// <param name="forGood">False if the app ends, and should offer to return to the room at its next start.</param>
    internal static void QuitRoom(bool forGood = true)
    {
        if (!user.room.HasLeft())
        {
            Log.Notice($"The player has left the room on purpose. Its status was {user.room.roomStatus.status}.");
            // In a lobby this isn't necessary, because players who leave it lose their seat.
            if (user.room.roomStatus.status != StatusID.waiting)
                user.room.SetTakesPart(false);
            if (forGood)
                user.data.ForgetRoom();
        }
        user.room.Leave();
    }

    void LeaveRoom()
    {
        user.room.Leave();
        BackToChooser();
    }

    /// <summary>
    /// Called by the screens of a room when the computer goes to sleep (<paramref name="b"/> is true) or has woken up.
    /// </summary>
    public void Wolf_Suspend(bool b, Action fail, Action<Response> success)
    {
        if (!b)
        {
            RejoinSaved(fail, success);
            return;
        }
        if (b_suspending)
            return;
        b_suspending = true;
        Log.Notice("The app leaves the room and joins it again, because the computer slept or the window was frozen.");
        user.room.Leave();
    }

    /// <summary>
    /// Starts again at the chooser, because the computer has slept for longer than rooms keep a player's seat.
    /// </summary>
    internal async Task RestartAfterSleep()
    {
        Log.Warning("The app leaves the room and starts again at the game chooser, because the gap was longer than rooms keep a seat.");
        LeaveRoom();
        CancelRejoin();
        b_suspending = false;
        await Clocks.Delay(ServerWakeTime);
        await CheckRejoin();
    }

    /// <summary>Leaves a room whose connection is lost, and joins it again.</summary>
    public void Wolf_Rejoin(Action fail, Action<Response> success)
    {
        if (b_suspending)
            return;
        user.room.LeaveToRejoin();
        RejoinSaved(fail, success);
    }

    /// <summary>Stops rejoining the last room, so that the player can enter another one.</summary>
    internal void CancelRejoin()
    {
        if (b_autoRejoining)
            RoomQuestion.EndAuto();
    }

    void RejoinSaved(Action fail, Action<Response> success)
    {
        b_suspending = true;
        AutoRejoin(user.data.lastJoinedRoom, Fail, Succeed).Forget();

        void Fail()
        {
            b_suspending = false;
            fail();
        }

        void Succeed(Response response)
        {
            b_suspending = false;
            success(response);
        }
    }

    /// <summary>Joins a room without asking. Does nothing if a room is already being rejoined.</summary>
    public async Task AutoRejoin(string room, Action fail, Action<Response> success)
    {
        if (b_autoRejoining)
            return;
        b_autoRejoining = true;
        // If a callback throws an exception, the other callback must not be called as well.
        var answered = false;
        try
        {
            OpenRoomQuestion();
            await RoomQuestion.InitAuto(
                room, user.data.lastJoinedRoomGame, () => Answer(fail), response => Answer(() => success(response)));
        }
        catch (Exception e)
        {
            Log.Error($"Coming back to the room failed: {e}");
            if (!answered)
                Answer(fail);
        }

        void Answer(Action action)
        {
            answered = true;
            b_autoRejoining = false;
            action();
        }
    }

    /// <summary>
    /// Offers to return to the last game room after the start of the app. The room's computer may be off by now.
    /// The player isn't asked while doing something else, for example typing a code.
    /// </summary>
    async Task CheckRejoin()
    {
        var room = user.data.lastJoinedRoom;
        for (var checkCount = 0;
            checkCount < MaxRoomChecks && user.data.HasPlayedRecently && IsLeft();
            await Clocks.Delay(1))
        {
            if (!CanAsk())
                continue;

            checkCount++;
            var exists = await Helper.CheckIfExists(room);
            if (!CanAsk() || !IsLeft())
                continue;

            if (exists == true)
                OfferReturn(room);
            else if (exists == false && checkCount == MaxRoomChecks)
                user.data.ForgetRoom();
        }

        bool IsLeft() => room.Length > 0 && user.room.HasLeft() && user.data.lastJoinedRoom == room;

        bool CanAsk() => currentViewEnum is UIView.Title or UIView.ChooseGame && user.remote_menu is not { IsOpen: true };
    }

    /// <summary>
    /// Offers to return to a game room.
    /// After a refusal, the offer doesn't appear again. If the app is closed without an answer, it does.
    /// </summary>
    void OfferReturn(string room)
    {
        var game = user.data.lastJoinedRoomGame;
        var message = user.loc(OnlineGame.Find(game)?.RejoinTextKey ?? "");
        AskToReturn(() => RoomQuestion.Init(message, room, game, check: false, cancel: user.data.ForgetRoom, checksFirst: true));
    }

    /// <summary>
    /// Returns from a result to the lobby. If the room is lost, the player is asked first, and can stay at the result.
    /// </summary>
    public void LeaveResult()
    {
        if (!user.room.HasLeft())
        {
            GoToLobby();
            return;
        }
        if (!user.data.SavedRoom())
        {
            AskToLeave();
            return;
        }

        StopSearch();
        AskAboutLostRoom(onRejoined: _ => GoToLobby(), onCancel: () =>
        {
            FindAndRejoinRoom().Forget();
            AskToLeave();
        });

        void AskToLeave() => user.dialog.AskToStay(user.loc("Room_result_leave"), "common_btn_leave", () =>
        {
            user.data.ForgetRoom();
            // The app may have returned to the room while the question was open, for example after the computer has slept.
            Wolf_Quit(currentBaseViewEnum);
        });
    }

    /// <summary>
    /// Called when the connection to a room is lost and couldn't be restored. The player decides when to try again.
    /// </summary>
    public void Wolf_Disconnected() => Wolf_Disconnected(null, null);

    /// <param name="onRejoined">
    /// Continues with the room's screen, which is still open. If null, the hub opens the screen that the room requires.
    /// </param>
    /// <param name="onStay">Continues without the room. If null, the player leaves for the chooser.</param>
    internal void Wolf_Disconnected(Action<Response>? onRejoined, Action? onStay)
    {
        Log.Warning("The app couldn't return to the room automatically. It asks the player, or leaves the room.");
        var leave = onStay ?? LeaveRoom;
        if (user.data.SavedRoom() && !b_require_update)
        {
            AskAboutLostRoom(onRejoined, onCancel: () =>
            {
                // While the player stays at a result, the app still searches for the room.
                if (onStay == null)
                    user.data.ForgetRoom();
                leave();
            });
            return;
        }

        leave();
        if (onStay == null)
            user.dialog.Show(Helper.ErrorString(ResponseCode.DISCONNECTED), null);
        else
            Toast.Show("error_disconnect");
    }

    void AskAboutLostRoom(Action<Response>? onRejoined, Action onCancel) => AskToReturn(() => RoomQuestion.Init(
        user.loc("error_disconnect_reconnect"), user.data.lastJoinedRoom, user.data.lastJoinedRoomGame,
        check: false, cancel: onCancel, onJoined: onRejoined));
}
