using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// The music of time attack.
/// It consists of eight clips of equal length: four that repeat, and four that lead to the end.
/// They are planned so that the music ends when the drawer's time is up. It pauses with the drawer's clock.
/// </summary>
sealed class DrawMusic
{
    const int ClipCount = 8, ClosingClipCount = 4;

    /// <summary>Seconds before the first clip starts.</summary>
    const double StartDelay = .5;

    /// <summary>For how many seconds clips are planned in advance.</summary>
    const double PlanAheadTime = 2;

    /// <summary>How fast the volume approaches its target, per second.</summary>
    const float clipRollOff = 2;

    readonly Mixer mixer;
    readonly List<(SoundSource Source, double Start)> plannedClips = [];
    float pitch = 1;
    double? pausedAt;

    /// <summary>The drawer's remaining seconds at the last update.</summary>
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

    /// <summary>When the last planned clip ends, in the mixer's time.</summary>
    double clipEndTime;

    double ClipLength => audioClips[0].Clip?.Length ?? 0;

    /// <summary>Stops the music at once.</summary>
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

    /// <summary>Call this every frame.</summary>
    /// <param name="secondsLeft">The drawer's remaining seconds; null if this music shouldn't play.</param>
    public void Update(double? secondsLeft, bool isPaused, float volume, float delta)
    {
        // Another player draws now, and the previous music may still be fading out.
        if (secondsLeft > lastSecondsLeft + 1)
            Stop();
        lastSecondsLeft = secondsLeft ?? double.NegativeInfinity;

        var targetVolume = secondsLeft == null ? 0 : volume;
        foreach (var source in audioClips)
            source.Volume += (targetVolume - source.Volume) * Math.Min(1, clipRollOff * delta);
        if (secondsLeft == null)
        {
            // Paused clips can't fade out.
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

    /// <summary>Speeds the clips up just enough for a whole number of them to fill the time.</summary>
    void Start(double secondsLeft)
    {
        var playTime = secondsLeft - StartDelay;
        // For less than half a clip, the music would have to play too fast.
        if (playTime < ClipLength / 2)
            return;
        var clipsLeft = Math.Ceiling(playTime / ClipLength);
        pitch = (float)Math.Max(1, ClipLength * clipsLeft / playTime);
        clipEndTime = mixer.Time + StartDelay;
        PlanClips(secondsLeft);
    }

    /// <summary>Plans the next clips before they are due.</summary>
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

    /// <summary>The index of the clip that is followed by this many clips.</summary>
    static int ClipIndexFor(int clipsAfter) => clipsAfter < ClosingClipCount
        ? ClipCount - 1 - clipsAfter
        : ClosingClipCount - 1 - (clipsAfter - ClosingClipCount) % ClosingClipCount;

    /// <summary>After a pause, a clip that was playing continues at the same place, and planned clips start later.</summary>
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
