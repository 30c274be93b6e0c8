using Frolix.Games.Tiles;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddTiles()
    {
        AddOnline(RM.Online);
        Add(UIView.RM_Main, () => new RMMainComponent());
        AddStep(UIView.RM_Lobby, () => new RMLobbyComponent());
        AddStep(UIView.RM_Setting, () => new RMSettingComponent());
        Add(UIView.RM_Playing, () => new RMPlayingComponent());
        Add(UIView.RM_History, () => new RMHistoryComponent());
    }
}
