using Frolix.Engine;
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
        server = new(TimeProvider.System, folder);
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

    void Until(Func<bool> condition, int most = 30_000) => Assert.True(SpinWait.SpinUntil(() =>
    {
        foreach (var talker in talkers)
            talker.Update();
        return condition();
    }, most), string.Join("\n", talkers.Select(t => $"{t.Tone}: {string.Join(", ", talkers.Select(o => $"{t.Hears(o.Tone):0.00}"))} {string.Join(", ", t.Events.GroupBy(e => e.Kind).Select(g => $"{g.Count()} {g.Key}"))}")));

    /// <summary>The one who is known by this number to the other.</summary>
    static void LetIn(Talker who, Talker other) => who.Call.LetIn(other.Call.Number, true);

    [Fact]
    public void Everybody_hears_those_they_let_in_and_nobody_else()
    {
        Talker a = Join("12345", 500), b = Join("12345", 900), stranger = Join("12345", 1400), elsewhere = Join("54321", 2000);
        Until(() => new[] { a, b, stranger }.All(t => t.Events.Count(e => e.Kind == CallEventKind.CallAccepted) == 2));
        LetIn(a, b);
        LetIn(b, a);
        LetIn(stranger, a);
        Until(() => a.Hears(900) > .7 && b.Hears(500) > .7);
        foreach (var (who, tone) in new[] { (a, 500.0), (a, 1400), (a, 2000), (b, 900), (b, 1400), (stranger, 500), (stranger, 900), (elsewhere, 500) })
            Assert.True(who.Hears(tone, Mixer.Rate) < .02, $"{who.Tone} hears {tone}: {who.Hears(tone)}");
        Assert.Contains(a.Events, e => e.Kind == CallEventKind.AudioFrames && e.Connection == b.Call.Number && e.Loudness > 1000);

        // Messages reach everybody, whole and in order, whatever their size.
        var large = new byte[60_000];
        new Random(1).NextBytes(large);
        for (var i = 0; i < 50; i++)
            a.Call.Send($"message {i}", true, ICall.Nobody);
        a.Call.Send(large, true, b.Call.Number);
        Until(() => b.Events.Any(e => e.Kind == CallEventKind.DataMessage) && stranger.Events.Count(e => e.Kind == CallEventKind.Message) == 50);
        Assert.Equal(Enumerable.Range(0, 50).Select(i => $"message {i}"), b.Events.Where(e => e.Kind == CallEventKind.Message).Select(e => e.Text));
        Assert.Equal(large, b.Events.Single(e => e.Kind == CallEventKind.DataMessage).Data);
        Assert.DoesNotContain(stranger.Events, e => e.Kind == CallEventKind.DataMessage);

        // One's own mute, and the volume of another.
        b.Call.IsMuted = true;
        a.Call.SetVolume(b.Call.Number, .5f);
        b.Call.SetVolume(a.Call.Number, .5f);
        Until(() => a.Hears(900, Mixer.Rate) < .02 && b.Hears(500) is > .4 and < .6);

        b.Dispose();
        talkers.Remove(b);
        Until(() => a.Events.Any(e => e.Kind == CallEventKind.CallEnded));
    }

    /// <summary>5 of 100 datagrams are lost, and each takes up to 30 ms longer.</summary>
    [Fact]
    public void A_bad_network_is_heard_through()
    {
        var chance = new Random(1);
        Talker a = Join("12345", 500, Storm), b = Join("12345", 900, Storm);
        Until(() => talkers.All(t => t.Events.Any(e => e.Kind == CallEventKind.CallAccepted)));
        LetIn(a, b);
        LetIn(b, a);
        Until(() => a.Delays(900).Length >= 4 && b.Delays(500).Length >= 4);
        // A busy machine is later at times.
        Assert.InRange(a.Delays(900).Concat(b.Delays(500)).Min(), 20, 150);

        void Storm(Action send)
        {
            double fate, late;
            lock (chance)
                (fate, late) = (chance.NextDouble(), chance.NextDouble() * 30);
            if (fate > .05)
                _ = Task.Delay((int)late).ContinueWith(_ => send(), TaskScheduler.Default);
        }
    }

    [Fact]
    public void Without_a_direct_way_voices_go_by_way_of_the_server()
    {
        Talker a = Join("12345", 500, _ => { }), b = Join("12345", 900, _ => { });
        Until(() => talkers.All(t => t.Events.Any(e => e.Kind == CallEventKind.CallAccepted)));
        LetIn(a, b);
        LetIn(b, a);
        Until(() => a.Hears(900) > .7 && b.Hears(500) > .7);
    }
}
