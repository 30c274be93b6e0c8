using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>The voice room of those with whom one plays.</summary>
partial class RemoteMenu
{
    /// <summary>Seconds for which a voice room may be silent until the host of the game is offered another one.</summary>
    const double AnswerTimeout = 15;

    /// <summary>The voice rooms that weren't there, or silent for that long.</summary>
    readonly HashSet<string> unreachableRooms = [];

    /// <summary>
    /// The try to get into another voice room that is under way, and how this player was in the one before; -1 without one.
    /// </summary>
    (int Attempt, string PreviousRoom, bool IsMuted) pendingEntry = (-1, "", false);

    /// <summary>The voice room of the game, or the one that it gets as soon as this player is back there; empty without one.</summary>
    string ExpectedVoiceRoom =>
        user.room.settings.remote is { Length: > 0 } named ? named
        : IsReturning ? user.data.lastJoinedRemoteRoom
        : "";

    /// <summary>The host of the game opens a voice room for all: there is none, or the last one is gone.</summary>
    internal bool CanOpenGameVoiceRoom =>
        user.room.isHost
        && !user.room.HasLeft()
        && (ExpectedVoiceRoom.Length == 0 || !user.serverFinder.HasNoHomeNetwork && unreachableRooms.Contains(ExpectedVoiceRoom));

    /// <summary>The line to the voice room is lost, and there is no other one for those who play together.</summary>
    internal bool IsGameVoiceRoomLost => IsReturning && !CanOpenGameVoiceRoom && ExpectedVoiceRoom == user.data.lastJoinedRemoteRoom;

    /// <summary>The game has another voice room than the one that this player is in, as after a laptop has slept.</summary>
    internal static bool GameHasOtherVoiceRoom =>
        !user.room.HasLeft()
        && user.room.settings.remote is { Length: > 0 } named
        && named != user.data.lastJoinedRemoteRoom;

    /// <summary>What the player looks at; null for this menu.</summary>
    UIView? VisibleScreen => IsOpen ? null : user.menu.currentViewEnum;

    /// <summary>
    /// Into the voice room of those with whom one plays. False when that was not possible:
    /// then the player knows why, and is where they were.
    /// </summary>
    internal async Task<bool> EnterGameVoiceRoom()
    {
        var game = user.room.ID;
        var opens = CanOpenGameVoiceRoom;
        var gameVoiceRoom = user.room.settings.remote;
        var from = VisibleScreen;

        Wolf.Response? response = null;
        var attempt = 0;
        await EnterOrReturn(async () =>
        {
            attempt = currentAttempt;
            // It may answer again, and friends talk there.
            opens = opens && (gameVoiceRoom.Length == 0 || await user.room.Query(gameVoiceRoom, true) != Wolf.ResponseCode.OK);
            response = await Enter();
            var end = Clocks.RealTime + AnswerTimeout;
            while (!opens && response is { code: Wolf.ResponseCode.TIMEOUT } && Clocks.RealTime < end)
            {
                await Clocks.Delay(RetryDelay);
                response = await Enter();
            }
        });

        if (response is null or { code: Wolf.ResponseCode.DISCONNECTED })
            return false;
        if (!response.failed)
            return true;

        if (response.code is Wolf.ResponseCode.TIMEOUT or Wolf.ResponseCode.ROOM_NOT_FOUND)
            unreachableRooms.Add(gameVoiceRoom);
        var error = !opens && !user.serverFinder.HasNoHomeNetwork && unreachableRooms.Contains(gameVoiceRoom)
            ? user.loc("Lobby_voice_gone_wait")
            : Wolf.Helper.ErrorString(response.code);
        // The next game may have begun.
        if (VisibleScreen != from)
            Toast.ShowText(error);
        else if (!opens && CanOpenGameVoiceRoom)
            user.dialog.Ask("Lobby_voice_gone", () => EnterAndShowGameVoiceRoom().Forget(), isOver: () => !CanOpenGameVoiceRoom);
        else
            user.dialog.Show(error, null);
        return false;

        async Task<Wolf.Response?> Enter()
        {
            // The player may have gone elsewhere meanwhile.
            if (attempt != currentAttempt || user.room.ID != game)
                return null;
            return opens ? await user.room.HostRemoteRoom() : await user.room.JoinRemoteRoom();
        }
    }

    /// <summary>The same, and shows those who are there, unless the player does something else by then.</summary>
    internal async Task EnterAndShowGameVoiceRoom()
    {
        var from = VisibleScreen;
        if (await EnterGameVoiceRoom() && VisibleScreen == from)
            Open();
    }

    /// <summary>Tries to get into another voice room. Who can't is on the way back into the one before.</summary>
    internal async Task EnterOrReturn(Func<Task> enter)
    {
        // Who taps again meanwhile still has the way back.
        var (_, previousRoom, isMuted) = pendingEntry.Attempt == currentAttempt
            ? pendingEntry
            : (0, HasNoVoiceRoom ? "" : user.data.lastJoinedRemoteRoom, room.remoteManager.b_mute);
        var attempt = ++currentAttempt;
        pendingEntry = (attempt, previousRoom, isMuted);

        IsReturning = false;
        await enter();
        if (attempt != currentAttempt)
            return;

        pendingEntry.Attempt = -1;
        if (!room.HasLeft())
            return;

        isMuted |= room.remoteManager.b_mute;
        room.Leave();
        room.remoteManager.SelfMute(isMuted);
        Rejoin(previousRoom).Forget();
    }
}
