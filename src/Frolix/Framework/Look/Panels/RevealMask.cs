using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Shows what it holds within a circle that grows from nothing: until it covers all, or has its size.</summary>
sealed class RevealMask : Panel
{
    float shown, size;
    Vector2 middle;

    /// <summary>From the top middle, y down.</summary>
    public Vector2 Middle
    {
        get => middle;
        set => Show(ref middle, value);
    }

    /// <summary>How far it has opened: 0 shows nothing, 1 all.</summary>
    public float f
    {
        get => shown;
        set => Show(ref shown, Math.Clamp(value, 0, 1));
    }

    /// <summary>The radius of the open circle; 0 covers all.</summary>
    public float h
    {
        get => size;
        set => Show(ref size, value);
    }

    float Open => size > 0
        ? size
        : new Vector2(Size.X / 2 + MathF.Abs(Middle.X), Math.Max(Middle.Y, Size.Y - Middle.Y)).Length() + 1;

    /// <summary>Slow at first, while the eye finds it.</summary>
    float Radius => shown * shown * (3 - 2 * shown) * Open;

    protected override SKRect? Clip => SKRect.Create(Size.X / 2 + Middle.X - Radius, Middle.Y - Radius, 2 * Radius, 2 * Radius);

    protected override float ClipRadius => Radius;
}
