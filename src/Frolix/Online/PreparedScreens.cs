using Frolix.Room;

namespace Frolix.Online;

/// <summary>A screen of an online room, which the hub prepares afresh whenever it sends the players there.</summary>
public interface IRoomScreen
{
    void Init();
}

/// <summary>The screen on which a game is played.</summary>
public interface IPlayingScreen
{
    /// <param name="showcard">Opens the player's own card first; not when it has just been seen.</param>
    void Init(bool showcard);
}

/// <summary>The screen from which rooms of a game are hosted and joined.</summary>
public interface IEntryScreen
{
    /// <param name="remote">The players are not in one place and hear each other through the app.</param>
    void Init(Wolf.GameID game, bool remote);

    /// <summary>Offers nothing but to join this room.</summary>
    void InitDlink(string room, Wolf.GameID game);
}

/// <summary>The screen that shows a stored game.</summary>
public interface IHistoryScreen
{
    void Init(string id);
}
