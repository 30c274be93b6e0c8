using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Friends in one house, each with a laptop.</summary>
public abstract class HomePlay() : OnlinePlay(3, hasSeparateComputers: true)
{
    /// <summary>
    /// The second player leaves the first player's game, but not the voice room. Returns the code of the game.
    /// </summary>
    private protected string LeaveGameAndKeepTalking()
    {
        var code = HostRoom(0);
        Join(1, code);
        Tap(0, "Lobby_voice_open");
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Sees(1, "Speakers, no headphones"));
        players[1].Press(Key.Escape);
        LeaveLobby(1);
        return code;
    }

    /// <summary>The first two players are in the first player's lobby and start a game.</summary>
    private protected void BeginGame()
    {
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(1, "Guess"));
    }
}
