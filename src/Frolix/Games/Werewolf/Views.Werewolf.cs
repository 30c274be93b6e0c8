using Frolix.Games.Werewolf;

namespace Frolix.Shell;

static partial class Views
{
    static void AddWerewolf()
    {
        AddStall(new("btn_wolf", "werewolf", "ChooseGame_wolf",
            () => new CardsPicture("game/werewolf")
                .Deal(46, 176, 78, 108, 8, new FlipCard("ui/card-back", "role/peasant", "role/oracle", "role/hunter"))
                .Deal(314, 176, 78, 108, -8, new FlipCard("ui/card-back", "role/witch", "role/wolf", "role/guardian")),
            new("btn_wolf_real", "ChooseGame_wolf_btn_real", "moon", WolfOnline.Full),
            new("btn_wolf_simple", "ChooseGame_wolf_btn_simple", "host", WolfOnline.Simple))
        {
            OffSwitch = "wolf_disabled",
        });

        AddService(() => new WolfAudioSet());
        AddService(() => new WolfNoteData());
        AddService(() => new WolfMarkerData());

        Add(UIView.Wolf_Main, () => new WolfMainComponent(), watched: true);
        AddStep(UIView.Wolf_Lobby, () => new WolfLobbyComponent(), watched: true);
        AddStep(UIView.Wolf_Setting, () => new WolfSettingComponent(), watched: true);
        AddStep(UIView.Wolf_Setting3, () => new WolfSetting3Component(), watched: true);
        AddStep(UIView.Wolf_Setting2, () => new WolfSetting2Component(), watched: true);
        Add(UIView.Wolf_Choose_Card, () => new WolfChooseCardComponent(), music: "bgm_wolf", watched: true);
        Add(UIView.Wolf_MC, () => new WolfMCComponent(), music: "bgm_wolf", watched: true);
        Add(UIView.Wolf_Playing, () => new WolfPlayingComponent(), music: "bgm_wolf", watched: true);
        Add(UIView.Wolf_CardList, () => new WolfCardListComponent(), music: null, watched: true);
        Add(UIView.Wolf_Card, () => new WolfCardComponent(), music: null, watched: true);

        AddLayer(() => new WolfGetCardComponent(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
        AddLayer(() => new WolfDeckComponent(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
        AddLayer(() => new WolfNotebook(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
    }
}
