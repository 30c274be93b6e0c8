using SDL;
using static SDL.SDL3;

namespace Frolix.Engine.Tests;

public sealed unsafe class WindowTests
{
    /// <summary>Nanoseconds by which the window system is older than it may be: in its first moment a press is taken for the bounce of another.</summary>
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
                Push(new SDL_Event { button = new() { type = goesDown ? SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP, which = SDL_PEN_MOUSEID, button = 1, x = 300, y = 300, timestamp = SDL_GetTicksNS() + Started } });
            Push(new SDL_Event
            {
                tfinger = new()
                {
                    type = goesDown ? SDL_EventType.SDL_EVENT_FINGER_DOWN : isPen ? SDL_EventType.SDL_EVENT_FINGER_UP : SDL_EventType.SDL_EVENT_FINGER_CANCELED,
                    touchID = isPen ? SDL_PEN_TOUCHID : (SDL_TouchID)7, fingerID = (SDL_FingerID)1, x = .3f, y = .4f,
                },
            });
            window.ReadEvents();
            stage.Frame();
        }
        Assert.Equal(taps, tapped);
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

    static void Push(SDL_Event e) => SDL_PushEvent(&e);
}
