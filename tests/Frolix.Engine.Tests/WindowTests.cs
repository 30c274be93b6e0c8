using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine.Tests;

public sealed unsafe class WindowTests
{
    /// <summary>
    /// Nanoseconds that are added to the time of simulated taps.
    /// Directly after SDL's start, a press would be taken for a duplicate.
    /// </summary>
    const ulong TimestampOffset = 1_000_000_000;

    /// <summary>
    /// The system reports a pen as a mouse and as a finger.
    /// It cancels a finger's touch if it recognises a system gesture.
    /// </summary>
    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    public void A_pen_taps_once_and_a_cancelled_touch_never(bool isPen, int expectedTaps)
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        using var stage = EmptyApp.Open();
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));
        var tapped = 0;
        stage.Scene.Root.Add(new Panel { Touchable = true, Tapped = () => tapped++ });

        foreach (var isDown in (bool[])[true, false])
        {
            if (isPen)
                PushButton(isDown, SDL_GetTicksNS() + TimestampOffset, SDL_PEN_MOUSEID);
            Push(new SDL_Event
            {
                tfinger = new()
                {
                    type = isDown ? SDL_EventType.SDL_EVENT_FINGER_DOWN
                        : isPen ? SDL_EventType.SDL_EVENT_FINGER_UP
                        : SDL_EventType.SDL_EVENT_FINGER_CANCELED,
                    touchID = isPen ? SDL_PEN_TOUCHID : (SDL_TouchID)7,
                    fingerID = (SDL_FingerID)1, x = .3f, y = .4f,
                },
            });
            window.ReadEvents();
            stage.RunFrame();
        }
        Assert.Equal(expectedTaps, tapped);
    }

    /// <summary>
    /// Quick taps on a touchpad can follow each other directly. Some window managers report a single tap twice.
    /// </summary>
    [Theory]
    [InlineData(3, 60, 3)]
    [InlineData(2, 17, 1)]
    public void Quick_taps_all_count_but_a_tap_that_is_reported_twice_counts_once(
        int reportedTaps, int milliseconds, int expectedTaps)
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        using var stage = EmptyApp.Open();
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));
        var tapped = 0;
        stage.Scene.Root.Add(new Panel { Touchable = true, Tapped = () => tapped++ });

        // An earlier window may have left events in the queue.
        window.ReadEvents();
        var firstTapAt = SDL_GetTicksNS() + TimestampOffset;
        for (var i = 0; i < 2 * reportedTaps; i++)
            PushButton(i % 2 == 0, firstTapAt + (ulong)((i + 1) / 2 * milliseconds * 1_000_000));
        window.ReadEvents();
        stage.RunFrame();
        Assert.Equal(expectedTaps, tapped);
    }

    [Fact]
    public void A_text_field_accepts_a_paste_by_right_click_and_the_keypads_decimal_point()
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        using var stage = EmptyApp.Open();
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));
        stage.Platform.Input.HasKeyboard = () => true;
        var field = new TextField { Anchor = Anchor.Fill, IgnoresInputMethod = true, Text = "12345", Suggestion = "12345" };
        stage.Scene.Root.Add(field);
        stage.Platform.Clipboard.Text = "0";

        // An earlier window may have left events in the queue.
        window.ReadEvents();
        var paste = new SDL_Event
        {
            button = new() { type = SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, button = 3, x = 300, y = 300 },
        };
        Push(paste);
        Push(new SDL_Event
        {
            key = new()
            {
                type = SDL_EventType.SDL_EVENT_KEY_DOWN,
                key = SDL_Keycode.SDLK_KP_PERIOD, scancode = SDL_Scancode.SDL_SCANCODE_KP_PERIOD,
            },
        });
        // The user has changed the text by now, so a right click leaves it as it is.
        Push(paste);
        window.ReadEvents();
        stage.RunFrame();
        Assert.Equal("0.", field.Text);
    }

    /// <summary>
    /// During a long sleep, the other players may have removed this player from the game.
    /// The app must know about the sleep first.
    /// </summary>
    [Theory]
    [InlineData(8, "frame frame")]
    [InlineData(12, "frame True False frame")]
    public void After_sleep_the_app_is_notified_before_the_next_frame(double seconds, string expectedLog)
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        var clock = new ManualClock();
        using var stage = new Stage(new EmptyApp(), clock: clock);
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));

        List<string> log = [];
        stage.Platform.SleepChanged += asleep => log.Add($"{asleep}");
        window.FrameFinished = _ =>
        {
            log.Add("frame");
            clock.Advance(seconds);
            // Without this, the loop would now wait for an event.
            stage.Platform.Post(() => { });
            if (log.Count > 1)
                window.Close();
        };

        using (stage.Platform.Enter())
            window.Run();
        Assert.Equal(expectedLog, string.Join(' ', log));
    }

    [Fact]
    public void The_log_says_how_long_the_window_was_frozen()
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        var clock = new ManualClock();
        using var stage = new Stage(new EmptyApp(), clock: clock);
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));
        List<string> log = [];
        stage.Platform.Logged += (_, text) => log.Add(text);

        stage.Platform.Post(() =>
        {
            clock.Advance(7);
            window.Close();
        });
        using (stage.Platform.Enter())
            window.Run();
        Assert.Contains("The window was frozen for 7 s, and works again.", log);
    }

    /// <summary>
    /// Without OpenGL, there is nothing to compare. The test then fails only on a CI server that has an OpenGL library.
    /// </summary>
    [Fact]
    public void OpenGL_draws_the_same_picture_as_the_processor()
    {
        const int width = 320, height = 180;
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen");
        SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO);
        var window = GlTarget.OpenWindow("", width, height, 0);

        double? difference = null;
        using (var openGl = window == null ? null : GlTarget.TryCreate(window, allowsSoftware: true))
            if (openGl != null)
            {
                openGl.Resize(width, height);
                using var processor = SKSurface.Create(new SKImageInfo(width, height));
                difference = Draw(openGl.Canvas).Zip(Draw(processor.Canvas), (a, b) => Math.Abs(a - b)).Average();
            }

        SDL_DestroyWindow(window);
        var isRequired = Environment.GetEnvironmentVariable("CI") == "true" && SDL_GL_LoadLibrary((byte*)null);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);

        if (difference != null || isRequired)
            // Edges are smoothed a little differently.
            Assert.InRange(difference ?? double.NaN, 0, 1);

        static byte[] Draw(SKCanvas canvas)
        {
            canvas.Clear(SKColors.White);
            using var dashes = SKPathEffect.CreateDash([22, 16], 0);
            using var pen = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 6, PathEffect = dashes };
            canvas.DrawRoundRect(10, 10, width - 20, height - 20, 20, 20, pen);

            using var heart = SKPath.ParseSvgPathData("M160 140C60 80 100 30 160 65C220 30 260 80 160 140Z");
            using var red = new SKPaint { IsAntialias = true, Color = SKColors.Red };
            canvas.DrawPath(heart, red);

            using var image = canvas.Surface!.Snapshot();
            using var picture = SKBitmap.FromImage(image);
            return picture.Bytes;
        }
    }

    static void PushButton(bool isDown, ulong time, SDL_MouseID mouse = default) => Push(new SDL_Event
    {
        button = new()
        {
            type = isDown ? SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP,
            which = mouse, button = 1, x = 300, y = 300,
            timestamp = time,
        },
    });

    static void Push(SDL_Event e) => SDL_PushEvent(&e);
}
