using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// The music of time attack, put together from eight clips of one length so that it ends with the drawer's time: four that
/// go round, and four that lead to the end. It stands still while the drawer's clock does.
/// </summary>
sealed class DrawMusic
{
    const int Clips = 8, Closing = 4;

    /// <summary>Seconds from planning to the first clip, and for which there are always clips ahead.</summary>
    const double Lead = .5, Ahead = 2;

    /// <summary>How fast the volume changes, a second.</summary>
    const float clipRollOff = 2;

    readonly Mixer mixer;
    readonly List<(SoundSource Source, double Start)> planned = [];
    float pitch = 1;
    double? pausedAt;

    /// <summary>Seconds that the drawer had at the last look.</summary>
    double lastLeft;

    public DrawMusic(Mixer mixer)
    {
        this.mixer = mixer;
        audioClips =
        [
            .. Enumerable.Range(0, Clips).Select(i => new SoundSource(mixer, "group_draw")
            {
                Clip = AudioSet.getBGM($"draw_{i}"),
                Volume = 0,
            }),
        ];
    }

    internal IReadOnlyList<SoundSource> audioClips { get; }

    /// <summary>When the last planned clip ends, on the mixer's clock.</summary>
    double clipEndTime;

    double Length => audioClips[0].Clip?.Length ?? 0;

    /// <summary>Ends it at once.</summary>
    public void Stop()
    {
        foreach (var source in audioClips)
        {
            source.Stop();
            source.Volume = 0;
        }
        planned.Clear();
        pausedAt = null;
    }

    /// <summary>Called every frame.</summary>
    /// <param name="left">Seconds that the drawer has; null while there is no such music.</param>
    public void Update(double? left, bool isPaused, float volume, float delta)
    {
        // Somebody else draws, and the last one's music may still be fading.
        if (left > lastLeft + 1)
            Stop();
        lastLeft = left ?? double.NegativeInfinity;

        var goal = left == null ? 0 : volume;
        foreach (var source in audioClips)
            source.Volume += (goal - source.Volume) * Math.Min(1, clipRollOff * delta);
        if (left == null)
        {
            // What is held can't fade.
            if (planned.Count > 0 && (pausedAt != null || audioClips[0].Volume < .01f))
                Stop();
            return;
        }

        Hold(isPaused);
        if (isPaused)
            return;
        if (planned.Count == 0)
            Begin(left.Value);
        else
            GoOn(left.Value);
    }

    /// <summary>Speeds up just enough for a whole number of clips to fill the time.</summary>
    void Begin(double left)
    {
        var time = left - Lead;
        // For less than half a clip it would have to run too fast.
        if (time < Length / 2)
            return;
        var count = Math.Ceiling(time / Length);
        pitch = (float)Math.Max(1, Length * count / time);
        clipEndTime = mixer.Time + Lead;
        GoOn(left);
    }

    /// <summary>Plans the next clips in time.</summary>
    void GoOn(double left)
    {
        var length = Length / pitch;
        while (clipEndTime < mixer.Time + Ahead)
        {
            var count = (int)Math.Round((left - (clipEndTime - mixer.Time)) / length);
            if (count <= 0)
                return;

            var source = audioClips[ClipOf(count - 1)];
            source.Pitch = pitch;
            source.PlayAt(clipEndTime);
            planned.RemoveAll(clip => clip.Source == source);
            planned.Add((source, clipEndTime));
            clipEndTime += length;
        }
    }

    /// <summary>The clip after which so many others follow.</summary>
    static int ClipOf(int after) => after < Closing ? Clips - 1 - after : Closing - 1 - (after - Closing) % Closing;

    /// <summary>A clip that sounds is held where it is; one that is due begins later.</summary>
    void Hold(bool isPaused)
    {
        if (isPaused == (pausedAt != null))
            return;
        var now = mixer.Time;
        if (isPaused)
        {
            pausedAt = now;
            foreach (var (source, start) in planned)
            {
                if (start <= now)
                    source.Pause();
                else
                    source.Stop();
            }
            return;
        }

        var since = pausedAt!.Value;
        var passed = now - since;
        pausedAt = null;
        clipEndTime += passed;
        for (var i = 0; i < planned.Count; i++)
        {
            var (source, start) = planned[i];
            planned[i] = (source, start + passed);
            if (start <= since)
                source.Resume();
            else
                source.PlayAt(start + passed);
        }
    }
}
