using Frolix.Server.Tests;
using Frolix.Tests.Voice;
using Frolix.Voice;

namespace Frolix.Benchmarks;

/// <summary>Measures a call between two players over the loopback network, in real time.</summary>
static class VoiceBenchmarks
{
    /// <summary>The shortest and the longest delay of a voice, with a good and with a bad network.</summary>
    public static async IAsyncEnumerable<Result> RunAsync()
    {
        using var server = await ServerProcess.StartAsync();
        foreach (var (name, networkSimulation) in
            new[] { ("good", (Action<Action>?)null), ("bad", Talker.CreateBadNetwork(new Random(1))) })
        {
            using var a = new Talker(server.Endpoint, name, 500, networkSimulation);
            using var b = new Talker(server.Endpoint, name, 900, networkSimulation);
            while (b.DelaysOf(a.Tone).Length < 20)
            {
                foreach (var (one, other) in new[] { (a, b), (b, a) })
                {
                    one.Update();
                    if (one.Events.Any(e => e.Kind == CallEventKind.CallAccepted))
                        one.Call.SetVoiceAllowed(other.Call.Number, true);
                }
                await Task.Delay(10);
            }

            var delays = b.DelaysOf(a.Tone);
            yield return new($"voice_{name}_network_best", delays.Min(), "ms");
            yield return new($"voice_{name}_network_worst", delays.Max(), "ms");
        }
    }
}
