using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The current speaker, large enough for the whole table. The ring around the face gets shorter with the time left.
/// </summary>
sealed class SpeakerPicture : Widget
{
    const float RingWidth = 16;
    readonly SeatFace face;
    readonly TimerChip timer = new(52) { Active = false };
    float timeFraction = 1;

    public SpeakerPicture(PlayerFace player)
    {
        Anchor = Anchor.Left;
        Bleed = new Edges(60);
        Add(face = new SeatFace(player, 270));
        face.Avatar.Radius = 135;
        Add(timer);
        Add(new WhenShown(() => Tween.Pop(face, .8f).Play()));
    }

    /// <param name="milliseconds">The time left. Null without a limit.</param>
    /// <param name="fraction">The time left as a fraction of the total time.</param>
    public void ShowTime(long? milliseconds, float fraction)
    {
        timer.Active = milliseconds != null;
        timer.Seconds = (int)Math.Ceiling((milliseconds ?? 0) / 1000.0);
        // A few steps per second look smooth and need little power.
        SetAndRedraw(ref timeFraction, MathF.Round(Math.Clamp(fraction, 0, 1) * 400) / 400);
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(face, new Vector2(0, timer.Active ? 20 : 0), new Vector2(270));
        PlaceChild(timer, new Vector2(0, 20 - 135 - 20), timer.Measure());
    }

    protected override void Draw(Painter p)
    {
        float x = Size.X / 2, y = Size.Y / 2 - (timer.Active ? 20 : 0);
        var r = 135 + 4 + RingWidth / 2;
        p.Ring(x, y, r, Theme.HueOf(this).IsNight ? Theme.Veil : Theme.Paper2, RingWidth);
        p.Canvas.DrawArc(
            SKRect.Create(x - r, y - r, 2 * r, 2 * r), -90, 360 * timeFraction,
            useCenter: false, p.StrokePaint(Theme.Yolk, RingWidth));
    }
}
