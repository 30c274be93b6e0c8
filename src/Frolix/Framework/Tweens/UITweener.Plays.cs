using Frolix.Engine;

namespace Frolix.Framework;

public abstract partial class UITweener
{
    static long plays;

    /// <summary>When it was last played. Those that are played together share a number, and leave one another alone.</summary>
    long play;

    /// <summary>It moves the target, so nobody who was played before it does.</summary>
    bool hasTakenOver;

    /// <summary>What a later one has taken over from this one, until it ends.</summary>
    Driven lost;

    /// <summary>What it changes of its object.</summary>
    protected virtual Driven Drives => Driven.Nothing;

    /// <summary>Whether this is still its own to write.</summary>
    protected bool Holds(Driven property) => (lost & property) == 0;

    /// <summary>Nobody keeps it: when it has ended, it leaves its object, and comes back if it is played again.</summary>
    internal bool IsPassing { get; set; }

    /// <summary>For all that are played together.</summary>
    internal static long NextPlay() => Interlocked.Increment(ref plays);

    void BeginPlay(long number)
    {
        Return();
        play = number;
        hasTakenOver = false;
        lost = Driven.Nothing;
    }

    /// <summary>Plays it as one of several. What they change is theirs from now on, whatever their delays.</summary>
    internal void Play(bool forward, long together)
    {
        IsPassing = false;
        BeginPlay(together);
        TakeOver();
        Run(forward);
    }

    void TakeOver()
    {
        if (hasTakenOver)
            return;
        hasTakenOver = true;
        if (Drives == Driven.Nothing)
            return;
        for (var i = Object.Components.Count - 1; i >= 0; i--)
            if (i < Object.Components.Count
                && Object.Components[i] is UITweener { Enabled: true } other
                && other.play < play)
            {
                other.Yield(Drives);
            }
    }

    void Yield(Driven property)
    {
        if ((Drives & property) == 0)
            return;
        lost |= property;
        if ((Drives & ~lost) == 0)
            End();
    }

    /// <summary>Looks again in the next frame, since what is switched off may be switched on at once.</summary>
    void EndWhenOff()
    {
        if (!Enabled || IsLive || style != Style.Once)
            return;
        if (Object.Scene == null || Object.IsDestroyed)
            return;
        new Sequence(this, unscaled: true).Call(LookAgain);

        void LookAgain()
        {
            if (!Enabled || IsLive)
                return;
            if (!IsOff)
            {
                EndWhenOff();
                return;
            }
            TakeOver();
            Arrive();
        }
    }

    /// <summary>Stands still.</summary>
    void End()
    {
        Enabled = false;
        if (IsPassing)
            Destroy();
    }
}
