namespace Frolix.Play.Tests;

/// <summary>All players close the app and start it again one after another.</summary>
public sealed class BreakTests : HomePlay
{
    const string GameQuestion = "Your Mastermind room is still open. Join it again?";

    /// <summary>
    /// If the host hasn't returned to an old lobby, players would wait there in vain,
    /// because the host may open another room. A result leads back to the same lobby.
    /// </summary>
    [Theory]
    [InlineData("lobby", false, false)]
    [InlineData("lobby", true, true)]
    [InlineData("settings", false, false)]
    [InlineData("game", false, true)]
    [InlineData("result", false, false)]
    public void After_a_restart_players_are_asked_back_only_into_a_running_game_or_to_a_waiting_friend(
        string phase, bool hostIsBack, bool isAsked)
    {
        Join(1, HostRoom(0));
        if (phase != "lobby")
        {
            Tap(0, Ready);
            Tap(1, Ready);
            Tap(0, Next);
        }
        if (phase is "game" or "result")
        {
            Tap(0, "RoomSetting_btn_start");
            players.WaitUntil(() => Sees(1, "Guess"));
        }
        if (phase == "result")
        {
            players.Do(0, () => user.room.EarlyEndGame());
            players.WaitUntil(() => Sees(1, "Play again"));
        }

        CloseApps();
        if (hostIsBack)
        {
            players.Start(0);
            players.WaitUntil(() => Sees(0, GameQuestion));
            Tap(0, "Wolf_Join_Dlink_btn_yes");
            players.WaitUntil(() => Ask(0, room => room.connected));
        }

        players.Start(1);
        players.Run(6);
        Assert.Equal(isAsked, Sees(1, GameQuestion));
    }

    void CloseApps()
    {
        players.Run(1);
        players.Close(1);
        players.Close(0);
        players.Run(600, frameTime: 1);
    }
}
