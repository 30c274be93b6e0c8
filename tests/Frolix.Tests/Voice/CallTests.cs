using System.Net.WebSockets;
using Frolix.Server;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

/// <summary>Real calls over this machine's network, in real time, for as short as possible.</summary>
public sealed class CallTests : IAsyncLifetime
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly List<Talker> talkers = [];
    RoomServer server = null!;

    public async Task InitializeAsync()
    {
        server = new(TimeProvider.System, folder) { CallPatience = TimeSpan.FromMinutes(2) };
        Assert.True(await server.StartAsync(0));
    }

    public async Task DisposeAsync()
    {
        foreach (var talker in talkers)
            talker.Dispose();
        await server.DisposeAsync();
        Directory.Delete(folder, recursive: true);
    }

    Talker Join(string address, double tone, Action<Action>? weather = null)
    {
        talkers.Add(new($"127.0.0.1:{server.Port}", address, tone, weather));
        return talkers[^1];
    }

    void Until(Func<bool> condition)
    {
        var isMet = SpinWait.SpinUntil(() =>
        {
            foreach (var talker in talkers)
                talker.Update();
            return condition();
        }, 120_000);
        Assert.True(isMet, string.Join("\n", talkers.Select(Describe)));
    }

    /// <summary>How loud each of the tones is heard, and what has happened how often.</summary>
    string Describe(Talker talker)
    {
        var loudness = talkers.Select(other => $"{talker.Hears(other.Tone):0.00}");
        var events = talker.Events.GroupBy(e => e.Kind).Select(kind => $"{kind.Count()} {kind.Key}");
        return $"{talker.Tone}: {string.Join(", ", loudness)} {string.Join(", ", events)}";
    }

    /// <summary>Each in their own time, so both are asked each time.</summary>
    void UntilTheyTalk(Talker a, Talker b) => Until(() => a.HasHeard(b.Tone) & b.HasHeard(a.Tone));

    /// <summary>Somebody who only has a line to the server.</summary>
    async Task<ClientWebSocket> Listen(string address)
    {
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(new($"ws://127.0.0.1:{server.Port}/conferenceapp"), default);
        await socket.SendAsync(System.Text.Encoding.UTF8.GetBytes(address), WebSocketMessageType.Text, true, default);
        return socket;
    }

    /// <summary>The one who is known by this number to the other.</summary>
    static void LetIn(Talker who, Talker other) => who.Call.LetIn(other.Call.Number, true);

    [Fact]
    public void Everybody_hears_those_they_let_in_and_nobody_else()
    {
        var a = Join("12345", 500);
        var b = Join("12345", 900);
        var stranger = Join("12345", 1400);
        var elsewhere = Join("54321", 2000);
        Until(() => new[] { a, b, stranger }.All(t => t.Events.Count(e => e.Kind == CallEventKind.CallAccepted) == 2));

        LetIn(a, b);
        LetIn(b, a);
        LetIn(stranger, a);
        UntilTheyTalk(a, b);
        (Talker, double)[] unheard =
        [
            (a, 500), (a, 1400), (a, 2000), (b, 900), (b, 1400),
            (stranger, 500), (stranger, 900), (elsewhere, 500),
        ];
        foreach (var (who, tone) in unheard)
            Assert.True(who.Hears(tone) < .02, $"{who.Tone} hears {tone}: {who.Hears(tone)}");
        Until(() => a.Events.Any(e => e.Kind == CallEventKind.AudioFrames && e.Connection == b.Call.Number && e.Loudness > 1000));

        // Messages reach everybody, whole and in order, whatever their size.
        var large = new byte[60_000];
        new Random(1).NextBytes(large);
        for (var i = 0; i < 50; i++)
            a.Call.Send($"message {i}", true, ICall.Nobody);
        a.Call.Send(large, true, b.Call.Number);
        Until(() => b.Events.Any(e => e.Kind == CallEventKind.DataMessage)
            && stranger.Events.Count(e => e.Kind == CallEventKind.Message) == 50);
        Assert.Equal(
            Enumerable.Range(0, 50).Select(i => $"message {i}"),
            b.Events.Where(e => e.Kind == CallEventKind.Message).Select(e => e.Text));
        Assert.Equal(large, b.Events.Single(e => e.Kind == CallEventKind.DataMessage).Data);
        Assert.DoesNotContain(stranger.Events, e => e.Kind == CallEventKind.DataMessage);

        // One's own mute, and the volume of another.
        b.Call.IsMuted = true;
        a.Call.SetVolume(b.Call.Number, .5f);
        b.Call.SetVolume(a.Call.Number, .5f);
        Until(() => a.Hears(900) < .02 && b.HasHeard(500, .5));

        b.Dispose();
        talkers.Remove(b);
        Until(() => a.Events.Any(e => e.Kind == CallEventKind.CallEnded));
    }

    /// <summary>Whatever a stranger sends, by way of the server or over a sealed line, the others go on talking.</summary>
    [Fact]
    public async Task Garbage_harms_nobody()
    {
        Talker a = Join("12345", 500), b = Join("12345", 900);
        Until(() => talkers.All(t => t.Events.Any(e => e.Kind == CallEventKind.CallAccepted)));
        LetIn(a, b);
        LetIn(b, a);

        using var stranger = await Listen("12345");
        var chance = new Random(7);
        string[] greetings =
        [
            "", "[]", "null", "7", "{",
            "{\"ways\":null}", "{\"ways\":[null,7,\"x\",\"0.0.0.0:1\"]}", "{\"ways\":{}}", new('[', 900),
            $$"""{"fingerprint":"{{new string('x', 64)}}","key":"{{new string('x', 32)}}","user":"{{new string('é', 12)}}"}""",
            $$"""{"fingerprint":"{{new string('a', 64)}}","key":"{{new string('b', 32)}}","user":"{{new string('c', 12)}}"}""",
        ];
        foreach (var to in (byte[])[1, 2])
        {
            foreach (var greeting in greetings)
                await Send([0, to, 0, .. System.Text.Encoding.UTF8.GetBytes(greeting)]);
            for (var i = 0; i < 300; i++)
            {
                var noise = new byte[chance.Next(1, 200)];
                chance.NextBytes(noise);
                noise[0] = (byte)(i % 3 == 0 ? 22 : noise[0]);
                await Send([0, to, .. noise]);
            }
        }

        var sealedNoise = Join("12345", 1400);
        Until(() => sealedNoise.Events.Count(e => e.Kind == CallEventKind.CallAccepted) == 2);
        foreach (var peer in sealedNoise.Call.Peers)
            for (var i = 0; i < 300; i++)
            {
                var noise = new byte[chance.Next(1, 60)];
                chance.NextBytes(noise);
                noise[0] = (byte)(i % 6);
                peer.Seal(noise);
            }

        UntilTheyTalk(a, b);
        Assert.DoesNotContain(a.Events.Concat(b.Events), e => e.Kind == CallEventKind.ConnectionFailed);

        Task Send(byte[] frame) => stranger.SendAsync(frame, WebSocketMessageType.Binary, true, default);
    }

    /// <summary>The first time may have been lost, where somebody was too slow to take it.</summary>
    [Fact]
    public async Task Who_gives_no_answer_is_told_again_who_has_come()
    {
        using var slow = await Listen("12345");
        Join("12345", 500);
        using var limit = new CancellationTokenSource(TimeSpan.FromMinutes(2));
        var frame = new byte[4096];
        var introductions = 0;
        while (introductions < 2)
        {
            var received = await slow.ReceiveAsync(frame, limit.Token);
            if (received.Count > 3 && frame is [0, 2, 0, ..])
                introductions++;
        }
    }

    [Fact]
    public void A_bad_network_is_heard_through()
    {
        var storm = Talker.Storm(new Random(1));
        Talker a = Join("12345", 500, storm), b = Join("12345", 900, storm);
        Until(() => talkers.All(t => t.Events.Any(e => e.Kind == CallEventKind.CallAccepted)));
        LetIn(a, b);
        LetIn(b, a);
        Until(() => a.Delays(900).Length >= 4 && b.Delays(500).Length >= 4);
    }

    [Fact]
    public void Without_a_direct_way_voices_go_by_way_of_the_server()
    {
        Talker a = Join("12345", 500, _ => { }), b = Join("12345", 900, _ => { });
        Until(() => talkers.All(t => t.Events.Any(e => e.Kind == CallEventKind.CallAccepted)));
        LetIn(a, b);
        LetIn(b, a);
        UntilTheyTalk(a, b);
    }
}
