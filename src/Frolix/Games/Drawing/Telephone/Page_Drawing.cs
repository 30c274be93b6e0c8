using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// The page on which the player draws the previous player's text. The strokes are sent while the player draws.
/// </summary>
sealed class Page_Drawing : PhonePage
{
    readonly RemoteDrawable sheet = new() { Anchor = Anchor.Fill };
    readonly WaitingIndicator go_loading = new() { Active = false };
    readonly WolfRoom_BoardController board;
    readonly PenTray pens;

    public Page_Drawing()
    {
        board = new WolfRoom_BoardController(room, sheet);
        pens = new PenTray(board) { Anchor = Anchor.Left };
        Work = new Panel { Children = [sheet, go_loading], Components = [board] };
    }

    public override Widget Work { get; }

    public override Widget Tools => pens;

    public override string SubmitTextKey => "DrawPhone_draw_finish";

    public override string TaskTextKey => "Draw_Phone_Playing_draw";

    public override string Topic => rules.DrawPhoneTopic(room.self_pid, room.roomStatus.turn, true) is { Length: > 0 } topic
        ? topic
        : user.loc("DrawPhone_anything");

    public override int LimitMilliseconds => room.settings.draw_phone_draw_time;

    protected override Wolf.PlayerActionID Action => Wolf.PlayerActionID.draw_phone_draw_finish;

    /// <summary>Selects the first pen for a new game. The game's later drawings keep the pen that the player selects.</summary>
    public void Init() => pens.Init(.25f);

    public override void Open(bool isReturning)
    {
        var turn = room.roomStatus.turn;
        var chain = rules.DrawPhoneGroup(room.self_pid, turn);
        board.SyncBoard(rules.DrawPhoneBoardID(chain, turn), drawing: true);
        pens.Apply();
        if (isReturning)
            board.RequestBucket(false).Forget();
    }

    public override void OnTurnEnded() => board.SendBucket();

    public override void Close() => board.Close();

    public override void Step(bool canWork)
    {
        base.Step(canWork);
        sheet.locked = !canWork || IsTimeUp;
        board.OnUpdate();
        go_loading.Active = board.IsCatchingUp;
    }

    /// <summary>
    /// Sends the last strokes first, because the next player may fetch the drawing as soon as this message has arrived.
    /// </summary>
    protected override void Send(bool confirmed)
    {
        board.SendBucket();
        base.Send(confirmed);
    }
}
