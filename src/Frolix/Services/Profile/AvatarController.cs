using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Shows the camera's picture in a widget, like a mirror, and takes photos.</summary>
public sealed class AvatarController : Service
{
    Texture? tex_render;
    SKImage? frame;

    /// <summary>The filter for the live picture and the photos.</summary>
    internal Beautify Filter { get; } = new();

    public static AvatarController Instance => FindService<AvatarController>();

    /// <summary>Whether the camera has delivered a picture since <see cref="Prepare"/>.</summary>
    public bool HasPicture => frame != null;

    protected override void OnCreate()
    {
        base.OnCreate();
        Enabled = false;
    }

    protected override void OnDestroy()
    {
        Unprepare();
        base.OnDestroy();
    }

    /// <summary>Switches the camera on and shows its picture in this widget.</summary>
    public void Prepare(Texture render)
    {
        Unprepare();
        tex_render = render;
        Enabled = true;
        Platform.Current.Camera.Start();
    }

    /// <summary>Switches the camera off.</summary>
    public void Unprepare()
    {
        if (tex_render == null)
            return;
        Enabled = false;
        Platform.Current.Camera.Stop();
        Show(null);
        tex_render = null;
    }

    /// <summary>
    /// A square photo of the current picture, which the caller must dispose.
    /// Null if the camera hasn't delivered a picture.
    /// </summary>
    public SKImage? TakeScreenShot()
    {
        if (frame == null)
            return null;
        var side = Math.Min(frame.Width, frame.Height);
        using var surface = SKSurface.Create(new SKImageInfo(side, side));
        surface.Canvas.DrawImage(frame, (side - frame.Width) / 2, (side - frame.Height) / 2, SKSamplingOptions.Default);
        return surface.Snapshot();
    }

    protected override void OnStep()
    {
        if (Platform.Current.Camera.TakeFrame() is { } taken)
            using (taken)
                Show(Mirror(taken));
    }

    void Show(SKImage? next)
    {
        tex_render!.Image = next;
        frame?.Dispose();
        frame = next;
    }

    SKImage Mirror(SKImage picture)
    {
        using var surface = SKSurface.Create(new SKImageInfo(picture.Width, picture.Height));
        surface.Canvas.Scale(-1, 1, picture.Width / 2f, 0);
        surface.Canvas.DrawImage(picture, 0, 0, SKSamplingOptions.Default);
        Filter.Apply(surface.Canvas, picture);
        return surface.Snapshot();
    }
}
