namespace Frolix.Tests.Games;

public sealed class WerewolfGameTests() : WerewolfFriends(5)
{
    [Fact]
    public void Friends_play_from_the_first_seat_to_the_end()
    {
        Gather();
        PlayUntil(() => Enumerable.Range(0, Count).All(player => Sees(player, "Play again")));
    }
}
