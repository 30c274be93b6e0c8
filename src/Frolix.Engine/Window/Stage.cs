using System.Collections.Concurrent;
using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>An app that can run in a window or on a <see cref="Stage"/>.</summary>
public interface IApp
{
    /// <summary>Builds the app in the current <see cref="Platform"/>. Called once, before the first frame.</summary>
    void Start(StartOptions options);
}

/// <summary>The options for starting an app.</summary>
public sealed record StartOptions
{
    /// <summary>The name of a sample that opens instead of the title screen.</summary>
    public string? Sample { get; init; }

    /// <summary>The language of the interface. Null for the saved one, or else the system's.</summary>
    public string? Language { get; init; }

    /// <summary>The region, which decides about words and wording. Null for the saved one, or else the system's.</summary>
    public string? Region { get; init; }

    /// <summary>The network for rooms. Null for the real one. The engine only passes it on.</summary>
    public object? Network { get; init; }

    /// <summary>
    /// Seconds until an app that is still loading shows its progress.
    /// Infinite for an app that is ready when its Start returns.
    /// </summary>
    public double LoadingScreenDelay { get; init; } = double.PositiveInfinity;
}

/// <summary>
/// Runs an app without a window, for tests and samples. The processor draws the pictures,
/// there is no sound by default, and time only passes when <see cref="Run(double)"/> or the caller advances the clock.
/// A tap reaches the topmost widget, so a covered button can't be pressed.
/// </summary>
public sealed class Stage : IDisposable
{
    const double FrameLength = 1 / 60.0;

    readonly SceneRenderer renderer = new();
    readonly ConcurrentQueue<string> errors = [];
    readonly string? temporaryFolder;
    SKSurface surface;

    /// <param name="clock">A clock that several stages may share. Null for a new one.</param>
    /// <param name="folder">The folder for the app's data. Null for a temporary one, which is deleted at the end.</param>
    /// <param name="sound">The output for sound. Null for silence.</param>
    public Stage(
        IApp app, StartOptions? options = null,
        int width = 1280, int height = 720,
        ManualClock? clock = null, string? folder = null, ISoundOutput? sound = null)
    {
        Clock = clock ?? new ManualClock();
        if (folder == null)
            folder = temporaryFolder = Directory.CreateTempSubdirectory("frolix-").FullName;
        Platform = new Platform(Clock, folder, sound);
        Platform.Logged += (level, text) =>
        {
            if (level == LogLevel.Error)
                errors.Enqueue(text);
        };

        surface = SKSurface.Create(new SKImageInfo(width, height));
        using var _ = Platform.Enter();
        Scene.Resize(Scene.Height * width / height);
        app.Start(options ?? new StartOptions());
    }

    /// <summary>The errors that the app has logged.</summary>
    public IEnumerable<string> Errors => errors;

    public Platform Platform { get; }
    public ManualClock Clock { get; }
    public Scene Scene => Platform.Scene;

    /// <summary>Runs one frame without advancing the clock.</summary>
    public void RunFrame() => Platform.RunFrame();

    /// <summary>Runs the app for this many seconds, frame by frame.</summary>
    public void Run(double seconds) => Run(seconds, this);

    /// <summary>Runs several stages at the same time. They must share one clock.</summary>
    public static void Run(double seconds, params ReadOnlySpan<Stage> stages)
    {
        var frames = Math.Max(1, (int)Math.Round(seconds / FrameLength));
        for (var i = 0; i < frames; i++)
        {
            stages[0].Clock.Advance(FrameLength);
            foreach (var stage in stages)
                stage.RunFrame();
        }
    }

    /// <summary>Runs the app until the condition is true. False if this takes too long.</summary>
    public bool RunUntil(Func<bool> condition, double maxSeconds = 10)
    {
        for (var elapsed = 0.0; elapsed < maxSeconds; elapsed += FrameLength)
        {
            using (Platform.Enter())
                if (condition())
                    return true;
            Run(FrameLength);
        }
        return false;
    }

    /// <summary>Taps a point of the scene and runs the frames that handle the tap.</summary>
    public void Tap(Vector2 position)
    {
        Platform.Input.PointerMoved(position);
        Platform.Input.PointerDown(position);
        Run(FrameLength);
        Platform.Input.PointerUp(position);
        Run(FrameLength);
    }

    /// <summary>Taps the middle of a widget. Throws an exception if something covers it.</summary>
    public void Tap(Widget widget) => Tap(widget, widget);

