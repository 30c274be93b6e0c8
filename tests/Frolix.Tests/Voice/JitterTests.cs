using Concentus;
using Concentus.Enums;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

public sealed class JitterTests
{
    const int Frame = JitterBuffer.Frame;

    /// <summary>What somebody hears of a voice, one loudness for each 20 ms.</summary>
    /// <param name="arrives">When the packet of this number comes, in milliseconds; null when never.</param>
    /// <param name="speaks">Whether there is a voice in the packet of this number; in all of them when null.</param>
    /// <param name="early">By how many milliseconds the speakers ask too soon.</param>
    static float[] Hear(int frames, Func<int, double?> arrives, Func<int, bool>? speaks = null, Func<double>? early = null)
    {
        var encoder = OpusCodecFactory.CreateEncoder(16000, 1, OpusApplication.OPUS_APPLICATION_VOIP);
        encoder.Bitrate = 28_000;
        encoder.UseInbandFEC = true;
        encoder.PacketLossPercent = 10;
        var packets = new List<(double At, uint Number, byte[] Opus)>();
        for (var i = 0; i < frames; i++)
        {
            var sound = new float[Frame / 3];
            for (var s = 0; s < sound.Length; s++)
            {
                // Like a voice: a buzz that goes up and down.
                var t = (s + i * sound.Length) / 16000.0;
                var phase = 2 * Math.PI * 140 * t - 7 * Math.Cos(2 * Math.PI * 3 * t);
                sound[s] = (float)Enumerable.Range(1, 12).Sum(h => .15 * Math.Sin(h * phase) / h);
                if (speaks?.Invoke(i) == false)
                    sound[s] = 0;
            }

            var opus = new byte[1000];
            var length = encoder.Encode(sound, sound.Length, opus, opus.Length);
            if (arrives(i) is { } at)
                packets.Add((at, (uint)i, opus[..length]));
        }
        packets.Sort((a, b) => a.At.CompareTo(b.At));

        var buffer = new JitterBuffer();
        var heard = new List<float>();
        var next = 0;
        for (var now = 0.0; now < frames * 20; now += 20)
        {
            for (; next < packets.Count && packets[next].At <= now; next++)
                buffer.Put(packets[next].Number, packets[next].Opus, packets[next].At);
            var sound = new float[Frame];
            buffer.Pull(sound, now + (early?.Invoke() ?? 0));
            heard.Add(JitterBuffer.Loudness(sound));
        }
        return [.. heard];
    }

    [Fact]
    public void Unrest_and_losses_are_smoothed_over()
    {
        var chance = new Random(3);
        var heard = Hear(300, i => chance.NextDouble() < .05 ? null : i * 20 + chance.NextDouble() * 60);
        Assert.True(heard.Skip(25).Count(l => l < .05f) < 9, string.Join(" ", heard.Select(l => $"{l:0.00}")));
    }

    /// <summary>A machine that stood still for a moment, or a network that found another way, doesn't make anybody deaf.</summary>
    [Theory]
    [InlineData(400)]
    [InlineData(800)]
    [InlineData(3000)]
    [InlineData(-30)]
    public void A_new_delay_is_learnt_within_a_moment(double more)
    {
        var heard = Hear(400, i => i * 20 + 50 + (i >= 150 ? more : 0));
        var again = 150 + (int)(Math.Max(0, more) / 20) + 25;
        Assert.True(heard[30..140].All(l => l > .05f));
        Assert.True(heard[again..].Count(l => l < .05f) < 4, string.Join(" ", heard.Skip(140).Select(l => $"{l:0.0}")));
    }

    /// <summary>
    /// What is said takes no longer than before 10 s after a bad moment,
    /// whether one talks all the time or a second in each three.
    /// </summary>
    [Theory]
    [InlineData(120, false)]
    [InlineData(290, false)]
    [InlineData(390, false)]
    [InlineData(290, true)]
    public void The_delay_comes_down_again_after_trouble(double most, bool pauses)
    {
        const int begin = 150, end = 300, later = end + 465;
        var chance = new Random(4);
        var late = Enumerable.Range(0, 900)
            .Select(i => i * 20 + 50 + (i is >= begin and < end ? chance.NextDouble() * most : 0))
            .ToArray();
        Assert.InRange(Delay(end - 1), most / 2, 600);
        Assert.InRange(Delay(later), 50, 200);

        double Delay(int pause)
        {
            var heard = Hear(late.Length, i => pauses && (i + 25) % 150 >= 50 ? null : late[i], i => i < pause || i >= pause + 5);
            return 20 * (Array.FindIndex(heard, pause, loudness => loudness < .02f) - pause);
        }
    }

    /// <summary>Also when the speakers' turns fall right between the packets.</summary>
    [Fact]
    public void Nothing_is_lost_that_comes_in_time()
    {
        for (var at = 0; at < 20; at++)
        {
            var chance = new Random(6);
            // Sentences of a second, with a tick in each third packet.
            var heard = Hear(
                frames: 280,
                i => i % 70 < 50 ? i * 20 + 30 + at + chance.NextDouble() * 3 : null,
                i => i % 70 % 3 == 1,
                () => chance.NextDouble() * 8);
            var ticks = Enumerable.Range(1, heard.Length - 1).Count(i => heard[i - 1] < .05f && heard[i] >= .05f);
            Assert.True(ticks > 64, $"{ticks} of 68 ticks at {at} ms");
        }
    }

    [Fact]
    public void Damaged_packets_harm_nobody()
    {
        var chance = new Random(5);
        var buffer = new JitterBuffer();
        var sound = new float[Frame];
        for (uint i = 0; i < 500; i++)
        {
            var packet = new byte[chance.Next(0, 60)];
            chance.NextBytes(packet);
            buffer.Put(i % 7 == 0 ? (uint)chance.Next() : i, packet, i * 20);
            buffer.Pull(sound, i * 20);
            Assert.All(sound, s => Assert.True(float.IsFinite(s)));
        }
    }
}
