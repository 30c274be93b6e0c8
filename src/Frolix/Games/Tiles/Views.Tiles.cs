using Frolix.Games.Tiles;

namespace Frolix.Shell;

static partial class Views
{
    static void AddTiles()
    {
        AddStall(new("btn_rummi", "tiles", "ChooseGame_rm",
            () => new CardsPicture()
                .AddCard(92, 136, 92, 148, 14, new FlipCard("stall/tile-back", "stall/tile-7"))
                .AddCard(268, 136, 92, 148, -14, new FlipCard("stall/tile-back", "stall/tile-9"))
                .AddCard(180, 122, 92, 148, 0, new FlipCard("stall/tile-back", "stall/tile-8")),
            new("btn_rummi_play", "ChooseGame_rm_btn_play", "play", RM.Online),
            StallButton.CreateForView("btn_rummi_history", "ChooseGame_rm_btn_history", "record", UIView.History_List))
        {
            DisabledVariable = "rm_disabled",
        });

        Add(UIView.RM_Main, () => new RMMainComponent());
        AddStep(UIView.RM_Lobby, () => new RMLobbyComponent());
        AddStep(UIView.RM_Setting, () => new RMSettingComponent());
        Add(UIView.RM_Playing, () => new RMPlayingComponent(), music: "bgm_rm");
        Add(UIView.RM_History, () => new RMHistoryComponent());
    }
}
