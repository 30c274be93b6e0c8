using System.Buffers.Binary;
using System.Net;
using Frolix.Server.Guests;
using Frolix.Server.Rooms;

namespace Frolix.Server.Tests;

public sealed class BoardStoreTests
{
    /// <summary>Moves of a pen that never rests.</summary>
    const int Minute = 60 * 125;

    readonly BoardStore boards = new(new Budget(64 << 20));

    [Fact]
    public void A_whole_game_fits_however_long_people_draw()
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
    public void Who_fills_all_they_can_keeps_nobody_from_drawing(int many, int seconds, int names)
    {
        var bucket = Bucket(125 * seconds);
        var taken = 0;
        for (var name = 0; name < names; name++)
            while (boards.Add($"greedy {name}", $"{taken % many}", bucket, IPAddress.Any))
                taken++;
        Assert.InRange(taken, (1 << 20) / (bucket.Length + 700), (16 << 20) / bucket.Length);
        foreach (var friend in (string[])["1", "2", "3"])
            Assert.True(Draw(friend, "0", minutes: 5) && Draw(friend, friend, minutes: 5));
    }

    /// <summary>Sends every second what is new.</summary>
    bool Draw(string player, string board, int minutes) =>
        Enumerable.Range(0, minutes * 60).All(_ => boards.Add(player, board, Bucket(Minute / 60)));

    static byte[] Bucket(int steps)
    {
        var bucket = new byte[12 + 18 * steps];
        BinaryPrimitives.WriteInt32LittleEndian(bucket, steps);
        return bucket;
    }
}
