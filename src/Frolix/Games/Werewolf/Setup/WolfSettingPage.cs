using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>One of the pages on which the host decides how the werewolf game is played: the roles, the house rules, the clocks.</summary>
/// <param name="state">The room's state during which the page is the right one.</param>
abstract class WolfSettingPage(Wolf.StateID state) : OnlineSettingComponent(WolfOnline.FullGame)
{
    protected static WolfRules rules => new(room);

    protected override bool AcceptsStatus(Wolf.StatusID status) => base.AcceptsStatus(status) && room.roomStatus.state == state;

    protected override string NewHostKey => rules.IsModerator ? "Wolf_MC_title" : base.NewHostKey;

    protected override void Redraw()
    {
        rules.PassRoomToModerator();
        base.Redraw();
    }

    protected override void ShowSettings() => lbl_total.Arguments = [rules.Players().Length];

    /// <summary>Somebody may have left since the roles were chosen.</summary>
    protected override void StartGame()
    {
        if (!room.isHost || rules.CanStart())
        {
            base.StartGame();
            return;
        }
        ShowToast("wolf_setting_misfit", WolfOnline.ChosenRoleCount(room.settings), rules.Players().Length);
        room.ToSettings();
    }

    /// <summary>For the host's switches: changes the settings and sends them.</summary>
    protected static void ChangeSettings(Action<Wolf.Settings> change)
    {
        if (!room.isHost)
            return;
        change(room.settings);
        room.UploadSettings(room.settings);
    }
}
