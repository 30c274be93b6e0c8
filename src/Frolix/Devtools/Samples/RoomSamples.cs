using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

static class RoomSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Wolf_Join_Dlink/invited", () => Open(dialog => dialog.Init(user.loc("wolf_dlink_join", "Christopher"), "40309", Wolf.GameID.wolf, check: false))),
        new("Wolf_Join_Dlink/asking", () => Open(dialog =>
        {
            dialog.Init(user.loc("mm_dlink_join_unknown"), "40309", Wolf.GameID.mastermind, check: false);
            dialog.SetBusy(true);
        })),
        new("Wolf_Join_Dlink/other-server", () => Open(dialog => dialog.Init(
            $"{user.loc("draw_dlink_join", "Christopher")}\n{user.loc("Wolf_Join_Dlink_server", "friends.example:5005")}",
            "40309", Wolf.GameID.draw, check: false))),
        new("Wolf_Join_Dlink/room-is-gone", () => Open(dialog => dialog.ShowError(Wolf.Helper.ErrorString(Wolf.ResponseCode.ROOM_NOT_FOUND)))),
        new("Wolf_Join_Dlink/other-window", () => Open(dialog => dialog.Init(Wolf.Helper.ErrorString(Wolf.ResponseCode.ALREADY_HERE), "40309", Wolf.GameID.mastermind, check: false))),
        new("Wolf_Join_Dlink/coming-back", () => Open(dialog => dialog.InitAuto("40309", Wolf.GameID.mastermind, () => { }, _ => { }).Forget())),
    ];

    static void Open(Action<WolfJoinByDlinkComponent> init)
    {
        user.menu.AddViewOnTop(UIView.ChooseGame, true, false);
        init(WolfJoinByDlinkComponent.Instance);
        user.menu.AddViewOnTop(UIView.Wolf_Join_Dlink, false, false);
    }
}
