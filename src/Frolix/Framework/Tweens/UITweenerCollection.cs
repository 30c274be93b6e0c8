using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Sorts tweeners by their end, the earliest first.</summary>
public sealed class UITweenerForwardComparer : IComparer<UITweener>
{
    public int Compare(UITweener? x, UITweener? y) => (x!.duration + x.delay).CompareTo(y!.duration + y.delay);
}

/// <summary>Sorts tweeners by their end, the latest first.</summary>
public sealed class UITweenerReverseComparer : IComparer<UITweener>
{
    public int Compare(UITweener? x, UITweener? y) => (y!.duration + y.delay).CompareTo(x!.duration + x.delay);
}

/// <summary>
/// Tweeners that play together. Several of them may change the same property, so they are applied in the order in
/// which they end. The last one decides. When the group runs backward, the order is reversed.
/// </summary>
public sealed class UITweenerCollection
{
    static readonly UITweenerForwardComparer forwardComparer = new();
    static readonly UITweenerReverseComparer reverseComparer = new();

    public List<UITweener> twns
    {
        get;
        init
        {
            field = value;
            foreach (var twn in value)
                twn.IsTemporary = false;
        }
    } = [];

    public string s_name = "default";
    public int i_group;

    readonly List<UITweener> _twn_both = new(16);

    List<UITweener> Members(IComparer<UITweener>? order = null)
    {
        _twn_both.Clear();
        foreach (var twn in twns)
        {
            if (twn.IsDestroyed)
                continue;
            var index = _twn_both.Count;
            while (order != null && index > 0 && order.Compare(_twn_both[index - 1], twn) > 0)
                index--;
            _twn_both.Insert(index, twn);
        }
        return _twn_both;
    }

    /// <returns>Seconds until all tweeners have ended, apart from ignored ones.</returns>
    public float Play(bool forward = true, bool reset = true, bool ignoreTimeScale = false) =>
        Play(forward, reset, ignoreTimeScale, UITweener.CreatePlayNumber());

    internal float Play(bool forward, bool reset, bool ignoreTimeScale, long playNumber)
    {
        if (reset)
            Finish(!forward);

        var longest = 0f;
        // A copy, because a tweener that ends immediately may play the group again in its callback.
        foreach (var twn in Members(forward ? forwardComparer : reverseComparer).ToArray())
        {
            twn.ignoreTimeScale = ignoreTimeScale || Clocks.TimeScale == 0;
            twn.Play(forward, playNumber);
            if (!twn.b_ignored)
                longest = Math.Max(longest, twn.totalDuration);
        }
        return longest;
    }

    /// <summary>
    /// Plays the group and calls back when its time has passed.
    /// If this method is called again before that, the first callback is dropped.
    /// </summary>
    public void Play(bool forward, Action? callback, bool reset = true, bool ignoreTimeScale = false)
    {
        var seconds = Play(forward, reset, ignoreTimeScale);
        Platform.Current.Scene.Sequences.Kill(this);
        if (callback != null)
            new Sequence(this, unscaled: Clocks.TimeScale == 0).Wait(seconds).Call(callback);
    }

    /// <summary>Shows the end immediately, or the start.</summary>
    public void Finish(bool forward)
    {
        foreach (var twn in Members(forward ? forwardComparer : reverseComparer).ToArray())
        {
            twn.Enabled = false;
            JUtils.ResetTween(twn, forward ? 1 : 0);
        }
    }

    /// <summary>Stops all tweeners where they are.</summary>
    public void Stop()
    {
        foreach (var twn in Members())
            twn.Enabled = false;
    }

    public float Duration()
    {
        var longest = 0f;
        foreach (var twn in Members())
            if (!twn.b_ignored)
                longest = Math.Max(longest, twn.totalDuration);
        return longest;
    }

    /// <summary>The factor of the tweener that takes the longest.</summary>
    public float Value() => Members().Where(t => !t.b_ignored).MaxBy(t => t.totalDuration)?.tweenFactor ?? 0;

    /// <summary>Shows the group at this fraction of its time.</summary>
    public void SetValue(float f)
    {
        var t = Duration() * f;
        var members = Members(reverseComparer);
        // Tweeners that aren't running at this time are applied first, so that running ones decide about a shared property.
        foreach (var twn in members)
            if (!IsWithin(twn))
                Set(twn);
        foreach (var twn in members)
            if (IsWithin(twn))
                Set(twn);

        bool IsWithin(UITweener twn) => twn.delay <= t && t <= twn.totalDuration;

        void Set(UITweener twn)
        {
            if (twn.duration > 0)
                JUtils.SetTween(twn, Math.Clamp((t - twn.delay) / twn.duration, 0, 1));
            else
                JUtils.SetTween(twn, t < twn.delay ? 0 : 1);
        }
    }

    public void SetDelay(float delay)
    {
        foreach (var twn in Members())
            twn.delay = delay;
    }

    /// <summary>Reduces all delays by the first tweener's delay.</summary>
    public void ResetDelay()
    {
        var members = Members();
        if (members.Count == 0)
            return;
        var first = members[0].delay;
        foreach (var twn in members)
            twn.delay -= first;
    }

    public void SetGroup(int i)
    {
        i_group = i;
        foreach (var twn in Members())
            twn.tweenGroup = i;
    }

    public bool IsPlaying() => Members().Exists(static t => t.IsLive);

    /// <summary>Whether any tweener is at its end, or at its start. Ignored tweeners don't count.</summary>
    internal bool HasMemberAt(bool end) => Members().Exists(t => !t.b_ignored && t.tweenFactor == (end ? 1 : 0));

    public void Cache()
    {
        foreach (var twn in Members())
            twn.Cache();
    }
}
