/*
 * Draws a short animation from a single clock, elapsed. Each time the widget is shown, the clock
 * restarts at zero, and Animate then advances it and asks for a redraw until the time is over.
 * Draw derives the height, glow and rays of the sun from that clock, then paints the village in
 * front.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>The sun rises or sets behind the roofs of a village.</summary>
sealed class SkyPicture : Widget
{
    /// <summary>How far the middle of the sun is below the ground when the sun and its rays are hidden.</summary>
    const float HiddenDepth = SunRadius + 64;

    const float SunRadius = 92, GroundWidth = 940;
    const float AnimationTime = 3.4f;
    readonly bool rises;
    float elapsed;

    public SkyPicture(bool rises)
    {
        this.rises = rises;
        Height = 230;
        Bleed = new Edges(20);
        Add(new WhenShown(() =>
        {
            elapsed = 0;
            StartAnimating();
        }));
    }

    protected override Vector2 MeasureContent() => new(GroundWidth, Height);

    protected override bool Animate(float seconds)
    {
        elapsed += seconds;
        Redraw();
        return elapsed < AnimationTime;
    }

    protected override void Draw(Painter p)
    {
        // The last step can go past AnimationTime, so the progress is held at 1.
        var progress = Math.Min(1, elapsed / AnimationTime);
        // A setting sun starts slowly and speeds up: after half the time, 1 - .25 = .75 of the way
        // up is left.
        var riseProgress = rises ? Ease.Out(progress) : 1 - progress * progress;
        float middle = Size.X / 2, ground = Size.Y - 12;
        // Canvas y grows downwards. The middle of the sun is 156 below the ground at 0 and 96
        // above it at 1.
        var y = ground + HiddenDepth - (HiddenDepth + 96) * riseProgress;
        var hue = Theme.HueOf(this);

        p.Canvas.Save();
        // The lower edge is at -20 + ground + 20 = ground, which cuts off the sun, its glow and
        // its rays at the horizon.
        p.Canvas.ClipRect(SKRect.Create(-20, -20, Size.X + 40, ground + 20));
        p.Glow(middle, y, 330, hue.IsNight ? Theme.Red : Theme.Yolk, .55f * riseProgress);
        for (var i = 0; i < 12; i++)
        {
            p.Canvas.Save();
            p.Canvas.Translate(middle, y);
            p.Canvas.RotateDegrees(i * 30 + elapsed * 6);
            // The rays end 132 to 148 from the middle, so HiddenDepth (156) covers them.
            p.Box(SunRadius + 20, -6, 20 + 16 * riseProgress, 12, 6, Theme.Yolk);
            p.Canvas.Restore();
        }
        p.Dot(middle, y, SunRadius, Theme.Yolk);
        p.Canvas.Restore();
        PaintVillage(p, middle, ground, Colours.Mix(hue.Field, hue.Paper, hue.IsNight ? 0 : .15f));
    }

    static void PaintVillage(Painter p, float middle, float ground, SKColor colour)
    {
        // X is the middle of a house, relative to the middle of the picture. The gap from -102 to
        // 104 leaves room for the sun, which is 184 wide.
        ReadOnlySpan<(float X, float Width, float Height)> houses =
        [
            (-330, 84, 46), (-236, 66, 70), (-150, 96, 40),
            (150, 92, 56), (246, 64, 38), (330, 90, 66),
        ];
        foreach (var (x, width, height) in houses)
        {
            using var house = new SKPathBuilder();
            float left = middle + x - width / 2, top = ground - height;
            house.MoveTo(left, ground);
            house.LineTo(left, top);
            house.LineTo(left + width / 2, top - 34);
            house.LineTo(left + width, top);
            house.LineTo(left + width, ground);
            house.Close();
            using var path = house.Detach();
            p.Path(path, colour);
        }
        p.Box(middle - GroundWidth / 2, ground - 4, GroundWidth, 8, 4, colour);
    }
}
