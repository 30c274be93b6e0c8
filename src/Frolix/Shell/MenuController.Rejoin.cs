using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Voice;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>The ways out of an online room, and back into it after a pause, a lost connection or a restart of the app.</summary>
public sealed partial class MenuController
{
    /// <summary>Seconds for which the way back into the last room waits for the network.</summary>
    const double MostAwaited = 30;

    /// <summary>The room was left for a pause, or is being joined again.</summary>
    bool b_suspending;

    bool b_autoRejoining;

    static WolfJoinByDlinkComponent RoomQuestion => WolfJoinByDlinkComponent.Instance;

    void OpenRoomQuestion()
    {
        PauseRound();
        Open(UIView.Wolf_Join_Dlink);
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
    internal static void QuitRoom()
    {
        if (!user.room.HasLeft())
        {
            // Who leaves a lobby has no place in the room any more.
            if (user.room.roomStatus.status != StatusID.waiting)
                user.room.TakePart(false);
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

    /// <summary>Leaves the room, whose line is dead, and joins it again.</summary>
    public void Wolf_Rejoin(Action fail, Action<Response> success)
    {
        if (b_suspending)
            return;
        user.room.HangUp();
        RejoinSaved(fail, success);
    }

    void RejoinSaved(Action fail, Action<Response> success)
    {
        b_suspending = true;
        AutoRejoin(user.data.lastJoinedRoom, () =>
        {
            b_suspending = false;
            fail();
        }, response =>
        {
            b_suspending = false;
            success(response);
        }).Forget();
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
            await RoomQuestion.InitAuto(room, user.data.lastJoinedRoomGame, () => Answer(fail), response => Answer(() => success(response)));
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

    /// <summary>At the start of the app: offers the way back into the room in which it was left, and into its voice room.</summary>
    public async Task CheckRejoin()
    {
        // An invitation to a voice room has its answer first.
        while (user.remote_menu is { IsOpen: true })
            await Clocks.Delay(1);
        var room = user.data.lastJoinedRoom;
        var server = user.envars.ServerIPForJoining(room);
        var exists = await Helper.CheckIfExists(room);
        var voice = room.Length == 0 ? await RemoteMenu.FindLast(isSure: false) : "";
        // Perhaps only the variables name the server that has the rooms, and are still on their way.
        var isSure = exists == true || voice.Length > 0 || await user.envars.Init();
        if (server != user.envars.ServerIPForJoining(room))
            exists = await Helper.CheckIfExists(room);
        // A machine that has just woken up may have no network yet.
        for (var begun = Clocks.RealTime; exists == null && Clocks.RealTime < begun + MostAwaited; exists = await Helper.CheckIfExists(room))
            await Clocks.Delay(1);
        if (voice.Length == 0)
            voice = await RemoteMenu.FindLast(isSure);
        // Who is quick may be in one by now, or be asked about one.
        if (user.data.lastJoinedRoom != room || !user.room.HasLeft() || b_require_update || HasView(UIView.Wolf_Join_Dlink))
            return;
        switch (exists)
        {
            case true:
                OfferReturn(OnlineGame.Find(user.data.lastJoinedRoomGame)?.RejoinText ?? "", room, null, voice);
                break;
            case false:
                if (isSure)
                    user.data.ForgetRoom();
                if (voice.Length > 0)
                    OfferVoice(voice);
                break;
        }
    }

    /// <summary>Between two games friends are only in their voice room.</summary>
    void OfferVoice(string voice)
    {
        RoomQuestion.Init(user.loc("remote_rejoin"), voice, GameID.remote, check: false, handOver: () =>
        {
            RemoveAllViews(UIView.Wolf_Join_Dlink);
            user.remote_menu.Rejoin(voice, null).Forget();
            user.remote_menu.Open();
        }, cancel: () => user.data.lastJoinedRemoteRoom = "");
        OpenRoomQuestion();
    }

    /// <summary>An offer that was declined does not come back; one during which the app was closed does.</summary>
    /// <param name="voice">The voice room that comes back along with it; empty for none.</param>
    /// <param name="back">Goes on with the screen of the room that lies below; null when there is none.</param>
    void OfferReturn(string text, string room, Action? cancel, string voice = "", Action<Response>? back = null)
    {
        var message = voice.Length == 0 ? user.loc(text) : $"{user.loc(text)}\n{user.loc("Remote_rejoin_too")}";
        RoomQuestion.Init(message, room, user.data.lastJoinedRoomGame, check: false, cancel: () =>
        {
            user.data.ForgetRoom();
            if (voice.Length > 0)
                user.data.lastJoinedRemoteRoom = "";
            cancel?.Invoke();
        }, joined: voice.Length == 0 ? null : () => user.remote_menu.Rejoin(voice, null).Forget(), back: back);
        OpenRoomQuestion();
    }

    /// <summary>From a result back to its room. Where that is gone, and only the result has stayed, the player is asked first, and may stay as well.</summary>
    public void LeaveResult()
    {
        if (!user.room.HasLeft())
        {
            ToLobby();
            return;
        }
        if (!user.data.SavedRoom())
        {
            AskToLeave();
            return;
        }
        StopLooking();
        RoomQuestion.Init(user.loc("error_disconnect_reconnect"), user.data.lastJoinedRoom, user.data.lastJoinedRoomGame, check: false, cancel: AskToLeave, back: _ => ToLobby());
        OpenRoomQuestion();

        void AskToLeave() => user.dialog.Ask("Room_result_leave", "common_btn_leave", () =>
        {
            user.data.ForgetRoom();
            // The machine may have slept, and be back in the room by now.
            Wolf_Quit(currentBaseViewEnum);
        });
    }

    /// <summary>The line of a room of any game is dead, and coming back at once has failed: the player decides when to try again.</summary>
    public void Wolf_Disconnected() => Wolf_Disconnected(null, null);

    /// <param name="back">Goes on with the room's screen, which is still there; null to go wherever the room is.</param>
    /// <param name="stay">Shows what there is without the room; null to leave for the chooser.</param>
    internal void Wolf_Disconnected(Action<Response>? back, Action? stay)
    {
        var leave = stay ?? LeaveRoom;
        if (user.data.SavedRoom() && !b_require_update)
        {
            OfferReturn("error_disconnect_reconnect", user.data.lastJoinedRoom, leave, back: back);
            return;
        }
        leave();
        if (stay == null)
            user.dialog.Show(Helper.ErrorString(ResponseCode.DISCONNECTED), null);
        else
            SpeechNote.Say("error_disconnect");
    }
}
