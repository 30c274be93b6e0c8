using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Runs the rules on the host's device, reports frozen games, and checks whether this player is still in the room.
/// </summary>
partial class WolfRoom
{
    /// <summary>Seconds. For this long after the device has slept, a late state doesn't count as frozen.</summary>
    const double WakeUpTime = 5;

    bool b_reportedGameFreeze;

    /// <summary>Null if this app doesn't know the room's game.</summary>
    internal RoomGame? Game => app.FindGame(settings.game);

    internal GameRules? Rules => Game?.CreateRules?.Invoke(this);

    /// <summary>Starts the game that was chosen in the settings. Only for the host.</summary>
    /// <param name="lastSeats">The seats in the last werewolf game, by uid.</param>
    public void StartGame(Dictionary<string, int>? lastSeats = null)
    {
        if (Rules is { } rules)
            rules.StartGame(lastSeats);
        else
            LogError($"There are no rules for {settings.game}.");
    }

    /// <summary>
    /// Updates the players and the status, and returns whether this player is still in the room.
    /// Also false if the server doesn't respond.
    /// Null if the check was cancelled or the player has left the room in the meantime.
    /// </summary>
    public async Task<bool?> DisconnectionCheck(CancellationTokenSource currentCancelTokenSource)
    {
        var cancel = currentCancelTokenSource.Token;
        var visit = currentVisit;
        var players = await DownloadPlayers();
        if (cancel.IsCancellationRequested || visit != currentVisit)
            return null;
        if (players.failed || !ClaimSeat())
        {
            lossReason = players.failed ? "the server didn't respond to a check" : "the room no longer has this player";
            LogError($"{(players.failed ? "dc7" : "dc8")}: {lossReason}");
            return false;
        }
        await DownloadRoomStatus(true);
        return cancel.IsCancellationRequested || visit != currentVisit ? null : true;
    }

    public void CancelDisconnectionCheck(CancellationTokenSource? currentCancelTokenSource)
    {
        try
        {
            currentCancelTokenSource?.Cancel();
        }
        catch (ObjectDisposedException)
        {
        }
    }

    void RunRules()
    {
        if (!isHost || HasLeft() || !connected)
            return;
        if (!IsRunning || Rules is not { } rules)
            return;

        if (roomStatus.status == Wolf.StatusID.playing && Clocks.RealTime - appPauseTime > WakeUpTime && rules.IsFrozen())
            ReportGameFreeze();
        rules.Step();
    }

    /// <summary>Passes a player's action on to the rules.</summary>
    void PlayerActionUpdated(Wolf.PlayerAction playerAction)
    {
        if (!IsRunning || Rules is not { } rules)
            return;
        var canAct = d_playerInfos.ContainsKey(playerAction.uid)
            || playerAction.uid == self_uid && rules.IsHostAction(playerAction.id);
        if (canAct)
            rules.Steps(roomStatus.state)?.Act?.Invoke(playerAction);
    }

    bool IsRunning => roomStatus.status is Wolf.StatusID.playing or Wolf.StatusID.draw_phone_end;

    void ReportGameFreeze()
    {
        if (b_reportedGameFreeze)
            return;
        b_reportedGameFreeze = true;
        Web.Post($"{app.AppServer}/frolix_app.php",
        [
            new("command", "mail"),
            new("uid", $"{self_uid} [v{ProgramVersion.WithCommit}] [{app.Locale}]"),
            new("tel", "n/a"),
            new("mail", "n/a"),
            new("content", $"Game freeze detected, room ID: {ID}\n{Json.Write(roomStatus)} \n {Json.Write(settings)}"),
        ]).Forget();
    }
}
