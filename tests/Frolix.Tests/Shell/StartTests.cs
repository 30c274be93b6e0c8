namespace Frolix.Tests.Shell;

/// <summary>The app from its start.</summary>
[Collection("app")]
public sealed class StartTests
{
    [Fact]
    public void Two_players_each_see_a_title_of_their_own()
    {
        using var players = new Players(2);
        players.Run(1);
        for (var i = 0; i < players.Count; i++)
            Assert.NotNull(players[i].Find("btn_start"));
        players.Tap(0, "btn_start");
        players.Run(1);
        Assert.Null(players[0].Find("btn_start"));
        Assert.NotNull(players[1].Find("btn_start"));
    }
}
