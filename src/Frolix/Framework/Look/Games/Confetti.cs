using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Coloured paper that flutters down from the widget's upper edge, once for each <see cref="Burst"/>. It belongs behind what can be read:
/// first among a panel's children, or <see cref="StagePanel.Behind"/> a whole screen.
/// </summary>
sealed class Confetti : Widget
{
    const int Pieces = 90;
    const float Drag = 2.6f, Fall = 1500, Length = 1.6f;

    readonly record struct Piece(Vector2 Speed, float Turn, float Size, SKColor Colour);

    readonly Piece[] pieces = new Piece[Pieces];
    float time = Length;

    public Confetti()
    {
        Anchor = Anchor.Fill;
    }

    /// <summary>The margin behind a screen that has a header.</summary>
    public static Edges BelowHeader { get; } = new(0, Theme.HeaderEnd, 0, 0);

    public SKColor[] Palette { get; init; } = [.. Enumerable.Range(0, 7).Select(Peg.Fill)];

    public void Burst()
    {
        var random = JUtils.Random;
        for (var i = 0; i < Pieces; i++)
        {
            pieces[i] = new Piece(new Vector2(random.Next(-1.2f, 1.2f) * Size.X, random.Next(-200f, 1500f)), random.Next(-9f, 9f), random.Next(24f, 40f), Palette[i % Palette.Length]);
        }
        time = 0;
        StartAnimating();
    }

    public void Stop()
    {
        Redraw();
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
        var fallen = Fall / Drag * (time - slowed);
        var fading = Math.Min(1, (Length - time) * 2);
        var clip = p.Canvas.Save();
        p.Canvas.ClipRect(SKRect.Create(Size.X, Size.Y));
        foreach (var piece in pieces)
        {
            var turned = piece.Turn * time;
            var count = p.Canvas.Save();
            p.Canvas.Translate(Size.X / 2 + piece.Speed.X * slowed, piece.Speed.Y * slowed + fallen - piece.Size);
            p.Canvas.RotateRadians(turned * .6f);
            p.Canvas.Scale(1, MathF.Cos(turned * 1.7f));
            p.Box(-piece.Size / 2, -piece.Size / 3, piece.Size, piece.Size * .66f, 4, Colours.Fade(piece.Colour, fading));
            p.Canvas.RestoreToCount(count);
        }
        p.Canvas.RestoreToCount(clip);
    }
}
