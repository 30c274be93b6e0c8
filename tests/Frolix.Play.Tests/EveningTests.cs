using static Frolix.Play.Tests.Friends;

namespace Frolix.Play.Tests;

/// <summary>Four friends, each with a laptop, which they shut whenever they like.</summary>
public sealed class EveningTests
{
    /// <summary>At each moment a guest's is shut for a while, and the host's, on which the room lives, for a blink.</summary>
    [Theory]
    [InlineData(Mastermind)]
    [InlineData(Undercover)]
    [InlineData(Telephone)]
    public void A_laptop_that_is_shut_and_opened_costs_nobody_the_room(string game)
    {
        int[] all = [0, 1, 2, 3];
        using var friends = new Friends(game, 4, keepsRooms: true, apart: true);
        friends.Gather();
        ShutLids(1);
        friends.ToSettings(all);
        ShutLids(2);
        friends.Start(all);
        ShutLids(3);
        friends.End();
        ShutLids(1);
        foreach (var player in all)
            friends.PlayAgain(player);
        friends.Begin();

        void ShutLids(int guest)
        {
            friends.ShutLid(guest, 60);
            friends.ShutLid(0, 10);
        }
    }
}
