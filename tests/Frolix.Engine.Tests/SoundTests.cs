namespace Frolix.Engine.Tests;

public sealed class SoundTests
{
    static readonly string Folder = Path.Combine(Assets.Folder, "sound");
    readonly ManualClock clock = new();

    [Fact]
    public async Task A_loop_repeats_without_a_gap_and_other_sounds_end()
    {
        using var output = new ManualOutput();
        var mixer = new Mixer(output, clock);
        mixer.AddGroup("music");
        var clip = mixer.Clip(Path.Combine(Folder, "draw_0.ogg"));
        await mixer.Preload(clip);

        var looped = new SoundSource(mixer, "music") { Clip = clip, Loop = true };
        looped.Play();
        var length = (int)Math.Round(clip.Length * Mixer.Rate);
        Assert.Equal(4 * Mixer.Rate, length);

        output.Play(length);
        var second = output.Play(length);
        var third = output.Play(length);
        Assert.True(Loudness(second) > 0.02);
        for (var i = 0; i < second.Length; i++)
            Assert.True(Math.Abs(second[i] - third[i]) < 1e-4, $"Sample {i} differs between two rounds.");

        looped.Stop();
        output.Play(Mixer.Rate / 10);
        Assert.Equal(0, Loudness(output.Play(Mixer.Rate)));
        Assert.False(looped.IsPlaying);

        var once = new SoundSource(mixer, "music") { Clip = clip };
        once.Play();
        output.Play(length - 200);
        Assert.True(once.IsPlaying);
        output.Play(400);
        Assert.False(once.IsPlaying);
    }

    [Fact]
    public async Task Volumes_of_nested_groups_add_up_in_decibels()
    {
        using var output = new ManualOutput();
        var mixer = new Mixer(output, clock);
        mixer.AddGroup("outer");
        mixer.AddGroup("inner", "outer");
        var clip = mixer.Clip(Path.Combine(Folder, "draw_0.ogg"));
        await mixer.Preload(clip);

        double LoudnessAt(float outer, float inner)
        {
            Assert.True(mixer.SetVolume("outer", outer) && mixer.SetVolume("inner", inner));
            var source = new SoundSource(mixer, "inner") { Clip = clip };
            source.Play();
            var loudness = Loudness(output.Play(Mixer.Rate));
            source.Stop();
            output.Play(Mixer.Rate / 5);
            return loudness;
        }

        var full = LoudnessAt(0, 0);
        Assert.Equal(0.1, LoudnessAt(-14, -6) / full, 3);
        Assert.Equal(0, LoudnessAt(0, -80));
        Assert.False(mixer.SetVolume("none", 0));
    }

    [Fact]
    public async Task Effects_overlap_and_never_exceed_full_scale_or_click()
    {
        using var output = new ManualOutput();
        var mixer = new Mixer(output, clock);
        mixer.AddGroup("effects");
        var clip = mixer.Clip(Path.Combine(Folder, "prize.ogg"));
        await mixer.Preload(clip);
        var source = new SoundSource(mixer, "effects");

        source.PlayOneShot(clip);
        var one = Loudness(output.Play(Mixer.Rate / 2));
        output.Play(Mixer.Rate * 3);
        for (var i = 0; i < 12; i++)
            source.PlayOneShot(clip);
        var many = output.Play(Mixer.Rate / 2);
        Assert.True(Loudness(many) > one * 1.5);
        Assert.True(many.Max(Math.Abs) <= 0.98);

        output.Play(Mixer.Rate * 3);
        source.Clip = clip;
        source.Play();
        var before = output.Play(Mixer.Rate / 2);
        source.Stop();
        var after = output.Play(Mixer.Rate / 10);
        Assert.True(MaxStep([before[^2], .. after]) <= MaxStep(before) + 0.01);
    }

