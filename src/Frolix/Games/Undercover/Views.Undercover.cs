using Frolix.Games.Undercover;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddUndercover()
    {
        AddOnline(CoverOnline.Traits);
        AddService(() => new CoverController());
        AddService(() => new CoverGame());
        Add(UIView.Cover_Settings, () => new Cover_SettingsComponent());
        Add(UIView.Cover_First, () => new Cover_FirstComponent());
        AddStep(UIView.Cover_ChooseCard, () => new Cover_ChooseCardComponent_v2());
        AddStep(UIView.Cover_GetCard, () => new Cover_GetCardComponent());
        AddStep(UIView.Cover_Next, () => new Cover_NextComponent());
        Add(UIView.Cover_Tutorial, () => new Cover_TutorialComponent());
        Add(UIView.Cover_Playing, () => new Cover_PlayingComponent());
        Add(UIView.Cover_Result, () => new Cover_ResultComponent());
        Add(UIView.Cover_Exit, () => new Cover_ExitComponent());

        Add(UIView.Cover_Online_Main, () => new CoverOnline_MainComponent());
        AddStep(UIView.Cover_Online_Lobby, () => new CoverOnline_LobbyComponent());
        AddStep(UIView.Cover_Online_Setting, () => new CoverOnline_SettingComponent());
        AddStep(UIView.Cover_Online_ChooseCard, () => new CoverOnline_ChooseCardComponent());
        Add(UIView.Cover_Online_Playing, () => new CoverOnline_PlayingComponent());
        Add(UIView.Cover_Online_Result, () => new CoverOnline_ResultComponent());
        AddLayer(() => new CoverOnline_GetCardComponent(), UIView.Cover_Online_ChooseCard, UIView.Cover_Online_Playing);
    }
}
