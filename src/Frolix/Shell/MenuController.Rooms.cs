using Frolix.Engine;
using Frolix.Online;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>Opens the online games and the screens that their rooms require.</summary>
public sealed partial class MenuController
{
    bool isRouting;

    /// <summary>The room for which the screens were prepared.</summary>
    string preparedRoom = "";

    /// <summary>Opens the entry screen of a game, where players host and join rooms.</summary>
    /// <param name="remote">Whether the players are in different places and hear each other through the app.</param>
    public void ChooseGame(GameID id, bool remote = false)
    {
        if (FindPlayableGame(id) is { } game)
        {
            ShowGreeting(game.GreetingPrefix, () =>
            {
                (getComp(game.Main) as IEntryScreen)?.Init(id, remote);
                AddViewOnTop(game.Main, true, false);
            });
        }
    }

    /// <summary>
    /// Opens the screen that the room requires.
    /// Does nothing if that screen is already open, even below overlays. So it can be called at any time.
    /// </summary>
    public void Refresh()
    {
        if (!user.room.connected)
            return;
        if (isRouting)
        {
            // The code that prepares a screen may change the room.
            Platform.Current.Post(Refresh);
            return;
        }

        if (FindPlayableGame(user.room.settings.game) is not { } game)
            return;
        user.data.SaveRoom(user.room.ID, user.room.settings.game);

        var target = game.ViewOf(user.room);
        // A player who follows a friend may come from the same screen of another room.
        if (target != UIView.None && (target != currentBaseViewEnum || preparedRoom != user.room.ID))
            GoTo(target);
    }

    /// <summary>
    /// Opens a screen of the room's game, above the screens that lead to it. The room may require another screen.
    /// </summary>
    /// <param name="showcard">
    /// Whether the player's own card is shown first in a running game. False if the player has just seen it.
    /// </param>
    public void GoTo(UIView view, bool showcard = true)
    {
        var previous = currentViewEnum;
        Log.Info($"The room goes from {previous} to {view}");

        isRouting = true;
        preparedRoom = user.room.ID;
        // A local game may be paused behind the question that has led here.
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
