using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>Where the window's picture is drawn. It keeps what was drawn, so that only changes are drawn anew.</summary>
interface ICanvasTarget : IDisposable
{
    SKCanvas Canvas { get; }

    void Resize(int width, int height);

    /// <summary>Brings the canvas to the screen; only these areas, in pixels, have changed.</summary>
    void Present(IReadOnlyList<SKRectI> changed);
}

/// <summary>Draws through OpenGL.</summary>
sealed unsafe class GlTarget : ICanvasTarget
{
    readonly SDL_Window* window;
    readonly SDL_GLContextState* context;
    readonly GRContext skia;
    SKSurface? kept, screen;

    GlTarget(SDL_Window* window, SDL_GLContextState* context, GRContext skia)
    {
        this.window = window;
        this.context = context;
        this.skia = skia;
    }

    /// <summary>Null where there is no OpenGL, or no graphics card behind it: then the processor draws faster by itself.</summary>
    public static GlTarget? TryMake(SDL_Window* window)
    {
        var context = SDL_GL_CreateContext(window);
        if (context == null)
            return null;
        if (IsPlayedByProcessor())
        {
            SDL_GL_DestroyContext(context);
            return null;
        }
        // GLX answers for any name, even for EGL's functions, which would then be called.
        using var gl = GRGlInterface.Create(name => name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name));
        var skia = gl == null ? null : GRContext.CreateGl(gl);
        if (skia == null)
        {
            SDL_GL_DestroyContext(context);
            return null;
        }
        skia.SetResourceCacheLimit(256 << 20);
        SDL_GL_SetSwapInterval(1);
        return new GlTarget(window, context, skia);
    }

    public SKCanvas Canvas => kept!.Canvas;

    public void Resize(int width, int height)
    {
        kept?.Dispose();
        screen?.Dispose();
        kept = SKSurface.Create(skia, true, new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        const uint rgba8 = 0x8058;
        using var back = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo(0, rgba8));
        screen = SKSurface.Create(skia, back, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
    }

    public void Present(IReadOnlyList<SKRectI> changed)
    {
        screen!.Canvas.DrawSurface(kept, 0, 0);
        skia.Flush();
        SDL_GL_SwapWindow(window);
    }

    static bool IsPlayedByProcessor()
    {
        const uint renderer = 0x1F01;
        var getString = (delegate* unmanaged<uint, byte*>)SDL_GL_GetProcAddress("glGetString");
        var name = getString == null ? "" : PtrToStringUTF8(getString(renderer)) ?? "";
        return name.Contains("llvmpipe", StringComparison.OrdinalIgnoreCase) || name.Contains("softpipe", StringComparison.OrdinalIgnoreCase);
    }

    public void Dispose()
    {
        kept?.Dispose();
        screen?.Dispose();
        skia.Dispose();
        SDL_GL_DestroyContext(context);
    }
}

/// <summary>Draws on the processor, into the window's own memory.</summary>
sealed unsafe class ProcessorTarget(SDL_Window* window) : ICanvasTarget
{
    SDL_Surface* surface;
    SKSurface? canvas;

    public SKCanvas Canvas => canvas!.Canvas;

    public void Resize(int width, int height)
    {
        canvas?.Dispose();
        surface = SDL_GetWindowSurface(window);
        if (surface == null)
            throw new InvalidOperationException($"The window can't be drawn on ({SDL_GetError()}).");
        var isBgra = surface->format is SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888 or SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888;
        canvas = isBgra
            ? SKSurface.Create(new SKImageInfo(surface->w, surface->h, SKColorType.Bgra8888, SKAlphaType.Premul), surface->pixels, surface->pitch)
            : SKSurface.Create(new SKImageInfo(surface->w, surface->h, SKColorType.Bgra8888, SKAlphaType.Premul));
    }

    public void Present(IReadOnlyList<SKRectI> changed)
    {
        using var pixels = canvas!.PeekPixels();
        if (pixels.GetPixels() != surface->pixels)
            SDL_ConvertPixels(surface->w, surface->h, SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888, pixels.GetPixels(), pixels.RowBytes,
                surface->format, surface->pixels, surface->pitch);
        var areas = stackalloc SDL_Rect[changed.Count];
        for (var i = 0; i < changed.Count; i++)
            areas[i] = new SDL_Rect { x = changed[i].Left, y = changed[i].Top, w = changed[i].Width, h = changed[i].Height };
        SDL_UpdateWindowSurfaceRects(window, areas, changed.Count);
    }

    public void Dispose() => canvas?.Dispose();
}
