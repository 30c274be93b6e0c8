namespace Frolix.Framework;

/// <summary>Sets particles off in step with a named group, when the delay has run out, and may stop them at its ends.</summary>
public sealed class TweenParticles : UITweener
{
    /// <summary>Whenever particles are set off or stopped so.</summary>
    public static event Action<Particles>? OnPlay, OnStop;

    public bool b_stopBeforeStart = true;
    public bool b_stopAfterFinish;

    bool m_wasStarted;

    Particles Target => (Particles)Object;

    /// <summary>It lasts as long as they fly, once round.</summary>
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
