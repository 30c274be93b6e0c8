using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The settings of a new window.</summary>
/// <param name="Width">The width in screen points, unless the window is full screen.</param>
/// <param name="Icon">The path of the window's icon below assets/, without its extension.</param>
public sealed record WindowOptions(string Title, int Width = 1280, int Height = 720, bool OpenGl = true, string? Icon = null);

/// <summary>
/// The native window. It runs the app's loop, sends input to the app and shows its pictures.
/// If nothing changes, nothing is drawn and the loop mostly sleeps.
/// </summary>
public sealed unsafe partial class AppWindow : IDisposable
{
    const double FrameLength = 1 / 60.0;

    /// <summary>Seconds without an event or a new picture until the screen counts as still.</summary>
    const double StillDelay = .4;

    /// <summary>Seconds without an event or a new picture until unused memory is freed.</summary>
    const double TrimDelay = 2;

    /// <summary>
    /// Seconds. A longer gap between two frames counts as sleep.
    /// After that, a server may have closed the app's connections, although they still look open.
    /// </summary>
    const double MinSleepTime = 10;

    readonly Platform platform;
    readonly SDL_Window* window;
    readonly SceneRenderer renderer = new();
    readonly ICanvasTarget target;
    readonly FreezeLog freezeLog;
    readonly uint wakeEvent;
    int pixelWidth, pixelHeight;
    float pointsWidth, pointsHeight;
    bool isClosed, hasShownFrame, isInFrame, isMemoryTrimmed;
    double lastActivityAt;
    double lastFrameAt = double.PositiveInfinity;

    /// <summary>
    /// Opens the window.
    /// Throws an <see cref="InvalidOperationException"/> with a readable message if there is no display.
    /// </summary>
    public AppWindow(Platform platform, WindowOptions options)
    {
        this.platform = platform;
        MemoryTrimmer.Configure();

        SDL_SetHint("SDL_TOUCH_MOUSE_EVENTS", "0");
        // Otherwise the window would close even if ConfirmClosing returns false.
        SDL_SetHint("SDL_QUIT_ON_LAST_WINDOW_CLOSE", "0");
        SDL_SetHint("SDL_IME_IMPLEMENTED_UI", "composition");
        // If the processor draws the window, SDL would otherwise copy the whole window with OpenGL for each change,
        // which is slow without a graphics card.
        if (OperatingSystem.IsLinux())
            SDL_SetHint("SDL_FRAMEBUFFER_ACCELERATION", "0");
        // Otherwise the desktop stops compositing while the app is open, and moving pictures tear.
        SDL_SetHint("SDL_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR", "0");
        // A click that brings the window to the front also counts as a click in the app.
        // Otherwise, with two windows side by side, every other click would be lost.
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
        // The timer then logs for this app, although it runs on another thread.
        using var _ = platform.Enter();
        freezeLog = new(platform.Clock);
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

    /// <summary>
    /// The window's size: the requested one, multiplied by the system's scale, but not larger than the screen.
    /// </summary>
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

    /// <summary>
    /// Small Linux systems don't define these folders.
    /// They are then in the home folder, because the app's own folder is hidden.
    /// </summary>
    static string UserFolder(SDL_Folder folder, string name) =>
        SDL_GetUserFolder(folder)
        ?? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), name);

    /// <summary>Called after each drawn frame, with the seconds that it took.</summary>
    public Action<double>? Drawn { get; set; }

    /// <summary>
    /// Called after each frame, drawn or not, with the seconds that it took.
    /// The app can't react to input during this time.
    /// </summary>
    public Action<double>? FrameFinished { get; set; }

    /// <summary>Called once, when the first picture is on the screen.</summary>
    public Action? FirstFrameShown { get; set; }

    /// <summary>
    /// Called when the user closes the window.
    /// False keeps the window open. If the system ends the app, the window closes without this call, except on a Mac.
    /// </summary>
    public Func<bool>? ConfirmClosing { get; set; }

    public bool FullScreen
    {
        get => (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0;
        set => SDL_SetWindowFullscreen(window, value);
    }

    public void Close() => isClosed = true;

    /// <summary>Runs the app's loop until the window is closed.</summary>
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

    /// <summary>Runs one frame, and draws a new picture if something has changed.</summary>
    (bool Drew, double Took) RunFrame()
    {
        isInFrame = true;
        DetectSleep();
        freezeLog.BeginFrame();

        var begin = platform.Clock.RealTime;
        platform.RunFrame();
        var drew = DrawFrame();
        platform.Prerenderer.Step(isStill: !drew && begin - lastActivityAt > StillDelay);
        var took = platform.Clock.RealTime - begin;

        freezeLog.EndFrame();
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

    /// <summary>
    /// Reports sleep after a long gap between two frames, because desktop systems don't announce it.
    /// The loop itself never waits for more than a second.
    /// </summary>
    void DetectSleep()
    {
        var now = platform.Clock.RealTime;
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

        // A still scene also runs, because it may have timers. But the longer nothing happens, the fewer frames it gets.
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

        // An event counts as activity, because its effect may only be visible some frames later.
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
        freezeLog.Dispose();
        RemoveEventWatch();
        platform.Woken -= Wake;
        platform.Input.TextTargetChanged -= UpdateTextInput;
        target.Dispose();
        SDL_DestroyWindow(window);
        // Only the video system, because sound and camera may still be in use.
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }
}
