using static Frolix.Play.Tests.Friends;

namespace Frolix.Play.Tests;

/// <summary>Four friends with laptops that are closed and opened again.</summary>
public sealed class LaptopSleepTests
{
    /// <summary>
    /// In each phase, a guest's laptop is closed for a minute, and then the host's,
    /// which runs the server, for twenty seconds. The game's clock then stops.
    /// </summary>
    [Theory]
    [InlineData(Mastermind)]
    [InlineData(Undercover)]
    [InlineData(Telephone)]
    public void All_players_keep_their_room_if_a_laptop_is_closed_and_opened(string game)
    {
        int[] all = [0, 1, 2, 3];
        using var friends = new Friends(game, 4, hasSeparateComputers: true);
        friends.Gather();
        ShutLids(1);
        friends.GoToSettings(all);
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
            var fellAsleepAt = friends.GameTime;
            friends.ShutLid(0, 20);
            Assert.InRange(friends.GameTime - fellAsleepAt, 0, 10);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_are_not_asked_about_yesterdays_room_after_a_night_of_sleep(bool isInGame)
    {
        int[] all = [0, 1, 2];
        using var friends = new Friends(Mastermind, 3, hasSeparateComputers: true);
        friends.Gather();
        if (isInGame)
        {
            friends.GoToSettings(all);
            friends.Start(all);
        }

        friends.SleepAllNight();
        for (var elapsed = 0; elapsed < 20; elapsed++)
        {
            friends.Run(1);
            Assert.All(all, player => Assert.Contains("What shall we play?", friends.Texts(player)));
        }
    }
}
