using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

public sealed unsafe partial class AppWindow
{
    /// <summary>
    /// Nanoseconds. A second press within this time is ignored,
    /// because some window managers report very short clicks twice.
    /// </summary>
    const long DuplicatePressNanoseconds = 50_000_000;

    ulong lastPressTimestamp;

    /// <summary>
    /// Seconds in which an input method may still send a text that it was told to discard.
    /// If text input ended earlier, the next field would miss its first key under X11.
    /// </summary>
    const double MaxCompositionDelay = .2;

    bool wantsText, isComposing;
    double textInputUntil;

    void UpdateTextInput(Widget? widget)
    {
        wantsText = widget != null;
        if (widget == null)
        {
            if (isComposing)
            {
                SDL_StopTextInput(window);
                SDL_StartTextInput(window);
                textInputUntil = platform.Clock.RealTime + MaxCompositionDelay;
                isComposing = false;
            }
            return;
        }

        var scale = pointsHeight / Scene.Height;
        var area = widget.CaretArea;
        var corner = widget.ToWorld(new Vector2(area.Left - widget.Size.X / 2, widget.Size.Y / 2 - area.Top));
        var nativeArea = new SDL_Rect
        {
            x = (int)((corner.X + platform.Scene.Width / 2) * scale),
            y = (int)((Scene.Height / 2 - corner.Y) * scale),
            w = (int)Math.Max(1, area.Width * scale),
            h = (int)Math.Max(1, area.Height * scale),
        };
        SDL_SetTextInputArea(window, &nativeArea, 0);
        if (!SDL_TextInputActive(window))
            SDL_StartTextInput(window);
    }

    Vector2 ToScene(float x, float y)
    {
        var scale = Scene.Height / pointsHeight;
        return new Vector2(x * scale - platform.Scene.Width / 2, Scene.Height / 2 - y * scale);
    }

    Vector2 ToScene(in SDL_TouchFingerEvent finger) => ToScene(finger.x * pointsWidth, finger.y * pointsHeight);

    /// <summary>The pointer's number. 0 is the mouse.</summary>
    static long PointerOf(in SDL_TouchFingerEvent finger) => 1 + (long)finger.fingerID;

    /// <summary>The time of an event on the app's clock. Events are read some time after they happened.</summary>
    double TimeOf(ulong timestamp) => platform.Clock.RealTime - (SDL_GetTicksNS() - timestamp) / 1e9;

    /// <summary>
    /// Reads the next event. False if none arrives in time, or while a worker thread starts or ends the sound system,
    /// so that frames don't have to wait.
    /// </summary>
    static bool TryReadEvent(SDL_Event* e, int timeoutMilliseconds = 0)
    {
        if (!SdlSoundDevice.EventLock.TryEnter(timeoutMilliseconds))
            return false;
        try
        {
            return timeoutMilliseconds > 0 ? SDL_WaitEventTimeout(e, timeoutMilliseconds) : SDL_PollEvent(e);
        }
        finally
        {
            SdlSoundDevice.EventLock.Exit();
        }
    }

    internal void ReadEvents()
    {
        SDL_Event e;
        var input = platform.Input;
        if (!wantsText && platform.Clock.RealTime > textInputUntil && SDL_TextInputActive(window))
            SDL_StopTextInput(window);

        while (TryReadEvent(&e))
        {
            switch ((SDL_EventType)e.type)
            {
                case SDL_EventType.SDL_EVENT_QUIT when !OperatingSystem.IsMacOS():
                    isClosed = true;
                    break;
                // On a Mac, Command+Q sends this event, too, so it is treated like a click on the window's close button.
                case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED:
                    if (ConfirmClosing?.Invoke() != false)
                        isClosed = true;
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                case SDL_EventType.SDL_EVENT_WINDOW_RESIZED:
                    UpdateSize();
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
                    if ((long)(e.button.timestamp - lastPressTimestamp) > DuplicatePressNanoseconds)
                        input.PointerDown(ToScene(e.button.x, e.button.y));
                    lastPressTimestamp = e.button.timestamp;
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.button == 1:
                    input.PointerUp(ToScene(e.button.x, e.button.y));
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.button == 3:
                    input.Paste(ToScene(e.button.x, e.button.y));
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.button == 4:
                    input.Back();
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                    input.PointerMoved(ToScene(e.motion.x, e.motion.y), time: TimeOf(e.motion.timestamp));
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                    input.Wheel(ToScene(e.wheel.mouse_x, e.wheel.mouse_y), new Vector2(e.wheel.x, e.wheel.y));
                    break;
                // A pen also sends mouse events.
                case SDL_EventType.SDL_EVENT_FINGER_DOWN or SDL_EventType.SDL_EVENT_FINGER_MOTION
                    or SDL_EventType.SDL_EVENT_FINGER_UP or SDL_EventType.SDL_EVENT_FINGER_CANCELED
                    when e.tfinger.touchID == SDL_PEN_TOUCHID:
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                    input.PointerDown(ToScene(e.tfinger), PointerOf(e.tfinger));
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                    input.PointerMoved(ToScene(e.tfinger), PointerOf(e.tfinger), TimeOf(e.tfinger.timestamp));
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_UP:
                    input.PointerUp(ToScene(e.tfinger), PointerOf(e.tfinger));
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                    input.PointerCancelled(PointerOf(e.tfinger));
                    break;
                case SDL_EventType.SDL_EVENT_KEY_DOWN:
                    var shift = (e.key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0;
                    var control = (e.key.mod & (SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI)) != 0;
                    var press = new KeyPress(Keys.Of(e.key.key), shift, control, e.key.repeat, Keys.CharacterOf(e.key));
                    if (press is { Key: Key.F11, Repeat: false })
                        FullScreen = !FullScreen;
                    else
                        input.KeyDown(press);
                    break;
                case SDL_EventType.SDL_EVENT_KEY_UP:
                    input.KeyUp(Keys.Of(e.key.key));
                    break;
                case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                    isComposing = false;
                    input.TextTyped(PtrToStringUTF8(e.text.text) ?? "");
                    break;
                case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                    // Under X11, SDL leaves invalid bytes in the text when a character of four bytes is replaced.
                    var composed = (PtrToStringUTF8(e.edit.text) ?? "").Replace("\uFFFD", "");
                    isComposing = composed.Length > 0;
                    // SDL counts the caret's position in code points, and sends -1 if it is unknown.
                    var caret = e.edit.start < 0
                        ? composed.Length
                        : composed.EnumerateRunes().Take(e.edit.start).Sum(r => r.Utf16SequenceLength);
                    input.CompositionChanged(composed, caret);
                    break;
                case SDL_EventType.SDL_EVENT_WILL_ENTER_BACKGROUND:
                    platform.ReportSleep(true);
                    break;
                case SDL_EventType.SDL_EVENT_DID_ENTER_FOREGROUND:
                    platform.ReportSleep(false);
                    break;
            }
        }
    }
}
