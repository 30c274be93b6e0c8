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

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whose_lid_was_shut_all_night_is_not_asked_about_yesterday(bool plays)
    {
        int[] all = [0, 1, 2];
        using var friends = new Friends(Mastermind, 3, keepsRooms: true, apart: true);
        friends.Gather();
        if (plays)
        {
            friends.ToSettings(all);
            friends.Start(all);
        }

        friends.SleepAllNight();
        for (var passed = 0; passed < 20; passed++)
        {
            friends.Run(1);
            Assert.All(all, player => Assert.Contains("What shall we play?", friends.Texts(player)));
        }
    }
}
