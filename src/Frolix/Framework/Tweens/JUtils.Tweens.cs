namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>Replaces all callbacks of a tweener's or button's list by this one.</summary>
    public static void SetCallback(List<EventCallback> dels, Action a)
    {
        dels.Clear();
        dels.Add(a);
    }

    public static List<EventCallback> GetCallback(Action a) => [a];

    /// <summary>Resets the tweener, sets its factor and shows the result immediately.</summary>
    public static void ResetTween(UITweener twn, float factor)
    {
        twn.ResetToBeginning();
        SetTween(twn, factor);
    }

    /// <summary>Sets the tweener's factor and shows the result immediately. A running tweener continues from there.</summary>
    public static void SetTween(UITweener twn, float factor)
    {
        twn.tweenFactor = factor;
        twn.Sample(factor, true);
    }

    /// <summary>Plays the tweener from the start, or backward from the end.</summary>
    public static void ResetAndPlay(UITweener twn, bool forward)
    {
        ResetTween(twn, forward ? 0 : 1);
        twn.Play(forward);
    }
}
