using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>What a window is opened with.</summary>
/// <param name="Width">Size in screen points, when it is not full screen.</param>
/// <param name="Icon">A picture under assets/, without ending, by which the system shows the window.</param>
public sealed record WindowOptions(string Title, int Width = 1280, int Height = 720, bool OpenGl = true, string? Icon = null);

/// <summary>
/// The native window: opens, feeds input to the app, runs its loop and shows its pictures.
/// When nothing changes, nothing is drawn and the loop mostly sleeps.
/// </summary>
public sealed unsafe partial class AppWindow : IDisposable
{
    const double FrameLength = 1 / 60.0;

    /// <summary>Seconds without an event or a new picture after which nothing is thought to move.</summary>
    const double StillDelay = .4;

    /// <summary>Seconds after which there is time to tidy up.</summary>
    const double TrimDelay = 2;

    /// <summary>
    /// After a longer one a server may have given up the app's connections, which look whole until something comes through them.
    /// </summary>
    static readonly TimeSpan MinSleepTime = TimeSpan.FromSeconds(10);

    readonly Platform platform;
    readonly SDL_Window* window;
    readonly SceneRenderer renderer = new();
    readonly ICanvasTarget target;
    readonly uint wakeEvent;
    int pixelWidth, pixelHeight;
    float pointsWidth, pointsHeight;
    bool isClosed, hasShownFrame, isInFrame, isMemoryTrimmed;
    double lastActivityAt;
    DateTimeOffset lastFrameAt = DateTimeOffset.MaxValue;

    /// <summary>Opens the window. Throws <see cref="InvalidOperationException"/> with a clear sentence when there is no display.</summary>
    public AppWindow(Platform platform, WindowOptions options)
    {
        this.platform = platform;
        MemoryTrimmer.Configure();

        SDL_SetHint("SDL_TOUCH_MOUSE_EVENTS", "0");
        // Else the window would close in spite of what Closing answers.
        SDL_SetHint("SDL_QUIT_ON_LAST_WINDOW_CLOSE", "0");
        SDL_SetHint("SDL_IME_IMPLEMENTED_UI", "composition");
        // Else a window drawn on by the processor is copied whole by OpenGL, again on the processor, for every change.
        if (OperatingSystem.IsLinux())
            SDL_SetHint("SDL_FRAMEBUFFER_ACCELERATION", "0");
        // Else the whole desktop stops composing while Frolix is open, and movement tears.
        SDL_SetHint("SDL_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR", "0");
        // A click that brings the window to the front counts, too:
        // with two windows side by side, every other click would be lost.
        SDL_SetHint("SDL_MOUSE_FOCUS_CLICKTHROUGH", "1");
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new InvalidOperationException($"Frolix needs a display, and none could be opened ({SDL_GetError()}).");

        var (width, height) = InitialSizeFor(options);
        var flags = SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        if (options.OpenGl)
            window = GlTarget.OpenWindow(options.Title, width, height, flags);
        var gl = window != null ? GlTarget.TryCreate(window) : null;
        if (gl == null)
        {
            if (options.OpenGl)
                Log.Info("No graphics card here; drawing on the processor instead.");
            if (window != null)
                SDL_DestroyWindow(window);
            window = SDL_CreateWindow(options.Title, width, height, flags);
            if (window == null)
                throw new InvalidOperationException($"No window could be opened ({SDL_GetError()}).");
        }
        target = gl ?? (ICanvasTarget)new ProcessorTarget(window);

        SDL_SetWindowMinimumSize(window, 640, 400);
        if (options.Icon != null && VectorArt.Get(options.Icon) is { } icon)
            SetIcon(icon);

        wakeEvent = SDL_RegisterEvents(1);
        platform.Woken += Wake;
        platform.Input.TextTargetChanged += UpdateTextInput;
        platform.Input.HasKeyboard = static () => SDL_HasKeyboard();
        platform.Clipboard = new SystemClipboard();
        platform.FileDialogs = new SdlFileDialogs(window);
        platform.Albums = new Albums(
            UserFolder(SDL_Folder.SDL_FOLDER_PICTURES, "Pictures"),
            UserFolder(SDL_Folder.SDL_FOLDER_VIDEOS, "Videos"));
        platform.Camera = new SdlCamera();
        platform.Microphone = new SdlMicrophone();
        platform.Motion = new SdlMotion();
        platform.TryOpenInBrowser = static address => SDL_OpenURL(address);
        platform.Quit = Close;
        platform.BringToFront = () => SDL_RaiseWindow(window);
        platform.PreferredLanguages = ReadLanguages();

        UpdateSize();
        AddEventWatch();
    }

