using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Many small things that fly around.
/// A derived class creates and paints each of them. They are clipped to the widget's rectangle.
/// </summary>
public abstract class Particles : Widget
{
    protected const int ParticleCount = 90;

    /// <summary>Seconds. Allows for rounding errors when times are added.</summary>
    const float TimeTolerance = .001f;

    readonly int[] rounds = new int[ParticleCount];
    float elapsed = float.PositiveInfinity;
    float endTime;

    /// <summary>How many seconds each particle lives.</summary>
    public float Duration { get; init; } = 1.6f;

    /// <summary>
    /// Whether new particles replace old ones until <see cref="StopEmission"/>.
    /// If not, all particles start together, once.
    /// </summary>
    public bool Loops { get; init; }

    /// <summary>Starts the particles. Restarts them if they are already flying.</summary>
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

    /// <summary>Removes all particles immediately.</summary>
    public void Stop()
    {
        Redraw();
        elapsed = float.PositiveInfinity;
    }

    /// <summary>Creates no new particles. Existing ones live to their end.</summary>
    public void StopEmission() => endTime = Math.Min(endTime, elapsed + Duration);

    /// <summary>Creates a particle with random values.</summary>
    protected abstract void CreateParticle(int index);

    /// <param name="age">Seconds since the particle was created.</param>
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
