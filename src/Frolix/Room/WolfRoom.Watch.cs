using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Room;

/// <summary>
/// Looks after the room: runs the rules on the host's device, notices a game that hangs, and whether this player is still in.
/// </summary>
partial class WolfRoom
{
    /// <summary>Seconds after the machine has slept in which a state may be late.</summary>
    const double WakeUpTime = 5;

    bool b_reportedGameFreeze;

    /// <summary>Null while this app doesn't know the room's game.</summary>
    internal RoomGame? Game => app.FindGame(settings.game);

    internal GameRules? Rules => Game?.CreateRules?.Invoke(this);

    /// <summary>Starts the game that the settings name. For the host.</summary>
    /// <param name="lastSeats">The seats of the last werewolf game by uid.</param>
    public void StartGame(Dictionary<string, int>? lastSeats = null)
    {
        b_reportedGameFreeze = false;
        if (Rules is { } rules)
            rules.StartGame(lastSeats);
        else
            LogError($"There are no rules for {settings.game}.");
    }

    /// <summary>
    /// Asks the server whether this player is still in the room, and puts right who runs the rules.
    /// Null when the source was cancelled, or the room left for another one, before the answer.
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
            LogError(players.failed ? "dc7" : "dc8");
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

    /// <summary>A player has done something.</summary>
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
            new("uid", $"{self_uid} [v{UserDataController.AppVersion}] [{app.Locale}]"),
            new("tel", "n/a"),
            new("mail", "n/a"),
            new("content", $"Game freeze detected, room ID: {ID}\n{Json.Write(roomStatus)} \n {Json.Write(settings)}"),
        ]).Forget();
    }
}
