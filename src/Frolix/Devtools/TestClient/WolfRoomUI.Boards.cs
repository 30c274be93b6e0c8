using Frolix.Engine;
using Frolix.Games.Drawing;
using Frolix.Room;

namespace Frolix.Devtools.TestClient;

/// <summary>
/// The canvases of the drawing games.
/// The first is for drawing. In telephone drawing, the second shows the drawing that must be described.
/// </summary>
partial class WolfRoomUI
{
    const float BoardHeight = 397;

    readonly Panel boards = new() { Anchor = Anchor.TopRight, Width = 2 * BoardHeight, Height = BoardHeight, Active = false };
    WolfRoom_BoardController? drawing_app, drawing_app_small;
    RemoteDrawable? sheet, sheet_small;
    Wolf.StateID lastState;

    void OpenBoards()
    {
        CloseBoards();
        if (room.settings.game is Wolf.GameID.draw or Wolf.GameID.draw_phone)
            (drawing_app, sheet) = Open();
        if (room.settings.game == Wolf.GameID.draw_phone)
            (drawing_app_small, sheet_small) = Open();

        (WolfRoom_BoardController, RemoteDrawable) Open()
        {
            var canvas = new RemoteDrawable { Width = 2 * BoardHeight, Height = BoardHeight, Active = false };
            canvas.SetPenWidth(6);
            boards.Add(canvas);
            var board = Object.Add(new WolfRoom_BoardController(room, canvas));
            board.Close();
            return (board, canvas);
        }
    }

    void CloseBoards()
    {
        drawing_app?.Destroy();
        drawing_app_small?.Destroy();
        drawing_app = drawing_app_small = null;
        sheet = sheet_small = null;
        boards.Clear();
        boards.Active = false;
    }

    void StepBoard()
    {
        if (room.settings.game == Wolf.GameID.draw || room.roomStatus.state == Wolf.StateID.draw_phone_draw)
            drawing_app?.OnUpdate();
    }

    void UpdateBoard()
    {
        if (drawing_app == null)
            return;
        var status = room.roomStatus;
        if (room.settings.game == Wolf.GameID.draw)
        {
            sheet!.Active = status.status is Wolf.StatusID.playing or Wolf.StatusID.draw_end;
            if (sheet.Active)
            {
                drawing_app.SyncBoard(
                    DrawRules.CurrentBoardID(),
                    DrawRules.IsDrawing() && status.state is Wolf.StateID.drawing or Wolf.StateID.drawing_timeout);
            }
            else
            {
                drawing_app.Close();
            }
        }
        else
        {
            UpdatePhoneBoards(status);
        }
        boards.Active = sheet!.Active || sheet_small is { Active: true };
        lastState = status.state;
    }

    void UpdatePhoneBoards(Wolf.RoomStatus status)
    {
        var chain = PhoneRules.DrawPhoneGroup(OwnInfo.pid, status.turn);
        sheet!.Active = status.state == Wolf.StateID.draw_phone_draw;
        if (sheet.Active)
            drawing_app!.SyncBoard(PhoneRules.DrawPhoneBoardID(chain, status.turn), true);
        else
            drawing_app!.Close();
        if (status.state == lastState)
            return;

        sheet_small!.Active = status is { state: Wolf.StateID.draw_phone_topic, turn: > 1 };
        drawing_app_small!.Close();
        if (sheet_small.Active)
            ShowDrawing(chain, status.turn).Forget();
    }

    /// <summary>Shows the latest drawing of the chain, which the player must describe.</summary>
    async Task ShowDrawing(int chain, int turn)
    {
        var board = drawing_app_small;
        var avb = await room.GetAvailableBuckets();
        if (board != drawing_app_small || room.roomStatus.turn != turn || avb == null)
            return;
        if (PhoneRules.DrawPhoneBoardID(chain, turn - 1, avb) is { Length: > 0 } id)
            await board!.InitAsStatic(id);
    }
}
