using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>An undercover player or the blank, who steps forward at the end.</summary>
sealed class UnmaskedPlayer : Widget
{
    const float PlankHeight = 14, HopHeight = 22;
    const float AnimationTime = 3;
    readonly PlayerFace player;
    readonly Label name;
    float time = float.PositiveInfinity;
    bool hasWon;

    public UnmaskedPlayer(PlayerFace player)
    {
        this.player = player;
        Bleed = new Edges(Figure.RimWidth + 1, 40, Figure.RimWidth + 1, 0);
        Add(name = new Label { Text = player.Name, Heavy = true, FontSize = Theme.Lead, AllowsTruncation = true });
    }

    /// <param name="delay">Seconds until the player steps forward.</param>
    /// <param name="hasWon">Winners jump for joy.</param>
    public void StepForward(float delay, bool hasWon)
    {
        time = -delay;
        this.hasWon = hasWon;
        name.Alpha = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        time += seconds;
        name.Alpha = Math.Clamp(time * 4 - 1, 0, 1);
        Redraw();
        return time < AnimationTime;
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
        var plankTop = Size.Y - NameHeight - PlankHeight;
        var figureSize = Math.Min(Size.X - 2 * Figure.RimWidth, plankTop);
        var isMoving = time < AnimationTime;
        var riseProgress = isMoving ? Ease.Pop(Math.Clamp(time / Motion.Scene, 0, 1)) : 1;
        var jumpHeight = hasWon && isMoving
            ? HopHeight * MathF.Abs(MathF.Sin(Math.Max(0, time - .8f) * 5)) * Math.Min(1, AnimationTime - time)
            : 0;

        p.Canvas.Save();
        p.Canvas.ClipRect(SKRect.Create(-Bleed.Left, -Bleed.Top, Size.X + Bleed.Left + Bleed.Right, plankTop + Bleed.Top));
        var figureArea = SKRect.Create(
            (Size.X - figureSize) / 2, plankTop + 1 - figureSize * riseProgress - jumpHeight,
            figureSize, figureSize);
        Figure.Paint(p, player.Look, figureArea, player.Photo, gliding: isMoving);
        p.Canvas.Restore();

        // Overlaps the planks of the neighbours, so that they look like one plank.
        p.Box(-1, plankTop, Size.X + 2, PlankHeight, 0, Theme.Wood);
    }
}
