using Concentus;
using Concentus.Enums;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

public sealed class JitterTests
{
    const int Frame = JitterBuffer.Frame;

    /// <summary>Sends a voice through a <see cref="JitterBuffer"/>. Returns the loudness of each 20 ms.</summary>
    /// <param name="getArrival">Returns the arrival time of a packet in milliseconds. Null if the packet is lost.</param>
    /// <param name="hasVoice">Returns whether a packet contains a voice. If null, all packets do.</param>
    /// <param name="getAdvance">Returns by how many milliseconds the speakers request sound too early.</param>
    static float[] MeasureLoudness(
        int frameCount, Func<int, double?> getArrival, Func<int, bool>? hasVoice = null, Func<double>? getAdvance = null)
    {
        var encoder = OpusCodecFactory.CreateEncoder(16000, 1, OpusApplication.OPUS_APPLICATION_VOIP);
        encoder.Bitrate = 28_000;
        encoder.UseInbandFEC = true;
        encoder.PacketLossPercent = 10;
        var packets = new List<(double At, uint Number, byte[] Opus)>();
        for (var i = 0; i < frameCount; i++)
        {
            var sound = new float[Frame / 3];
            for (var s = 0; s < sound.Length; s++)
            {
                // A buzz with a changing pitch, similar to a voice.
                var t = (s + i * sound.Length) / 16000.0;
                var phase = 2 * Math.PI * 140 * t - 7 * Math.Cos(2 * Math.PI * 3 * t);
                sound[s] = (float)Enumerable.Range(1, 12).Sum(h => .15 * Math.Sin(h * phase) / h);
                if (hasVoice?.Invoke(i) == false)
                    sound[s] = 0;
            }

            var opus = new byte[1000];
            var length = encoder.Encode(sound, sound.Length, opus, opus.Length);
            if (getArrival(i) is { } at)
                packets.Add((at, (uint)i, opus[..length]));
        }
        packets.Sort((a, b) => a.At.CompareTo(b.At));

        var buffer = new JitterBuffer();
        var heard = new List<float>();
        var next = 0;
        for (var now = 0.0; now < frameCount * 20; now += 20)
        {
            for (; next < packets.Count && packets[next].At <= now; next++)
                buffer.Put(packets[next].Number, packets[next].Opus, packets[next].At);
            var sound = new float[Frame];
            buffer.Pull(sound, now + (getAdvance?.Invoke() ?? 0));
            heard.Add(JitterBuffer.Loudness(sound));
        }
        return [.. heard];
    }

    [Fact]
    public void Jitter_and_losses_cause_few_gaps()
    {
        var random = new Random(3);
        var heard = MeasureLoudness(300, i => random.NextDouble() < .05 ? null : i * 20 + random.NextDouble() * 60);
        Assert.True(heard.Skip(25).Count(l => l < .05f) < 9, string.Join(" ", heard.Select(l => $"{l:0.00}")));
    }

    /// <summary>After a stalled computer or a new network route, the voice is soon heard again.</summary>
    [Theory]
    [InlineData(400)]
    [InlineData(800)]
    [InlineData(3000)]
    [InlineData(-30)]
    public void The_buffer_adapts_to_a_new_delay_within_half_a_second(double extraDelay)
    {
        var heard = MeasureLoudness(400, i => i * 20 + 50 + (i >= 150 ? extraDelay : 0));
        var adaptedAt = 150 + (int)(Math.Max(0, extraDelay) / 20) + 25;
        Assert.True(heard[30..140].All(l => l > .05f));
        Assert.True(heard[adaptedAt..].Count(l => l < .05f) < 4, string.Join(" ", heard.Skip(140).Select(l => $"{l:0.0}")));
    }

    /// <summary>
    /// About 10 s after the problems, the delay is as short as before,
    /// whether the caller talks all the time or one second in three.
    /// </summary>
    [Theory]
    [InlineData(120, false)]
    [InlineData(290, false)]
    [InlineData(390, false)]
    [InlineData(290, true)]
    public void The_delay_decreases_again_after_network_problems(double maxJitter, bool hasPauses)
    {
        const int begin = 150, end = 300, later = end + 465;
        var random = new Random(4);
        var arrivals = Enumerable.Range(0, 900)
            .Select(i => i * 20 + 50 + (i is >= begin and < end ? random.NextDouble() * maxJitter : 0))
            .ToArray();
        Assert.InRange(DelayAt(end - 1), maxJitter / 2, 600);
        Assert.InRange(DelayAt(later), 50, 200);

        double DelayAt(int pause)
        {
            var heard = MeasureLoudness(
                arrivals.Length,
                i => hasPauses && (i + 25) % 150 >= 50 ? null : arrivals[i],
                i => i < pause || i >= pause + 5);
            return 20 * (Array.FindIndex(heard, pause, loudness => loudness < .02f) - pause);
        }
    }

    /// <summary>Packets may arrive at the same moments in which the speakers request sound.</summary>
    [Fact]
    public void Packets_that_arrive_in_time_are_played()
    {
        for (var offset = 0; offset < 20; offset++)
        {
            var random = new Random(6);
            // Sentences of one second, with a tick in every third packet.
            var heard = MeasureLoudness(
                frameCount: 280,
                i => i % 70 < 50 ? i * 20 + 30 + offset + random.NextDouble() * 3 : null,
                i => i % 70 % 3 == 1,
                () => random.NextDouble() * 8);
            var ticks = Enumerable.Range(1, heard.Length - 1).Count(i => heard[i - 1] < .05f && heard[i] >= .05f);
            Assert.True(ticks > 64, $"{ticks} of 68 ticks at {offset} ms");
        }
    }

    [Fact]
    public void Damaged_packets_never_produce_invalid_samples()
    {
        var random = new Random(5);
        var buffer = new JitterBuffer();
        var sound = new float[Frame];
        for (uint i = 0; i < 500; i++)
        {
            var packet = new byte[random.Next(0, 60)];
            random.NextBytes(packet);
            buffer.Put(i % 7 == 0 ? (uint)random.Next() : i, packet, i * 20);
            buffer.Pull(sound, i * 20);
            Assert.All(sound, s => Assert.True(float.IsFinite(s)));
        }
    }
}
