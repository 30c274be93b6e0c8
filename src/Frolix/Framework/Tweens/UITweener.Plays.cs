using Frolix.Engine;

namespace Frolix.Framework;

public abstract partial class UITweener
{
    static long lastPlayNumber;

    /// <summary>When it was last played. Those that are played together share a number, and leave one another alone.</summary>
    long playNumber;

    /// <summary>It moves the target, so nobody who was played before it does.</summary>
    bool hasTakenOver;

    /// <summary>What a later one has taken over from this one, until it ends.</summary>
    TweenedProperties lostProperties;

    /// <summary>What it changes of its object.</summary>
    protected virtual TweenedProperties ChangedProperties => TweenedProperties.Nothing;

    /// <summary>Whether this is still its own to write.</summary>
    protected bool CanChange(TweenedProperties property) => (lostProperties & property) == 0;

    /// <summary>Nobody keeps it: when it has ended, it leaves its object, and comes back if it is played again.</summary>
    internal bool IsTemporary { get; set; }

    /// <summary>For all that are played together.</summary>
    internal static long CreatePlayNumber() => Interlocked.Increment(ref lastPlayNumber);

    void BeginPlay(long number)
    {
        ReturnToObject();
        playNumber = number;
        hasTakenOver = false;
        lostProperties = TweenedProperties.Nothing;
    }

    /// <summary>Plays it as one of several. What they change is theirs from now on, whatever their delays.</summary>
    internal void Play(bool forward, long playNumber)
    {
        IsTemporary = false;
        BeginPlay(playNumber);
        TakeOver();
        Run(forward);
    }

    void TakeOver()
    {
        if (hasTakenOver)
            return;
        hasTakenOver = true;
        if (ChangedProperties == TweenedProperties.Nothing)
            return;
        for (var i = Object.Components.Count - 1; i >= 0; i--)
            if (i < Object.Components.Count
                && Object.Components[i] is UITweener { Enabled: true } other
                && other.playNumber < playNumber)
            {
                other.GiveUp(ChangedProperties);
            }
    }

    void GiveUp(TweenedProperties properties)
    {
        if ((ChangedProperties & properties) == 0)
            return;
        lostProperties |= properties;
        if ((ChangedProperties & ~lostProperties) == 0)
            StopRunning();
    }

    /// <summary>Looks again in the next frame, since what is switched off may be switched on at once.</summary>
    void FinishIfOff()
    {
        if (!Enabled || IsLive || style != Style.Once)
            return;
        if (Object.Scene == null || Object.IsDestroyed)
            return;
        new Sequence(this, unscaled: true).Call(CheckAgain);

        void CheckAgain()
        {
            if (!Enabled || IsLive)
                return;
            if (!StaysInactive)
            {
                FinishIfOff();
                return;
            }
            TakeOver();
            Finish();
        }
    }

    /// <summary>Stands still.</summary>
    void StopRunning()
    {
        Enabled = false;
        if (IsTemporary)
            Destroy();
    }
}
