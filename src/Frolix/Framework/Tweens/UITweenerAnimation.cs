using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>The named groups of tweeners of an object; see <see cref="Tween"/> for how to write them down.</summary>
public sealed class UITweenerAnimation : Component
{
    public List<UITweenerCollection> l_animations = [];
    readonly Dictionary<string, UITweenerCollection> d_animations = [];
    bool inited;

    /// <summary>Declares a group, or declares it anew.</summary>
    public List<UITweener> this[string name]
    {
        set
        {
            var group = new UITweenerCollection { s_name = name, twns = value };
            l_animations.RemoveAll(g => g.s_name == name);
            l_animations.Add(group);
            if (!inited)
                return;
            d_animations[name] = group;
            group.Cache();
        }
    }

    /// <summary>The group of this name; null when there is none.</summary>
    public UITweenerCollection? Get(string name)
    {
        if (!inited)
        {
            inited = true;
            foreach (var group in l_animations)
            {
                if (!d_animations.TryAdd(group.s_name, group))
                    DebugLog.LogError("Duplicated animation name: " + group.s_name);
                group.Cache();
            }
        }
        return d_animations.GetValueOrDefault(name);
    }

    public bool Contains(string? name) => name != null && Get(name) != null;

    UITweenerCollection? Find(string name)
    {
        var group = Get(name);
        if (group == null)
            DebugLog.LogWarning("Animation not found: " + name);
        return group;
    }

    /// <returns>The seconds that the group needs; 0 when there is no such group.</returns>
    public float Play(string name, bool forward = true, bool reset = true, bool ignoreTimeScale = false) =>
        Find(name)?.Play(forward, reset, ignoreTimeScale) ?? 0;

    /// <summary>Plays from the start and calls back when the group has ended; at once when there is no such group.</summary>
    public void Play(string name, bool forward, Action? callback, bool ignoreTimeScale = false)
    {
        if (Find(name) is { } group)
            group.Play(forward, callback, reset: true, ignoreTimeScale);
        else
            callback?.Invoke();
    }

    /// <summary>Switches the object on first.</summary>
    public float EnableAndPlay(string name, bool forward = true, bool reset = true, bool ignoreTimeScale = false)
    {
        Object.Active = true;
        return Play(name, forward, reset, ignoreTimeScale);
    }

    /// <summary>Switches the object off afterwards, unless the group is being played again or was brought back.</summary>
    public float PlayAndDisable(string name, bool forward = true, bool reset = true, bool ignoreTimeScale = false)
    {
        var seconds = Play(name, forward, reset, ignoreTimeScale);
        new Sequence().Wait(seconds + 2 * Clocks.Delta).Call(() =>
        {
            if (!IsDestroyed
                && Get(name) is { } group
                && !group.IsPlaying()
                && !group.HasMemberAt(end: !forward))
            {
                Object.Active = false;
            }
        });
        return seconds;
    }

    /// <summary>Shows the group's end, or its start, at once.</summary>
    public void Finish(string name, bool forward = true) => Find(name)?.Finish(forward);

    public void Stop(string name) => Find(name)?.Stop();

    public void StopAll()
    {
        foreach (var group in l_animations)
            group.Stop();
    }

    public float Duration(string name) => Find(name)?.Duration() ?? 0;

    public float Value(string name) => Find(name)?.Value() ?? 0;

    /// <summary>Shows the group as it is at this share of its time.</summary>
    public void SetValue(string name, float f) => Find(name)?.SetValue(f);

    public void SetDelay(string name, float delay) => Find(name)?.SetDelay(delay);

    /// <summary>Shows the group's start at once.</summary>
    public void Reset(string name, bool b_resetDelay = false)
    {
        if (Find(name) is not { } group)
            return;
        group.Finish(false);
        if (b_resetDelay)
            group.ResetDelay();
    }
}
