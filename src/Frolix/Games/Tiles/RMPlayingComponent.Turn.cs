using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>The player's actions.</summary>
partial class RMPlayingComponent
{
    void OnUpdateBoard()
    {
        if (!IsSelfPlaying)
            return;
        Send(Wolf.PlayerActionID.rummi_update, confirmed: false);
        UpdateControls();
    }

    /// <summary>Sends an action together with the board and the hand, so that a new host has them too.</summary>
    void Send(Wolf.PlayerActionID id, bool confirmed)
    {
        pendingBoards.Add(controller.BoardData);
        lastSentAt = Clocks.RealTime;
        room.SetSelfPlayerAction(new Wolf.PlayerAction
        {
            id = id, confirmed = confirmed,
            rummi_board = controller.BoardData, rummi_hand = [.. controller.Hand],
        });
    }

    void PassOrSubmit()
    {
        if (!IsSelfPlaying)
            return;
        if (controller.outted.Count > 0)
            OnSubmit();
        else if (Status.rummiPile is { Count: > 0 })
            Pass();
        else
            go_end.Active = true;
    }

    /// <summary>Ends the turn. The player draws a tile, or the game ends if there is none.</summary>
    void Pass()
    {
        passedDay = Status.day;
        room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass);
    }

    void OnSubmit()
    {
        var board = controller.BoardData;
        var ownTiles = controller.outted;
        var isFirst = !room.selfPlayerInfo.rummi_iceBroke;
        if (!Rummi.IsBoardValid(board, out var wrong))
        {
            controller.ShowWrong(wrong);
            ShowToast("RM_Playing_dialogue_board_error");
        }
        else if (isFirst && !Rummi.IsInitialMeld(board, ownTiles))
        {
            ShowToast("RM_Playing_dialogue_icebreak_meld_error");
        }
        else if (isFirst && !Rummi.IsWorthFirstMeld(board, ownTiles))
        {
            ShowToast("RM_Playing_dialogue_icebreak_score_error");
        }
        else
        {
            Send(Wolf.PlayerActionID.rummi_submit, confirmed: true);
        }
    }

    /// <summary>Restores the board and the hand from the beginning of the turn.</summary>
    void OnRevert()
    {
        if (!IsSelfPlaying)
            return;
        controller.UpdateBoardAndRack(Status.rummiBoard_prev ?? new(), HandOf(Status.rummiHands_prev));
        Send(Wolf.PlayerActionID.rummi_update, confirmed: false);
        UpdateControls();
    }

    void OpenMessages() => msgboard.Active = true;

    static bool CanPause => room.isHost && Status.status == Wolf.StatusID.playing && !room.GamePaused;

    static void Pause(bool paused)
    {
        if (room.isHost)
            room.SetGamePause(paused);
    }

    void ShowLeaderboard(bool open)
    {
        if (open == leaderboard.Active)
            return;
        leaderboard.Active = true;
        btn_results.Enabled = !open;
        playerboard.Tweens.Play("leave", open);
        leaderboard.Tweens.Play("play", open, open ? null : () => leaderboard.Active = false);
    }

    void OnBack()
    {
        if (go_ended.Active)
            GoToLobby();
        else if (CanPause)
            go_exit_or_pause.Active = true;
        else
            go_exit.Active = true;
    }
}
