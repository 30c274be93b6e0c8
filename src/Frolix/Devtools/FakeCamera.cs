using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Devtools;

/// <summary>A camera that shows a drawn face.</summary>
sealed class FakeCamera : ICamera
{
    int takeCount;

    /// <summary>Freckles make the effect of a filter visible.</summary>
    public bool HasFreckles { get; init; }

    /// <summary>Whether another program uses the camera. It can then be opened, but delivers no pictures.</summary>
    public bool IsInUse { get; init; }

    public Task<bool> IsAvailable() => Task.FromResult(true);

    public void Start() { }

    /// <summary>Delivers a picture in every sixth frame.</summary>
    public SKImage? TakeFrame() => !IsInUse && takeCount++ % 6 == 0 ? Paint(1280, 720, HasFreckles) : null;

    public void Stop() { }

    public void Dispose() { }

    public static SKImage Paint(int width, int height, bool hasFreckles = false)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        var canvas = surface.Canvas;
        canvas.Clear(Colours.Rgb(0xA8C7D6));

        using var paint = new SKPaint { IsAntialias = true };
        Oval(.5f, 1.05f, .42f, .32f, 0x2F4CB0);
        Oval(.5f, .42f, .25f, .30f, 0x3A2A22);
        Oval(.5f, .47f, .20f, .26f, 0xE8B48C);
        for (var i = 0; hasFreckles && i < 60; i++)
        {
            Oval(
                .5f + .09f * MathF.Cos(i * 2.4f) * MathF.Sqrt(i / 60f),
                .47f + .2f * MathF.Sin(i * 2.4f) * MathF.Sqrt(i / 60f),
                .0035f, .0055f, 0xD49A72);
        }
        Oval(.5f - .08f * height / width, .43f, .025f, .03f, 0x17323B);
        Oval(.5f + .08f * height / width, .43f, .025f, .03f, 0x17323B);
        Oval(.5f, .60f, .07f, .02f, 0x9C1F17);
        return surface.Snapshot();

        void Oval(float x, float y, float w, float h, uint colour)
        {
            paint.Color = Colours.Rgb(colour);
            canvas.DrawOval(width * x, height * y, height * w, height * h, paint);
        }
    }
}
