using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Many small things that fly by themselves. Whoever derives from it makes and paints one of them. They belong to the widget
/// like anything else that it paints: what lies over it hides them, and they end at its edges.
/// </summary>
public abstract class Particles : Widget
{
    /// <summary>How many there are.</summary>
    protected const int Most = 90;

    /// <summary>Seconds by which sums of seconds may differ.</summary>
    const float Hair = .001f;

    readonly int[] rounds = new int[Most];
    float time = float.PositiveInfinity;
    float end;

    /// <summary>Seconds that one of them lives.</summary>
    public float Duration { get; init; } = 1.6f;

    /// <summary>New ones follow as the old ones go, until <see cref="StopEmission"/>; otherwise all set off together, once.</summary>
    public bool Loops { get; init; }

    /// <summary>Sets them off, from the beginning if they are under way.</summary>
    public void Play()
    {
        for (var i = 0; i < Most; i++)
        {
            rounds[i] = 0;
            Make(i);
        }
        time = 0;
        end = Loops ? float.PositiveInfinity : Duration;
        StartAnimating();
    }

    /// <summary>All are gone at once.</summary>
    public void Stop()
    {
        Redraw();
        time = float.PositiveInfinity;
    }

    /// <summary>Nothing new comes; what is there lives to its end.</summary>
    public void StopEmission() => end = Math.Min(end, time + Duration);

    /// <summary>Makes one anew, by chance.</summary>
    protected abstract void Make(int index);

    /// <param name="age">Seconds since it was made.</param>
    protected abstract void Paint(Painter p, int index, float age);

    protected override bool IsDrawn => time < end;

    protected override bool Animate(float seconds)
    {
        Redraw();
        time += seconds;
        return time < end;
    }

    protected override void Draw(Painter p)
    {
        var clip = p.Canvas.Save();
        p.Canvas.ClipRect(SKRect.Create(Size.X, Size.Y));
        for (var i = 0; i < Most; i++)
        {
            var since = Loops ? time - Duration * i / Most : time;
            var round = (int)(since / Duration);
            if (since < 0 || time - since + (round + 1) * Duration > end + Hair)
                continue;

            if (rounds[i] != round)
            {
                rounds[i] = round;
                Make(i);
            }
            Paint(p, i, since - round * Duration);
        }
        p.Canvas.RestoreToCount(clip);
    }
}
