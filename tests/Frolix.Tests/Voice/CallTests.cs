using System.Net.WebSockets;
using Frolix.Server;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

/// <summary>Real calls over this computer's network, in real time, but as short as possible.</summary>
public sealed class CallTests : IAsyncLifetime
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly List<Talker> talkers = [];
    RoomServer server = null!;

    public async Task InitializeAsync()
    {
        server = new(TimeProvider.System, folder) { CallTimeout = TimeSpan.FromMinutes(2) };
        Assert.True(await server.StartAsync(0));
    }

    public async Task DisposeAsync()
    {
        foreach (var talker in talkers)
            talker.Dispose();
        await server.DisposeAsync();
        Directory.Delete(folder, recursive: true);
    }

    Talker Join(string address, double tone, Action<Action>? networkSimulation = null)
    {
        talkers.Add(new($"127.0.0.1:{server.Port}", address, tone, networkSimulation));
        return talkers[^1];
    }

    void RunUntil(Func<bool> condition)
    {
        var isMet = SpinWait.SpinUntil(() =>
        {
            foreach (var talker in talkers)
                talker.Update();
            return condition();
        }, 120_000);
        Assert.True(isMet, string.Join("\n", talkers.Select(Describe)));
    }

    /// <summary>How loud the talker hears each tone, and how many events of each kind there were.</summary>
    string Describe(Talker talker)
    {
        var loudness = talkers.Select(other => $"{talker.LoudnessOf(other.Tone):0.00}");
        var events = talker.Events.GroupBy(e => e.Kind).Select(kind => $"{kind.Count()} {kind.Key}");
        return $"{talker.Tone}: {string.Join(", ", loudness)} {string.Join(", ", events)}";
    }

    /// <summary>
    /// <see cref="Talker.HasHeard"/> only searches the sound since its first call, so both are called each time.
    /// </summary>
    void RunUntilBothAreHeard(Talker a, Talker b) => RunUntil(() => a.HasHeard(b.Tone) & b.HasHeard(a.Tone));

    /// <summary>Connects to the server like a caller, but does nothing else.</summary>
    async Task<ClientWebSocket> ConnectToServer(string address)
    {
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(new($"ws://127.0.0.1:{server.Port}/conferenceapp"), default);
        await socket.SendAsync(System.Text.Encoding.UTF8.GetBytes(address), WebSocketMessageType.Text, true, default);
        return socket;
    }

    /// <summary>Allows voices between two talkers, on the side of the first one.</summary>
    static void AllowVoice(Talker talker, Talker other) => talker.Call.SetVoiceAllowed(other.Call.Number, true);

    [Fact]
    public void Callers_hear_each_other_only_if_both_allow_it()
    {
        var a = Join("12345", 500);
        var b = Join("12345", 900);
        var stranger = Join("12345", 1400);
        var callerInOtherCall = Join("54321", 2000);
        RunUntil(() => new[] { a, b, stranger }.All(t => t.Events.Count(e => e.Kind == CallEventKind.CallAccepted) == 2));

        AllowVoice(a, b);
        AllowVoice(b, a);
        AllowVoice(stranger, a);
        RunUntilBothAreHeard(a, b);
        (Talker, double)[] unheard =
        [
            (a, 500), (a, 1400), (a, 2000), (b, 900), (b, 1400),
            (stranger, 500), (stranger, 900), (callerInOtherCall, 500),
        ];
        foreach (var (listener, tone) in unheard)
            Assert.True(listener.LoudnessOf(tone) < .02, $"{listener.Tone} hears {tone}: {listener.LoudnessOf(tone)}");
        RunUntil(() => a.Events.Any(e =>
            e.Kind == CallEventKind.AudioFrames && e.Connection == b.Call.Number && e.Loudness > 1000));

        // Messages of any size reach all callers, complete and in order.
        var large = new byte[60_000];
        new Random(1).NextBytes(large);
        for (var i = 0; i < 50; i++)
            a.Call.Send($"message {i}", true, ICall.WholeCall);
        a.Call.Send(large, true, b.Call.Number);
        RunUntil(() => b.Events.Any(e => e.Kind == CallEventKind.DataMessage)
            && stranger.Events.Count(e => e.Kind == CallEventKind.Message) == 50);
        Assert.Equal(
            Enumerable.Range(0, 50).Select(i => $"message {i}"),
            b.Events.Where(e => e.Kind == CallEventKind.Message).Select(e => e.Text));
        Assert.Equal(large, b.Events.Single(e => e.Kind == CallEventKind.DataMessage).Data);
        Assert.DoesNotContain(stranger.Events, e => e.Kind == CallEventKind.DataMessage);

        // A caller can mute the microphone, and change the volume of another caller.
        b.Call.IsMuted = true;
        a.Call.SetVolume(b.Call.Number, .5f);
        b.Call.SetVolume(a.Call.Number, .5f);
        RunUntil(() => a.LoudnessOf(900) < .02 && b.HasHeard(500, .5));

        b.Dispose();
        talkers.Remove(b);
        RunUntil(() => a.Events.Any(e => e.Kind == CallEventKind.CallEnded));
    }

    /// <summary>The stranger sends garbage through the server and over an encrypted connection.</summary>
    [Fact]
    public async Task A_call_continues_despite_garbage_from_a_stranger()
    {
        Talker a = Join("12345", 500), b = Join("12345", 900);
        RunUntil(() => talkers.All(t => t.Events.Any(e => e.Kind == CallEventKind.CallAccepted)));
        AllowVoice(a, b);
        AllowVoice(b, a);

        using var stranger = await ConnectToServer("12345");
        var random = new Random(7);
        string[] greetings =
        [
            "", "[]", "null", "7", "{",
            "{\"ways\":null}", "{\"ways\":[null,7,\"x\",\"0.0.0.0:1\"]}", "{\"ways\":{}}", new('[', 900),
            $$"""{"fingerprint":"{{new string('x', 64)}}","key":"{{new string('x', 32)}}","user":"{{new string('é', 12)}}"}""",
            $$"""{"fingerprint":"{{new string('a', 64)}}","key":"{{new string('b', 32)}}","user":"{{new string('c', 12)}}"}""",
        ];
        foreach (var recipient in (byte[])[1, 2])
        {
            foreach (var greeting in greetings)
                await Send([0, recipient, 0, .. System.Text.Encoding.UTF8.GetBytes(greeting)]);
            for (var i = 0; i < 300; i++)
            {
                var noise = new byte[random.Next(1, 200)];
                random.NextBytes(noise);
                noise[0] = (byte)(i % 3 == 0 ? 22 : noise[0]);
                await Send([0, recipient, .. noise]);
            }
        }

        var noisyCaller = Join("12345", 1400);
        RunUntil(() => noisyCaller.Events.Count(e => e.Kind == CallEventKind.CallAccepted) == 2);
        foreach (var peer in noisyCaller.Call.Peers)
            for (var i = 0; i < 300; i++)
            {
                var noise = new byte[random.Next(1, 60)];
                random.NextBytes(noise);
                noise[0] = (byte)(i % 6);
                peer.SendEncrypted(noise);
            }

        RunUntilBothAreHeard(a, b);
        Assert.DoesNotContain(a.Events.Concat(b.Events), e => e.Kind == CallEventKind.ConnectionFailed);

        Task Send(byte[] frame) => stranger.SendAsync(frame, WebSocketMessageType.Binary, true, default);
    }

    /// <summary>The first introduction may be lost if the receiver is too slow.</summary>
    [Fact]
    public async Task A_caller_who_does_not_answer_gets_the_introduction_again()
    {
        using var silentCaller = await ConnectToServer("12345");
        Join("12345", 500);
        using var timeout = new CancellationTokenSource(TimeSpan.FromMinutes(2));
        var frame = new byte[4096];
        var introductions = 0;
        while (introductions < 2)
        {
            var received = await silentCaller.ReceiveAsync(frame, timeout.Token);
            if (received.Count > 3 && frame is [0, 2, 0, ..])
                introductions++;
        }
    }

    [Fact]
    public void Voices_are_heard_over_a_bad_network()
    {
        var badNetwork = Talker.CreateBadNetwork(new Random(1));
        Talker a = Join("12345", 500, badNetwork), b = Join("12345", 900, badNetwork);
        RunUntil(() => talkers.All(t => t.Events.Any(e => e.Kind == CallEventKind.CallAccepted)));
        AllowVoice(a, b);
        AllowVoice(b, a);
        RunUntil(() => a.DelaysOf(900).Length >= 4 && b.DelaysOf(500).Length >= 4);
    }

    [Fact]
    public void Without_a_direct_connection_voices_go_through_the_server()
    {
        Talker a = Join("12345", 500, _ => { }), b = Join("12345", 900, _ => { });
        RunUntil(() => talkers.All(t => t.Events.Any(e => e.Kind == CallEventKind.CallAccepted)));
        AllowVoice(a, b);
        AllowVoice(b, a);
        RunUntilBothAreHeard(a, b);
    }
}
