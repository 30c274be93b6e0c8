using Frolix.Games.Mastermind;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddMastermind()
    {
        AddOnline(new(GameID.mastermind, "mastermind", UIView.MM_Main, "mm", static room => room.roomStatus.status switch
        {
            StatusID.waiting or StatusID.mastermind_end => UIView.MM_Lobby,
            StatusID.setting => UIView.MM_Setting,
            StatusID.playing => UIView.MM_Playing,
            _ => UIView.None,
        })
        {
            Back = [(UIView.MM_Lobby, [UIView.MM_Setting, UIView.MM_Playing])],
        });
        Add(UIView.MM_Main, () => new MMMainComponent());
        AddStep(UIView.MM_Lobby, () => new MMLobbyComponent());
        AddStep(UIView.MM_Setting, () => new MMSettingComponent());
        Add(UIView.MM_Playing, () => new MMPlayingComponent());
    }
}
