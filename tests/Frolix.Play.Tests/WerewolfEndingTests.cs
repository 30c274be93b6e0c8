namespace Frolix.Play.Tests;

/// <summary>From the ending of a game back to the lobby.</summary>
public sealed class WerewolfEndingTests() : WerewolfFriends(4)
{
    [Fact]
    public void A_host_who_stays_at_the_ending_keeps_nobody_from_the_next_game()
    {
        Gather();
        Begin(0);
        PlayUntil(() => IsNight(0));
        players.Do(0, () => user.room.EarlyEndGame());
        foreach (var player in Present.Skip(1))
            Tap(player, "Play again");
        players.Until(() => Sees(0, "The others are waiting in the lobby"));
        players.Until(() => Sees(0, Next), most: 40);
        Begin(0);
    }
}