    /// <param name="part">The widget whose middle is tapped: this widget or a descendant.</param>
    void Tap(Widget widget, Widget part)
    {
        using (Platform.Enter())
        {
            Scene.Layout();
            if (!widget.IsActive)
                throw new InvalidOperationException($"{widget} is not active.");
            var top = InputState.Find(Scene, part.WorldPosition);
            for (SceneObject? o = top; o != widget; o = o.Parent)
                if (o == null)
                    throw new InvalidOperationException($"{widget} can't be touched: {top?.ToString() ?? "nothing"} is there.");
        }
        Tap(part.WorldPosition);
    }

    /// <summary>Taps the widget with this name, text or text key.</summary>
    public void Tap(string text)
    {
        var widget = FindWidget(text)
            ?? throw new InvalidOperationException($"Nothing shows \"{text}\". There is: {string.Join(" | ", Texts())}");
        Tap(TouchableAround(widget), widget);
    }

    /// <summary>
    /// The touchable widget with this name, text or text key. If several widgets have it, the last drawn widget is returned.
    /// </summary>
    public Widget? Find(string text) => FindWidget(text) is { } widget ? TouchableAround(widget) : null;

    Widget? FindWidget(string text)
    {
        using var _ = Platform.Enter();
        return Scene.Root.ActiveTree().OfType<Widget>()
            .LastOrDefault(w => w.Name == text || w is Label label && (label.Text == text || label.Key == text));
    }

    static Widget TouchableAround(Widget widget)
    {
        for (SceneObject? o = widget; o != null; o = o.Parent)
            if (o is Widget { Touchable: true } touchable)
                return touchable;
        return widget;
    }

    /// <summary>All texts that can be read now. Texts below a touchable widget, such as a dialog, are left out.</summary>
    public IReadOnlyList<string> Texts() => VisibleTexts(static _ => true);

    public bool Shows(string text) => VisibleTexts(shown => shown == text).Count > 0;

    List<string> VisibleTexts(Func<string, bool> isWanted)
    {
        using var _ = Platform.Enter();
        Scene.Layout();
        var drawn = Scene.Root.ActiveTree();
        var visibleLabels = drawn.OfType<Label>().Where(l => l.Text.Length > 0 && isWanted(l.Text) && !IsCovered(l));
        return [.. visibleLabels.Select(l => l.Text)];

        bool IsCovered(Label label) =>
            InputState.Find(Scene, label.WorldPosition) is { } top && drawn.IndexOf(top) > drawn.IndexOf(label);
    }

    /// <summary>The file names of all sounds that are playing.</summary>
    public IReadOnlyList<string> PlayingSounds()
    {
        using var _ = Platform.Enter();
        return Platform.Mixer.PlayingSounds;
    }

    public void Press(Key key, bool shift = false, bool control = false)
    {
        Platform.Input.KeyDown(new KeyPress(key, shift, control));
        Run(FrameLength);
        Platform.Input.KeyUp(key);
    }

    public void Type(string text)
    {
        Platform.Input.TextTyped(text);
        Run(FrameLength);
    }

    /// <summary>Presses at one point, moves to another in steps and releases there.</summary>
    public void Drag(Vector2 from, Vector2 to, double seconds = .3)
    {
        Platform.Input.PointerMoved(from);
        Platform.Input.PointerDown(from);
        Run(FrameLength);

        var steps = Math.Max(2, (int)(seconds / FrameLength));
        for (var i = 1; i <= steps; i++)
        {
            Platform.Input.PointerMoved(Vector2.Lerp(from, to, i / (float)steps));
            Run(FrameLength);
        }

        Platform.Input.PointerUp(to);
        Run(FrameLength);
    }

    /// <summary>Changes the size in pixels.</summary>
    public void Resize(int width, int height)
    {
        surface.Dispose();
        surface = SKSurface.Create(new SKImageInfo(width, height));
        using var _ = Platform.Enter();
        Scene.Resize(Scene.Height * width / height);
        Scene.DamageAll();
    }

    /// <summary>The current picture of the screen.</summary>
    public SKImage Picture()
    {
        using var _ = Platform.Enter();
        var size = surface.Canvas.DeviceClipBounds;
        renderer.Draw(Scene, surface.Canvas, size.Width, size.Height);
        return surface.Snapshot();
    }

    public void SavePicture(string path)
    {
        using var picture = Picture();
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        using var file = File.Create(path);
        png.SaveTo(file);
    }

    public void Dispose()
    {
        Platform.Dispose();
        surface.Dispose();
        if (temporaryFolder != null)
            Directory.Delete(temporaryFolder, recursive: true);
    }
}
