using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Charades;

/// <summary>Films a round of charades with the machine's camera and microphone, for the players to watch, to save and to share.</summary>
public sealed class ReplayController : Service
{
    static readonly string[] Endings = [".mp4", ".mov"];

    readonly Lock gate = new();
    FilmWriter? videoRecorder;
    Task<string>? finishing;
    Heard? microphone;
    RoundFilm? picture;
    SKImage? seen;
    long begun;
    TimeSpan before;
    bool isPaused;

    public static ReplayController Instance => The<ReplayController>();

    /// <summary>A recording is finished, or has failed.</summary>
    public event Action? OnFinished;

    /// <summary>Whether this machine has a camera. <see cref="Find"/> looks.</summary>
    public bool IsThere { get; private set; }

    /// <summary>Shows what the camera sees.</summary>
    public Texture? tex { get; set; }

    /// <summary>The camera is on.</summary>
    public bool IsPrepared { get; private set; }

    /// <summary>The first picture of the last recording.</summary>
    public SKImage? tex_screenshot { get; private set; }

    /// <summary>The last finished recording; null without one.</summary>
    public string? filepath { get; private set; }

    /// <summary>The last recording has ended without a film: the camera gave no picture, or the file could not be written.</summary>
    public bool IsLost { get; private set; }

    public bool b_recording { get; private set; }

    static TimeProvider Time => Clocks.Source;

    protected override void OnDestroy()
    {
        Unprepare();
        lock (gate)
            videoRecorder?.Dispose();
        // Nothing may be written any more once the app has ended.
        if (finishing != null)
            Task.WaitAny(finishing);
        base.OnDestroy();
    }

    /// <summary>Those of the last run.</summary>
    protected override void OnStart() => DeleteVideos();

    public async Task Find() => IsThere = await Platform.Current.Camera.Find();

    /// <summary>Switches the camera on.</summary>
    public void Prepare()
    {
        if (!IsThere)
            return;
        IsPrepared = true;
        Platform.Current.Camera.Start();
    }

    /// <summary>Switches the camera off. What was recorded stays.</summary>
    public void Unprepare()
    {
        if (IsPrepared)
            Platform.Current.Camera.Stop();
        IsPrepared = false;
        Show(null);
    }

    void Show(SKImage? next)
    {
        if (tex != null)
            tex.Image = next;
        seen?.Dispose();
        seen = next;
    }

    public void StartRecording()
    {
        if (b_recording || !IsPrepared)
            return;

        b_recording = true;
        isPaused = false;
        before = default;
        begun = Time.GetTimestamp();
        picture = new RoundFilm();
        filepath = null;
        IsLost = false;
        tex_screenshot?.Dispose();
        tex_screenshot = null;

        try
        {
            var name = $"charades-{Clocks.UtcNow.Ticks}.mp4";
            videoRecorder = new FilmWriter(
                Platform.Current.Files.PathOf(name),
                new FilmFormat(RoundFilm.Width, RoundFilm.Height) { SoundRate = Mixer.Rate, IsLive = Time is not SteppedTime });

            var recorder = videoRecorder;
            var clock = Time;
            microphone = samples => Hear(recorder, clock, samples);
            Platform.Current.Microphone.Start(microphone);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The round can't be filmed: {e.Message}");
        }
    }

    /// <summary>On the microphone's thread.</summary>
    void Hear(FilmWriter recorder, TimeProvider clock, ReadOnlySpan<float> samples)
    {
        TimeSpan at;
        lock (gate)
        {
            if (isPaused)
                return;
            at = before + clock.GetElapsedTime(begun);
        }
        recorder.Sound(samples, at - TimeSpan.FromSeconds((double)samples.Length / Mixer.Rate));
    }

    /// <summary>Leaves out what happens during a pause.</summary>
    public void PauseRecording(bool paused)
    {
        if (!b_recording || paused == isPaused)
            return;
        lock (gate)
        {
            if (paused)
                before += Time.GetElapsedTime(begun);
            isPaused = paused;
            begun = Time.GetTimestamp();
        }
        videoRecorder?.Realign();
    }

    /// <summary>Ends the recording. The file is there when <see cref="OnFinished"/> is raised.</summary>
    public async void StopRecording()
    {
        if (!b_recording)
            return;
        b_recording = false;

        if (microphone != null)
            Platform.Current.Microphone.Stop(microphone);
        microphone = null;
        var recorder = videoRecorder;
        videoRecorder = null;
        picture!.Dispose();
        picture = null;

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
        if (!IsDestroyed)
            OnFinished?.Invoke();
    }

    protected override void OnStep()
    {
        if (!IsPrepared || Platform.Current.Camera.Take() is not { } taken)
            return;
        Show(taken);
        if (!b_recording || isPaused)
            return;
        var pixels = picture!.Paint(taken, GuessGame.Instance);
        videoRecorder?.Frame(pixels, before + Time.GetElapsedTime(begun));
        tex_screenshot ??= picture.Snapshot();
    }

    /// <summary>Copies the film to where the user keeps films.</summary>
    /// <returns>Its path; null when it can't be written.</returns>
    public string? Save() =>
        filepath == null ? null : Platform.Current.Albums.AddFilm($"{Albums.Stamp}{Path.GetExtension(filepath)}", filepath);

    /// <summary>Shows the film in the system's player.</summary>
    public void PlayVideo()
    {
        if (filepath != null)
            Platform.Current.OpenAddress(new Uri(filepath).AbsoluteUri);
    }

    /// <summary>Deletes the app's own films; saved copies are elsewhere.</summary>
    public void DeleteVideos()
    {
        var files = Platform.Current.Files;
        foreach (var name in files.List())
            if (!name.Contains('/') && Endings.Contains(Path.GetExtension(name)))
            {
                Log.Info($"Deleting: {files.PathOf(name)}");
                files.Delete(name);
            }
        filepath = null;
    }
}
