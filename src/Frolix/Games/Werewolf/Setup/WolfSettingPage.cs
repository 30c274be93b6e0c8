using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>A page with the host's settings for werewolf: the roles, the house rules, or the time limits.</summary>
/// <param name="state">The room's state in which this page is shown.</param>
abstract class WolfSettingPage(Wolf.StateID state) : OnlineSettingComponent(WolfOnline.FullGame)
{
    protected static WolfRules rules => new(room);

    protected override bool AcceptsStatus(Wolf.StatusID status) => base.AcceptsStatus(status) && room.roomStatus.state == state;

    /// <summary>A player who only stands in for the moderator gets no message. They may be asked to take over.</summary>
    protected override string NewHostKey =>
        room.settings.game != Wolf.GameID.wolf_simple ? base.NewHostKey
        : rules.IsModerator ? "Wolf_MC_title"
        : "";

    protected override void Redraw()
    {
        rules.PassRoomToModerator();
        base.Redraw();
    }

    protected override void ShowSettings() => lbl_total.Arguments = [rules.Players().Length];

    /// <summary>A player may have left since the host chose the roles.</summary>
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

    /// <summary>Changes the settings and sends them, if the player is the host.</summary>
    protected static void ChangeSettings(Action<Wolf.Settings> change)
    {
        if (!room.isHost)
            return;
        change(room.settings);
        room.UploadSettings(room.settings);
    }
}
