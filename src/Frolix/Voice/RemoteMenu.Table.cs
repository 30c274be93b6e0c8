using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>The voice room of those with whom one plays.</summary>
partial class RemoteMenu
{
    /// <summary>Seconds for which a voice room may be silent until the host of the game is offered another one.</summary>
    const double MostSilent = 15;

    /// <summary>The voice rooms that weren't there, or silent for that long.</summary>
    readonly HashSet<string> silent = [];

    /// <summary>
    /// The try to get into another voice room that is under way, and how this player was in the one before; -1 without one.
    /// </summary>
    (int Here, string Before, bool IsMuted) entering = (-1, "", false);

    /// <summary>The voice room of the game, or the one that it gets as soon as this player is back there; empty without one.</summary>
    string VoiceOfTable =>
        user.room.settings.remote is { Length: > 0 } named ? named
        : IsReturning ? user.data.lastJoinedRemoteRoom
        : "";

    /// <summary>The host of the game opens a voice room for all: there is none, or the last one is gone.</summary>
    internal bool MayOpenForTable =>
        user.room.isHost
        && !user.room.HasLeft()
        && (VoiceOfTable.Length == 0 || !user.places.IsAlone && silent.Contains(VoiceOfTable));

    /// <summary>The line to the voice room is lost, and there is no other one for those who play together.</summary>
    internal bool IsLostForTable => IsReturning && !MayOpenForTable && VoiceOfTable == user.data.lastJoinedRemoteRoom;

    /// <summary>The game has another voice room than the one that this player is in, as after a laptop has slept.</summary>
    internal static bool IsElsewhere =>
        !user.room.HasLeft()
        && user.room.settings.remote is { Length: > 0 } named
        && named != user.data.lastJoinedRemoteRoom;

    /// <summary>What the player looks at; null for this menu.</summary>
    UIView? OnTop => IsOpen ? null : user.menu.currentViewEnum;

    /// <summary>
    /// Into the voice room of those with whom one plays. False when that was not possible:
    /// then the player knows why, and is where they were.
    /// </summary>
    internal async Task<bool> EnterForTable()
    {
        var game = user.room.ID;
        var opens = MayOpenForTable;
        var table = user.room.settings.remote;
        var from = OnTop;

        Wolf.Response? response = null;
        var here = 0;
        await EnterOther(async () =>
        {
            here = rejoin;
            // It may answer again, and friends talk there.
            opens = opens && (table.Length == 0 || await user.room.Query(table, true) != Wolf.ResponseCode.OK);
            response = await Enter();
            var end = Clocks.RealTime + MostSilent;
            while (!opens && response is { code: Wolf.ResponseCode.TIMEOUT } && Clocks.RealTime < end)
            {
                await Clocks.Delay(PauseBetweenTries);
                response = await Enter();
            }
        });

        if (response is null or { code: Wolf.ResponseCode.DISCONNECTED })
            return false;
        if (!response.failed)
            return true;

        if (response.code is Wolf.ResponseCode.TIMEOUT or Wolf.ResponseCode.ROOM_NOT_FOUND)
            silent.Add(table);
        var trouble = !opens && !user.places.IsAlone && silent.Contains(table)
            ? user.loc("Lobby_voice_gone_wait")
            : Wolf.Helper.ErrorString(response.code);
        // The next game may have begun.
        if (OnTop != from)
            SpeechNote.Show(trouble);
        else if (!opens && MayOpenForTable)
            user.dialog.Ask("Lobby_voice_gone", () => OpenForTable().Forget(), isOver: () => !MayOpenForTable);
        else
            user.dialog.Show(trouble, null);
        return false;

        async Task<Wolf.Response?> Enter()
        {
            // The player may have gone elsewhere meanwhile.
            if (here != rejoin || user.room.ID != game)
                return null;
            return opens ? await user.room.HostRemoteRoom() : await user.room.JoinRemoteRoom();
        }
    }

    /// <summary>The same, and shows those who are there, unless the player does something else by then.</summary>
    internal async Task OpenForTable()
    {
        var from = OnTop;
        if (await EnterForTable() && OnTop == from)
            Open();
    }

    /// <summary>Tries to get into another voice room. Who can't is on the way back into the one before.</summary>
    internal async Task EnterOther(Func<Task> enter)
    {
        // Who taps again meanwhile still has the way back.
        var (_, before, isMuted) = entering.Here == rejoin
            ? entering
            : (0, IsOut ? "" : user.data.lastJoinedRemoteRoom, room.remoteManager.b_mute);
        var here = ++rejoin;
        entering = (here, before, isMuted);

        IsReturning = false;
        await enter();
        if (here != rejoin)
            return;

        entering.Here = -1;
        if (!room.HasLeft())
            return;

        isMuted |= room.remoteManager.b_mute;
        room.Leave();
        room.remoteManager.SelfMute(isMuted);
        Rejoin(before).Forget();
    }
}
