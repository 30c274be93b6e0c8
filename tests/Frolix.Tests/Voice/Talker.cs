using System.Diagnostics;
using Frolix.Engine;
using Frolix.Voice;

namespace Frolix.Tests.Voice;

/// <summary>
/// A real caller in real time, who sings one tone in the first half of every second and stores the played sound.
/// </summary>
sealed class Talker : IMicrophone, ISoundOutput
{
    /// <summary>The samples and the milliseconds of a block of sound.</summary>
    const int BlockSize = 480, BlockTime = 10;

    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly List<float> played = [];

    /// <summary>For each tone and loudness: up to which sample it was searched, and in how many blocks it was found.</summary>
    readonly Dictionary<(double, double), (int Sample, int Times)> toneSearches = [];
    readonly Thread thread;
    SamplesHandler? onSamples;
    Action<Span<float>>? fill;
    volatile bool isDisposed;

    /// <param name="networkSimulation">Delays or drops the datagrams between callers. Null for a good network.</param>
    public Talker(string server, string address, double tone, Action<Action>? networkSimulation)
    {
        Tone = tone;
        Platform = new(TimeProvider.System, folder, this) { Microphone = this };
        using (Platform.Enter())
        {
            Call = new(server, "", audio: true)
            {
                ServerTimeout = TimeSpan.FromMinutes(2),
                HasLoudspeaker = false,
                NetworkSimulation = networkSimulation,
            };
        }
        Call.CallEvent += Events.Add;
        Call.Listen(address);
        thread = new(Run) { IsBackground = true };
        thread.Start();
    }

    public Platform Platform { get; }

    public NetCall Call { get; }

    public double Tone { get; }

    public List<CallEvent> Events { get; } = [];

    /// <summary>When the first sample was played, in milliseconds of the computer's clock.</summary>
    public double PlaybackStartedAt { get; private set; }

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

    /// <summary>How loud a tone was in the last second. 1 is the original loudness.</summary>
    public double LoudnessOf(double tone) => Level(PlayedSince(Math.Max(0, played.Count - Mixer.Rate)), tone);

    /// <summary>
    /// Whether a tone was heard with this loudness for a quarter of a second in total, since the first call for it.
    /// On a busy computer the tone has gaps.
    /// </summary>
    public bool HasHeard(double tone, double loudness = 1)
    {
        var (sample, count) = toneSearches.GetValueOrDefault((tone, loudness), (played.Count, 0));
        var sound = PlayedSince(sample);
        for (var position = 0; position + BlockSize <= sound.Length; position += BlockSize)
        {
            sample += BlockSize;
            if (Math.Abs(Level(sound.AsSpan(position, BlockSize), tone) / loudness - 1) < .3)
                count++;
        }
        toneSearches[(tone, loudness)] = (sample, count);
        return count >= 25;
    }

    /// <summary>The delay of each of the other caller's tones, in milliseconds.</summary>
    public double[] DelaysOf(double tone)
    {
        const int silentBlocks = 12;
        var sound = PlayedSince(0);
        var levels = Enumerable.Range(0, sound.Length / BlockSize)
            .Select(i => Level(sound.AsSpan(i * BlockSize, BlockSize), tone))
            .ToArray();
        return [.. Enumerable.Range(silentBlocks, Math.Max(0, levels.Length - silentBlocks))
            .Where(i => levels[i] > .4 && levels[(i - silentBlocks)..i].All(l => l < .4))
            .Select(i => (PlaybackStartedAt + (i + .5) * 10) % 1000)];
    }

    /// <summary>Loses 5 % of the datagrams, and delays the others by up to 30 ms.</summary>
    public static Action<Action> CreateBadNetwork(Random random) => send =>
    {
        double luck, delay;
        lock (random)
        {
            luck = random.NextDouble();
            delay = random.NextDouble() * 30;
        }
        if (luck > .05)
            _ = Task.Delay((int)delay).ContinueWith(_ => send(), TaskScheduler.Default);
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
        var spoken = new float[BlockSize];
        var sound = new float[2 * BlockSize];
        var startedAt = Now;
        for (long block = 0; !isDisposed; block++)
        {
            while (Now < startedAt + block * BlockTime)
                Thread.Sleep(1);

            // A microphone delivers the sound of the last moments.
            for (var i = 0; i < BlockSize; i++)
            {
                var at = startedAt + (block - 1) * BlockTime + i * 1000.0 / Mixer.Rate;
                var phase = 2 * Math.PI * Tone * ((block * BlockSize + i) % Mixer.Rate) / Mixer.Rate;
                spoken[i] = at % 1000 >= 500 ? 0 : (float)(Volume * Math.Sin(phase));
            }
            onSamples?.Invoke(spoken);

            if (fill == null)
                continue;
            fill(sound);
            lock (played)
            {
                if (played.Count == 0)
                    PlaybackStartedAt = startedAt + block * BlockTime;
                for (var i = 0; i < BlockSize; i++)
                    played.Add(sound[2 * i]);
            }
        }
    }

    void IMicrophone.Start(SamplesHandler onSamples) => this.onSamples += onSamples;

    void IMicrophone.Stop(SamplesHandler onSamples) => this.onSamples -= onSamples;

    void ISoundOutput.Start(Action<Span<float>> fill) => this.fill = fill;

    /// <summary>The platform disposes of its devices, so it calls this method again.</summary>
    public void Dispose()
    {
        if (isDisposed)
            return;
        isDisposed = true;
        thread.Join();
        Call.Dispose();
        Platform.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
