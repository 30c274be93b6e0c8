using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Pieces of coloured paper that fall from the widget's upper edge, once for each <see cref="Burst"/>.
/// Place it behind texts: as a panel's first child, or in <see cref="StagePanel.BehindContent"/>.
/// </summary>
sealed class Confetti : Particles
{
    const float AirDrag = 2.6f, Gravity = 1500;

    /// <param name="Speed">
    /// X is in widths of the widget, because the widget may have no size yet when the pieces are created.
    /// </param>
    readonly record struct Piece(Vector2 Speed, float RotationSpeed, float Size, SKColor Colour);

    readonly Piece[] pieces = new Piece[ParticleCount];

    public Confetti() => Anchor = Anchor.Fill;

    /// <summary>The margin for confetti on a screen with a header.</summary>
    public static Edges BelowHeader { get; } = new(0, Theme.HeaderEnd, 0, 0);

    public SKColor[] Palette { get; init; } = [.. Enumerable.Range(0, 7).Select(Peg.FillColour)];

    public void Burst() => Play();

    protected override void CreateParticle(int index)
    {
        var random = JUtils.Random;
        pieces[index] = new Piece(
            Speed: new Vector2(random.Next(-1.2f, 1.2f), random.Next(-200f, 1500f)),
            RotationSpeed: random.Next(-9f, 9f),
            Size: random.Next(24f, 40f),
            Colour: Palette[index % Palette.Length]);
    }

    protected override void PaintParticle(Painter p, int index, float age)
    {
        // Air resistance slows the pieces down until they fall evenly.
        var slowedAge = (1 - MathF.Exp(-AirDrag * age)) / AirDrag;
        var fallen = Gravity / AirDrag * (age - slowedAge);
        var fading = Math.Min(1, (Duration - age) * 2);
        var piece = pieces[index];
        var rotation = piece.RotationSpeed * age;

        var count = p.Canvas.Save();
        p.Canvas.Translate(Size.X / 2 + piece.Speed.X * Size.X * slowedAge, piece.Speed.Y * slowedAge + fallen - piece.Size);
        p.Canvas.RotateRadians(rotation * .6f);
        p.Canvas.Scale(1, MathF.Cos(rotation * 1.7f));
        p.Box(-piece.Size / 2, -piece.Size / 3, piece.Size, piece.Size * .66f, 4, Colours.Fade(piece.Colour, fading));
        p.Canvas.RestoreToCount(count);
    }
}
