using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>Both werewolf games, as the shared screens of online games need them.</summary>
static class WolfOnline
{
    /// <summary>The game in which the app leads through nights and days.</summary>
    public static readonly OnlineGame FullGame = new(Wolf.GameID.wolf, "werewolf", "wolf")
    {
        CreateRules = room => new WolfRules(room),
        GreetingPrefix = "wolfr",
        Main = UIView.Wolf_Main,
        ChooseView = static room => (room.roomStatus.status, room.roomStatus.state, room.settings.game) switch
        {
            (Wolf.StatusID.waiting or Wolf.StatusID.wolf_end, _, _) => UIView.Wolf_Lobby,
            (Wolf.StatusID.setting, Wolf.StateID.setting, _) => UIView.Wolf_Setting,
            (Wolf.StatusID.setting, Wolf.StateID.setting2, _) => UIView.Wolf_Setting2,
            (Wolf.StatusID.setting, Wolf.StateID.setting3, _) => UIView.Wolf_Setting3,
            (Wolf.StatusID.playing or Wolf.StatusID.simple_end, Wolf.StateID.choose_card, Wolf.GameID.wolf)
                when room.selfPlayerAction.id != Wolf.PlayerActionID.choose_card_confirm && room.IsInGame => UIView.Wolf_Choose_Card,
            (Wolf.StatusID.playing or Wolf.StatusID.simple_end, _, Wolf.GameID.wolf) => UIView.Wolf_Playing,
            (Wolf.StatusID.playing or Wolf.StatusID.simple_end, _, Wolf.GameID.wolf_simple) =>
                new WolfRules(room).IsModerator ? UIView.Wolf_MC : UIView.Wolf_Choose_Card,
            _ => UIView.None,
        },
        BackSteps =
        [
            (UIView.Wolf_Lobby, [UIView.Wolf_Setting]),
            (UIView.Wolf_Setting, [UIView.Wolf_Setting3]),
            (UIView.Wolf_Setting3, [UIView.Wolf_Setting2]),
        ],
        CreateGuidePages = CreateGuidePages,
        CreateExtraButtons = CreateExtraButtons,
        MaxPlayers = 18,
        EndedStatus = Wolf.StatusID.wolf_end,
        EndState = Wolf.StateID.early_end,
        LoadSettings = () => user.data.LoadSettings_Wolf(),
        SaveSettings = () => user.data.SaveSettings_Wolf(),
    };

    /// <summary>The game in which a player without a role is the moderator.</summary>
    public static readonly OnlineGame ModeratedGame = FullGame with
    {
        Game = Wolf.GameID.wolf_simple,
        GreetingPrefix = "wolf",
        RedirectTextKey = "wolf_simple_redirect_join_unknown",
        HasModerator = true,
        MaxPlayers = 0,
        CreateGuidePages = () =>
        [
            new GuidePage("wolf_intro_mc", new Sprite("setting/moderator_on") { Width = 570, Height = 380 }),
            .. CreateGuidePages(),
        ],
    };

    /// <summary>The number of roles that the host has chosen.</summary>
    public static int ChosenRoleCount(Wolf.Settings settings) => settings.wolves + settings.gods + settings.peasants;

    static IReadOnlyList<GuidePage> CreateGuidePages() =>
        [.. Enumerable.Range(1, 5).Select(i => new GuidePage($"wolf_intro_{i}", $"werewolf-{i}"))];

    static IReadOnlyList<Widget> CreateExtraButtons() =>
    [
        new GhostButton("Wolf_btn_card_list", "draw-tile")
        {
            Height = 72,
            Tapped = () => user.menu.AddViewOnTop(UIView.Wolf_CardList, false, false),
        },
    ];
}

sealed class WolfMainComponent() : OnlineMainComponent(WolfOnline.FullGame, WolfOnline.ModeratedGame);

/// <summary>In the moderated game, the host chooses the moderator here first.</summary>
sealed class WolfLobbyComponent() : OnlineLobbyComponent(WolfOnline.FullGame, WolfOnline.ModeratedGame)
{
    protected override void addListeners()
    {
        base.addListeners();
        room.OnRoomEvent += ev =>
        {
            if (ev.id == Wolf.EventID.start_game)
                WolfNotebook.ClearAll();
        };
    }

    protected override void Redraw()
    {
        new WolfRules(room).PassRoomToModerator();
        base.Redraw();
    }

    protected override void ToSettings()
    {
        room.UploadRoomEvent(Wolf.EventID.start_game, null, null);
        LoadSettings();
        room.ToSettings();
    }
}
