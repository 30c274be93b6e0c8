namespace Frolix.Play.Tests;

/// <summary>All friends close their windows, and start Frolix again one after another.</summary>
public sealed class BreakTests : HomePlay
{
    const string Game = "Your Mastermind room is still open. Go back in?", Voice = "Your voice room is still open. Go back in?";

    /// <summary>In an old lobby they would wait for nobody, while the host opens the next room.</summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(false, true)]
    [InlineData(true, false)]
    public void Who_starts_anew_is_led_into_a_game_and_into_a_lobby_only_when_somebody_is_there(bool plays, bool hostIsBack)
    {
        var code = Host(0);
        Join(1, code);
        if (plays)
        {
            Tap(0, Ready);
            Tap(1, Ready);
            Tap(0, Next);
            Tap(0, "Start");
            players.Until(() => Sees(1, "Guess"));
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
        Assert.Equal(plays || hostIsBack, Sees(1, Game));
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
