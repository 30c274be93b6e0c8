using Frolix.Games.Undercover;

namespace Frolix.Shell;

static partial class Views
{
    static void AddUndercover()
    {
        AddStall(new("btn_cover", "undercover", "ChooseGame_cover",
            () => new CardsPicture("stall/spy").AddCard(282, 168, 138, 84, -6, new FlipCard("", "ChooseGame_cover_words")),
            new("btn_spy_local", "ChooseGame_cover_btn_local", "local", UIView.Cover_Settings, () => user.menu.ChooseGame_Cover()),
            new("btn_spy_online", "ChooseGame_cover_btn_online", "online", CoverOnline.Online)));

        AddService(() => new CoverController());
        AddService(() => new CoverGame());

        Add(UIView.Cover_Settings, () => new Cover_SettingsComponent());
        Add(UIView.Cover_First, () => new Cover_FirstComponent(), music: "bgm_spy");
        AddStep(UIView.Cover_ChooseCard, () => new Cover_ChooseCardComponent_v2(), music: "bgm_spy", keepsScreenOn: true);
        AddStep(UIView.Cover_GetCard, () => new Cover_GetCardComponent(), music: "bgm_spy", keepsScreenOn: true);
        AddStep(UIView.Cover_Next, () => new Cover_NextComponent(), music: "bgm_spy");
        Add(UIView.Cover_Tutorial, () => new Cover_TutorialComponent(), music: "bgm_spy");
        Add(UIView.Cover_Playing, () => new Cover_PlayingComponent(), music: "bgm_spy", keepsScreenOn: true);
        Add(UIView.Cover_Result, () => new Cover_ResultComponent(), music: "bgm_spy");
        Add(UIView.Cover_Exit, () => new Cover_ExitComponent(), music: "bgm_spy");

        Add(UIView.Cover_Online_Main, () => new CoverOnline_MainComponent(), keepsScreenOn: true);
        AddStep(UIView.Cover_Online_Lobby, () => new CoverOnline_LobbyComponent(), keepsScreenOn: true);
        AddStep(UIView.Cover_Online_Setting, () => new CoverOnline_SettingComponent(), keepsScreenOn: true);
        AddStep(UIView.Cover_Online_ChooseCard, () => new CoverOnline_ChooseCardComponent(), music: "bgm_spy", keepsScreenOn: true);
        Add(UIView.Cover_Online_Playing, () => new CoverOnline_PlayingComponent(), music: "bgm_spy", keepsScreenOn: true);
        Add(UIView.Cover_Online_Result, () => new CoverOnline_ResultComponent(), music: "bgm_spy", keepsScreenOn: true);
        AddLayer(() => new CoverOnline_GetCardComponent(), UIView.Cover_Online_ChooseCard, UIView.Cover_Online_Playing);
    }
}
