using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Shows what it holds within a circle that grows from nothing: until it covers all, or has its size.</summary>
sealed class RevealMask : Panel
{
    float openProgress, openRadius;
    Vector2 middle;

    /// <summary>From the top middle, y down.</summary>
    public Vector2 Middle
    {
        get => middle;
        set => SetAndRedraw(ref middle, value);
    }

    /// <summary>How far it has opened: 0 shows nothing, 1 all.</summary>
    public float f
    {
        get => openProgress;
        set => SetAndRedraw(ref openProgress, Math.Clamp(value, 0, 1));
    }

    /// <summary>The radius of the open circle; 0 covers all.</summary>
    public float h
    {
        get => openRadius;
        set => SetAndRedraw(ref openRadius, value);
    }

    float FullRadius => openRadius > 0
        ? openRadius
        : new Vector2(Size.X / 2 + MathF.Abs(Middle.X), Math.Max(Middle.Y, Size.Y - Middle.Y)).Length() + 1;

    /// <summary>Slow at first, while the eye finds it.</summary>
    float CurrentRadius => openProgress * openProgress * (3 - 2 * openProgress) * FullRadius;

    protected override SKRect? Clip => SKRect.Create(Size.X / 2 + Middle.X - CurrentRadius, Middle.Y - CurrentRadius, 2 * CurrentRadius, 2 * CurrentRadius);

    protected override float ClipRadius => CurrentRadius;
}
