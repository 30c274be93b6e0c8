using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine.Tests;

public sealed unsafe class WindowTests
{
    /// <summary>
    /// Nanoseconds by which the window system is older than it may be:
    /// in its first moment a press is taken for the bounce of another.
    /// </summary>
    const ulong Started = 1_000_000_000;

    /// <summary>What the system tells of a pen on the glass, and of a finger that it then takes for a gesture of its own.</summary>
    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    public void A_pen_taps_once_and_a_finger_that_is_taken_away_never(bool isPen, int taps)
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        using var stage = EmptyApp.Open();
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));
        var tapped = 0;
        stage.Scene.Root.Add(new Panel { Touchable = true, Tapped = () => tapped++ });

        foreach (var goesDown in (bool[])[true, false])
        {
            if (isPen)
                PushButton(goesDown, SDL_GetTicksNS() + Started, SDL_PEN_MOUSEID);
            Push(new SDL_Event
            {
                tfinger = new()
                {
                    type = goesDown ? SDL_EventType.SDL_EVENT_FINGER_DOWN
                        : isPen ? SDL_EventType.SDL_EVENT_FINGER_UP
                        : SDL_EventType.SDL_EVENT_FINGER_CANCELED,
                    touchID = isPen ? SDL_PEN_TOUCHID : (SDL_TouchID)7,
                    fingerID = (SDL_FingerID)1, x = .3f, y = .4f,
                },
            });
            window.ReadEvents();
            stage.Frame();
        }
        Assert.Equal(taps, tapped);
    }

    /// <summary>Taps on a touchpad that touch each other are several; some window managers tell one twice.</summary>
    [Theory]
    [InlineData(3, 60, 3)]
    [InlineData(2, 17, 1)]
    public void Quick_taps_count_and_one_that_is_told_twice_is_one(int told, int milliseconds, int taps)
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        using var stage = EmptyApp.Open();
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));
        var tapped = 0;
        stage.Scene.Root.Add(new Panel { Touchable = true, Tapped = () => tapped++ });

        // An earlier window may have left events behind.
        window.ReadEvents();
        var begin = SDL_GetTicksNS() + Started;
        for (var i = 0; i < 2 * told; i++)
            PushButton(i % 2 == 0, begin + (ulong)((i + 1) / 2 * milliseconds * 1_000_000));
        window.ReadEvents();
        stage.Frame();
        Assert.Equal(taps, tapped);
    }

    [Fact]
    public void A_field_takes_what_the_right_button_pastes_and_the_keypads_point()
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        using var stage = EmptyApp.Open();
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));
        stage.Platform.Input.HasKeyboard = () => true;
        var field = new TextField { Anchor = Anchor.Fill, HasPlainKeys = true, Text = "12345", Suggestion = "12345" };
        stage.Scene.Root.Add(field);
        stage.Platform.Clipboard.Text = "0";

        // An earlier window may have left events behind.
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
        // By now the text is the user's own.
        Push(paste);
        window.ReadEvents();
        stage.Frame();
        Assert.Equal("0.", field.Text);
    }

    /// <summary>Before it does anything else, the app hears that others may have given it up meanwhile.</summary>
    [Theory]
    [InlineData(8, "frame frame")]
    [InlineData(12, "frame True False frame")]
    public void A_machine_that_has_slept_says_so_first(double seconds, string heard)
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
        var time = new SteppedTime();
        using var stage = new Stage(new EmptyApp(), time: time);
        using var window = new AppWindow(stage.Platform, new WindowOptions("", OpenGl: false));

        List<string> log = [];
        stage.Platform.Suspended += asleep => log.Add($"{asleep}");
        window.Turned = _ =>
        {
            log.Add("frame");
            time.Advance(seconds);
            // The loop would rest now.
            stage.Platform.Post(() => { });
            if (log.Count > 1)
                window.Close();
        };

        using (stage.Platform.Enter())
            window.Run();
        Assert.Equal(heard, string.Join(' ', log));
    }

    /// <summary>Where there is no OpenGL there is nothing to compare.</summary>
    [Fact]
    public void A_graphics_card_draws_as_the_processor_does()
    {
        const int width = 320, height = 180;
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen");
        SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO);
        var window = GlTarget.OpenWindow("", width, height, 0);

        double? difference = null;
        using (var card = window == null ? null : GlTarget.TryMake(window, byProcessor: true))
            if (card != null)
            {
                card.Resize(width, height);
                using var processor = SKSurface.Create(new SKImageInfo(width, height));
                difference = Draw(card.Canvas).Zip(Draw(processor.Canvas), (a, b) => Math.Abs(a - b)).Average();
            }

        SDL_DestroyWindow(window);
        var isDemanded = Environment.GetEnvironmentVariable("CI") == "true" && SDL_GL_LoadLibrary((byte*)null);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);

        if (difference != null || isDemanded)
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

    static void PushButton(bool goesDown, ulong time, SDL_MouseID mouse = default) => Push(new SDL_Event
    {
        button = new()
        {
            type = goesDown ? SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP,
            which = mouse, button = 1, x = 300, y = 300,
            timestamp = time,
        },
    });

    static void Push(SDL_Event e) => SDL_PushEvent(&e);
}
