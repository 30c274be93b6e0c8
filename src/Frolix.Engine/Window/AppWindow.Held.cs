using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>
/// Some systems block the app's loop while the user holds the window's title bar or edge.
/// Frames then run whenever the system requests a new picture, so that online games continue.
/// </summary>
public sealed unsafe partial class AppWindow
{
    GCHandle selfHandle;

    void AddEventWatch()
    {
        selfHandle = GCHandle.Alloc(this);
        SDL_AddEventWatch(&RunFrameWhileHeld, GCHandle.ToIntPtr(selfHandle));
    }

    void RemoveEventWatch()
    {
        SDL_RemoveEventWatch(&RunFrameWhileHeld, GCHandle.ToIntPtr(selfHandle));
        selfHandle.Free();
    }

    /// <summary>
    /// Called for each event before it is queued. SDL is the caller, so the method must not throw an exception.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool RunFrameWhileHeld(nint state, SDL_Event* e)
    {
        const int whileResizing = 1;
        if (e->type != (uint)SDL_EventType.SDL_EVENT_WINDOW_EXPOSED || e->window.data1 != whileResizing)
            return true;
        try
        {
            var window = (AppWindow)GCHandle.FromIntPtr(state).Target!;
            if (!window.isInFrame && !window.isClosed)
            {
                window.UpdateSize();
                window.RunFrame();
            }
        }
        catch (Exception exception)
        {
            Log.Error($"Unhandled while the window is held: {exception}");
        }
        return true;
    }
}
