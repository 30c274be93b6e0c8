using Frolix.Engine;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

public sealed class EchoTests
{
    const int Rate = 16_000, Frame = Rate / 50;

    readonly Random chance = new(1);

    /// <summary>Noise in syllables of changing colour, like speech.</summary>
    void Say(float[] sound, double from, double seconds, float loudness)
    {
        var at = (int)(from * Rate);
        var end = (int)((from + seconds) * Rate);
        while (at < end)
        {
            var syllable = Math.Min(end - at, Rate / 10 + chance.Next(Rate / 7));
            var strength = loudness * (.4f + .6f * chance.NextSingle());
            var colour = 1.6f * chance.NextSingle() - .7f;
            var last = 0f;
            for (var i = 0; i < syllable; i++)
            {
                last = colour * last + strength * MathF.Sin(MathF.PI * i / syllable) * (chance.NextSingle() - .5f);
                sound[at++] = last;
            }
        }
    }

    static double Power(ReadOnlySpan<float> sound)
    {
        var sum = 0.0;
        foreach (var sample in sound)
            sum += sample * sample;
        return sum;
    }

    /// <summary>
    /// On a busy machine the speakers stand still in the middle of a word, and what they play
    /// comes out later than it seems. The echo stays down all the same, and answers pass.
    /// </summary>
    /// <param name="still">Seconds for which the speakers take no sound in every other turn.</param>
    /// <param name="later">Seconds by which their sound is later from then on until the turn ends, without anybody knowing.</param>
    /// <param name="music">How loud music plays all the time, as a part of the friend's voice.</param>
    [Theory]
    [InlineData(0, .1, 0)]
    [InlineData(.9, 0, 0)]
    [InlineData(2, 0, 0)]
    [InlineData(.9, .1, 0)]
    [InlineData(.9, 0, .1)]
    public void An_echo_stays_down_when_speakers_stutter(double still, double later, double music)
    {
        const int turns = 10, turn = 8 * Rate;
        var played = new float[turns * turn];
        var heard = new float[turns * turn];
        var voice = new float[turns * turn];
        var given = new float[Frame];
        for (var i = 0; i < turns; i++)
        {
            Say(played, 8 * i, 3, .8f);
            Say(voice, Answer(i), 1, .5f);
        }
        for (var i = 0; i < played.Length; i++)
            played[i] += (float)(music * .3 * (Math.Sin(i * .15) + Math.Sin(i * .21)));

        var sound = new PlayedSound();
        var air = new float[played.Length + Rate];
        for (int at = 0, next = 0; at < heard.Length; at += Frame)
        {
            if (at % turn == 0)
                next = at;
            if (AreStill(at))
                continue;
            played.AsSpan(next, Frame).CopyTo(air.AsSpan(at + (AreLate(at) ? (int)(later * Rate) : 0)));
            next += Frame;
        }

        for (var i = 0; i < heard.Length; i++)
            heard[i] = voice[i] + .0005f * (chance.NextSingle() - .5f) + (i >= Rate / 12 ? .4f * air[i - Rate / 12] : 0);

        var before = heard.ToArray();
        var damper = new EchoDamper();
        for (int at = 0, next = 0; at < heard.Length; at += Frame)
        {
            if (at % turn == 0)
                next = at;
            if (!AreStill(at))
            {
                sound.Put(played.AsSpan(next, Frame), at * 1000.0 / Rate);
                next += Frame;
            }
            sound.Take(given, (at + Frame) * 1000.0 / Rate);
            damper.Process(heard.AsSpan(at, Frame), given);
        }

        for (var i = 1; i < turns; i++)
        {
            var answer = (int)(Answer(i) * Rate);
            Assert.True(Quieter((i * turn)..answer) > 15, $"turn {i}: the echo is {Quieter((i * turn)..answer):0.0} dB quieter");
            Assert.InRange(Quieter(answer..(answer + 3 * Rate / 10)), -2, 3);
        }

        // In every other turn the speakers stand still after a second and a half.
        bool AreStill(int at) => AreLate(at) && at % turn < 3 * Rate / 2 + still * Rate;

        bool AreLate(int at) => at / turn % 2 > 0 && at % turn >= 3 * Rate / 2;

        double Answer(int i) => 8 * i + 3.2 + (i % 2 > 0 ? still + later : 0);

        double Quieter(Range part) => 10 * Math.Log10(Power(before.AsSpan(part)) / Power(heard.AsSpan(part)));
    }