    void SetIcon(VectorArt art)
    {
        const int size = 128;
        using var picture = new SKBitmap(new SKImageInfo(size, size, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        using (var canvas = new SKCanvas(picture))
        {
            canvas.Scale(size / art.ViewBox.Width, size / art.ViewBox.Height);
            canvas.Translate(-art.ViewBox.Left, -art.ViewBox.Top);
            canvas.DrawPicture(art.Picture);
        }

        var surface = SDL_CreateSurfaceFrom(
            size, size, SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888,
            picture.GetPixels(), picture.RowBytes);
        SDL_SetWindowIcon(window, surface);
        SDL_DestroySurface(surface);
    }

    /// <summary>The window's size where the system counts pixels: as large as its scale asks for, and within the screen.</summary>
    static (int Width, int Height) InitialSizeFor(WindowOptions options)
    {
        var display = SDL_GetPrimaryDisplay();
        SDL_Rect usableArea;
        var scale = SDL_GetDisplayContentScale(display);
        if (scale <= 0 || !SDL_GetDisplayUsableBounds(display, &usableArea))
            return (options.Width, options.Height);

        const int titleBarHeight = 40;
        var maxScale = Math.Min(usableArea.w / (float)options.Width, (usableArea.h - titleBarHeight * scale) / options.Height);
        if (maxScale <= 0)
            return (options.Width, options.Height);
        var factor = Math.Min(scale, maxScale);
        return ((int)(options.Width * factor), (int)(options.Height * factor));
    }

    /// <summary>A small system names none; the profile's own folder would be a hidden one.</summary>
    static string UserFolder(SDL_Folder folder, string name) =>
        SDL_GetUserFolder(folder)
        ?? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), name);

    /// <summary>Called with the seconds that each drawn frame took to make.</summary>
    public Action<double>? Drawn { get; set; }

    /// <summary>
    /// Called with the seconds for which each turn of the loop was busy, whether it drew or not: so long an answer can be late.
    /// </summary>
    public Action<double>? FrameFinished { get; set; }

    /// <summary>Called once, when the first picture is on the screen.</summary>
    public Action? FirstFrameShown { get; set; }

    /// <summary>
    /// Asked when the user closes the window; false keeps it open.
    /// Except on a Mac, the system isn't kept waiting when it ends the app.
    /// </summary>
    public Func<bool>? ConfirmClosing { get; set; }

