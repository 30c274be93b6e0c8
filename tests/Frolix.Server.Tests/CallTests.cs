using Frolix.Server.Calls;

namespace Frolix.Server.Tests;

public sealed class CallTests
{
    readonly ManualTime time = new();

    [Fact]
    public void Callers_at_one_address_hear_of_each_other_and_what_they_send()
    {
        var meetings = new CallMeetings(time);
        List<byte[]> a = [], b = [], c = [];
        var first = meetings.Listen("room", a.Add)!;
        var second = meetings.Listen("room", b.Add)!;
        var elsewhere = meetings.Listen("other", c.Add)!;
        Assert.Equal([[0, 0, 1, 0, 1], [0, 0, 2, 0, 2]], a);
        Assert.Equal([[0, 0, 1, 0, 2, 0, 1]], b);

        // The sender's number is the server's word, whatever the frame says; and nobody reaches another call.
        second.Receive([0, 1, 77]);
        elsewhere.Receive([0, 2, 77]);
        second.Receive([0, 9, 77]);
        second.Receive([0, 0, 2, 0, 3]);
        Assert.Equal([0, 2, 77], a[^1]);
        Assert.Equal((3, 1), (a.Count, b.Count));

        second.Leave();
        second.Leave();
        Assert.Equal([0, 0, 3, 0, 2], a[^1]);
        first.Leave();
        elsewhere.Leave();
        Assert.False(meetings.IsInUse);
    }

    [Fact]
    public void Nobody_gets_more_than_a_share()
    {
        var meetings = new CallMeetings(time);
        var received = 0;
        meetings.Listen("room", frame => received += frame.Length);
        var loud = meetings.Listen("room", _ => { })!;
        received = 0;
        var frame = new byte[1200];
        frame[1] = 1;
        for (var i = 0; i < 10_000; i++)
            loud.Receive(frame);
        Assert.InRange(received, CallMember.Burst - 1200, CallMember.Burst);
        time.Advance(TimeSpan.FromSeconds(1));
        received = 0;
        for (var i = 0; i < 10_000; i++)
            loud.Receive(frame);
        Assert.InRange(received, CallMember.Rate - 1200, CallMember.Rate + 1200);

        for (var i = 2; i < CallMeetings.MaxMembers; i++)
            Assert.NotNull(meetings.Listen("room", _ => { }));
        Assert.Null(meetings.Listen("room", _ => { }));
        Assert.Null(meetings.Listen("", _ => { }));
        Assert.Null(meetings.Listen(new('x', 65), _ => { }));
    }
}

sealed class ManualTime : TimeProvider
{
    long now;

    public override long GetTimestamp() => now;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    /// <summary>It never rings.</summary>
    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) =>
        base.CreateTimer(callback, state, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);

    public void Advance(TimeSpan time) => now += time.Ticks;
}
