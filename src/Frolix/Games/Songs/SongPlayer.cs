using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Songs;

public enum SongState
{
    Unstarted, Ended, Playing, Paused, Buffering, Queued, Unknown,
}

/// <summary>
/// Plays the clips of the song quiz, from the app or from the players' own files. If a clip is missing,
/// the time runs anyway, so that a player can hum the song. <see cref="VideoBox"/> shows the film.
/// </summary>
public sealed class SongPlayer : Service
{
    /// <summary>How many seconds of a player's own file can be played.</summary>
    const double ExcerptTime = 60;
    const int FilmWidth = 1024, FilmHeight = 512;

    SoundSource source = null!;
    float startPosition, excerptStart;
    FfmpegFilm? film;
    double startedAt;

    public static SongPlayer Instance => FindService<SongPlayer>();

    public event Action<SongState>? OnChangeState;

    /// <summary>Seconds into the clip.</summary>
    public float time { get; private set; }

    /// <summary>0 to 1.</summary>
    public float volume { get; private set; } = 1;

    public SongState state
    {
        get;
        private set
        {
            if (field == value)
                return;
            field = value;
            OnChangeState?.Invoke(value);
        }
    }

    /// <summary>Whether there is no playable clip for the current song.</summary>
    public bool IsMissing { get; private set; }

    /// <summary>Whether the film or record is hidden.</summary>
    public bool IsHidden { get; private set; } = true;

    protected override void OnCreate()
    {
        base.OnCreate();
        source = new SoundSource(Platform.Current.Mixer, "song");
    }

    protected override void OnDestroy()
    {
        StopVideo();
        base.OnDestroy();
    }

    public void HidePlayer(bool hidden) => IsHidden = hidden;

    /// <param name="id">The clip's id from its link; null if the link has none.</param>
    /// <param name="from">The position in the clip at which it starts. Seconds.</param>
    public void PlayVideo(string? id, float from)
    {
        StopVideo();
        startPosition = time = from;

        var file = id == null ? null : SongFiles.Find(id);
        // Only the part that is played is decoded from a player's own file.
        excerptStart = file is { IsOwn: true } ? from : 0;
        var clip = file is not { } found ? null
            : found.IsOwn ? Mixer.CreateExcerpt(found.Path, from, ExcerptTime)
            : Platform.Current.Mixer.Clip(found.Path);
        // A damaged file has no length.
        IsMissing = clip == null || clip.Length <= from - excerptStart;
        if (!IsMissing)
        {
            source.Clip = clip;
            source.Play();
            source.Time = from - excerptStart;
            if (file!.Value.IsOwn)
                film = FfmpegFilm.Open(file.Value.Path, from, FilmWidth, FilmHeight);
        }

        startedAt = Clocks.UnscaledTime;
        state = SongState.Playing;
    }

    /// <summary>The film's next frame, which the caller must dispose. Null if there is none.</summary>
    public SKImage? TakePicture() => film?.TakeFrame(time);

    public void PauseVideo()
    {
        if (state != SongState.Playing)
            return;
        source.Pause();
        startPosition = time;
        state = SongState.Paused;
    }

    public void ResumeVideo()
    {
        if (state != SongState.Paused)
            return;
        source.Resume();
        startedAt = Clocks.UnscaledTime;
        state = SongState.Playing;
    }

    public void StopVideo()
    {
        source.Stop();
        source.Clip = null;
        film?.Dispose();
        film = null;
        time = 0;
        IsMissing = false;
        state = SongState.Unstarted;
    }

    public void SetVolume(float value) => source.Volume = volume = Math.Clamp(value, 0, 1);

    protected override void OnStep()
    {
        if (state != SongState.Playing)
            return;
        if (IsMissing)
            time = startPosition + (float)(Clocks.UnscaledTime - startedAt);
        else if (source.IsPlaying)
            time = excerptStart + (float)source.Time;
        else
            state = SongState.Ended;
    }
}
