namespace Frolix.Play.Tests;

/// <summary>All friends close their windows, and start Frolix again one after another.</summary>
public sealed class BreakTests : HomePlay
{
    const string Game = "Your Mastermind room is still open. Go back in?", Voice = "Your voice room is still open. Go back in?";

    /// <summary>
    /// In an old lobby they would wait for nobody, while the host opens the next room.
    /// From a result one gets there, too.
    /// </summary>
    [Theory]
    [InlineData("lobby", false, false)]
    [InlineData("lobby", true, true)]
    [InlineData("settings", false, false)]
    [InlineData("game", false, true)]
    [InlineData("result", false, false)]
    public void Who_starts_anew_is_led_into_a_running_game_and_else_only_where_somebody_is(string place, bool hostIsBack, bool isAsked)
    {
        Join(1, Host(0));
        if (place != "lobby")
        {
            Tap(0, Ready);
            Tap(1, Ready);
            Tap(0, Next);
        }
        if (place is "game" or "result")
        {
            Tap(0, "Start");
            players.Until(() => Sees(1, "Guess"));
        }
        if (place == "result")
        {
            players.Do(0, () => user.room.EarlyEndGame());
            players.Until(() => Sees(1, "Play again"));
        }

        CloseAll();
        if (hostIsBack)
        {
            players.Start(0);
            players.Until(() => Sees(0, Game));
            Tap(0, "Join");
            players.Until(() => Ask(0, room => room.connected));
        }

        players.Start(1);
        players.Run(6);
        Assert.Equal(isAsked, Sees(1, Game));
    }

    [Fact]
    public void Who_starts_anew_is_led_into_the_voice_room_though_nobody_is_there()
    {
        TalkOn();
        CloseAll();
        players.Start(1);
        players.Until(() => Sees(1, Voice));
    }

    void CloseAll()
    {
        players.Run(1);
        players.Close(1);
        players.Close(0);
        players.Run(600, frame: 1);
    }
}
