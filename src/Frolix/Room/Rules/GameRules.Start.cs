namespace Frolix.Room;

/// <summary>The beginning of a game.</summary>
partial class GameRules
{
    /// <summary>
    /// Gives everybody in the room a seat, in this order and counted from 1, and an empty record.
    /// Marks players who weren't ready as left.
    /// </summary>
    protected void SeatPlayers(IEnumerable<Wolf.Player> order)
    {
        Wolf.Player[] players = [.. order];
        room.d_playerInfos.Clear();

        // Everybody was ready when the settings opened.
        // If some players aren't ready now, a former host lost its connection while it was seating the players.
        var wereAllReady = roomStatus.status == Wolf.StatusID.setting;
        foreach (var player in players)
        {
            // A player who has left while the host was choosing gets a seat and can return, but nobody waits for them.
            player.left = !player.ready && !wereAllReady || player is { left: true, disconnected: true };
            player.ready = false;
            room.UploadPlayer(player);
        }
        foreach (var player in players)
            room.UploadPlayerInfo(new() { uid = player.uid, pid = room.lastPID() + 1 });

        room.UploadRoomEvent(Wolf.EventID.clear, null, null);
        room.roomEvents.Clear();
    }

    /// <summary>Starts a game that repeats these states, beginning with the first one.</summary>
    protected void StartLoop(params List<Wolf.StateID> loop)
    {
        BeginGame(loop);
        NextState();
    }

    /// <summary>
    /// Resets the status for a new game, but doesn't send it.
    /// Seat the players before this call, and enter the first state afterwards.
    /// </summary>
    /// <param name="loop">The states that <see cref="NextState"/> repeats; may be empty.</param>
    protected void BeginGame(List<Wolf.StateID> loop, bool suspendable = false)
    {
        roomStatus.gameLoop = loop;
        roomStatus.i_gameLoop = -1;
        roomStatus.day = 1;
        roomStatus.turn = 1;
        roomStatus.round++;
        roomStatus.main_host = roomStatus.host;
        roomStatus.status = Wolf.StatusID.playing;
        roomStatus.suspendable = suspendable;

        roomStatus.trigger = null;
        roomStatus.dead_sequence = [];
        roomStatus.elder_muted = "";
        roomStatus.sheriff = "";
        roomStatus.cupid_link_1 = "";
        roomStatus.cupid_link_2 = "";

        roomStatus.paused = false;
        roomStatus.pause_time = 0;
        roomStatus.pause_day = -1;
    }
}
