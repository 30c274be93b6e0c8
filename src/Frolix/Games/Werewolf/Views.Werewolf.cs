using Frolix.Games.Werewolf;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddWerewolf()
    {
        AddOnline(WolfOnline.Full);
        AddOnline(WolfOnline.Simple);
        AddService(() => new WolfAudioSet());
        AddService(() => new WolfNoteData());
        AddService(() => new WolfMarkerData());
        Add(UIView.Wolf_Main, () => new WolfMainComponent());
        AddStep(UIView.Wolf_Lobby, () => new WolfLobbyComponent());
        AddStep(UIView.Wolf_Setting, () => new WolfSettingComponent());
        AddStep(UIView.Wolf_Setting3, () => new WolfSetting3Component());
        AddStep(UIView.Wolf_Setting2, () => new WolfSetting2Component());
        Add(UIView.Wolf_Choose_Card, () => new WolfChooseCardComponent());
        Add(UIView.Wolf_MC, () => new WolfMCComponent());
        Add(UIView.Wolf_CardList, () => new WolfCardListComponent());
        Add(UIView.Wolf_Card, () => new WolfCardComponent());
        AddLayer(() => new WolfGetCardComponent(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
        AddLayer(() => new WolfDeckComponent(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
        AddLayer(() => new WolfNotebook(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
    }
}
