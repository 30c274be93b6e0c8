using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Voice;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>The ways out of an online room, and back into it after a pause, a lost connection or a restart of the app.</summary>
public sealed partial class MenuController
{
    /// <summary>
    /// Seconds for which the last game's room and its voice room wait for each other: mostly one question is enough for both.
    /// </summary>
    const double RoomCheckTimeout = 3;

    /// <summary>
    /// Looks for them until that is given up. The host may be back two minutes later,
    /// and a machine that has just woken up have no network yet.
    /// </summary>
    const int MaxRoomChecks = 130;

    /// <summary>The room was left for a pause, or is being joined again.</summary>
    bool b_suspending;

    bool b_autoRejoining;

    /// <summary>Opens the question about the way back once more; null where another one was opened last.</summary>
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
    /// Asks about the way back into a room. An invitation takes the question's place, and who declines that is asked again.
    /// </summary>
    void AskToReturn(Action initQuestion)
    {
        initQuestion();
        OpenRoomQuestion();
        reopenReturnQuestion = () => AskToReturn(initQuestion);
    }

    /// <summary>Leaves the room of any game for good.</summary>
    /// <param name="view">The screen that is left.</param>
    public void Wolf_Quit(UIView view)
    {
        Log.Info($"Left the room from {view}");
        QuitRoom();
        BackToChooser();
    }

    /// <summary>The one door out for whoever leaves a room on purpose, wherever they go: nobody there waits for them.</summary>
    /// <param name="forGood">False when the app ends, and at its next start offers the way back.</param>
    internal static void QuitRoom(bool forGood = true)
    {
        if (!user.room.HasLeft())
        {
            // Who leaves a lobby has no place in the room any more.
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

    /// <summary>Called by the screens of a room when the machine goes to sleep, and with false when it has woken up.</summary>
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
        user.room.Leave();
    }

    /// <summary>The machine has slept for longer than rooms wait for anybody: all is as after a new start.</summary>
    internal async Task RestartAfterSleep()
    {
        LeaveRoom();
        CancelRejoin();
        b_suspending = false;
        // The player's own server has just woken up, too, and still has yesterday's rooms.
        await Clocks.Delay(RoomCheckTimeout);
        await CheckRejoin();
    }

    /// <summary>Leaves the room, whose line is dead, and joins it again.</summary>
    public void Wolf_Rejoin(Action fail, Action<Response> success)
    {
        if (b_suspending)
            return;
        user.room.LeaveToRejoin();
        RejoinSaved(fail, success);
    }

    /// <summary>
    /// Whoever left in the moment in which the line broke is looked for until the others know. The next room comes first.
    /// </summary>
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

    /// <summary>Joins a room without asking. Does nothing while that is under way already.</summary>
    public async Task AutoRejoin(string room, Action fail, Action<Response> success)
    {
        if (b_autoRejoining)
            return;
        b_autoRejoining = true;
        // A failure after the answer is the caller's, and no second answer.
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
    /// After the start of the app: offers the way back into the game and into the voice room in which it was left.
    /// Each may be on a computer that is gone by now. Nobody is asked while they do something else,
    /// such as typing the code of the next room.
    /// </summary>
    async Task CheckRejoin()
    {
        var room = user.data.lastJoinedRoom;
        var voice = user.data.lastJoinedRemoteRoom;
        for (var checkCount = 0; checkCount < MaxRoomChecks && user.data.HasPlayedRecently && (IsLeft() || IsVoiceLeft()); await Clocks.Delay(1))
        {
            if (!CanAsk())
                continue;

            checkCount++;
            var game = Helper.CheckIfExists(room);
            var talk = Helper.CheckIfExists(voice, isVoice: true);
            await Task.WhenAny(Task.WhenAll(game, talk), Clocks.Delay(RoomCheckTimeout));
            if (!CanAsk())
                continue;

            var exists = IsLeft() ? Answer(game) : null;
            var hasVoice = IsVoiceLeft() ? Answer(talk) : null;
            if (exists == false && checkCount == MaxRoomChecks)
                user.data.ForgetRoom();
            if (hasVoice == false)
                user.data.lastJoinedRemoteRoom = "";

            if (exists == true)
                OfferReturn(room, hasVoice == true ? voice : "");
            else if (hasVoice == true)
                OfferVoiceRoom(voice);
        }

        bool IsLeft() => room.Length > 0 && user.room.HasLeft() && user.data.lastJoinedRoom == room;

        bool IsVoiceLeft() => voice.Length > 0 && RemoteMenu.HasNoVoiceRoom && user.data.lastJoinedRemoteRoom == voice;

        bool CanAsk() => currentViewEnum is UIView.Title or UIView.ChooseGame && user.remote_menu is not { IsOpen: true };

        static bool? Answer(Task<bool?> check) => check.IsCompletedSuccessfully ? check.Result : null;
    }

    /// <summary>An offer that was declined does not come back; one during which the app was closed does.</summary>
    /// <param name="voiceRoom">
    /// The voice room that comes back along with it, also when the game doesn't let the player in; empty for none.
    /// </param>
    void OfferReturn(string room, string voiceRoom)
    {
        var game = user.data.lastJoinedRoomGame;
        var message = user.loc(OnlineGame.Find(game)?.RejoinTextKey ?? "");
        if (voiceRoom.Length > 0)
            message += $"\n{user.loc("Remote_rejoin_too")}";
        AskToReturn(() => RoomQuestion.Init(message, room, game, check: false, cancel: Decline, agreed: RejoinVoice));

        void Decline()
        {
            user.data.ForgetRoom();
            if (voiceRoom.Length > 0 && RemoteMenu.HasNoVoiceRoom)
                user.data.lastJoinedRemoteRoom = "";
        }

        void RejoinVoice()
        {
            if (voiceRoom.Length > 0 && RemoteMenu.HasNoVoiceRoom)
                user.remote_menu.Rejoin(voiceRoom).Forget();
        }
    }

    /// <summary>Between two games friends are only in their voice room.</summary>
    void OfferVoiceRoom(string voiceRoom)
    {
        AskToReturn(() => RoomQuestion.Init(
            user.loc("remote_rejoin"), voiceRoom, GameID.remote,
            check: false, handOver: RejoinVoice, cancel: () => user.data.lastJoinedRemoteRoom = ""));

        void RejoinVoice()
        {
            RemoveAllViews(UIView.Wolf_Join_Dlink);
            user.remote_menu.Rejoin(voiceRoom).Forget();
            user.remote_menu.Open();
        }
    }

    /// <summary>
    /// From a result back to its room. Where that is gone, and only the result has stayed,
    /// the player is asked first, and may stay as well.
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
            // The machine may have slept, and be back in the room by now.
            Wolf_Quit(currentBaseViewEnum);
        });
    }

    /// <summary>The line of a room of any game is dead, and coming back at once has failed: the player decides when to try again.</summary>
    public void Wolf_Disconnected() => Wolf_Disconnected(null, null);

    /// <param name="onRejoined">Goes on with the room's screen, which is still there; null to go wherever the room is.</param>
    /// <param name="onStay">Shows what there is without the room; null to leave for the chooser.</param>
    internal void Wolf_Disconnected(Action<Response>? onRejoined, Action? onStay)
    {
        var leave = onStay ?? LeaveRoom;
        if (user.data.SavedRoom() && !b_require_update)
        {
            AskAboutLostRoom(onRejoined, onCancel: () =>
            {
                // Who looks on at a result is still looked for.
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
        check: false, cancel: onCancel, back: onRejoined));
}
