/*
 * Simulates a burst of paper pieces whose positions are computed afresh from the elapsed time, not
 * stored per frame. Burst fills the pieces array, resets time to 0 and starts the animation;
 * Animate advances time until it reaches Length, and Draw derives place, turn and opacity from it.
 * Since time starts at Length, nothing is drawn before the first Burst.
 */
using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Coloured paper that bursts out of the widget's middle and flutters down, once for each <see cref="Burst"/>.</summary>
sealed class Confetti : Widget
{
    const int Pieces = 90;
    const float Drag = 2.6f, Fall = 1500, Length = 2.8f;

    readonly record struct Piece(Vector2 Speed, float Turn, float Size, SKColor Colour);

    readonly Piece[] pieces = new Piece[Pieces];
    float time = Length;

    public Confetti()
    {
        Width = Height = 10;
        Bleed = new Edges(1100, 900, 1100, 500);
    }

    public required SKColor[] Palette { get; init; }

    public void Burst()
    {
        var random = JUtils.Random;
        for (var i = 0; i < Pieces; i++)
        {
            // The angle is measured from straight up, at most 1.25 radians (about 72 degrees) to
            // either side. Y grows downwards, hence the negative cosine.
            var (sin, cos) = MathF.SinCos(random.Next(-1.25f, 1.25f));
            // Colours repeat in palette order, so Palette needs at least one entry.
            pieces[i] = new Piece(new Vector2(sin, -cos) * random.Next(900f, 3300f), random.Next(-9f, 9f), random.Next(24f, 40f), Palette[i % Palette.Length]);
        }
        time = 0;
        StartAnimating();
    }

    public void Stop()
    {
        Redraw();
        // Ends drawing through IsDrawn, and makes the next Animate return false.
        time = Length;
    }

    protected override bool IsDrawn => time < Length;

    protected override bool Animate(float seconds)
    {
        Redraw();
        time += seconds;
        return time < Length;
    }

    protected override void Draw(Painter p)
    {
        // Air slows each piece down to its fall.
        var slowed = (1 - MathF.Exp(-Drag * time)) / Drag;
        // Fall speed starts at 0 and approaches Fall / Drag, about 577 units per second.
        var fallen = Fall / Drag * (time - slowed);
        // Stays at 1 until the last half second, then drops to 0: a quarter second before the end
        // it is .5.
        var fading = Math.Min(1, (Length - time) * 2);
        foreach (var piece in pieces)
        {
            var turned = piece.Turn * time;
            var count = p.Canvas.Save();
            p.Canvas.Translate(Size.X / 2 + piece.Speed.X * slowed, Size.Y / 2 + piece.Speed.Y * slowed + fallen);
            p.Canvas.RotateRadians(turned * .6f);
            // Squeezing the height by a cosine makes the piece seem to tumble; at 0 it is seen
            // edge-on.
            p.Canvas.Scale(1, MathF.Cos(turned * 1.7f));
            p.Box(-piece.Size / 2, -piece.Size / 3, piece.Size, piece.Size * .66f, 4, Colours.Fade(piece.Colour, fading));
            p.Canvas.RestoreToCount(count);
        }
    }
}
