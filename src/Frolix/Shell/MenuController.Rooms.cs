using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>
/// Sends the players of an online room to the screen that the room calls for. The refreshes may be called at any time and as often as one
/// likes: they do nothing while the right screen is there already, under whatever overlays.
/// </summary>
public sealed partial class MenuController
{
    bool isRouting;

    /// <summary>The refresh of a game, for those who don't know which it is.</summary>
    public void Refresh(GameID game)
    {
        switch (game)
        {
            case GameID.wolf or GameID.wolf_simple:
                Wolf_Refresh();
                break;
            case GameID.spy:
                CoverOnline_Refresh();
                break;
            case GameID.draw:
                Draw_Refresh();
                break;
            case GameID.draw_phone:
                DrawPhone_Refresh();
                break;
            case GameID.mastermind:
                MM_Refresh();
                break;
            case GameID.rummi:
                RM_Refresh(false);
                break;
        }
    }

    public void Wolf_Refresh() => Refresh(GameID.wolf, static room => (room.roomStatus.status, room.roomStatus.state, room.settings.game) switch
    {
        (StatusID.waiting or StatusID.wolf_end, _, _) => UIView.Wolf_Lobby,
        (StatusID.setting, StateID.setting, _) => UIView.Wolf_Setting,
        (StatusID.setting, StateID.setting2, _) => UIView.Wolf_Setting2,
        (StatusID.setting, StateID.setting3, _) => UIView.Wolf_Setting3,
        (StatusID.playing or StatusID.simple_end, StateID.choose_card, GameID.wolf) when room.selfPlayerAction.id != PlayerActionID.choose_card_confirm => UIView.Wolf_Choose_Card,
        (StatusID.playing or StatusID.simple_end, _, GameID.wolf) => UIView.Wolf_Playing,
        (StatusID.playing or StatusID.simple_end, _, GameID.wolf_simple) => room.IsModerator ? UIView.Wolf_MC : UIView.Wolf_Choose_Card,
        _ => UIView.None,
    });

    public void CoverOnline_Refresh() => Refresh(GameID.spy, static room => (room.roomStatus.status, room.roomStatus.state) switch
    {
        (StatusID.waiting or StatusID.spy_end, _) => UIView.Cover_Online_Lobby,
        (StatusID.setting, _) => UIView.Cover_Online_Setting,
        (StatusID.playing, StateID.spy_choose_card) when !room.selfPlayer.left && !room.Undercover_HasCard(room.self_uid) => UIView.Cover_Online_ChooseCard,
        (StatusID.playing, StateID.spy_choose_card or StateID.spy_vote or StateID.spy_resolve or StateID.spy_end) => UIView.Cover_Online_Playing,
        _ => UIView.None,
    });

    public void Draw_Refresh() => Refresh(GameID.draw, static room => room.roomStatus.status switch
    {
        StatusID.waiting or StatusID.draw_end => UIView.Draw_Lobby,
        StatusID.setting => UIView.Draw_Setting,
        StatusID.playing => UIView.Draw_Playing,
        _ => UIView.None,
    });

    public void DrawPhone_Refresh() => Refresh(GameID.draw_phone, static room => room.roomStatus.status switch
    {
        StatusID.waiting => UIView.Draw_Lobby,
        StatusID.setting => UIView.Draw_Phone_Setting,
        StatusID.playing => UIView.Draw_Phone_Playing,
        StatusID.draw_phone_end => UIView.Draw_Phone_Result,
        _ => UIView.None,
    });

    /// <summary>Leaves the results of the telephone drawing game, which stay for as long as one looks at them.</summary>
    public void DrawPhone_Refresh_End()
    {
        if (user.room.roomStatus.status == StatusID.draw_phone_end)
            Refresh(GameID.draw_phone, static _ => UIView.Draw_Lobby);
        else
            DrawPhone_Refresh();
    }

    public void MM_Refresh() => Refresh(GameID.mastermind, static room => room.roomStatus.status switch
    {
        StatusID.waiting or StatusID.mastermind_end => UIView.MM_Lobby,
        StatusID.setting => UIView.MM_Setting,
        StatusID.playing => UIView.MM_Playing,
        _ => UIView.None,
    });

    /// <param name="showingResult">Stays on the table after the game has ended.</param>
    public void RM_Refresh(bool showingResult) => Refresh(GameID.rummi, room => room.roomStatus.status switch
    {
        StatusID.waiting or StatusID.rummi_end => showingResult ? UIView.RM_Playing : UIView.RM_Lobby,
        StatusID.setting => UIView.RM_Setting,
        StatusID.playing => UIView.RM_Playing,
        _ => UIView.None,
    });

    void Refresh(GameID game, Func<WolfRoom, UIView> choose)
    {
        if (!user.room.connected)
            return;
        if (isRouting)
        {
            // What prepares a screen may itself change the room.
            Platform.Current.Post(() => Refresh(game, choose));
            return;
        }
        s_iapGameKey = OnlineGame.Of(game).Key;
        user.data.SaveRoom(user.room.ID, user.room.settings.game);
        var target = choose(user.room);
        if (target == UIView.None || target == currentBaseViewEnum)
            return;
        SwitchTo(OnlineGame.Of(game), target, () => Prepare(target));
    }

    void Prepare(UIView view)
    {
        if (view == UIView.Wolf_Choose_Card && user.room.settings.game == GameID.wolf)
            user.data.SaveSettings_Wolf_Seats();
        else if (view == UIView.Draw_Phone_Playing)
            user.data.SaveSettings_DrawPhone();
        switch (getComp(view))
        {
            case IRoomScreen screen:
                screen.Init();
                break;
            case IPlayingScreen screen:
                screen.Init(showcard: true);
                break;
        }
    }

    /// <summary>For screens between which the drawers go by themselves.</summary>
    public void SwitchToDrawView(UIView view) => SwitchTo(OnlineGame.Of(GameID.draw), view);

    /// <summary>Puts a game's screen on top of the way that leads to it.</summary>
    /// <param name="prepare">Runs before the screen is seen.</param>
    void SwitchTo(OnlineGame game, UIView view, Action? prepare = null)
    {
        var previous = currentViewEnum;
        Log.Info($"The room goes from {previous} to {view}");
        isRouting = true;
        try
        {
            Rebuild(UIView.Title, UIView.ChooseGame, game.Main);
            AddViewOnTop(view, true, false);
            if (OnlineGame.IsBack(view, previous))
                ComeFrom(FromLeft, view);
            prepare?.Invoke();
        }
        finally
        {
            isRouting = false;
        }
    }

    /// <summary>From the choice of a card to the game; the card has just been seen.</summary>
    public void Wolf_ChooseCard_To_Playing() => ToPlaying(GameID.wolf, UIView.Wolf_Playing);

    public void CoverOnline_ChooseCard_To_Playing() => ToPlaying(GameID.spy, UIView.Cover_Online_Playing);

    void ToPlaying(GameID game, UIView view)
    {
        SwitchTo(OnlineGame.Of(game), view, () => (getComp(view) as IPlayingScreen)?.Init(showcard: false));
    }
}
