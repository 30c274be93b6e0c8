using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Friends in one living room, each with a laptop.</summary>
public abstract class HomePlay() : OnlinePlay(3, hasSeparateComputers: true)
{
    /// <summary>The second player has left the first one's game, and not the voice room beside it. Returns the game's code.</summary>
    private protected string LeaveGameAndKeepTalking()
    {
        var code = HostRoom(0);
        Join(1, code);
        Tap(0, "Open voice");
        Tap(1, "Join voice");
        players.WaitUntil(() => Sees(1, "Speakers, no headphones"));
        players[1].Press(Key.Escape);
        Leave(1);
        return code;
    }

    /// <summary>The first two are in the first one's lobby, and play.</summary>
    private protected void BeginGame()
    {
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        Tap(0, "Start");
        players.WaitUntil(() => Sees(1, "Guess"));
    }

    private protected void Leave(int player)
    {
        players.Run(1);
        players[player].Press(Key.Escape);
        Tap(player, "Leave");
        players.Run(1);
    }
}
