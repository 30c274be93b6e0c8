using SDL;

namespace Frolix.Engine;

static class Keys
{
    /// <summary>The character on the key, as a Latin letter also on keyboards for other scripts. 0 if there is none.</summary>
    public static char CharacterOf(SDL_KeyboardEvent key)
    {
        var isShifted = (key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0;
        var isCapsOn = (key.mod & SDL_Keymod.SDL_KMOD_CAPS) != 0;
        if (Of(key.key) is >= Key.Digit0 and <= Key.Digit9 and var digit && !isShifted)
            return (char)('0' + (digit - Key.Digit0));
        if (key.key is >= SDL_Keycode.SDLK_A and <= SDL_Keycode.SDLK_Z)
            return (char)(isShifted != isCapsOn ? key.key - 32 : key.key);
        if (key.key is SDL_Keycode.SDLK_KP_PERIOD or SDL_Keycode.SDLK_KP_COMMA)
            return '.';
        var character = SDL3.SDL_GetKeyFromScancode(key.scancode, key.mod, false);
        return (int)character is > ' ' and < 127 ? (char)character : '\0';
    }

    public static Key Of(SDL_Keycode code) => code switch
    {
        SDL_Keycode.SDLK_ESCAPE or SDL_Keycode.SDLK_AC_BACK => Key.Escape,
        SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER => Key.Enter,
        SDL_Keycode.SDLK_SPACE => Key.Space,
        SDL_Keycode.SDLK_TAB => Key.Tab,
        SDL_Keycode.SDLK_BACKSPACE => Key.Backspace,
        SDL_Keycode.SDLK_DELETE => Key.Delete,
        SDL_Keycode.SDLK_LEFT => Key.Left,
        SDL_Keycode.SDLK_RIGHT => Key.Right,
        SDL_Keycode.SDLK_UP => Key.Up,
        SDL_Keycode.SDLK_DOWN => Key.Down,
        SDL_Keycode.SDLK_HOME => Key.Home,
        SDL_Keycode.SDLK_END => Key.End,
        SDL_Keycode.SDLK_PAGEUP => Key.PageUp,
        SDL_Keycode.SDLK_PAGEDOWN => Key.PageDown,
        >= SDL_Keycode.SDLK_0 and <= SDL_Keycode.SDLK_9 => Key.Digit0 + (int)(code - SDL_Keycode.SDLK_0),
        SDL_Keycode.SDLK_KP_0 => Key.Digit0,
        >= SDL_Keycode.SDLK_KP_1 and <= SDL_Keycode.SDLK_KP_9 => Key.Digit1 + (int)(code - SDL_Keycode.SDLK_KP_1),
        SDL_Keycode.SDLK_A => Key.A,
        SDL_Keycode.SDLK_C => Key.C,
        SDL_Keycode.SDLK_D => Key.D,
        SDL_Keycode.SDLK_F => Key.F,
        SDL_Keycode.SDLK_P => Key.P,
        SDL_Keycode.SDLK_S => Key.S,
        SDL_Keycode.SDLK_V => Key.V,
        SDL_Keycode.SDLK_X => Key.X,
        SDL_Keycode.SDLK_Y => Key.Y,
        SDL_Keycode.SDLK_Z => Key.Z,
        SDL_Keycode.SDLK_F1 => Key.F1,
        SDL_Keycode.SDLK_F5 => Key.F5,
        SDL_Keycode.SDLK_F11 => Key.F11,
        _ => Key.Other,
    };
}
