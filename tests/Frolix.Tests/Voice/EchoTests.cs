using Frolix.Engine;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

public sealed class EchoTests
{
    const int Rate = 16_000, Frame = Rate / 50;

    readonly Random random = new(1);

    /// <summary>Adds syllables of noise with changing frequencies, which are similar to speech.</summary>
    void AddSpeech(float[] sound, double start, double seconds, float loudness)
    {
        var position = (int)(start * Rate);
        var end = (int)((start + seconds) * Rate);
        while (position < end)
        {
            var syllable = Math.Min(end - position, Rate / 10 + random.Next(Rate / 7));
            var strength = loudness * (.4f + .6f * random.NextSingle());
            var colour = 1.6f * random.NextSingle() - .7f;
            var previousSample = 0f;
            for (var i = 0; i < syllable; i++)
            {
                previousSample = colour * previousSample + strength * MathF.Sin(MathF.PI * i / syllable) * (random.NextSingle() - .5f);
                sound[position++] = previousSample;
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
    /// On a busy computer, the speakers may pause in the middle of a word, and then play later than the app assumes.
    /// The echo is still damped, and answers are heard.
    /// </summary>
    /// <param name="pauseTime">For how many seconds the speakers pause in every second turn.</param>
    /// <param name="hiddenDelay">
    /// How many seconds late the speakers are from the pause until the end of the turn.
    /// The app doesn't know about this delay.
    /// </param>
    /// <param name="musicLoudness">The loudness of constant music, relative to the friend's voice.</param>
    [Theory]
    [InlineData(0, .1, 0)]
    [InlineData(.9, 0, 0)]
    [InlineData(2, 0, 0)]
    [InlineData(.9, .1, 0)]
    [InlineData(.9, 0, .1)]
    public void An_echo_is_damped_even_if_the_speakers_stutter(double pauseTime, double hiddenDelay, double musicLoudness)
    {
        const int turnCount = 10, turnLength = 8 * Rate;
        var played = new float[turnCount * turnLength];
        var heard = new float[turnCount * turnLength];
        var voice = new float[turnCount * turnLength];
        var playedMeanwhile = new float[Frame];
        for (var i = 0; i < turnCount; i++)
        {
            AddSpeech(played, 8 * i, 3, .8f);
            AddSpeech(voice, AnswerTime(i), 1, .5f);
        }
        for (var i = 0; i < played.Length; i++)
            played[i] += (float)(musicLoudness * .3 * (Math.Sin(i * .15) + Math.Sin(i * .21)));

        var playedSound = new PlayedSound();
        var speakerOutput = new float[played.Length + Rate];
        for (int at = 0, next = 0; at < heard.Length; at += Frame)
        {
            if (at % turnLength == 0)
                next = at;
            if (ArePaused(at))
                continue;
            played.AsSpan(next, Frame).CopyTo(speakerOutput.AsSpan(at + (AreLate(at) ? (int)(hiddenDelay * Rate) : 0)));
            next += Frame;
        }

        for (var i = 0; i < heard.Length; i++)
            heard[i] = voice[i] + .0005f * (random.NextSingle() - .5f) + (i >= Rate / 12 ? .4f * speakerOutput[i - Rate / 12] : 0);

        var original = heard.ToArray();
        var damper = new EchoDamper();
        for (int at = 0, next = 0; at < heard.Length; at += Frame)
        {
            if (at % turnLength == 0)
                next = at;
            if (!ArePaused(at))
            {
                playedSound.Put(played.AsSpan(next, Frame), at * 1000.0 / Rate);
                next += Frame;
            }
            playedSound.Take(playedMeanwhile, (at + Frame) * 1000.0 / Rate);
            damper.Process(heard.AsSpan(at, Frame), playedMeanwhile);
        }

        for (var i = 1; i < turnCount; i++)
        {
            var answerStart = (int)(AnswerTime(i) * Rate);
            Assert.True(
                ReductionOf((i * turnLength)..answerStart) > 15,
                $"turn {i}: the echo is {ReductionOf((i * turnLength)..answerStart):0.0} dB quieter");
            Assert.InRange(ReductionOf(answerStart..(answerStart + 3 * Rate / 10)), -2, 3);
        }

        // In every second turn, the speakers pause after 1.5 seconds.
        bool ArePaused(int at) => AreLate(at) && at % turnLength < 3 * Rate / 2 + pauseTime * Rate;

        bool AreLate(int at) => at / turnLength % 2 > 0 && at % turnLength >= 3 * Rate / 2;

        double AnswerTime(int i) => 8 * i + 3.2 + (i % 2 > 0 ? pauseTime + hiddenDelay : 0);

        double ReductionOf(Range part) => 10 * Math.Log10(Power(original.AsSpan(part)) / Power(heard.AsSpan(part)));
    }

    /// <summary>A user who is clearly louder than the echo doesn't have to wait until the friend has finished.</summary>
    [Fact]
    public void A_loud_voice_is_heard_while_a_friend_talks()
    {
        float[] played = new float[24 * Rate], heard = new float[24 * Rate];
        AddSpeech(played, 0, 24, .8f);
        for (var i = 1; i < 6; i++)
            AddSpeech(heard, 4 * i, 1.5, .8f);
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

    /// <summary>The friend and the user take turns. The user begins as soon as the last echo is over.</summary>
    /// <param name="delay">Milliseconds until the microphone records the played sound.</param>
    /// <param name="echoLoudness">The loudness of the echo, relative to the played sound.</param>
    [Theory]
    [InlineData(40, .3f)]
    [InlineData(150, .9f)]
    [InlineData(400, .1f)]
    public void The_echo_is_removed_and_answers_are_heard_from_the_first_word(int delay, float echoLoudness)
    {
        const int turnCount = 7, turnLength = 4 * Rate;
        float[] played = new float[turnCount * turnLength], voice = new float[turnCount * turnLength];
        for (var i = 0; i < turnCount; i++)
        {
            AddSpeech(played, 4 * i, 2.2, .8f);
            AddSpeech(voice, 4 * i + 2.3 + delay * .001, .9, .5f);
        }

        // A room whose three walls reflect the sound.
        var heard = new float[played.Length];
        for (var i = 0; i < heard.Length; i++)
            heard[i] = voice[i] + echoLoudness * (ReflectionAt(i, 0) + .4f * ReflectionAt(i, 7) - .2f * ReflectionAt(i, 18)) + .0005f * (random.NextSingle() - .5f);

        var original = heard.ToArray();
        var echoCanceller = new EchoCanceller();
        for (var at = 0; at < heard.Length; at += Frame)
            echoCanceller.Process(heard.AsSpan(at, Frame), played.AsSpan(at, Frame));

        // The echo is learned in the first turn.
        for (var i = 1; i < turnCount; i++)
        {
            var echoes = new Range(i * turnLength, i * turnLength + (int)(2.2 * Rate));
            Assert.True(ReductionOf(echoes) > 15, $"the echo is {ReductionOf(echoes):0} dB quieter");
            var answerStart = i * turnLength + (int)((2.3 + delay * .001) * Rate);
            foreach (var words in (Range[])[answerStart..(answerStart + Rate / 4), answerStart..(answerStart + 9 * Rate / 10)])
                Assert.InRange(ReductionOf(words), -2, 3);
        }

        float ReflectionAt(int at, int milliseconds) =>
            at - (delay + milliseconds) * Rate / 1000 is >= 0 and var source ? played[source] : 0;

        double ReductionOf(Range part) => 10 * Math.Log10(Power(original.AsSpan(part)) / Power(heard.AsSpan(part)));
    }

    /// <summary>
    /// With headphones there is no echo.
    /// The voice must stay audible while a friend talks, and when it returns from a friend's loudspeakers.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Without_an_echo_the_voice_stays_audible(bool returnsFromFriend)
    {
        float[] played = new float[12 * Rate], heard = new float[12 * Rate];
        for (var i = 0; i < 6; i++)
            AddSpeech(heard, 2 * i + .5, returnsFromFriend ? 1.5 : .9, .5f);
        if (returnsFromFriend)
        {
            for (var i = Rate / 3; i < played.Length; i++)
                played[i] = .1f * heard[i - Rate / 3];
        }
        else
        {
            AddSpeech(played, 0, 12, .8f);
        }

        var originalPower = Power(heard);
        var echoCanceller = new EchoCanceller();
        for (var at = 0; at < heard.Length; at += Frame)
            echoCanceller.Process(heard.AsSpan(at, Frame), played.AsSpan(at, Frame));
        Assert.InRange(Power(heard) / originalPower, .4, 1.1);
    }

    /// <summary>
    /// Finds the played sound that belongs to the recorded sound, even if one of the devices stalls.
    /// </summary>
    [Theory]
    [InlineData(20, 0, 0, 0)] // recorded sound arrives late, and then all at once
    [InlineData(0, 5, 0, 0)] // recorded sound is lost
    [InlineData(0, 0, 10, 0)] // recorded sound is late from now on
    [InlineData(0, 0, 0, 15)] // the speakers get no sound
    [InlineData(90, 0, 0, 40)]
    public void The_microphone_is_compared_with_what_was_played_at_that_moment(
        int lateFrames, int lostFrames, int heldFrames, int missingFrames)
    {
        var playedSound = new PlayedSound();
        float[] block = new float[Frame], playedMeanwhile = new float[Frame];
        var waiting = new Queue<int>();
        for (int now = 0, next = 1; now < 600; now++)
        {
            var isPaused = now >= 100 && now < 100 + missingFrames;
            if (!isPaused)
            {
                Array.Fill(block, next);
                playedSound.Put(block, 20 * now);
            }
            if (now is < 100 or >= 105 || lostFrames == 0)
                waiting.Enqueue(isPaused ? 0 : next);
            next += isPaused ? 0 : 1;

            if (now >= 100 && now < 100 + lateFrames)
                continue;
            var kept = now >= 100 ? heldFrames : 0;
            for (var remaining = lateFrames > 0 ? 100 : 1; remaining > 0 && waiting.Count > kept; remaining--)
            {
                playedSound.Take(playedMeanwhile, 20 * now + 20);
                var heard = waiting.Dequeue();
                if (lostFrames + heldFrames == 0 || now is < 100 or > 400)
                    Assert.InRange(playedMeanwhile[0], heard, heard + heldFrames);
            }
        }
        Assert.Equal(heldFrames > 0, playedSound.IsMicrophoneLate);
    }

    [Fact]
    public void A_short_delay_of_the_speakers_leaves_no_gap()
    {
        var playedSound = new PlayedSound();
        float[] block = new float[Frame], playedMeanwhile = new float[Frame];
        for (var now = 0; now < 200; now++)
        {
            Array.Fill(block, now);
            playedSound.Put(block, 20 * now + (now % 20 == 10 ? 15 : 0));
            playedSound.Take(playedMeanwhile, 20 * now + 20);
            Assert.Equal(block, playedMeanwhile);
        }
    }

    /// <summary>Reopening a microphone loses sound. If it doesn't help, it happens less and less often.</summary>
    [Fact]
    public void A_silent_microphone_is_reopened_less_and_less_often()
    {
        var folder = Directory.CreateTempSubdirectory("frolix-").FullName;
        var time = new ManualClock();
        var microphone = new SilentMicrophone();
        using (var app = new Platform(time, folder) { Microphone = microphone })
        using (app.Enter())
        {
            using var call = new NetCall("", "", audio: true);
            for (var second = 0; second < 50; second++)
            {
                time.Advance(1);
                call.Update();
            }
        }
        Directory.Delete(folder, recursive: true);
        Assert.InRange(microphone.Starts, 3, 6);
    }

    sealed class SilentMicrophone : IMicrophone
    {
        public int Starts { get; private set; }

        public void Start(SamplesHandler onSamples) => Starts++;

        public void Stop(SamplesHandler onSamples) { }

        public void Dispose() { }
    }
}
