using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>Where the window's picture is drawn. It keeps what was drawn, so that only changes are drawn anew.</summary>
interface ICanvasTarget : IDisposable
{
    SKCanvas Canvas { get; }

    void Resize(int width, int height);

    /// <summary>Brings the canvas to the screen.</summary>
    void Present();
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

    public static GlTarget? TryMake(SDL_Window* window)
    {
        var context = SDL_GL_CreateContext(window);
        if (context == null)
            return null;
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

    public void Present()
    {
        screen!.Canvas.DrawSurface(kept!, 0, 0);
        skia.Flush();
        SDL_GL_SwapWindow(window);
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
    SKSurface? kept;

    public SKCanvas Canvas => kept!.Canvas;

    public void Resize(int width, int height)
    {
        kept?.Dispose();
        kept = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Premul));
    }

    public void Present()
    {
        var surface = SDL_GetWindowSurface(window);
        if (surface == null)
            return;
        using var pixels = kept!.PeekPixels();
        SDL_ConvertPixels(Math.Min(surface->w, pixels.Width), Math.Min(surface->h, pixels.Height), SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888,
            pixels.GetPixels(), pixels.RowBytes, surface->format, surface->pixels, surface->pitch);
        SDL_UpdateWindowSurface(window);
    }

    public void Dispose() => kept?.Dispose();
}
