using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>
/// While somebody holds the window's title bar or edge, some systems don't let the loop go on.
/// Frames are then made whenever they ask for a picture, so that nobody's game stands still.
/// </summary>
public sealed unsafe partial class AppWindow
{
    GCHandle self;

    void WatchHeld()
    {
        self = GCHandle.Alloc(this);
        SDL_AddEventWatch(&WhileHeld, GCHandle.ToIntPtr(self));
    }

    void UnwatchHeld()
    {
        SDL_RemoveEventWatch(&WhileHeld, GCHandle.ToIntPtr(self));
        self.Free();
    }

    /// <summary>Sees every event before it is queued. No exception may leave it.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool WhileHeld(nint state, SDL_Event* e)
    {
        const int held = 1;
        if (e->type != (uint)SDL_EventType.SDL_EVENT_WINDOW_EXPOSED || e->window.data1 != held)
            return true;
        try
        {
            var window = (AppWindow)GCHandle.FromIntPtr(state).Target!;
            if (!window.isTurning && !window.closed)
            {
                window.Measure();
                window.Turn();
            }
        }
        catch (Exception exception)
        {
            Log.Error($"Unhandled while the window is held: {exception}");
        }
        return true;
    }
}
