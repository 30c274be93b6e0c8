using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>One of those who were looked for, who steps forward at the end.</summary>
sealed class Unmasked : Widget
{
    const float Plank = 14, Hop = 22;
    const float Hops = 3;
    readonly PlayerFace player;
    readonly Label name;
    float time = float.PositiveInfinity;
    bool won;

    public Unmasked(PlayerFace player)
    {
        this.player = player;
        Bleed = new Edges(Figure.Rim + 1, 40, Figure.Rim + 1, 0);
        Add(name = new Label { Text = player.Name, Heavy = true, FontSize = Theme.Lead, MayBeCut = true });
    }

    /// <param name="delay">Seconds until then.</param>
    /// <param name="won">Winners jump for joy.</param>
    public void StepForward(float delay, bool won)
    {
        time = -delay;
        this.won = won;
        name.Alpha = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        time += seconds;
        name.Alpha = Math.Clamp(time * 4 - 1, 0, 1);
        Redraw();
        return time < Hops;
    }

    protected override bool IsDrawn => true;

    float NameHeight => Math.Min(62, Size.Y * .28f);

    protected override void ArrangeChildren()
    {
        name.FontSize = Math.Clamp(NameHeight * .7f, Theme.Body, Theme.H3);
        PlaceChild(name, new Vector2(0, (NameHeight - Size.Y) / 2), new Vector2(Size.X, NameHeight));
    }

    protected override void Draw(Painter p)
    {
        var foot = Size.Y - NameHeight - Plank;
        var side = Math.Min(Size.X - 2 * Figure.Rim, foot);
        var isMoving = time < Hops;
        var came = isMoving ? Ease.Pop(Math.Clamp(time / Motion.Scene, 0, 1)) : 1;
        var jump = won && isMoving ? Hop * MathF.Abs(MathF.Sin(Math.Max(0, time - .8f) * 5)) * Math.Min(1, Hops - time) : 0;

        p.Canvas.Save();
        p.Canvas.ClipRect(SKRect.Create(-Bleed.Left, -Bleed.Top, Size.X + Bleed.Left + Bleed.Right, foot + Bleed.Top));
        var place = SKRect.Create((Size.X - side) / 2, foot + 1 - side * came - jump, side, side);
        Figure.Paint(p, player.Look, place, player.Photo, gliding: isMoving);
        p.Canvas.Restore();

        // In one piece with the neighbours'.
        p.Box(-1, foot, Size.X + 2, Plank, 0, Theme.Wood);
    }
}