    /// <summary>Whoever is clearly louder than the echo needs not wait for a friend's end.</summary>
    [Fact]
    public void Who_talks_over_a_friend_gets_through()
    {
        float[] played = new float[24 * Rate], heard = new float[24 * Rate];
        Say(played, 0, 24, .8f);
        for (var i = 1; i < 6; i++)
            Say(heard, 4 * i, 1.5, .8f);
        var voice = heard.ToArray();
        for (var i = Rate / 10; i < heard.Length; i++)
            heard[i] += .1f * played[i - Rate / 10];

        var damper = new EchoDamper();
        for (var at = 0; at < heard.Length; at += Frame)
            damper.Process(heard.AsSpan(at, Frame), played.AsSpan(at, Frame));

        for (var i = 1; i < 6; i++)
        {
            var words = (4 * i * Rate)..(4 * i * Rate + Rate / 2);
            Assert.InRange(Power(heard.AsSpan(words)) / Power(voice.AsSpan(words)), .5, 1.2);
        }
    }

    /// <summary>Friend and user take turns, the user as soon as the last echo is over.</summary>
    /// <param name="later">Milliseconds by which the microphone hears the speakers later.</param>
    /// <param name="loud">The echo's loudness, as a part of what is played.</param>
    [Theory]
    [InlineData(40, .3f)]
    [InlineData(150, .9f)]
    [InlineData(400, .1f)]
    public void Friends_don_t_hear_themselves_and_answers_are_heard_from_the_first_word_on(int later, float loud)
    {
        const int turns = 7, turn = 4 * Rate;
        float[] played = new float[turns * turn], voice = new float[turns * turn];
        for (var i = 0; i < turns; i++)
        {
            Say(played, 4 * i, 2.2, .8f);
            Say(voice, 4 * i + 2.3 + later * .001, .9, .5f);
        }

        // A room of three walls.
        var heard = new float[played.Length];
        for (var i = 0; i < heard.Length; i++)
            heard[i] = voice[i] + loud * (Back(i, 0) + .4f * Back(i, 7) - .2f * Back(i, 18)) + .0005f * (chance.NextSingle() - .5f);

        var before = heard.ToArray();
        var echo = new EchoCanceller();
        for (var at = 0; at < heard.Length; at += Frame)
            echo.Process(heard.AsSpan(at, Frame), played.AsSpan(at, Frame));

        // The first turn is for learning.
        for (var i = 1; i < turns; i++)
        {
            var echoes = new Range(i * turn, i * turn + (int)(2.2 * Rate));
            Assert.True(Quieter(echoes) > 15, $"the echo is {Quieter(echoes):0} dB quieter");
            var answer = i * turn + (int)((2.3 + later * .001) * Rate);
            foreach (var words in (Range[])[answer..(answer + Rate / 4), answer..(answer + 9 * Rate / 10)])
                Assert.InRange(Quieter(words), -2, 3);
        }

        float Back(int at, int milliseconds) => at - (later + milliseconds) * Rate / 1000 is >= 0 and var then ? played[then] : 0;

        double Quieter(Range part) => 10 * Math.Log10(Power(before.AsSpan(part)) / Power(heard.AsSpan(part)));
    }

