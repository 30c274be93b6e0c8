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

    /// <summary>Goes to the screen that a room of this game calls for.</summary>
    public void Refresh(GameID game)
    {
        if (OnlineGame.Find(game) is { } known)
            Refresh(game == GameID.wolf_simple ? GameID.wolf : game, known.Route);
        else
            Log.Error($"No game has said in its Views file where a room of {game} leads.");
    }

    public void Wolf_Refresh() => Refresh(GameID.wolf);

    public void CoverOnline_Refresh() => Refresh(GameID.spy);

    public void Draw_Refresh() => Refresh(GameID.draw);

    public void DrawPhone_Refresh() => Refresh(GameID.draw_phone);

    public void MM_Refresh() => Refresh(GameID.mastermind);

    /// <summary>Leaves the results of the telephone drawing game, which stay for as long as one looks at them.</summary>
    public void DrawPhone_Refresh_End()
    {
        if (user.room.roomStatus.status == StatusID.draw_phone_end)
            Refresh(GameID.draw_phone, static _ => UIView.Draw_Lobby);
        else
            DrawPhone_Refresh();
    }

    /// <param name="showingResult">Stays on the table after the game has ended.</param>
    public void RM_Refresh(bool showingResult)
    {
        if (showingResult && user.room.roomStatus.status is (StatusID.waiting or StatusID.rummi_end))
            Refresh(GameID.rummi, static _ => UIView.RM_Playing);
        else
            Refresh(GameID.rummi);
    }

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
