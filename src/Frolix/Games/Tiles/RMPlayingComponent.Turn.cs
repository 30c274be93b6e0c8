using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>What the player does.</summary>
partial class RMPlayingComponent
{
    void OnUpdateBoard()
    {
        if (!IsSelfPlaying)
            return;
        Send(Wolf.PlayerActionID.rummi_update, confirmed: false);
        UpdateControls();
    }

    /// <summary>With the table as it is, so that a new host knows it too.</summary>
    void Send(Wolf.PlayerActionID id, bool confirmed)
    {
        sent.Add(controller.Board);
        sentAt = Clocks.RealTime;
        room.SetSelfPlayerAction(new Wolf.PlayerAction
        {
            id = id, confirmed = confirmed,
            rummi_board = controller.Board, rummi_hand = [.. controller.Hand],
        });
    }

    void OnMain()
    {
        if (!IsSelfPlaying)
            return;
        if (controller.outted.Count > 0)
            OnSubmit();
        else
            room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass);
    }

    void OnSubmit()
    {
        var board = controller.Board;
        var own = controller.outted;
        var isFirst = !room.selfPlayerInfo.rummi_iceBroke;
        if (!Rummi.IsBoardValid(board, out var wrong))
        {
            controller.ShowWrong(wrong);
            Note("RM_Playing_dialogue_board_error");
        }
        else if (isFirst && !Rummi.IsInitialMeld(board, own))
        {
            Note("RM_Playing_dialogue_icebreak_meld_error");
        }
        else if (isFirst && !Rummi.IsWorthFirstMeld(board, own))
        {
            Note("RM_Playing_dialogue_icebreak_score_error");
        }
        else
        {
            Send(Wolf.PlayerActionID.rummi_submit, confirmed: true);
        }
    }

    /// <summary>Back to where the turn began.</summary>
    void OnRevert()
    {
        if (!IsSelfPlaying)
            return;
        controller.UpdateBoardAndRack(Status.rummiBoard_prev ?? new(), HandOf(Status.rummiHands_prev));
        Send(Wolf.PlayerActionID.rummi_update, confirmed: false);
        UpdateControls();
    }

    void OpenMessages() => msgboard.Active = true;

    static bool MayPause => room.isHost && Status.status == Wolf.StatusID.playing && !room.GamePaused;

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
            ToLobby();
        else if (MayPause)
            go_exit_or_pause.Active = true;
        else
            go_exit.Active = true;
    }
}
