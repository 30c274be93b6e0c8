namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>Makes this action the only entry of a tweener's or button's list.</summary>
    public static void SetCallback(List<EventCallback> dels, Action a)
    {
        dels.Clear();
        dels.Add(a);
    }

    public static List<EventCallback> GetCallback(Action a) => [a];

    /// <summary>Puts the tweener at a factor and shows that state at once.</summary>
    public static void ResetTween(UITweener twn, float factor)
    {
        twn.ResetToBeginning();
        SetTween(twn, factor);
    }

    /// <summary>The same without resetting, so a running tweener goes on from there.</summary>
    public static void SetTween(UITweener twn, float factor)
    {
        twn.tweenFactor = factor;
        twn.Sample(factor, true);
    }

    /// <summary>Runs the tweener from the start, or backward from the end.</summary>
    public static void ResetAndPlay(UITweener twn, bool forward)
    {
        ResetTween(twn, forward ? 0 : 1);
        twn.Play(forward);
    }
}
