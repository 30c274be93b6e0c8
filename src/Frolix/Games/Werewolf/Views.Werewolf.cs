using Frolix.Games.Werewolf;

namespace Frolix.Shell;

static partial class Views
{
    static void AddWerewolf()
    {
        AddStall(new("btn_wolf", "werewolf", "ChooseGame_wolf",
            () => new CardsPicture("game/werewolf")
                .AddCard(46, 176, 78, 108, 8, new FlipCard("ui/card-back", "role/peasant", "role/oracle", "role/hunter"))
                .AddCard(314, 176, 78, 108, -8, new FlipCard("ui/card-back", "role/witch", "role/wolf", "role/guardian")),
            new("btn_wolf_real", "ChooseGame_wolf_btn_real", "moon", WolfOnline.FullGame),
            new("btn_wolf_simple", "ChooseGame_wolf_btn_simple", "host", WolfOnline.ModeratedGame))
        {
            DisabledVariable = "wolf_disabled",
        });

        AddService(() => new WolfAudioSet());
        AddService(() => new WolfNoteData());
        AddService(() => new WolfMarkerData());

        Add(UIView.Wolf_Main, () => new WolfMainComponent(), keepsScreenOn: true);
        AddStep(UIView.Wolf_Lobby, () => new WolfLobbyComponent(), keepsScreenOn: true);
        AddStep(UIView.Wolf_Setting, () => new WolfSettingComponent(), keepsScreenOn: true);
        AddStep(UIView.Wolf_Setting3, () => new WolfSetting3Component(), keepsScreenOn: true);
        AddStep(UIView.Wolf_Setting2, () => new WolfSetting2Component(), keepsScreenOn: true);
        Add(UIView.Wolf_Choose_Card, () => new WolfChooseCardComponent(), music: "bgm_wolf", keepsScreenOn: true);
        Add(UIView.Wolf_MC, () => new WolfMCComponent(), music: "bgm_wolf", keepsScreenOn: true);
        Add(UIView.Wolf_Playing, () => new WolfPlayingComponent(), music: "bgm_wolf", keepsScreenOn: true);
        Add(UIView.Wolf_CardList, () => new WolfCardListComponent(), music: null, keepsScreenOn: true);
        Add(UIView.Wolf_Card, () => new WolfCardComponent(), music: null, keepsScreenOn: true);

        AddLayer(() => new WolfGetCardComponent(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
        AddLayer(() => new WolfDeckComponent(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
        AddLayer(() => new WolfNotebook(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
    }
}
