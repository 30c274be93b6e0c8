using System.Net.WebSockets;
using System.Text;
using Frolix.Server.Calls;

namespace Frolix.Server.Tests;

public sealed class CallTests
{
    readonly ManualTime time = new();

    [Fact]
    public void Callers_at_one_address_receive_each_others_frames_and_are_told_who_joins_or_leaves()
    {
        var calls = new CallStore(time);
        List<byte[]> firstFrames = [], secondFrames = [], outsiderFrames = [];
        var first = calls.Join("room", firstFrames.Add)!;
        var second = calls.Join("room", secondFrames.Add)!;
        var outsider = calls.Join("other", outsiderFrames.Add)!;
        Assert.Equal([[0, 0, 1, 0, 1], [0, 0, 2, 0, 2]], firstFrames);
        Assert.Equal([[0, 0, 1, 0, 2, 0, 1]], secondFrames);

        // The server sets the sender's number itself, and no frame reaches another call.
        second.PassOn([0, 1, 77]);
        outsider.PassOn([0, 2, 77]);
        second.PassOn([0, 9, 77]);
        second.PassOn([0, 0, 2, 0, 3]);
        Assert.Equal([0, 2, 77], firstFrames[^1]);
        Assert.Equal((3, 1), (firstFrames.Count, secondFrames.Count));

        second.Leave();
        second.Leave();
        Assert.Equal([0, 0, 3, 0, 2], firstFrames[^1]);
        first.Leave();
        outsider.Leave();
        Assert.False(calls.IsInUse);

        // A caller who has already left can't remove a new caller with the same number.
        calls.Join("room", _ => { });
        first.Leave();
        Assert.True(calls.IsInUse);
    }

    [Fact]
    public void The_data_of_a_caller_and_the_size_of_a_call_are_limited()
    {
        var calls = new CallStore(time);
        var receivedBytes = 0;
        calls.Join("room", frame => receivedBytes += frame.Length);
        var sender = calls.Join("room", _ => { })!;
        receivedBytes = 0;
        var frame = new byte[1200];
        frame[1] = 1;
        for (var i = 0; i < 10_000; i++)
            sender.PassOn(frame);
        Assert.InRange(receivedBytes, CallMember.BytesAtOnce - 1200, CallMember.BytesAtOnce);

        time.Advance(TimeSpan.FromSeconds(1));
        receivedBytes = 0;
        for (var i = 0; i < 10_000; i++)
            sender.PassOn(frame);
        Assert.InRange(receivedBytes, CallMember.BytesPerSecond - 1200, CallMember.BytesPerSecond + 1200);

        for (var i = 2; i < CallStore.MaxMembers; i++)
            Assert.NotNull(calls.Join("room", _ => { }));
        Assert.Null(calls.Join("room", _ => { }));
        Assert.Null(calls.Join("", _ => { }));
        Assert.Null(calls.Join(new('x', 65), _ => { }));
    }

    /// <summary>
    /// All callers talk for one second.
    /// The server's clock stands still, so a caller who had to wait would wait forever.
    /// </summary>
    [Fact]
    public async Task Sixty_callers_behind_one_router_can_all_talk_at_once()
    {
        const int CallCount = 4, CallersPerCall = 15, FrameCount = 50, FrameSize = 110;
        await using var server = new RoomServer(time, Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n")));
        Assert.True(await server.StartAsync(0));
        await Task.WhenAll(Enumerable.Range(0, CallCount).Select(TalkAsync)).WaitAsync(TimeSpan.FromSeconds(60));

        async Task TalkAsync(int call)
        {
            var callers = new ClientWebSocket[CallersPerCall];
            for (var i = 0; i < CallersPerCall; i++)
            {
                callers[i] = new();
                callers[i].Options.SetRequestHeader("X-Forwarded-For", "10.0.0.1");
                await callers[i].ConnectAsync(new($"ws://127.0.0.1:{server.Port}/conferenceapp"), default);
                await callers[i].SendAsync(Encoding.UTF8.GetBytes($"call{call}"), WebSocketMessageType.Text, true, default);
                await ReceiveAsync(callers[i], 1); // caller i now has the number i + 1
            }

            await Task.WhenAll(callers.Select((caller, i) => ReceiveAsync(caller, CallersPerCall - 1 - i)));
            for (var frame = 0; frame < FrameCount; frame++)
            {
                await Task.WhenAll(callers.Select(async (caller, i) =>
                {
                    for (byte to = 1; to <= CallersPerCall; to++)
                        if (to != i + 1)
                            await caller.SendAsync((byte[])[0, to, .. new byte[FrameSize - 2]], WebSocketMessageType.Binary, true, default);
                    await ReceiveAsync(caller, CallersPerCall - 1);
                }));
            }

            foreach (var caller in callers)
                caller.Dispose();
        }

        static async Task ReceiveAsync(ClientWebSocket caller, int frameCount)
        {
            for (var buffer = new byte[FrameSize]; frameCount > 0; frameCount--)
                Assert.Equal(WebSocketMessageType.Binary, (await caller.ReceiveAsync(buffer, default)).MessageType);
        }
    }
}

sealed class ManualTime : TimeProvider
{
    long ticks;

    /// <summary>By how much the user has changed the system's clock.</summary>
    public TimeSpan Correction { get; set; }

    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UnixEpoch.AddTicks(ticks) + Correction;

    public override long GetTimestamp() => ticks;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    /// <summary>Creates a timer that never fires, not even after it was changed.</summary>
    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = base.CreateTimer(callback, state, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        timer.Dispose();
        return timer;
    }

    public void Advance(TimeSpan time) => ticks += time.Ticks;
}