    public bool FullScreen
    {
        get => (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0;
        set => SDL_SetWindowFullscreen(window, value);
    }

    public void Close() => isClosed = true;

    /// <summary>Runs the loop until the window is closed.</summary>
    public void Run()
    {
        while (!isClosed)
        {
            UpdateScreenSaver();
            ReadEvents();
            var (drew, took) = RunFrame();
            WaitForNextFrame(drew, FrameLength - took);
        }
    }

    /// <summary>One frame, and a new picture where something has changed.</summary>
    (bool Drew, double Took) RunFrame()
    {
        isInFrame = true;
        DetectSleep();

        var begin = platform.Clock.RealTime;
        platform.RunFrame();
        var drew = DrawFrame();
        platform.Prerenderer.Step(isStill: !drew && begin - lastActivityAt > StillDelay);
        var took = platform.Clock.RealTime - begin;

        FrameFinished?.Invoke(took);
        if (drew)
        {
            lastActivityAt = begin;
            Drawn?.Invoke(took);
            if (!hasShownFrame)
            {
                hasShownFrame = true;
                FirstFrameShown?.Invoke();
                Precompiler.Start();
            }
        }
        isInFrame = false;
        return (drew, took);
    }

    /// <summary>The loop never rests for long, so a gap means that the machine has slept. Nobody says so before.</summary>
    void DetectSleep()
    {
        var now = platform.Clock.TimeProvider.GetUtcNow();
        if (now - lastFrameAt > MinSleepTime)
        {
            platform.ReportSleep(true);
            platform.ReportSleep(false);
        }
        lastFrameAt = now;
    }

    void UpdateScreenSaver()
    {
        if (SDL_ScreenSaverEnabled() != platform.KeepsScreenOn)
            return;
        if (platform.KeepsScreenOn)
            SDL_DisableScreenSaver();
        else
            SDL_EnableScreenSaver();
    }

    bool DrawFrame()
    {
        using var _ = platform.Enter();
        if (!platform.Scene.IsChanged)
            return false;
        if (!renderer.Draw(platform.Scene, target.Canvas, pixelWidth, pixelHeight))
            return false;
        target.Present(renderer.ChangedAreas);
        return true;
    }

    void WaitForNextFrame(bool drew, double remainingTime)
    {
        if (drew)
        {
            isMemoryTrimmed = false;
            if (remainingTime > 0)
                SDL_DelayPrecise((ulong)(remainingTime * 1e9));
            return;
        }

        // A quiet scene is still stepped, for its timers, but less often the longer nothing has happened.
        var quietTime = platform.Clock.RealTime - lastActivityAt;
        if (quietTime > TrimDelay)
            TrimMemory();
        using var _ = platform.Enter();
        var waitTime = !platform.IsBusy ? 1
            : quietTime < .5 ? remainingTime
            : platform.Input.IsUnattended ? 1 / 10.0
            : quietTime < 5 ? 1 / 40.0
            : 1 / 20.0;
        if (platform.Prerenderer.IsBusy || platform.Scene.IsChanged)
            waitTime = Math.Min(waitTime, remainingTime);
        waitTime = Math.Min(waitTime, platform.Clock.NextDelayEndsAt - platform.Clock.RealTime);

        // What somebody does, here or in a room, may take a few frames to show.
        if (waitTime > 0 && TryReadEvent(null, Math.Max(1, (int)(waitTime * 1000))))
            lastActivityAt = platform.Clock.RealTime;
    }

    void TrimMemory()
    {
        if (isMemoryTrimmed)
            return;
        isMemoryTrimmed = true;
        _ = Task.Run(MemoryTrimmer.TrimMemory);
    }

    void UpdateSize()
    {
        int w, h, pw, ph;
        SDL_GetWindowSize(window, &w, &h);
        SDL_GetWindowSizeInPixels(window, &pw, &ph);
        if (pw <= 0 || ph <= 0 || (w, h, pw, ph) == (pointsWidth, pointsHeight, pixelWidth, pixelHeight))
            return;

        pointsWidth = w;
        pointsHeight = h;
        pixelWidth = pw;
        pixelHeight = ph;
        target.Resize(pw, ph);
        Pictures.SetMemoryLimit(pw, ph);
        platform.Prerenderer.Scale = ph / Scene.Height;

        SDL_Rect safeArea;
        var coveredEdges = SDL_GetWindowSafeArea(window, &safeArea)
            ? new Edges(safeArea.x, safeArea.y, w - safeArea.x - safeArea.w, h - safeArea.y - safeArea.h)
            : default;
        platform.Display = new((int)(160 * SDL_GetWindowDisplayScale(window)), ph, coveredEdges * ((float)ph / h));

        using var _ = platform.Enter();
        platform.Scene.Resize(Scene.Height * pw / ph);
        platform.Scene.DamageAll();
    }

    void Wake()
    {
        SDL_Event e = default;
        e.type = wakeEvent;
        SDL_PushEvent(&e);
    }

    static string[] ReadLanguages()
    {
        using var locales = SDL_GetPreferredLocales();
        if (locales == null)
            return [];
        var names = new string[locales.Count];
        for (var i = 0; i < names.Length; i++)
            names[i] = $"{PtrToStringUTF8(locales[i].language)}-{PtrToStringUTF8(locales[i].country)}".TrimEnd('-');
        return names;
    }

    public void Dispose()
    {
        RemoveEventWatch();
        platform.Woken -= Wake;
        platform.Input.TextTargetChanged -= UpdateTextInput;
        target.Dispose();
        SDL_DestroyWindow(window);
        // Sound and camera may outlive the window.
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }
}
