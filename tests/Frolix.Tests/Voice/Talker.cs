using System.Diagnostics;
using Frolix.Engine;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

/// <summary>
/// A caller with a real call in real time, who sings one tone in the first half of every second
/// and remembers what the speakers play.
/// </summary>
sealed class Talker : IMicrophone, ISoundOutput
{
    /// <summary>Samples in 10 ms.</summary>
    const int Step = 480, StepTime = 10;

    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly List<float> played = [];

    /// <summary>For each tone and loudness how far it has been looked for, and in how many steps it was found.</summary>
    readonly Dictionary<(double, double), (int Sample, int Times)> found = [];
    readonly Thread time;
    Heard? heard;
    Action<Span<float>>? fill;
    volatile bool isOver;

    /// <param name="weather">What happens to datagrams between callers; nothing when null.</param>
    public Talker(string server, string address, double tone, Action<Action>? weather)
    {
        Tone = tone;
        Platform = new(TimeProvider.System, folder, this) { Microphone = this };
        using (Platform.Enter())
            Call = new(server, "", hears: true) { Patience = TimeSpan.FromMinutes(2), HasLoudspeaker = false, Weather = weather };
        Call.CallEvent += Events.Add;
        Call.Listen(address);
        time = new(Run) { IsBackground = true };
        time.Start();
    }

    public Platform Platform { get; }

    public NetCall Call { get; }

    public double Tone { get; }

    public List<CallEvent> Events { get; } = [];

    /// <summary>Milliseconds of the machine's clock at which sample 0 of what was played came.</summary>
    public double Begun { get; private set; }

    public static double Now => Stopwatch.GetTimestamp() * 1000.0 / Stopwatch.Frequency;

    public bool IsSilent => false;

    float[] PlayedSince(int sample)
    {
        lock (played)
            return [.. played[Math.Min(sample, played.Count)..]];
    }

    public void Update()
    {
        using (Platform.Enter())
            Call.Update();
    }

    /// <summary>How loud a tone was in the last second; 1 is as it was sung.</summary>
    public double Hears(double tone) => Level(PlayedSince(Math.Max(0, played.Count - Mixer.Rate)), tone);

    /// <summary>
    /// Whether a tone was heard in this loudness for a quarter of a second since that was first asked.
    /// On a busy machine it comes in pieces.
    /// </summary>
    public bool HasHeard(double tone, double loudness = 1)
    {
        var (sample, times) = found.GetValueOrDefault((tone, loudness), (played.Count, 0));
        var sound = PlayedSince(sample);
        for (var at = 0; at + Step <= sound.Length; at += Step)
        {
            sample += Step;
            if (Math.Abs(Level(sound.AsSpan(at, Step), tone) / loudness - 1) < .3)
                times++;
        }
        found[(tone, loudness)] = (sample, times);
        return times >= 25;
    }

    /// <summary>How old the beginning of each of another's tones was when it was played, in milliseconds.</summary>
    public double[] Delays(double tone)
    {
        const int before = 12;
        var sound = PlayedSince(0);
        var levels = Enumerable.Range(0, sound.Length / Step).Select(i => Level(sound.AsSpan(i * Step, Step), tone)).ToArray();
        return [.. Enumerable.Range(before, Math.Max(0, levels.Length - before))
            .Where(i => levels[i] > .4 && levels[(i - before)..i].All(l => l < .4))
            .Select(i => (Begun + (i + .5) * 10) % 1000)];
    }

    /// <summary>5 of 100 datagrams are lost, and each takes up to 30 ms longer.</summary>
    public static Action<Action> Storm(Random chance) => send =>
    {
        double fate, late;
        lock (chance)
        {
            fate = chance.NextDouble();
            late = chance.NextDouble() * 30;
        }
        if (fate > .05)
            _ = Task.Delay((int)late).ContinueWith(_ => send(), TaskScheduler.Default);
    };

    public static double Level(ReadOnlySpan<float> sound, double tone)
    {
        double re = 0, im = 0;
        for (var i = 0; i < sound.Length; i++)
        {
            var angle = 2 * Math.PI * tone * i / Mixer.Rate;
            re += sound[i] * Math.Cos(angle);
            im += sound[i] * Math.Sin(angle);
        }
        return Math.Sqrt(re * re + im * im) * 2 / Math.Max(1, sound.Length) / Volume;
    }

    const double Volume = .25;

    void Run()
    {
        var spoken = new float[Step];
        var sound = new float[2 * Step];
        var begun = Now;
        for (long step = 0; !isOver; step++)
        {
            while (Now < begun + step * StepTime)
                Thread.Sleep(1);

            // A microphone gives what was spoken in the last moments.
            for (var i = 0; i < Step; i++)
            {
                var at = begun + (step - 1) * StepTime + i * 1000.0 / Mixer.Rate;
                var phase = 2 * Math.PI * Tone * ((step * Step + i) % Mixer.Rate) / Mixer.Rate;
                spoken[i] = at % 1000 >= 500 ? 0 : (float)(Volume * Math.Sin(phase));
            }
            heard?.Invoke(spoken);

            if (fill == null)
                continue;
            fill(sound);
            lock (played)
            {
                if (played.Count == 0)
                    Begun = begun + step * StepTime;
                for (var i = 0; i < Step; i++)
                    played.Add(sound[2 * i]);
            }
        }
    }

    void IMicrophone.Start(Heard heard) => this.heard += heard;

    void IMicrophone.Stop(Heard heard) => this.heard -= heard;

    void ISoundOutput.Start(Action<Span<float>> fill) => this.fill = fill;

    /// <summary>The platform disposes of its devices; the call ends first.</summary>
    public void Dispose()
    {
        if (isOver)
            return;
        isOver = true;
        time.Join();
        Call.Dispose();
        Platform.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
