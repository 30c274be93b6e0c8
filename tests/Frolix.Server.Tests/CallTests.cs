using System.Net.WebSockets;
using System.Text;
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

        // Whoever was sent away may leave again when somebody else has the number.
        meetings.Listen("room", _ => { });
        first.Leave();
        Assert.True(meetings.IsInUse);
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

    /// <summary>A second of it. The server's clock stands still, so whoever had to wait would wait forever.</summary>
    [Fact]
    public async Task Sixty_callers_behind_one_router_may_all_talk_at_once()
    {
        const int Calls = 4, Callers = 15, FramesInSecond = 50, Frame = 110;
        await using var server = new RoomServer(time, Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n")));
        Assert.True(await server.StartAsync(0));
        await Task.WhenAll(Enumerable.Range(0, Calls).Select(TalkAsync)).WaitAsync(TimeSpan.FromSeconds(60));

        async Task TalkAsync(int call)
        {
            var callers = new ClientWebSocket[Callers];
            for (var i = 0; i < Callers; i++)
            {
                callers[i] = new();
                callers[i].Options.SetRequestHeader("X-Forwarded-For", "10.0.0.1");
                await callers[i].ConnectAsync(new($"ws://127.0.0.1:{server.Port}/conferenceapp"), default);
                await callers[i].SendAsync(Encoding.UTF8.GetBytes($"call{call}"), WebSocketMessageType.Text, true, default);
                await HearAsync(callers[i], 1); // is number i + 1 there
            }

            await Task.WhenAll(callers.Select((caller, i) => HearAsync(caller, Callers - 1 - i)));
            for (var frame = 0; frame < FramesInSecond; frame++)
            {
                await Task.WhenAll(callers.Select(async (caller, i) =>
                {
                    for (byte to = 1; to <= Callers; to++)
                        if (to != i + 1)
                            await caller.SendAsync((byte[])[0, to, .. new byte[Frame - 2]], WebSocketMessageType.Binary, true, default);
                    await HearAsync(caller, Callers - 1);
                }));
            }

            foreach (var caller in callers)
                caller.Dispose();
        }

        static async Task HearAsync(ClientWebSocket caller, int frames)
        {
            for (var buffer = new byte[Frame]; frames > 0; frames--)
                Assert.Equal(WebSocketMessageType.Binary, (await caller.ReceiveAsync(buffer, default)).MessageType);
        }
    }
}

sealed class ManualTime : TimeProvider
{
    long now;

    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UnixEpoch.AddTicks(now);

    public override long GetTimestamp() => now;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    /// <summary>It never rings, also when it is set anew.</summary>
    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = base.CreateTimer(callback, state, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        timer.Dispose();
        return timer;
    }

    public void Advance(TimeSpan time) => now += time.Ticks;
}
