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
    const double Stillness = .4;

    /// <summary>Seconds after which there is time to tidy up.</summary>
    const double Leisure = 2;

    /// <summary>
    /// After a longer one a server may have given up the app's connections, which look whole until something comes through them.
    /// </summary>
    static readonly TimeSpan LongestRest = TimeSpan.FromSeconds(10);

    readonly Platform platform;
    readonly SDL_Window* window;
    readonly SceneRenderer renderer = new();
    readonly ICanvasTarget target;
    readonly uint wakeEvent;
    int pixelWidth, pixelHeight;
    float pointsWidth, pointsHeight;
    bool closed, shown, isTurning, isTidy;
    double lastEvent;
    DateTimeOffset lastTurn = DateTimeOffset.MaxValue;

    /// <summary>Opens the window. Throws <see cref="InvalidOperationException"/> with a clear sentence when there is no display.</summary>
    public AppWindow(Platform platform, WindowOptions options)
    {
        this.platform = platform;
        LargeBlocks.GiveBack();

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

        var (width, height) = FitScreen(options);
        var flags = SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        if (options.OpenGl)
            window = GlTarget.OpenWindow(options.Title, width, height, flags);
        var gl = window != null ? GlTarget.TryMake(window) : null;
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
        platform.Input.TextWanted += WantText;
        platform.Input.HasKeyboard = static () => SDL_HasKeyboard();
        platform.Clipboard = new SystemClipboard();
        platform.Dialogs = new SdlFileDialogs(window);
        platform.Albums = new Albums(
            UserFolder(SDL_Folder.SDL_FOLDER_PICTURES, "Pictures"),
            UserFolder(SDL_Folder.SDL_FOLDER_VIDEOS, "Videos"));
        platform.Camera = new SdlCamera();
        platform.Microphone = new SdlMicrophone();
        platform.Motion = new SdlMotion();
        platform.Browser = static address => SDL_OpenURL(address);
        platform.Quit = Close;
        platform.Raise = () => SDL_RaiseWindow(window);
        platform.Languages = ReadLanguages();

        Measure();
        WatchHeld();
    }

    void SetIcon(VectorArt art)
    {
        const int size = 128;
        using var picture = new SKBitmap(new SKImageInfo(size, size, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        using (var canvas = new SKCanvas(picture))
        {
            canvas.Scale(size / art.Box.Width, size / art.Box.Height);
            canvas.Translate(-art.Box.Left, -art.Box.Top);
            canvas.DrawPicture(art.Picture);
        }

        var surface = SDL_CreateSurfaceFrom(
            size, size, SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888,
            picture.GetPixels(), picture.RowBytes);
        SDL_SetWindowIcon(window, surface);
        SDL_DestroySurface(surface);
    }

    /// <summary>The window's size where the system counts pixels: as large as its scale asks for, and within the screen.</summary>
    static (int Width, int Height) FitScreen(WindowOptions options)
    {
        var display = SDL_GetPrimaryDisplay();
        SDL_Rect room;
        var scale = SDL_GetDisplayContentScale(display);
        if (scale <= 0 || !SDL_GetDisplayUsableBounds(display, &room))
            return (options.Width, options.Height);

        const int titleBar = 40;
        var fits = Math.Min(room.w / (float)options.Width, (room.h - titleBar * scale) / options.Height);
        if (fits <= 0)
            return (options.Width, options.Height);
        var factor = Math.Min(scale, fits);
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
    public Action<double>? Turned { get; set; }

    /// <summary>Called once, when the first picture is on the screen.</summary>
    public Action? FirstShown { get; set; }

    /// <summary>
    /// Asked when the user closes the window; false keeps it open.
    /// Except on a Mac, the system isn't kept waiting when it ends the app.
    /// </summary>
    public Func<bool>? Closing { get; set; }

    public bool FullScreen
    {
        get => (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0;
        set => SDL_SetWindowFullscreen(window, value);
    }

    public void Close() => closed = true;

    /// <summary>Runs the loop until the window is closed.</summary>
    public void Run()
    {
        while (!closed)
        {
            KeepAwake();
            ReadEvents();
            var (drew, took) = Turn();
            Pause(drew, FrameLength - took);
        }
    }

    /// <summary>One frame, and a new picture where something has changed.</summary>
    (bool Drew, double Took) Turn()
    {
        isTurning = true;
        NoticeSleep();

        var begin = platform.Clock.RealTime;
        platform.Frame();
        var drew = DrawFrame();
        platform.Ahead.Step(isStill: !drew && begin - lastEvent > Stillness);
        var took = platform.Clock.RealTime - begin;

        Turned?.Invoke(took);
        if (drew)
        {
            lastEvent = begin;
            Drawn?.Invoke(took);
            if (!shown)
            {
                shown = true;
                FirstShown?.Invoke();
                CodeAhead.Begin();
            }
        }
        isTurning = false;
        return (drew, took);
    }

    /// <summary>The loop never rests for long, so a gap means that the machine has slept. Nobody says so before.</summary>
    void NoticeSleep()
    {
        var now = platform.Clock.Source.GetUtcNow();
        if (now - lastTurn > LongestRest)
        {
            platform.Suspend(true);
            platform.Suspend(false);
        }
        lastTurn = now;
    }

    void KeepAwake()
    {
        if (SDL_ScreenSaverEnabled() != platform.KeepsAwake)
            return;
        if (platform.KeepsAwake)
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
        target.Present(renderer.Changed);
        return true;
    }

    void Pause(bool drew, double left)
    {
        if (drew)
        {
            isTidy = false;
            if (left > 0)
                SDL_DelayPrecise((ulong)(left * 1e9));
            return;
        }

        // A quiet scene is still stepped, for its timers, but less often the longer nothing has happened.
        var quiet = platform.Clock.RealTime - lastEvent;
        if (quiet > Leisure)
            Tidy();
        using var _ = platform.Enter();
        var next = !platform.IsBusy ? 1
            : quiet < .5 ? left
            : platform.Input.IsUnattended ? 1 / 10.0
            : quiet < 5 ? 1 / 40.0
            : 1 / 20.0;
        if (platform.Ahead.IsBusy || platform.Scene.IsChanged)
            next = Math.Min(next, left);
        next = Math.Min(next, platform.Clock.NextDue - platform.Clock.RealTime);

        // What somebody does, here or in a room, may take a few frames to show.
        if (next > 0 && NextEvent(null, Math.Max(1, (int)(next * 1000))))
            lastEvent = platform.Clock.RealTime;
    }

    void Tidy()
    {
        if (isTidy)
            return;
        isTidy = true;
        _ = Task.Run(LargeBlocks.Tidy);
    }

    void Measure()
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
        Pictures.MakeRoom(pw, ph);
        platform.Ahead.Scale = ph / Scene.Height;

        SDL_Rect free;
        var covered = SDL_GetWindowSafeArea(window, &free)
            ? new Edges(free.x, free.y, w - free.x - free.w, h - free.y - free.h)
            : default;
        platform.Display = new((int)(160 * SDL_GetWindowDisplayScale(window)), ph, covered * ((float)ph / h));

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
        UnwatchHeld();
        platform.Woken -= Wake;
        platform.Input.TextWanted -= WantText;
        target.Dispose();
        SDL_DestroyWindow(window);
        // Sound and camera may outlive the window.
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }
}