    [Fact]
    public async Task A_scheduled_sound_begins_on_time_and_a_pause_stops_the_mixers_time()
    {
        using var output = new ManualOutput();
        var mixer = new Mixer(output, clock);
        mixer.AddGroup("music");
        var clip = mixer.Clip(Path.Combine(Folder, "mm0.ogg"));
        await mixer.Preload(clip);

        int FirstAudibleFrame(float[] samples) => Array.FindIndex(samples, static s => Math.Abs(s) > 1e-5) / 2;
        var source = new SoundSource(mixer, "music") { Clip = clip };
        source.Play();
        var leadingSilence = FirstAudibleFrame(output.Play(Mixer.Rate));

        source.PlayAt(mixer.Time + 0.5);
        output.Play(Mixer.Rate / 4);
        mixer.IsPaused = true;
        var timeAtPause = mixer.Time;
        output.Play(Mixer.Rate);
        Assert.Equal(timeAtPause, mixer.Time);
        mixer.IsPaused = false;
        Assert.InRange(
            FirstAudibleFrame(output.Play(Mixer.Rate)) - leadingSilence,
            Mixer.Rate / 4 - PlayingClip.Block,
            Mixer.Rate / 4 + PlayingClip.Block);
    }

    [Fact]
    public void Without_a_sound_device_sounds_still_advance_with_time()
    {
        using var mixer = new Mixer(new SilentOutput(), clock);
        mixer.AddGroup("music");
        var source = new SoundSource(mixer, "music") { Clip = mixer.Clip(Path.Combine(Folder, "draw_0.ogg")) };
        source.Play();
        clock.Advance(3.9);
        Assert.True(source.IsPlaying);
        Assert.Equal(3.9, source.Time, 3);
        clock.Advance(0.2);
        Assert.False(source.IsPlaying);

        source.Loop = true;
        source.Play();
        clock.Advance(4 * 900 + 1);
        Assert.Equal(1, source.Time, 2);

        source.Pause();
        clock.Advance(1);
        source.Resume();
        Assert.Equal(1, source.Time, 2);
    }

    [Fact]
    public async Task A_missing_or_damaged_file_is_named_in_the_log_and_plays_nothing()
    {
        using var stage = EmptyApp.Open();
        var damaged = Path.GetTempFileName();
        try
        {
            File.WriteAllBytes(damaged, File.ReadAllBytes(Path.Combine(Folder, "mm0.ogg"))[..3000]);
            using var output = new ManualOutput();
            var mixer = new Mixer(output, clock);
            mixer.AddGroup("effects");
            var source = new SoundSource(mixer, "effects");

            foreach (var path in new[] { Path.Combine(Folder, "no_such.ogg"), damaged })
            {
                Task preloading;
                using (stage.Platform.Enter())
                {
                    source.Clip = mixer.Clip(path);
                    preloading = mixer.Preload(source.Clip);
                }
                await preloading;
                source.Play();
                output.Play(Mixer.Rate);
                Assert.False(source.IsPlaying);
            }
            Assert.Contains(stage.Errors, static l => l.Contains("no_such.ogg"));
        }
        finally
        {
            File.Delete(damaged);
        }
    }

    static double Loudness(float[] samples) => Math.Sqrt(samples.Average(static s => (double)s * s));

    static float MaxStep(float[] samples) =>
        Enumerable.Range(1, samples.Length / 2 - 1).Max(i => Math.Abs(samples[i * 2] - samples[i * 2 - 2]));

    [Fact]
    public void A_sound_that_began_without_a_device_is_heard_when_a_device_appears()
    {
        using var output = new ManualOutput { IsSilent = true };
        using var mixer = new Mixer(output, clock);
        mixer.AddGroup("music");
        new SoundSource(mixer, "music") { Clip = mixer.Clip(Path.Combine(Folder, "draw_0.ogg")), Loop = true }.Play();
        clock.Advance(6);
        output.IsSilent = false;
        Assert.True(SpinWait.SpinUntil(() => Loudness(output.Play(Mixer.Rate / 10)) > .01, TimeSpan.FromSeconds(30)));
    }

    /// <summary>Requests sound only when a test calls <see cref="Play"/>.</summary>
    sealed class ManualOutput : ISoundOutput
    {
        Action<Span<float>>? fill;

        public bool IsSilent { get; set; }

        public void Start(Action<Span<float>> fill) => this.fill = fill;

        public float[] Play(int frames)
        {
            var samples = new float[frames * 2];
            for (var position = 0; position < samples.Length; position += 1000)
                fill!(samples.AsSpan(position, Math.Min(1000, samples.Length - position)));
            return samples;
        }

        public void Dispose() { }
    }
}
