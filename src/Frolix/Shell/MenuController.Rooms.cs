using Frolix.Engine;
using Frolix.Online;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>Into the online games, and through their rooms: to the screens that a room calls for.</summary>
public sealed partial class MenuController
{
    bool isRouting;

    /// <summary>The room that the screens were prepared for.</summary>
    string preparedRoom = "";

    /// <summary>Goes to the screen from which rooms of a game are hosted and joined.</summary>
    /// <param name="remote">The players are not in one place and hear each other through the app.</param>
    public void ChooseGame(GameID id, bool remote = false)
    {
        if (FindPlayableGame(id) is { } game)
        {
            ShowGreeting(game.GreetingPrefix, () =>
            {
                (getComp(game.Main) as IEntryScreen)?.Init(id, remote);
                Enter(game.Main, game.StatisticsKey);
            });
        }
    }

    /// <summary>
    /// Goes to the screen that the room calls for. May be called at any time and as often as one likes: it does nothing while
    /// the right screen is there already, under whatever overlays.
    /// </summary>
    public void Refresh()
    {
        if (!user.room.connected)
            return;
        if (isRouting)
        {
            // What prepares a screen may itself change the room.
            Platform.Current.Post(Refresh);
            return;
        }

        if (FindPlayableGame(user.room.settings.game) is not { } game)
            return;
        s_iapGameKey = game.StatisticsKeyInRoom;
        user.data.SaveRoom(user.room.ID, user.room.settings.game);

        var target = game.ViewOf(user.room);
        // Who follows a friend may come from the same screen of another room.
        if (target != UIView.None && (target != currentBaseViewEnum || preparedRoom != user.room.ID))
            GoTo(target);
    }

    /// <summary>Puts a screen of the room's game on top of the way that leads to it: also one that the room does not call for.</summary>
    /// <param name="showcard">Where the game is played, the player's own card opens first; not when it has just been seen.</param>
    public void GoTo(UIView view, bool showcard = true)
    {
        var previous = currentViewEnum;
        Log.Info($"The room goes from {previous} to {view}");

        isRouting = true;
        preparedRoom = user.room.ID;
        // A round may have waited behind the question that leads here.
        StopLocalGames();
        try
        {
            ReplaceViews(UIView.Title, UIView.ChooseGame, OnlineGame.Find(user.room.settings.game)!.Main);
            AddViewOnTop(view, true, false);
            SetEntryDirection(view, OnlineGame.IsBack(view, previous));
            switch (getComp(view))
            {
                case IRoomScreen screen:
                    screen.Init();
                    break;
                case IPlayingScreen screen:
                    screen.Init(showcard);
                    break;
            }
        }
        finally
        {
            isRouting = false;
        }
    }
}
