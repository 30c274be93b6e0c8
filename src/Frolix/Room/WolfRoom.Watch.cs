using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Room;

/// <summary>Looks after the room: runs the rules on the host's device, notices a game that hangs, and whether this player is still in.</summary>
partial class WolfRoom
{
    /// <summary>Milliseconds by which a state may be late, and seconds after the machine has slept in which it may be later.</summary>
    const long AllowedDelay = 3000;
    const double AfterSleep = 5;

    bool b_reportedGameFreeze;

    /// <summary>
    /// Asks the server whether this player is still in the room, and puts right who runs the rules.
    /// Null when the source was cancelled, or the room left for another one, before the answer.
    /// </summary>
    public async Task<bool?> DisconnectionCheck(CancellationTokenSource currentCancelTokenSource)
    {
        var cancel = currentCancelTokenSource.Token;
        var here = visit;
        var players = await DownloadPlayers();
        if (cancel.IsCancellationRequested || here != visit)
            return null;
        if (players.failed || !d_players.TryGetValue(self_uid, out var player))
        {
            LogError(players.failed ? "dc7" : "dc8");
            return false;
        }
        if (player.disconnected)
        {
            player.disconnected = false;
            UploadPlayer(player);
        }
        await DownloadRoomStatus(true);
        return cancel.IsCancellationRequested || here != visit ? null : true;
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
        if (!isHost || HasLeft() || !connected || !IsRunning)
            return;
        if (IsFrozen())
            ReportGameFreeze();
        UpdateState(roomStatus.state);
    }

    bool IsRunning => roomStatus.status is Wolf.StatusID.playing or Wolf.StatusID.draw_phone_end;

    bool IsFrozen()
    {
        if (roomStatus.status != Wolf.StatusID.playing || settings.game != Wolf.GameID.wolf || StateExpired || UpdatingKnight()
            || roomStatus.state is Wolf.StateID.choose_seat or Wolf.StateID.choose_card or Wolf.StateID.day_end
            || Clocks.RealTime - appPauseTime <= AfterSleep)
            return false;
        return IsSpeech
            ? !IsSpeakNoTimeLimit && TimeLeft_Speak < -AllowedDelay
            : !IsActionNoTimeLimit && TimeLeft < -AllowedDelay;
    }

    /// <summary>Somebody has the floor; with pid -1 these states are votes.</summary>
    bool IsSpeech => roomStatus.state == Wolf.StateID.last_word
        || roomStatus.pid != -1 && roomStatus.state is Wolf.StateID.day or Wolf.StateID.day_resolve or Wolf.StateID.sheriff_speak or Wolf.StateID.sheriff_resolve_speak;

    void ReportGameFreeze()
    {
        if (b_reportedGameFreeze)
            return;
        b_reportedGameFreeze = true;
        _ = Web.Post($"{home.AppServer}/frolix_app.php",
        [
            new("command", "mail"),
            new("uid", $"{self_uid} [v{UserDataController.AppVersion}] [{home.Locale}]"),
            new("tel", "n/a"),
            new("mail", "n/a"),
            new("content", $"Game freeze detected, room ID: {ID}\n{Json.Write(roomStatus)} \n {Json.Write(settings)}"),
        ]);
    }
}
