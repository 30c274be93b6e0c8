namespace Frolix.Play.Tests;

/// <summary>The app from its start.</summary>
public sealed class StartTests
{
    [Fact]
    public void Two_players_each_have_an_app_of_their_own()
    {
        using var players = new Players(2);
        players.Run(1);
        players.Tap(0, "Play");
        players.Tap(0, "That's us");
        players.Until(() => players[0].Texts().Contains("What shall we play?"));
        Assert.Contains("Play", players[1].Texts());
    }
}
