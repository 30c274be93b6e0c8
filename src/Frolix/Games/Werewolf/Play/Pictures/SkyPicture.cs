using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>The sun comes up behind the roofs of the village, or goes down.</summary>
sealed class SkyPicture : Widget
{
    /// <summary>Below the ground by this much, not even its rays are seen.</summary>
    const float Hidden = Sun + 64;

    const float Sun = 92, Ground = 940;
    const float Length = 3.4f;
    readonly bool rises;
    float time;

    public SkyPicture(bool rises)
    {
        this.rises = rises;
        Height = 230;
        Bleed = new Edges(20);
        Add(new WhenShown(() =>
        {
            time = 0;
            StartAnimating();
        }));
    }

    protected override Vector2 MeasureContent() => new(Ground, Height);

    protected override bool Animate(float seconds)
    {
        time += seconds;
        Redraw();
        return time < Length;
    }

    protected override void Draw(Painter p)
    {
        var t = Math.Min(1, time / Length);
        var up = rises ? Ease.Out(t) : 1 - t * t;
        float middle = Size.X / 2, ground = Size.Y - 12;
        var y = ground + Hidden - (Hidden + 96) * up;
        var hue = Theme.HueOf(this);

        p.Canvas.Save();
        p.Canvas.ClipRect(SKRect.Create(-20, -20, Size.X + 40, ground + 20));
        p.Glow(middle, y, 330, hue.IsNight ? Theme.Red : Theme.Yolk, .55f * up);
        for (var i = 0; i < 12; i++)
        {
            p.Canvas.Save();
            p.Canvas.Translate(middle, y);
            p.Canvas.RotateDegrees(i * 30 + time * 6);
            p.Box(Sun + 20, -6, 20 + 16 * up, 12, 6, Theme.Yolk);
            p.Canvas.Restore();
        }
        p.Dot(middle, y, Sun, Theme.Yolk);
        p.Canvas.Restore();
        Village(p, middle, ground, Colours.Mix(hue.Field, hue.Paper, hue.IsNight ? 0 : .15f));
    }

    static void Village(Painter p, float middle, float ground, SKColor colour)
    {
        ReadOnlySpan<(float X, float Wide, float High)> houses =
        [
            (-330, 84, 46), (-236, 66, 70), (-150, 96, 40),
            (150, 92, 56), (246, 64, 38), (330, 90, 66),
        ];
        foreach (var (x, wide, high) in houses)
        {
            using var house = new SKPathBuilder();
            float left = middle + x - wide / 2, top = ground - high;
            house.MoveTo(left, ground);
            house.LineTo(left, top);
            house.LineTo(left + wide / 2, top - 34);
            house.LineTo(left + wide, top);
            house.LineTo(left + wide, ground);
            house.Close();
            using var path = house.Detach();
            p.Path(path, colour);
        }
        p.Box(middle - Ground / 2, ground - 4, Ground, 8, 4, colour);
    }
}
