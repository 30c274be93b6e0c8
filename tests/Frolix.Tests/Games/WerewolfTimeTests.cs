using Frolix.Games.Werewolf;

namespace Frolix.Tests.Games;

public sealed class WerewolfTimeTests
{
    /// <summary>
    /// A phase begins at 0 with these steps: the night begins, eyes close, a wolf howls, eyes open.
    /// Steps with a star must run even if they are late.
    /// </summary>
    [Theory]
    [InlineData(0, "begin*")]
    [InlineData(1999, "begin*")]
    [InlineData(2000, "begin* close*")]
    [InlineData(3000, "late begin* close* howl")]
    [InlineData(5001, "late close*")]
    [InlineData(9000, "late open*")]
    public void Late_players_see_the_last_important_step_and_the_current_ones(long now, string expected)
    {
        List<string> seen = [];
        var slices = CreateSlices(() => now, seen);
        slices.Run();
        Assert.Equal(expected, string.Join(' ', seen));
        slices.Run();
        Assert.Equal(expected, string.Join(' ', seen));
    }

    [Fact]
    public void Steps_run_at_the_rooms_time_and_stop_with_their_phase()
    {
        long now = 0;
        List<string> seen = [];
        var slices = CreateSlices(() => now, seen);
        foreach (var time in (long[])[0, 1500, 1500, 2010, 2990, 3005])
        {
            now = time;
            slices.Run();
        }
        Assert.Equal("begin* close* howl", string.Join(' ', seen));

        slices.Add(now, 0, _ =>
        {
            slices.Clear();
            seen.Add("next phase");
        }, true);
        slices.Run();
        now = 60_000;
        slices.Run();
        Assert.Equal("next phase", seen[^1]);
    }

    static TimeSlices CreateSlices(Func<long> clock, List<string> seen)
    {
        var slices = new TimeSlices(clock);
        Add("begin*", 0);
        Add("close*", 2);
        Add("howl", 3);
        Add("open*", 6);
        return slices;

        void Add(string name, float delay) =>
            slices.Add(0, delay, late => seen.Add(late ? "late " + name : name), name.EndsWith('*'));
    }
}
