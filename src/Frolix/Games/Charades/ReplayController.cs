using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Charades;

/// <summary>
/// Films a round of charades with the camera and the microphone. The players can watch, save and share the film.
/// </summary>
public sealed class ReplayController : Service
{
    static readonly string[] FilmExtensions = [".mp4", ".mov"];

    readonly Lock gate = new();
    FilmWriter? videoRecorder;
    Task<string>? finishing;
    SamplesHandler? microphoneHandler;
    RoundFilm? roundFilm;
    SKImage? cameraPicture;
    long startedAt;
    TimeSpan timeBeforePause;
    bool isPaused;

    public static ReplayController Instance => FindService<ReplayController>();

    /// <summary>Raised when a recording is complete or has failed.</summary>
    public event Action? OnFinished;

    /// <summary>Whether the computer has a camera. <see cref="FindCamera"/> checks that.</summary>
    public bool HasCamera { get; private set; }

    /// <summary>The widget that shows the camera's picture.</summary>
    public Texture? tex { get; set; }

    /// <summary>Whether the camera is on.</summary>
    public bool IsPrepared { get; private set; }

    /// <summary>The first frame of the last recording.</summary>
    public SKImage? tex_screenshot { get; private set; }

    /// <summary>The path of the last complete recording; null if there is none.</summary>
    public string? filepath { get; private set; }

    /// <summary>Whether the last recording has failed: the camera gave no picture, or the file couldn't be written.</summary>
    public bool IsLost { get; private set; }

    public bool b_recording { get; private set; }

    /// <summary>Whether the last round has a film that the players haven't saved, even if it isn't complete yet.</summary>
    public bool IsUnsaved { get; private set; }

    static TimeProvider Time => Clocks.AppTimeProvider;

    protected override void OnDestroy()
    {
        Unprepare();
        lock (gate)
            videoRecorder?.Dispose();
        // Waits for the file, because nothing may be written after the app has ended.
        if (finishing != null)
            Task.WaitAny(finishing);
        base.OnDestroy();
    }

    /// <summary>Deletes the films of the last run.</summary>
    protected override void OnStart() => DeleteVideos();

    public async Task FindCamera() => HasCamera = await Platform.Current.Camera.IsAvailable();

    /// <summary>Switches the camera on.</summary>
    public void Prepare()
    {
        if (!HasCamera)
            return;
        IsPrepared = true;
        Platform.Current.Camera.Start();
    }

    /// <summary>Switches the camera off, but keeps the last recording.</summary>
    public void Unprepare()
    {
        if (IsPrepared)
            Platform.Current.Camera.Stop();
        IsPrepared = false;
        ShowCameraPicture(null);
    }

    void ShowCameraPicture(SKImage? next)
    {
        if (tex != null)
            tex.Image = next;
        cameraPicture?.Dispose();
        cameraPicture = next;
    }

    public void StartRecording()
    {
        if (b_recording || !IsPrepared)
            return;

        b_recording = true;
        isPaused = false;
        timeBeforePause = default;
        startedAt = Time.GetTimestamp();
        roundFilm = new RoundFilm();
        filepath = null;
        IsLost = false;
        tex_screenshot?.Dispose();
        tex_screenshot = null;

        try
        {
            var name = $"charades-{Clocks.UtcNow.Ticks}.mp4";
            videoRecorder = new FilmWriter(
                Platform.Current.Files.PathOf(name),
                new FilmFormat(RoundFilm.Width, RoundFilm.Height) { SoundRate = Mixer.Rate, IsLive = Time is not ManualClock });

            var recorder = videoRecorder;
            var clock = Time;
            microphoneHandler = samples => RecordSound(recorder, clock, samples);
            Platform.Current.Microphone.Start(microphoneHandler);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The round can't be filmed: {e.Message}");
        }
    }

    /// <summary>Called on the microphone's thread.</summary>
    void RecordSound(FilmWriter recorder, TimeProvider clock, ReadOnlySpan<float> samples)
    {
        TimeSpan endTime;
        lock (gate)
        {
            if (isPaused)
                return;
            endTime = timeBeforePause + clock.GetElapsedTime(startedAt);
        }
        recorder.AddSound(samples, endTime - TimeSpan.FromSeconds((double)samples.Length / Mixer.Rate));
    }

    /// <summary>Pauses or continues the recording. The film skips the pause.</summary>
    public void PauseRecording(bool paused)
    {
        if (!b_recording || paused == isPaused)
            return;
        lock (gate)
        {
            if (paused)
                timeBeforePause += Time.GetElapsedTime(startedAt);
            isPaused = paused;
            startedAt = Time.GetTimestamp();
        }
        videoRecorder?.RealignSound();
    }

    /// <summary>Ends the recording. <see cref="OnFinished"/> is raised when its file is complete.</summary>
    public async void StopRecording()
    {
        if (!b_recording)
            return;
        b_recording = false;
        IsUnsaved = true;

        if (microphoneHandler != null)
            Platform.Current.Microphone.Stop(microphoneHandler);
        microphoneHandler = null;
        var recorder = videoRecorder;
        videoRecorder = null;
        roundFilm!.Dispose();
        roundFilm = null;

        try
        {
            if (recorder != null)
            {
                finishing = recorder.Finish();
                filepath = await finishing;
            }
        }
        catch (IOException e)
        {
            Log.Warning($"The film of the round is lost: {e.Message}");
        }

        IsLost = filepath == null;
        IsUnsaved &= !IsLost;
        if (!IsDestroyed)
            OnFinished?.Invoke();
    }

    protected override void OnStep()
    {
        if (!IsPrepared || Platform.Current.Camera.TakeFrame() is not { } taken)
            return;
        ShowCameraPicture(taken);
        if (!b_recording || isPaused)
            return;
        var pixels = roundFilm!.Paint(taken, GuessGame.Instance);
        videoRecorder?.AddFrame(pixels, timeBeforePause + Time.GetElapsedTime(startedAt));
        tex_screenshot ??= roundFilm.Snapshot();
    }

    /// <summary>Copies the film into the user's film folder.</summary>
    /// <returns>The copy's path; null if there is no film or it can't be written.</returns>
    public string? Save()
    {
        if (filepath == null)
            return null;
        var copy = Platform.Current.Albums.AddFilm($"{Albums.Timestamp}{Path.GetExtension(filepath)}", filepath);
        IsUnsaved = copy == null;
        return copy;
    }

    /// <summary>Opens the film in the system's player.</summary>
    public void PlayVideo()
    {
        if (filepath != null)
            Platform.Current.OpenAddress(new Uri(filepath).AbsoluteUri);
    }

    /// <summary>Deletes the app's own films, but not the copies that the user saved.</summary>
    public void DeleteVideos()
    {
        var files = Platform.Current.Files;
        foreach (var name in files.List())
            if (!name.Contains('/') && FilmExtensions.Contains(Path.GetExtension(name)))
            {
                Log.Info($"Deleting: {files.PathOf(name)}");
                files.Delete(name);
            }
        filepath = null;
        IsUnsaved = false;
    }
}
