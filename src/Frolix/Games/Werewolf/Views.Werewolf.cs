using Frolix.Games.Werewolf;
using Frolix.Online;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddWerewolf()
    {
        var full = new OnlineGame(GameID.wolf, "狼人殺", UIView.Wolf_Main, "wolf", static room => (room.roomStatus.status, room.roomStatus.state, room.settings.game) switch
        {
            (StatusID.waiting or StatusID.wolf_end, _, _) => UIView.Wolf_Lobby,
            (StatusID.setting, StateID.setting, _) => UIView.Wolf_Setting,
            (StatusID.setting, StateID.setting2, _) => UIView.Wolf_Setting2,
            (StatusID.setting, StateID.setting3, _) => UIView.Wolf_Setting3,
            (StatusID.playing or StatusID.simple_end, StateID.choose_card, GameID.wolf) when room.selfPlayerAction.id != PlayerActionID.choose_card_confirm => UIView.Wolf_Choose_Card,
            (StatusID.playing or StatusID.simple_end, _, GameID.wolf) => UIView.Wolf_Playing,
            (StatusID.playing or StatusID.simple_end, _, GameID.wolf_simple) => room.IsModerator ? UIView.Wolf_MC : UIView.Wolf_Choose_Card,
            _ => UIView.None,
        })
        {
            Back = [(UIView.Wolf_Lobby, [UIView.Wolf_Setting]), (UIView.Wolf_Setting, [UIView.Wolf_Setting3]), (UIView.Wolf_Setting3, [UIView.Wolf_Setting2])],
        };
        AddOnline(full);
        AddOnline(full with { Game = GameID.wolf_simple, Key = "狼人殺-助手", Texts = "wolf_simple" });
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
