using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>The voice room of the current game's players.</summary>
partial class RemoteMenu
{
    /// <summary>Seconds without a response from a voice room after which the host of the game can open another one.</summary>
    const double AnswerTimeout = 15;

    /// <summary>The voice rooms that don't exist any more, or haven't responded for <see cref="AnswerTimeout"/>.</summary>
    readonly HashSet<string> unreachableRooms = [];

    /// <summary>
    /// The current attempt to enter another voice room, and the previous room with its mute setting.
    /// The number is -1 if there is no attempt.
    /// </summary>
    (int Attempt, string PreviousRoom, bool IsMuted) pendingEntry = (-1, "", false);

    /// <summary>
    /// The voice room of the game.
    /// If the game has none, the room that this player is rejoining. Empty if there is neither.
    /// </summary>
    string ExpectedVoiceRoom =>
        user.room.settings.remote is { Length: > 0 } named ? named
        : IsReturning ? user.data.lastJoinedRemoteRoom
        : "";

    /// <summary>
    /// Whether this player can open a voice room for the game.
    /// The host can if there is none, or if the last one is unreachable.
    /// </summary>
    internal bool CanOpenGameVoiceRoom =>
        user.room.isHost
        && !user.room.HasLeft()
        && (ExpectedVoiceRoom.Length == 0 || !user.serverFinder.HasNoHomeNetwork && unreachableRooms.Contains(ExpectedVoiceRoom));

    /// <summary>Whether the connection to the game's voice room is lost, and the app is rejoining it.</summary>
    internal bool IsGameVoiceRoomLost =>
        IsReturning
        && !CanOpenGameVoiceRoom
        && ExpectedVoiceRoom == user.data.lastJoinedRemoteRoom;

    /// <summary>The current screen. Null while this menu is open.</summary>
    UIView? VisibleScreen => IsOpen ? null : user.menu.currentViewEnum;

    /// <summary>
    /// Enters the game's voice room, or opens one.
    /// False if that fails. The player then returns to the previous voice room.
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
            // The old voice room may respond again, and friends may be talking there.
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
        var canHostReplaceIt = !opens && !user.serverFinder.HasNoHomeNetwork && unreachableRooms.Contains(gameVoiceRoom);
        var error = canHostReplaceIt && user.room.isHost ? user.loc("Lobby_voice_gone")
            : canHostReplaceIt ? user.loc("Lobby_voice_gone_wait", user.room.Host()?.name)
            : Wolf.Helper.ErrorString(response.code, gameVoiceRoom);
        // On another screen, a dialog could interrupt the next game.
        if (VisibleScreen != from)
            Toast.ShowText(error);
        else if (!opens && CanOpenGameVoiceRoom)
            user.dialog.Ask("Lobby_voice_gone", () => EnterAndShowGameVoiceRoom().Forget(), isOver: () => !CanOpenGameVoiceRoom);
        else
            user.dialog.Show(error, null);
        return false;

        async Task<Wolf.Response?> Enter()
        {
            // The player may have gone to another room meanwhile.
            if (attempt != currentAttempt || user.room.ID != game)
                return null;
            return opens ? await user.room.HostRemoteRoom() : await user.room.JoinRemoteRoom();
        }
    }

    /// <summary>
    /// Enters the game's voice room and shows its members, unless the player has changed the screen meanwhile.
    /// </summary>
    internal async Task EnterAndShowGameVoiceRoom()
    {
        var from = VisibleScreen;
        if (await EnterGameVoiceRoom() && VisibleScreen == from)
            Open();
    }

    /// <summary>Tries to enter another voice room. If that fails, the player returns to the previous one.</summary>
    internal async Task EnterOrReturn(Func<Task> enter)
    {
        // If the player taps again during an attempt, the player still returns to the same previous room.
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
