using Frolix.Room;

namespace Frolix.Online;

/// <summary>A screen of an online room. The hub prepares it each time before showing it.</summary>
public interface IRoomScreen
{
    void Init();
}

/// <summary>The screen on which a game is played.</summary>
public interface IPlayingScreen
{
    /// <param name="showcard">Whether to show the player's card first. False if the player has just seen it.</param>
    void Init(bool showcard);
}

/// <summary>The entry screen of a game, from which rooms are hosted and joined.</summary>
public interface IEntryScreen
{
    /// <param name="remote">Whether the players are in different places and talk through the app.</param>
    void Init(Wolf.GameID game, bool remote);

    /// <summary>Prepares the screen for joining a single room.</summary>
    void InitDlink(string room, Wolf.GameID game);
}

/// <summary>The screen that shows a stored game.</summary>
public interface IHistoryScreen
{
    void Init(string id);
}
