namespace Frolix.Room;

/// <summary>What games begin with.</summary>
partial class GameRules
{
    /// <summary>
    /// Gives everybody in the room a seat, from 1 in this order, and an empty record. Who was not ready is marked as left.
    /// </summary>
    protected void SeatPlayers(IEnumerable<Wolf.Player> order)
    {
        Wolf.Player[] players = [.. order];
        room.d_playerInfos.Clear();

        // In the settings everybody was ready: who isn't any more was being seated when the former host dropped out.
        var wereAllReady = roomStatus.status == Wolf.StatusID.setting;
        foreach (var player in players)
        {
            // Who has left while the host was choosing keeps a place to come back to, but nobody waits for them.
            player.left = !player.ready && !wereAllReady || player is { left: true, disconnected: true };
            player.ready = false;
            room.UploadPlayer(player);
        }
        foreach (var player in players)
            room.UploadPlayerInfo(new() { uid = player.uid, pid = room.lastPID() + 1 });

        room.UploadRoomEvent(Wolf.EventID.clear, null, null);
        room.roomEvents.Clear();
    }

    /// <summary>Begins a game that goes round these states, with the first.</summary>
    protected void StartLoop(params List<Wolf.StateID> loop)
    {
        BeginGame(loop);
        NextState();
    }

    /// <summary>Forgets the game before. Sends nothing yet: seat the players before, and enter the first state afterwards.</summary>
    /// <param name="loop">The states that <see cref="NextState"/> goes round; a game may have none.</param>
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
