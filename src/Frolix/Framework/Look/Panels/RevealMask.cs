using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Reveals its content in a growing circle.</summary>
sealed class RevealMask : Panel
{
    float openProgress, openRadius;
    Vector2 middle;

    /// <summary>The centre of the circle, measured from the middle of the panel's top edge. y points down.</summary>
    public Vector2 Middle
    {
        get => middle;
        set => SetAndRedraw(ref middle, value);
    }

    /// <summary>The progress, from 0 if everything is hidden to 1 if the circle has its full size.</summary>
    public float f
    {
        get => openProgress;
        set => SetAndRedraw(ref openProgress, Math.Clamp(value, 0, 1));
    }

    /// <summary>The full radius of the circle. 0 to reveal everything.</summary>
    public float h
    {
        get => openRadius;
        set => SetAndRedraw(ref openRadius, value);
    }

    float FullRadius => openRadius > 0
        ? openRadius
        : new Vector2(Size.X / 2 + MathF.Abs(Middle.X), Math.Max(Middle.Y, Size.Y - Middle.Y)).Length() + 1;

    /// <summary>Grows slowly at first, so that players notice where the circle is.</summary>
    float CurrentRadius => openProgress * openProgress * (3 - 2 * openProgress) * FullRadius;

    protected override SKRect? Clip =>
        SKRect.Create(Size.X / 2 + Middle.X - CurrentRadius, Middle.Y - CurrentRadius, 2 * CurrentRadius, 2 * CurrentRadius);

    protected override float ClipRadius => CurrentRadius;
}
