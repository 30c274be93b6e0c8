namespace Frolix.Play.Tests;

/// <summary>Returning from the end of a game to the lobby.</summary>
public sealed class WerewolfEndingTests() : WerewolfFriends(4)
{
    [Fact]
    public void A_host_who_stays_at_the_ending_does_not_block_the_next_game()
    {
        Gather();
        Begin(0);
        PlayUntil(() => IsNight(0));
        players.Do(0, () => user.room.EarlyEndGame());
        foreach (var player in ActivePlayers.Skip(1))
            Tap(player, "common_btn_again");
        players.WaitUntil(() => Sees(0, "The others are waiting in the lobby"));
        players.WaitUntil(() => Sees(0, Next), maxSeconds: 40);
        Begin(0);
    }
}
