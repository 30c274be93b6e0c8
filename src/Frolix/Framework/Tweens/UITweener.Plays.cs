using Frolix.Engine;

namespace Frolix.Framework;

public abstract partial class UITweener
{
    static long lastPlayNumber;

    /// <summary>
    /// Identifies the last time when the tweener was played.
    /// Tweeners that are played together share this number, and don't take properties over from each other.
    /// </summary>
    long playNumber;

    /// <summary>Whether the tweener has already taken its properties over from tweeners that were played earlier.</summary>
    bool hasTakenOver;

    /// <summary>The properties that later tweeners have taken over from this one.</summary>
    TweenedProperties lostProperties;

    protected virtual TweenedProperties ChangedProperties => TweenedProperties.Nothing;

    /// <summary>Whether no later tweener has taken this property over.</summary>
    protected bool CanChange(TweenedProperties property) => (lostProperties & property) == 0;

    /// <summary>
    /// Whether the tweener is removed from its object when it ends. If it is played again, it is added again.
    /// </summary>
    internal bool IsTemporary { get; set; }

    /// <summary>Creates a number for tweeners that are played together.</summary>
    internal static long CreatePlayNumber() => Interlocked.Increment(ref lastPlayNumber);

    void BeginPlay(long number)
    {
        ReturnToObject();
        playNumber = number;
        hasTakenOver = false;
        lostProperties = TweenedProperties.Nothing;
    }

    /// <summary>
    /// Plays this tweener as part of a group.
    /// From now on, earlier tweeners can't change the same properties, even during this tweener's delay.
    /// </summary>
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

    /// <summary>
    /// If the object is switched off, finishes the tweener.
    /// Waits a frame first, because the object may be switched on again immediately.
    /// </summary>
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

    /// <summary>Stops the tweener where it is.</summary>
    void StopRunning()
    {
        Enabled = false;
        if (IsTemporary)
            Destroy();
    }
}
