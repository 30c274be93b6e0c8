using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>What a window is opened with.</summary>
/// <param name="Width">Size in screen points, when it is not full screen.</param>
public sealed record WindowOptions(string Title, int Width = 1280, int Height = 720, bool FullScreen = false, bool OpenGl = true);

/// <summary>
/// The native window: opens, feeds input to the app, runs its loop and shows its pictures. When nothing changes, nothing is drawn
/// and the loop mostly sleeps.
/// </summary>
public sealed unsafe class AppWindow : IDisposable
{
    const double FrameLength = 1 / 60.0;
    /// <summary>Seconds without an event or a new picture after which nothing is thought to move.</summary>
    const double Stillness = .4;

    static readonly TimeSpan LongestRest = TimeSpan.FromSeconds(30);

    readonly Platform platform;
    readonly SDL_Window* window;
    readonly SceneRenderer renderer = new();
    readonly ICanvasTarget target;
    readonly uint wakeEvent;
    int pixelWidth, pixelHeight;
    float pointsWidth, pointsHeight;
    bool closed, shown;
    double lastEvent;
    DateTimeOffset lastTurn = DateTimeOffset.MaxValue;

    /// <summary>Opens the window. Throws <see cref="InvalidOperationException"/> with a clear sentence when there is no display.</summary>
    public AppWindow(Platform platform, WindowOptions options)
    {
        this.platform = platform;
        SDL_SetHint("SDL_TOUCH_MOUSE_EVENTS", "0");
        SDL_SetHint("SDL_QUIT_ON_LAST_WINDOW_CLOSE", "1");
        SDL_SetHint("SDL_IME_IMPLEMENTED_UI", "composition");
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new InvalidOperationException($"Frolix needs a display, and none could be opened ({SDL_GetError()}).");
        var flags = SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        if (options.FullScreen)
            flags |= SDL_WindowFlags.SDL_WINDOW_FULLSCREEN;
        if (options.OpenGl)
        {
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DOUBLEBUFFER, 1);
            window = SDL_CreateWindow(options.Title, options.Width, options.Height, flags | SDL_WindowFlags.SDL_WINDOW_OPENGL);
        }
        var gl = window != null ? GlTarget.TryMake(window) : null;
        if (gl == null)
        {
            if (options.OpenGl)
                Log.Warning("No OpenGL here; drawing on the processor instead.");
            if (window != null)
                SDL_DestroyWindow(window);
            window = SDL_CreateWindow(options.Title, options.Width, options.Height, flags);
            if (window == null)
                throw new InvalidOperationException($"No window could be opened ({SDL_GetError()}).");
        }
        target = gl ?? (ICanvasTarget)new ProcessorTarget(window);
        SDL_SetWindowMinimumSize(window, 640, 400);
        wakeEvent = SDL_RegisterEvents(1);
        platform.Woken += Wake;
        platform.Input.TextWanted += WantText;
        platform.Clipboard = new SystemClipboard();
        platform.Dialogs = new SdlFileDialogs(window);
        platform.Camera = new SdlCamera();
        platform.Browser = static address => SDL_OpenURL(address);
        platform.Quit = Close;
        platform.Languages = ReadLanguages();
        Measure();
    }

    /// <summary>Called with the seconds that each drawn frame took to make.</summary>
    public Action<double>? Drawn { get; set; }

    /// <summary>Called with the seconds for which each turn of the loop was busy, whether it drew or not: so long an answer can be late.</summary>
    public Action<double>? Turned { get; set; }

    /// <summary>Called once, when the first picture is on the screen.</summary>
    public Action? FirstShown { get; set; }

    /// <summary>Asked when the window is to be closed; false keeps it open.</summary>
    public Func<bool>? Closing { get; set; }

    public string Title
    {
        set => SDL_SetWindowTitle(window, value);
    }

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
            NoticeSleep();
            KeepAwake();
            ReadEvents();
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
            Pause(drew, FrameLength - took);
        }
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
            if (left > 0)
                SDL_DelayPrecise((ulong)(left * 1e9));
            return;
        }
        // A quiet scene is still stepped, for its timers, but less often the longer nothing has happened.
        var quiet = platform.Clock.RealTime - lastEvent;
        using var _ = platform.Enter();
        var next = !platform.IsBusy ? 1 : quiet < .5 ? left : platform.Input.IsUnattended ? 1 / 10.0 : quiet < 5 ? 1 / 40.0 : 1 / 20.0;
        if (platform.Ahead.IsBusy)
            next = Math.Min(next, left);
        next = Math.Min(next, platform.Clock.NextDue - platform.Clock.RealTime);
        // What somebody does, here or in a room, may take a few frames to show.
        if (next > 0 && SDL_WaitEventTimeout(null, Math.Max(1, (int)(next * 1000))))
            lastEvent = platform.Clock.RealTime;
    }

    void Measure()
    {
        int w, h, pw, ph;
        SDL_GetWindowSize(window, &w, &h);
        SDL_GetWindowSizeInPixels(window, &pw, &ph);
        if (pw <= 0 || ph <= 0)
            return;
        (pointsWidth, pointsHeight, pixelWidth, pixelHeight) = (w, h, pw, ph);
        target.Resize(pw, ph);
        Pictures.MakeRoom(pw, ph);
        platform.Ahead.Scale = ph / Scene.Height;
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

    void WantText(Widget? widget)
    {
        if (widget == null)
        {
            SDL_StopTextInput(window);
            return;
        }
        var scale = pointsHeight / Scene.Height;
        var area = widget.CaretArea;
        var corner = widget.ToWorld(new Vector2(area.Left - widget.Size.X / 2, widget.Size.Y / 2 - area.Top));
        var place = new SDL_Rect
        {
            x = (int)((corner.X + platform.Scene.Width / 2) * scale),
            y = (int)((Scene.Height / 2 - corner.Y) * scale),
            w = (int)Math.Max(1, area.Width * scale),
            h = (int)Math.Max(1, area.Height * scale),
        };
        SDL_SetTextInputArea(window, &place, 0);
        if (!SDL_TextInputActive(window))
            SDL_StartTextInput(window);
    }

    Vector2 ToScene(float x, float y)
    {
        var scale = Scene.Height / pointsHeight;
        return new Vector2(x * scale - platform.Scene.Width / 2, Scene.Height / 2 - y * scale);
    }

    void ReadEvents()
    {
        SDL_Event e;
        var input = platform.Input;
        while (SDL_PollEvent(&e))
        {
            switch ((SDL_EventType)e.type)
            {
                case SDL_EventType.SDL_EVENT_QUIT:
                case SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED:
                    if (Closing?.Invoke() != false)
                        closed = true;
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                case SDL_EventType.SDL_EVENT_WINDOW_RESIZED:
                    Measure();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                    platform.Scene.DamageAll();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                    input.ReleaseAll();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                    input.PointerLeft();
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.button == 1:
                    input.PointerDown(ToScene(e.button.x, e.button.y));
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.button == 1:
                    input.PointerUp(ToScene(e.button.x, e.button.y));
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.button == 4:
                    input.Back();
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                    input.PointerMoved(ToScene(e.motion.x, e.motion.y));
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                    input.Wheel(ToScene(e.wheel.mouse_x, e.wheel.mouse_y), new Vector2(e.wheel.x, e.wheel.y));
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                    input.PointerDown(ToScene(e.tfinger.x * pointsWidth, e.tfinger.y * pointsHeight), 1 + (long)e.tfinger.fingerID);
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                    input.PointerMoved(ToScene(e.tfinger.x * pointsWidth, e.tfinger.y * pointsHeight), 1 + (long)e.tfinger.fingerID);
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_UP:
                case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                    input.PointerUp(ToScene(e.tfinger.x * pointsWidth, e.tfinger.y * pointsHeight), 1 + (long)e.tfinger.fingerID);
                    break;
                case SDL_EventType.SDL_EVENT_KEY_DOWN:
                    var press = new KeyPress(Keys.Of(e.key.key), (e.key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0,
                        (e.key.mod & (SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI)) != 0, e.key.repeat);
                    if (press is { Key: Key.F11, Repeat: false })
                        FullScreen = !FullScreen;
                    else
                        input.KeyDown(press);
                    break;
                case SDL_EventType.SDL_EVENT_KEY_UP:
                    input.KeyUp(Keys.Of(e.key.key));
                    break;
                case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                    input.Text(PtrToStringUTF8(e.text.text) ?? "");
                    break;
                case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                    var composed = PtrToStringUTF8(e.edit.text) ?? "";
                    // The caret is counted in code points; -1 means it was not told.
                    input.Composition(composed, e.edit.start < 0 ? composed.Length : composed.EnumerateRunes().Take(e.edit.start).Sum(r => r.Utf16SequenceLength));
                    break;
                case SDL_EventType.SDL_EVENT_WILL_ENTER_BACKGROUND:
                    platform.Suspend(true);
                    break;
                case SDL_EventType.SDL_EVENT_DID_ENTER_FOREGROUND:
                    platform.Suspend(false);
                    break;
            }
        }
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
        platform.Woken -= Wake;
        platform.Input.TextWanted -= WantText;
        target.Dispose();
        SDL_DestroyWindow(window);
        // Sound and camera may outlive the window.
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }
}
