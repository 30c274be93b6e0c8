using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The device's camera, preferably one that faces the user.</summary>
public interface ICamera : IDisposable
{
    /// <summary>Searches for a camera without switching it on.</summary>
    Task<bool> IsAvailable();

    /// <summary>
    /// Switches the camera on.
    /// Its first picture may take seconds, or never arrive if the user doesn't allow the camera.
    /// </summary>
    void Start();

    /// <summary>
    /// The camera's new picture, upright and not mirrored.
    /// Null if there is none since the last call. The caller disposes the picture.
    /// </summary>
    SKImage? TakeFrame();

    void Stop();
}

/// <summary>For devices without a camera.</summary>
public sealed class NoCamera : ICamera
{
    public Task<bool> IsAvailable() => Task.FromResult(false);

    public void Start() { }

    public SKImage? TakeFrame() => null;

    public void Stop() { }

    public void Dispose() { }
}

/// <summary>The system's camera. Finding and opening it can be slow, so worker threads do both.</summary>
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
        // A worker thread has the lock while it opens the camera.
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
