using Frolix.Games.Mastermind;

namespace Frolix.Shell;

static partial class Views
{
    static void AddMastermind()
    {
        AddStall(new("btn_mm", "code", "ChooseGame_mm", () => new ChooseGameComponent_Mastermind(), new StallButton(MM.Online)));
        Add(UIView.MM_Main, () => new MMMainComponent());
        AddStep(UIView.MM_Lobby, () => new MMLobbyComponent());
        AddStep(UIView.MM_Setting, () => new MMSettingComponent());
        Add(UIView.MM_Playing, () => new MMPlayingComponent(), music: "bgm_mm");
    }
}
