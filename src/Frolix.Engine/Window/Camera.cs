using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The machine's camera; the one that faces the user, where there are several.</summary>
public interface ICamera : IDisposable
{
    /// <summary>Looks for a camera, without switching it on.</summary>
    Task<bool> IsAvailable();

    /// <summary>Switches it on. Its first picture may take seconds, or never come when the user forbids it.</summary>
    void Start();

    /// <summary>A new picture since the last call, upright and not mirrored, for the caller to dispose; null when there is none.</summary>
    SKImage? TakeFrame();

    void Stop();
}

/// <summary>What a machine without a camera has.</summary>
public sealed class NoCamera : ICamera
{
    public Task<bool> IsAvailable() => Task.FromResult(false);

    public void Start() { }

    public SKImage? TakeFrame() => null;

    public void Stop() { }

    public void Dispose() { }
}

/// <summary>The system's camera. Finding and opening it can take long, so a worker does both.</summary>
public sealed unsafe class SdlCamera : ICamera
{
    readonly Lock gate = new();
    bool isInitialised, isStarted;
    SDL_Camera* camera;

    public Task<bool> IsAvailable() => Task.Run(() =>
    {
        lock (gate)
            return ChooseCamera() != 0;
    });

    public void Start()
    {
        isStarted = true;
        Task.Run(Open);
    }

    public SKImage? TakeFrame()
    {
        // While a worker opens the camera there is nothing to take.
        if (!gate.TryEnter())
            return null;
        try
        {
            if (camera == null)
                return null;
            ulong time;
            var frame = SDL_AcquireCameraFrame(camera, &time);
            if (frame == null)
                return null;
            var image = SKImage.FromPixelCopy(
                new SKImageInfo(frame->w, frame->h, SKColorType.Rgba8888, SKAlphaType.Opaque),
                frame->pixels, frame->pitch);
            SDL_ReleaseCameraFrame(camera, frame);
            return image;
        }
        finally
        {
            gate.Exit();
        }
    }

    public void Stop()
    {
        isStarted = false;
        Task.Run(Close);
    }

    public void Dispose()
    {
        isStarted = false;
        Close();
        if (isInitialised)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);
    }

    void Open()
    {
        lock (gate)
        {
            if (!isStarted || camera != null)
                return;
            var id = ChooseCamera();
            if (id == 0)
                return;

            var spec = new SDL_CameraSpec
            {
                format = SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888,
                width = 1280, height = 720,
                framerate_numerator = 30, framerate_denominator = 1,
            };
            camera = SDL_OpenCamera(id, &spec);
            if (camera == null)
                Log.Warning($"The camera can't be opened: {SDL_GetError()}");
        }
    }

    void Close()
    {
        lock (gate)
        {
            if (camera == null || isStarted)
                return;
            SDL_CloseCamera(camera);
            camera = null;
        }
    }

    SDL_CameraID ChooseCamera()
    {
        if (!isInitialised)
            isInitialised = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);
        if (!isInitialised)
            return 0;

        using var cameras = SDL_GetCameras();
        SDL_CameraID chosen = 0;
        for (var i = 0; i < (cameras?.Count ?? 0); i++)
            if (chosen == 0 || SDL_GetCameraPosition(cameras![i]) == SDL_CameraPosition.SDL_CAMERA_POSITION_FRONT_FACING)
                chosen = cameras![i];
        return chosen;
    }
}
