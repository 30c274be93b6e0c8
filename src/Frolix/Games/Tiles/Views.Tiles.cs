using Frolix.Games.Tiles;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddTiles()
    {
        AddOnline(new(GameID.rummi, "rummi", UIView.RM_Main, "rm", static room => room.roomStatus.status switch
        {
            StatusID.waiting or StatusID.rummi_end => UIView.RM_Lobby,
            StatusID.setting => UIView.RM_Setting,
            StatusID.playing => UIView.RM_Playing,
            _ => UIView.None,
        })
        {
            Back = [(UIView.RM_Lobby, [UIView.RM_Setting, UIView.RM_Playing])],
        });
        Add(UIView.RM_Main, () => new RMMainComponent());
        AddStep(UIView.RM_Lobby, () => new RMLobbyComponent());
        AddStep(UIView.RM_Setting, () => new RMSettingComponent());
        Add(UIView.RM_Playing, () => new RMPlayingComponent());
        Add(UIView.RM_History, () => new RMHistoryComponent());
    }
}
