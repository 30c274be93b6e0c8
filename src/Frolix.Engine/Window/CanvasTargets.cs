using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The canvas for the window's picture. It keeps the last picture, so that only changes have to be drawn.</summary>
interface ICanvasTarget : IDisposable
{
    SKCanvas Canvas { get; }

    void Resize(int width, int height);

    /// <summary>Shows the canvas on the screen.</summary>
    void Present(IReadOnlyList<SKRectI> changed);
}

/// <summary>Draws with OpenGL.</summary>
sealed unsafe partial class GlTarget : ICanvasTarget
{
    readonly SDL_Window* window;
    readonly SDL_GLContextState* context;
    readonly GRContext skia;
    SKSurface? picture, screen;

    GlTarget(SDL_Window* window, SDL_GLContextState* context, GRContext skia)
    {
        this.window = window;
        this.context = context;
        this.skia = skia;
    }

    /// <summary>Opens a window for <see cref="TryCreate"/>. Null if there is no OpenGL.</summary>
    public static SDL_Window* OpenWindow(string title, int width, int height, SDL_WindowFlags flags)
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DOUBLEBUFFER, 1);
        // Otherwise a Mac uses OpenGL 2.1, with which Skia can't draw outlines and large letters.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 2);

        // Under X11, a driver that can't be loaded would end the app,
        // because SDL creates its first context outside of its own error handler.
        var handler = SDL_GetCurrentVideoDriver() == "x11"
            ? XSetErrorHandler((nint)(delegate* unmanaged[Cdecl]<nint, nint, int>)&IgnoreError)
            : 0;
        var window = SDL_CreateWindow(title, width, height, flags | SDL_WindowFlags.SDL_WINDOW_OPENGL);
        if (handler != 0)
            XSetErrorHandler(handler);
        return window;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int IgnoreError(nint display, nint error) => 0;

    [LibraryImport("libX11.so.6")]
    private static partial nint XSetErrorHandler(nint handler);

    /// <summary>
    /// Null if there is no OpenGL, or if it runs without a graphics card. The processor draws faster without OpenGL.
    /// </summary>
    /// <param name="allowsSoftware">Whether OpenGL may also run without a graphics card.</param>
    public static GlTarget? TryCreate(SDL_Window* window, bool allowsSoftware = false)
    {
        var context = SDL_GL_CreateContext(window);
        if (context == null)
            return null;
        if (!allowsSoftware && IsSoftwareRenderer())
        {
            SDL_GL_DestroyContext(context);
            return null;
        }

        // GLX returns an address for any name, even for functions of EGL, and Skia would call them.
        using var glInterface = GRGlInterface.Create(name =>
            name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name));
        var skia = glInterface == null ? null : GRContext.CreateGl(glInterface);
        if (skia == null)
        {
            SDL_GL_DestroyContext(context);
            return null;
        }

        skia.SetResourceCacheLimit(256 << 20);
        // The loop limits the frame rate itself. On Linux and Macs,
        // waiting for the screen would block the loop while the window is hidden, or after the computer has slept.
        SDL_GL_SetSwapInterval(OperatingSystem.IsWindows() ? 1 : 0);
        return new GlTarget(window, context, skia);
    }

    public SKCanvas Canvas => picture!.Canvas;

    public void Resize(int width, int height)
    {
        picture?.Dispose();
        screen?.Dispose();
        picture = SKSurface.Create(skia, true, new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));

        const uint rgba8 = 0x8058;
        using var renderTarget = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo(0, rgba8));
        screen = SKSurface.Create(skia, renderTarget, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
    }

    public void Present(IReadOnlyList<SKRectI> changed)
    {
        screen!.Canvas.DrawSurface(picture, 0, 0);
        skia.Flush();
        SDL_GL_SwapWindow(window);
    }

    static bool IsSoftwareRenderer()
    {
        const uint renderer = 0x1F01;
        var getString = (delegate* unmanaged<uint, byte*>)SDL_GL_GetProcAddress("glGetString");
        var name = getString == null ? "" : PtrToStringUTF8(getString(renderer)) ?? "";
        return name.Contains("llvmpipe", StringComparison.OrdinalIgnoreCase)
            || name.Contains("softpipe", StringComparison.OrdinalIgnoreCase);
    }

    public void Dispose()
    {
        picture?.Dispose();
        screen?.Dispose();
        skia.Dispose();
        SDL_GL_DestroyContext(context);
    }
}

/// <summary>Draws on the processor, into the window's own memory.</summary>
sealed unsafe class ProcessorTarget(SDL_Window* window) : ICanvasTarget
{
    SDL_Surface* surface;
    SKSurface? skiaSurface;

    public SKCanvas Canvas => skiaSurface!.Canvas;

    public void Resize(int width, int height)
    {
        skiaSurface?.Dispose();
        surface = SDL_GetWindowSurface(window);
        if (surface == null)
            throw new InvalidOperationException($"The window can't be drawn on ({SDL_GetError()}).");
        var isBgra = surface->format is SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888 or SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888;
        var info = new SKImageInfo(surface->w, surface->h, SKColorType.Bgra8888, SKAlphaType.Premul);
        skiaSurface = isBgra ? SKSurface.Create(info, surface->pixels, surface->pitch) : SKSurface.Create(info);
    }

    public void Present(IReadOnlyList<SKRectI> changed)
    {
        using var pixels = skiaSurface!.PeekPixels();
        if (pixels.GetPixels() != surface->pixels)
        {
            SDL_ConvertPixels(
                surface->w, surface->h,
                SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888, pixels.GetPixels(), pixels.RowBytes,
                surface->format, surface->pixels, surface->pitch);
        }

        var areas = stackalloc SDL_Rect[changed.Count];
        for (var i = 0; i < changed.Count; i++)
            areas[i] = new SDL_Rect { x = changed[i].Left, y = changed[i].Top, w = changed[i].Width, h = changed[i].Height };
        SDL_UpdateWindowSurfaceRects(window, areas, changed.Count);
    }

    public void Dispose() => skiaSurface?.Dispose();
}
