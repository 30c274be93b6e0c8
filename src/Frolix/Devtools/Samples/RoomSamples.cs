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
        new("Wolf_Join_Dlink/asking", () => Open(dialog => dialog.Init(user.loc("mm_dlink_join_unknown"), "40309", Wolf.GameID.mastermind, check: true))),
        new("Wolf_Join_Dlink/room-is-gone", () => Open(dialog => dialog.ShowError(Wolf.Helper.ErrorString(Wolf.ResponseCode.ROOM_NOT_FOUND)))),
        new("Wolf_Join_Dlink/other-window", () => Open(dialog => dialog.Init(Wolf.Helper.ErrorString(Wolf.ResponseCode.ALREADY_HERE), "40309", Wolf.GameID.mastermind, check: false))),
        new("Wolf_Join_Dlink/coming-back", () => Open(dialog => _ = dialog.InitAuto("40309", Wolf.GameID.mastermind, () => { }, _ => { }))),
    ];

    static void Open(Action<WolfJoinByDlinkComponent> init)
    {
        Platform.Current.Web.Handler = new SilentServer();
        user.menu.AddViewOnTop(UIView.ChooseGame, true, false);
        init(WolfJoinByDlinkComponent.Instance);
        user.menu.AddViewOnTop(UIView.Wolf_Join_Dlink, false, false);
    }

    sealed class SilentServer : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            new TaskCompletionSource<HttpResponseMessage>().Task.WaitAsync(cancel);
    }
}
