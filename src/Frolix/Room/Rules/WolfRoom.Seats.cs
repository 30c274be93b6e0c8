namespace Frolix.Room;

/// <summary>What the games other than werewolf and undercover begin with.</summary>
partial class WolfRoom
{
    /// <summary>Gives everybody in the room a seat, from 1 in this order, and an empty record. Who was not ready is marked as left.</summary>
    void SeatPlayers(IEnumerable<Wolf.Player> order)
    {
        Wolf.Player[] players = [.. order];
        d_playerInfos.Clear();
        // In the settings everybody was ready: who isn't any more was being seated when the former host dropped out.
        var allPlay = roomStatus.status == Wolf.StatusID.setting;
        foreach (var player in players)
        {
            (player.left, player.ready) = (!player.ready && !allPlay, false);
            UploadPlayer(player);
        }
        foreach (var player in players)
            UploadPlayerInfo(new() { uid = player.uid, pid = lastPID() + 1 });
        UploadRoomEvent(Wolf.EventID.clear, null, null);
        roomEvents.Clear();
    }

    /// <summary>Begins a game that goes round these states.</summary>
    void StartLoop(params List<Wolf.StateID> loop)
    {
        (roomStatus.gameLoop, roomStatus.i_gameLoop) = (loop, -1);
        (roomStatus.day, roomStatus.turn) = (1, 1);
        roomStatus.round++;
        roomStatus.main_host = self_uid;
        (roomStatus.status, roomStatus.suspendable) = (Wolf.StatusID.playing, false);
        (roomStatus.paused, roomStatus.pause_time, roomStatus.pause_day) = (false, 0, -1);
        NextState();
    }
}
