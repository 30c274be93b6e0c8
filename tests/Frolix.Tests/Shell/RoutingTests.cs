using Frolix.Shell;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Shell;

/// <summary>The hub opens the screen that the room requires.</summary>
public sealed class RoutingTests : HubStage
{
    public static TheoryData<GameID, StatusID, StateID, UIView> Phases => new()
    {
        { GameID.wolf, StatusID.waiting, StateID.none, UIView.Wolf_Lobby },
        { GameID.wolf, StatusID.setting, StateID.setting, UIView.Wolf_Setting },
        { GameID.wolf, StatusID.setting, StateID.setting3, UIView.Wolf_Setting3 },
        { GameID.wolf, StatusID.setting, StateID.setting2, UIView.Wolf_Setting2 },
        { GameID.wolf, StatusID.playing, StateID.choose_card, UIView.Wolf_Choose_Card },
        { GameID.wolf, StatusID.playing, StateID.night_wolf, UIView.Wolf_Playing },
        { GameID.wolf, StatusID.wolf_end, StateID.wolf_win, UIView.Wolf_Lobby },
        { GameID.wolf_simple, StatusID.simple_end, StateID.simple_end, UIView.Wolf_MC },
        { GameID.spy, StatusID.setting, StateID.setting, UIView.Cover_Online_Setting },
        { GameID.spy, StatusID.playing, StateID.spy_choose_card, UIView.Cover_Online_ChooseCard },
        { GameID.spy, StatusID.playing, StateID.spy_vote, UIView.Cover_Online_Playing },
        { GameID.draw, StatusID.playing, StateID.drawing, UIView.Draw_Playing },
        { GameID.draw_phone, StatusID.draw_phone_end, StateID.draw_phone_result, UIView.Draw_Phone_Result },
        { GameID.mastermind, StatusID.mastermind_end, StateID.mastermind_end, UIView.MM_Lobby },
        { GameID.rummi, StatusID.playing, StateID.rummi_play_card, UIView.RM_Playing },
    };

    [Theory]
    [MemberData(nameof(Phases))]
    public void Each_phase_of_a_game_opens_its_screen_and_prepares_it_once(GameID game, StatusID status, StateID state, UIView expected)
    {
        HostRoom(game);
        Do(() => user.room.d_playerInfos[user.room.self_uid] = new() { uid = user.room.self_uid, pid = 1 });

        void Refresh()
        {
            user.room.roomStatus.status = status;
            user.room.roomStatus.state = state;
            user.room.roomStatus.main_host = user.room.self_uid;
            Hub.Refresh();
        }

        Do(Refresh);
        Assert.Equal(expected, Hub.currentViewEnum);
        Assert.Equal([$"{expected}"], PreparedScreens);
        Assert.Equal(4, Hub.viewController.l_menuStack.Count);
        Do(() => Assert.Equal((user.room.ID, game), (user.data.lastJoinedRoom, user.data.lastJoinedRoomGame)));

        Do(() => Hub.AddViewOnTop(UIView.Settings, false, false));
        Do(Refresh);
        Assert.Equal(UIView.Settings, Hub.currentViewEnum);
        Assert.Single(PreparedScreens);
    }

    [Fact]
    public void A_screen_is_prepared_again_for_another_room()
    {
        HostRoom(GameID.draw);
        Do(Hub.Refresh);
        HostRoom(GameID.draw_phone);
        Do(Hub.Refresh);
        Do(Hub.Refresh);
        Assert.Equal([nameof(UIView.Draw_Lobby), nameof(UIView.Draw_Lobby)], PreparedScreens);
        Assert.Equal(UIView.Draw_Lobby, Hub.currentViewEnum);
    }

    [Fact]
    public void The_hub_follows_a_room_that_changes_while_a_screen_is_prepared()
    {
        HostRoom(GameID.mastermind);
        Preparing = view =>
        {
            if (view != nameof(UIView.MM_Lobby))
                return;
            user.room.roomStatus.status = StatusID.setting;
            Hub.Refresh();
        };
        Do(Hub.Refresh);
        Assert.Equal([nameof(UIView.MM_Lobby), nameof(UIView.MM_Setting)], PreparedScreens);
        Assert.Equal(UIView.MM_Setting, Hub.currentViewEnum);
    }

    [Fact]
    public void The_chooser_leaves_the_room_only_when_it_becomes_visible()
    {
        HostRoom(GameID.mastermind);
        Do(Hub.Refresh);
        Assert.False(user.room.HasLeft());
        Do(() => Hub.AddViewOnTop(UIView.ChooseGame, true, false));
        Assert.True(user.room.HasLeft());
    }
}
