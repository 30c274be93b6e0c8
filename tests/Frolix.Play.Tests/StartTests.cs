namespace Frolix.Play.Tests;

/// <summary>The start of the app.</summary>
public sealed class StartTests
{
    [Fact]
    public void Two_players_in_one_test_have_separate_apps()
    {
        using var players = new Players(2);
        players.Run(1);
        players.Tap(0, "Title_btn_start");
        players.Tap(0, "Locale_btn_confirm");
        players.WaitUntil(() => players[0].Texts().Contains("What shall we play?"));
        Assert.Contains("Play", players[1].Texts());
    }
}
