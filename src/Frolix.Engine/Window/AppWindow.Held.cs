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

    /// <summary>Sees every event before it is queued. No exception may leave it.</summary>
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
