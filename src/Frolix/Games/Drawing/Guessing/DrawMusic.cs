using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// The music of time attack, put together from eight clips of one length so that it ends with the drawer's time: four that
/// go round, and four that lead to the end. It stands still while the drawer's clock does.
/// </summary>
sealed class DrawMusic
{
    const int ClipCount = 8, ClosingClipCount = 4;

    /// <summary>Seconds from planning to the first clip, and for which there are always clips ahead.</summary>
    const double StartDelay = .5, PlanAheadTime = 2;

    /// <summary>How fast the volume changes, a second.</summary>
    const float clipRollOff = 2;

    readonly Mixer mixer;
    readonly List<(SoundSource Source, double Start)> plannedClips = [];
    float pitch = 1;
    double? pausedAt;

    /// <summary>Seconds that the drawer had at the last look.</summary>
    double lastSecondsLeft;

    public DrawMusic(Mixer mixer)
    {
        this.mixer = mixer;
        audioClips =
        [
            .. Enumerable.Range(0, ClipCount).Select(i => new SoundSource(mixer, "group_draw")
            {
                Clip = AudioSet.getBGM($"draw_{i}"),
                Volume = 0,
            }),
        ];
    }

    internal IReadOnlyList<SoundSource> audioClips { get; }

    /// <summary>When the last planned clip ends, on the mixer's clock.</summary>
    double clipEndTime;

    double ClipLength => audioClips[0].Clip?.Length ?? 0;

    /// <summary>Ends it at once.</summary>
    public void Stop()
    {
        foreach (var source in audioClips)
        {
            source.Stop();
            source.Volume = 0;
        }
        plannedClips.Clear();
        pausedAt = null;
    }

    /// <summary>Called every frame.</summary>
    /// <param name="secondsLeft">Seconds that the drawer has; null while there is no such music.</param>
    public void Update(double? secondsLeft, bool isPaused, float volume, float delta)
    {
        // Somebody else draws, and the last one's music may still be fading.
        if (secondsLeft > lastSecondsLeft + 1)
            Stop();
        lastSecondsLeft = secondsLeft ?? double.NegativeInfinity;

        var targetVolume = secondsLeft == null ? 0 : volume;
        foreach (var source in audioClips)
            source.Volume += (targetVolume - source.Volume) * Math.Min(1, clipRollOff * delta);
        if (secondsLeft == null)
        {
            // What is held can't fade.
            if (plannedClips.Count > 0 && (pausedAt != null || audioClips[0].Volume < .01f))
                Stop();
            return;
        }

        SetPaused(isPaused);
        if (isPaused)
            return;
        if (plannedClips.Count == 0)
            Start(secondsLeft.Value);
        else
            PlanClips(secondsLeft.Value);
    }

    /// <summary>Speeds up just enough for a whole number of clips to fill the time.</summary>
    void Start(double secondsLeft)
    {
        var playTime = secondsLeft - StartDelay;
        // For less than half a clip it would have to run too fast.
        if (playTime < ClipLength / 2)
            return;
        var count = Math.Ceiling(playTime / ClipLength);
        pitch = (float)Math.Max(1, ClipLength * count / playTime);
        clipEndTime = mixer.Time + StartDelay;
        PlanClips(secondsLeft);
    }

    /// <summary>Plans the next clips in time.</summary>
    void PlanClips(double secondsLeft)
    {
        var length = ClipLength / pitch;
        while (clipEndTime < mixer.Time + PlanAheadTime)
        {
            var clipsLeft = (int)Math.Round((secondsLeft - (clipEndTime - mixer.Time)) / length);
            if (clipsLeft <= 0)
                return;

            var source = audioClips[ClipIndexFor(clipsLeft - 1)];
            source.Pitch = pitch;
            source.PlayAt(clipEndTime);
            plannedClips.RemoveAll(clip => clip.Source == source);
            plannedClips.Add((source, clipEndTime));
            clipEndTime += length;
        }
    }

    /// <summary>The clip after which so many others follow.</summary>
    static int ClipIndexFor(int clipsAfter) => clipsAfter < ClosingClipCount ? ClipCount - 1 - clipsAfter : ClosingClipCount - 1 - (clipsAfter - ClosingClipCount) % ClosingClipCount;

    /// <summary>A clip that sounds is held where it is; one that is due begins later.</summary>
    void SetPaused(bool isPaused)
    {
        if (isPaused == (pausedAt != null))
            return;
        var now = mixer.Time;
        if (isPaused)
        {
            pausedAt = now;
            foreach (var (source, start) in plannedClips)
            {
                if (start <= now)
                    source.Pause();
                else
                    source.Stop();
            }
            return;
        }

        var pauseStart = pausedAt!.Value;
        var pauseTime = now - pauseStart;
        pausedAt = null;
        clipEndTime += pauseTime;
        for (var i = 0; i < plannedClips.Count; i++)
        {
            var (source, start) = plannedClips[i];
            plannedClips[i] = (source, start + pauseTime);
            if (start <= pauseStart)
                source.Resume();
            else
                source.PlayAt(start + pauseTime);
        }
    }
}
