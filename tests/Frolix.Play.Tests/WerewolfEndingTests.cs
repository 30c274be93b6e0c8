namespace Frolix.Play.Tests;

/// <summary>Returning from the end of a game to the lobby.</summary>
public sealed class WerewolfEndingTests() : WerewolfFriends(4)
{
    [Fact]
    public void The_host_can_look_at_the_ending_while_the_others_wait_in_the_lobby()
    {
        Gather();
        Begin(0);
        PlayUntil(() => IsNight(0));
        players.Do(0, () => user.room.EarlyEndGame());
        foreach (var player in ActivePlayers.Skip(1))
            Tap(player, "common_btn_again");
        players.Run(60, frameTime: .05);
        Tap(0, "common_btn_again");
        Begin(0);
    }

    [Fact]
    public void The_result_stays_while_the_server_is_off()
    {
        players.KeepRooms();
        Gather();
        Begin(0);
        PlayUntil(() => ActivePlayers.All(player => Sees(player, "Play again")));
        players.RestartServer(20);
        Assert.All(ActivePlayers, player => Assert.True(Sees(player, "Play again") && Sees(player, "Villager")));

        // The record of the votes needs the room.
        Assert.False(Sees(1, "Votes"));
        players.WaitUntil(() => ActivePlayers.All(player => Sees(player, "Votes")));
        Tap(1, "common_btn_again");
        players.WaitUntil(() => Sees(1, "Not yet"));
    }
}
