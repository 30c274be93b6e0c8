using Frolix.Games.Werewolf;

namespace Frolix.Tests.Games;

public sealed class WerewolfTimeTests
{
    /// <summary>
    /// The steps of a phase that begins at 0: the night begins, eyes close, a wolf howls, eyes open;
    /// a star marks those that must run.
    /// </summary>
    [Theory]
    [InlineData(0, "begin*")]
    [InlineData(1999, "begin*")]
    [InlineData(2000, "begin* close*")]
    [InlineData(3000, "late begin* close* howl")]
    [InlineData(5001, "late close*")]
    [InlineData(9000, "late open*")]
    public void Who_comes_late_sees_the_last_step_that_matters_and_those_of_now(long now, string expected)
    {
        List<string> seen = [];
        var slices = Slices(() => now, seen);
        slices.Run();
        Assert.Equal(expected, string.Join(' ', seen));
        slices.Run();
        Assert.Equal(expected, string.Join(' ', seen));
    }

    [Fact]
    public void Steps_wait_for_the_rooms_clock_and_end_with_their_phase()
    {
        long now = 0;
        List<string> seen = [];
        var slices = Slices(() => now, seen);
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

    static TimeSlices Slices(Func<long> clock, List<string> seen)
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
