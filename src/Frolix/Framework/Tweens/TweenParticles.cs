namespace Frolix.Framework;

/// <summary>Starts particles after the delay, together with the tweener's group. Can stop them at the start and end.</summary>
public sealed class TweenParticles : UITweener
{
    /// <summary>Raised when such a tweener starts or stops particles.</summary>
    public static event Action<Particles>? OnPlay, OnStop;

    public bool b_stopBeforeStart = true;
    public bool b_stopAfterFinish;

    bool m_wasStarted;

    Particles Target => (Particles)Object;

    /// <summary>The tweener lasts as long as a particle lives.</summary>
    public override void Cache() => duration = Target.Duration;

    public void _Play()
    {
        OnPlay?.Invoke(Target);
        Target.Play();
    }

    public void _Stop()
    {
        OnStop?.Invoke(Target);
        Target.Stop();
    }

    public void _StopEmission() => Target.StopEmission();

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (HasStarted && !m_wasStarted && direction == Direction.Forward)
            _Play();
        if (tweenFactor == 1 && b_stopAfterFinish
            || tweenFactor == 0 && !HasStarted && b_stopBeforeStart)
        {
            _Stop();
        }
        m_wasStarted = HasStarted;
    }
}
