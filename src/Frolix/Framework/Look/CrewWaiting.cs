/*
 * Draws a row of heads that rise and sink in a wave, starting from a randomly chosen head each
 * time WhenShown runs its callback; Animate advances the time and Draw turns it into heights.
 */
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Heads of the crew bobbing up and down while something takes its time.</summary>
public sealed class CrewWaiting : Widget
{
    const float Rise = 6, Period = 1.6f;
    readonly int heads;
    int first;
    float time;

    public CrewWaiting(int heads = 3, float size = 96)
    {
        this.heads = heads;
        Width = heads * size * 1.08f;
        Height = size;
        Bleed = new Edges(0, Rise, 0, Rise);
        Add(new WhenShown(() =>
        {
            first = JUtils.Random.Next(0, AvatarLook.Heads.Count);
            StartAnimating();
        }));
    }

    protected override bool Animate(float seconds)
    {
        if (Platform.Current.Input.IsUnattended)
            return true;
        // Period is one full wave, so wrapping here causes no jump.
        time = (time + seconds) % Period;
        Redraw();
        return true;
    }

    protected override void Draw(Painter p)
    {
        var step = Size.X / heads;
        for (var i = 0; i < heads; i++)
        {
            // Each head runs .16 of a period behind its left neighbour, about .26 seconds.
            var up = Rise * MathF.Sin((time / Period - i * .16f) * MathF.Tau);
            p.Art(new AvatarLook(first + i * 7, 0, 0).HeadImage, SKRect.Create(i * step, -up, step, Size.Y), AvatarLook.HeadPart, gliding: true);
        }
    }
}
