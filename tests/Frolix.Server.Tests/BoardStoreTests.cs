using System.Buffers.Binary;
using System.Net;
using Frolix.Server.Guests;
using Frolix.Server.Rooms;

namespace Frolix.Server.Tests;

public sealed class BoardStoreTests
{
    /// <summary>For a player who never lifts the pen.</summary>
    const int StepsPerMinute = 60 * 125;

    readonly BoardStore boards = new(new MemoryBudget(64 << 20));

    [Fact]
    public void The_memory_is_enough_for_all_drawings_of_a_long_game()
    {
        for (var turn = 2; turn <= 6; turn += 2)
            for (var player = 1; player <= 18; player++)
                Assert.True(Draw($"{player}", $"1_{player}_{turn}_board", minutes: 2));
        boards.Clear();
        Assert.True(Draw("1", "1_1_1_board", minutes: 30));
    }

    [Theory]
    [InlineData(1, 3000, 1)]
    [InlineData(1, 1, 1)]
    [InlineData(20_000, 1, 1)]
    [InlineData(100_000, 0, 1)]
    [InlineData(20_000, 1, 200)]
    public void A_player_who_draws_as_much_as_possible_leaves_memory_for_the_others(int boardCount, int seconds, int playerCount)
    {
        var bucket = CreateBucket(125 * seconds);
        var addedCount = 0;
        for (var player = 0; player < playerCount; player++)
            while (boards.Add($"greedy {player}", $"{addedCount % boardCount}", bucket, IPAddress.Any))
                addedCount++;
        Assert.InRange(addedCount, (1 << 20) / (bucket.Length + 700), (16 << 20) / bucket.Length);
        foreach (var friend in (string[])["1", "2", "3"])
            Assert.True(Draw(friend, "0", minutes: 5) && Draw(friend, friend, minutes: 5));
    }

    /// <summary>Draws without a pause, and sends the new steps every second. False if the server has refused some.</summary>
    bool Draw(string player, string board, int minutes) =>
        Enumerable.Range(0, minutes * 60).All(_ => boards.Add(player, board, CreateBucket(StepsPerMinute / 60)));

    static byte[] CreateBucket(int stepCount)
    {
        var bucket = new byte[12 + 18 * stepCount];
        BinaryPrimitives.WriteInt32LittleEndian(bucket, stepCount);
        return bucket;
    }
}