    /// <summary>
    /// Whoever wears headphones has no echo, and must not lose the own voice to what the others say,
    /// nor to itself when it comes back from a friend's loudspeakers.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Without_an_echo_nothing_is_taken_away(bool comesBack)
    {
        float[] played = new float[12 * Rate], heard = new float[12 * Rate];
        for (var i = 0; i < 6; i++)
            Say(heard, 2 * i + .5, comesBack ? 1.5 : .9, .5f);
        if (comesBack)
        {
            for (var i = Rate / 3; i < played.Length; i++)
                played[i] = .1f * heard[i - Rate / 3];
        }
        else
        {
            Say(played, 0, 12, .8f);
        }

        var before = Power(heard);
        var echo = new EchoCanceller();
        for (var at = 0; at < heard.Length; at += Frame)
            echo.Process(heard.AsSpan(at, Frame), played.AsSpan(at, Frame));
        Assert.InRange(Power(heard) / before, .4, 1.1);
    }

    /// <summary>Whatever happens to the devices, what the microphone hears meets what was played at that moment.</summary>
    [Theory]
    [InlineData(20, 0, 0, 0)] // heard late, and then all at once
    [InlineData(0, 5, 0, 0)] // not heard
    [InlineData(0, 0, 10, 0)] // held back for good
    [InlineData(0, 0, 0, 15)] // not played in time
    [InlineData(90, 0, 0, 40)]
    public void The_microphone_keeps_step_with_the_speakers(int late, int lost, int held, int dry)
    {
        var sound = new PlayedSound();
        float[] block = new float[Frame], met = new float[Frame];
        var waiting = new Queue<int>();
        for (int now = 0, next = 1; now < 600; now++)
        {
            var isDry = now >= 100 && now < 100 + dry;
            if (!isDry)
            {
                Array.Fill(block, next);
                sound.Put(block, 20 * now);
            }
            if (now is < 100 or >= 105 || lost == 0)
                waiting.Enqueue(isDry ? 0 : next);
            next += isDry ? 0 : 1;

            if (now >= 100 && now < 100 + late)
                continue;
            var kept = now >= 100 ? held : 0;
            for (var most = late > 0 ? 100 : 1; most > 0 && waiting.Count > kept; most--)
            {
                sound.Take(met, 20 * now + 20);
                var heard = waiting.Dequeue();
                if (lost + held == 0 || now is < 100 or > 400)
                    Assert.InRange(met[0], heard, heard + held);
            }
        }
        Assert.Equal(held > 0, sound.IsLeftBehind);
    }

    [Fact]
    public void Speakers_that_ask_a_moment_late_had_enough_to_play()
    {
        var sound = new PlayedSound();
        float[] block = new float[Frame], met = new float[Frame];
        for (var now = 0; now < 200; now++)
        {
            Array.Fill(block, now);
            sound.Put(block, 20 * now + (now % 20 == 10 ? 15 : 0));
            sound.Take(met, 20 * now + 20);
            Assert.Equal(block, met);
        }
    }

    /// <summary>Opening a microphone anew loses what is said meanwhile. Where that doesn't help, it is done more and more seldom.</summary>
    [Fact]
    public void A_microphone_that_stays_silent_is_opened_anew_at_times()
    {
        var folder = Directory.CreateTempSubdirectory("frolix-").FullName;
        var time = new SteppedTime();
        var microphone = new DeafMicrophone();
        using (var app = new Platform(time, folder) { Microphone = microphone })
        using (app.Enter())
        {
            using var call = new NetCall("", "", hears: true);
            for (var second = 0; second < 50; second++)
            {
                time.Advance(1);
                call.Update();
            }
        }
        Directory.Delete(folder, recursive: true);
        Assert.InRange(microphone.Starts, 3, 6);
    }

    sealed class DeafMicrophone : IMicrophone
    {
        public int Starts { get; private set; }

        public void Start(Heard heard) => Starts++;

        public void Stop(Heard heard) { }

        public void Dispose() { }
    }
}
