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
    protected const int ParticleCount = 90;

    /// <summary>Seconds by which sums of seconds may differ.</summary>
    const float TimeTolerance = .001f;

    readonly int[] rounds = new int[ParticleCount];
    float elapsed = float.PositiveInfinity;
    float endTime;

    /// <summary>Seconds that one of them lives.</summary>
    public float Duration { get; init; } = 1.6f;

    /// <summary>New ones follow as the old ones go, until <see cref="StopEmission"/>; otherwise all set off together, once.</summary>
    public bool Loops { get; init; }

    /// <summary>Sets them off, from the beginning if they are under way.</summary>
    public void Play()
    {
        for (var i = 0; i < ParticleCount; i++)
        {
            rounds[i] = 0;
            CreateParticle(i);
        }
        elapsed = 0;
        endTime = Loops ? float.PositiveInfinity : Duration;
        StartAnimating();
    }

    /// <summary>All are gone at once.</summary>
    public void Stop()
    {
        Redraw();
        elapsed = float.PositiveInfinity;
    }

    /// <summary>Nothing new comes; what is there lives to its end.</summary>
    public void StopEmission() => endTime = Math.Min(endTime, elapsed + Duration);

    /// <summary>Makes one anew, by chance.</summary>
    protected abstract void CreateParticle(int index);

    /// <param name="age">Seconds since it was made.</param>
    protected abstract void PaintParticle(Painter p, int index, float age);

    protected override bool IsDrawn => elapsed < endTime;

    protected override bool Animate(float seconds)
    {
        Redraw();
        elapsed += seconds;
        return elapsed < endTime;
    }

    protected override void Draw(Painter p)
    {
        var clip = p.Canvas.Save();
        p.Canvas.ClipRect(SKRect.Create(Size.X, Size.Y));
        for (var i = 0; i < ParticleCount; i++)
        {
            var age = Loops ? elapsed - Duration * i / ParticleCount : elapsed;
            var round = (int)(age / Duration);
            if (age < 0 || elapsed - age + (round + 1) * Duration > endTime + TimeTolerance)
                continue;

            if (rounds[i] != round)
            {
                rounds[i] = round;
                CreateParticle(i);
            }
            PaintParticle(p, i, age - round * Duration);
        }
        p.Canvas.RestoreToCount(clip);
    }
}
