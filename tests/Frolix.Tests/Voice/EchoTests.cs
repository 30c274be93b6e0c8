using Frolix.Voice;

namespace Frolix.Tests.Voice;

public sealed class EchoTests
{
    const int Rate = 16_000, Frame = Rate / 50;

    /// <summary>A room of two walls: what the speakers play comes back 60 and 75 ms later.</summary>
    [Fact]
    public void The_echo_goes_and_the_voice_stays()
    {
        var random = new Random(1);
        var echo = new EchoCanceller();
        var played = new float[12 * Rate];
        for (var i = 0; i < played.Length; i++)
            played[i] = (float)((random.NextDouble() - .5) * .6 * Math.Pow(Math.Sin(Math.PI * i / Rate * 2), 2)) + (i > 0 ? .5f * played[i - 1] : 0);
        double before = 0, after = 0, voice = 0;
        var spoken = 0.0;
        for (var at = 0; at + Frame <= played.Length; at += Frame)
        {
            var heard = new float[Frame];
            for (var i = 0; i < Frame; i++)
            {
                var t = at + i;
                heard[i] = (t >= 960 ? .5f * played[t - 960] : 0) + (t >= 1200 ? .2f * played[t - 1200] : 0);
                if (t >= 9 * Rate)
                    heard[i] += .3f * MathF.Sin(2 * MathF.PI * 440 * t / Rate);
            }
            var power = heard.Sum(s => s * s);
            echo.Process(heard, played.AsSpan(at, Frame));
            if (at >= 4 * Rate && at < 9 * Rate)
                (before, after) = (before + power, after + heard.Sum(s => s * s));
            else if (at >= 9 * Rate)
                (voice, spoken) = (voice + heard.Sum(s => s * s), spoken + Frame * .045);
        }
        Assert.True(after < before / 100, $"{10 * Math.Log10(before / after):0} dB quieter");
        Assert.InRange(voice / spoken, .5, 1.5);
    }

    /// <summary>Whoever wears headphones has no echo, and must not lose the own voice to what the others say.</summary>
    [Fact]
    public void Without_an_echo_nothing_is_taken_away()
    {
        var random = new Random(1);
        var echo = new EchoCanceller();
        double before = 0, after = 0;
        for (var at = 0; at < 8 * Rate; at += Frame)
        {
            float[] heard = new float[Frame], played = new float[Frame];
            for (var i = 0; i < Frame; i++)
            {
                var t = at + i;
                var speaks = t % Rate < Rate / 2;
                heard[i] = speaks ? .27f * MathF.Sin(2 * MathF.PI * 500 * t / Rate) : 0;
                played[i] = (speaks ? .27f * MathF.Sin(2 * MathF.PI * 900 * t / Rate) : 0) + (float)(random.NextDouble() - .5) * .1f;
            }
            before += heard.Sum(s => s * s);
            echo.Process(heard, played);
            after += heard.Sum(s => s * s);
        }
        Assert.InRange(after / before, .8, 1.1);
    }
}
