using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>An object's named groups of tweeners. See <see cref="Tween"/> for an example.</summary>
public sealed class UITweenerAnimation : Component
{
    public List<UITweenerCollection> l_animations = [];
    readonly Dictionary<string, UITweenerCollection> d_animations = [];
    bool inited;

    /// <summary>Adds a group, or replaces the group with this name.</summary>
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

    /// <summary>The group with this name. Null if there is none.</summary>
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

    /// <returns>Seconds until the group has ended. 0 if there is no such group.</returns>
    public float Play(string name, bool forward = true, bool reset = true, bool ignoreTimeScale = false) =>
        Find(name)?.Play(forward, reset, ignoreTimeScale) ?? 0;

    /// <summary>
    /// Plays the group from the start. Calls back when it has ended, or immediately if there is no such group.
    /// </summary>
    public void Play(string name, bool forward, Action? callback, bool ignoreTimeScale = false)
    {
        if (Find(name) is { } group)
            group.Play(forward, callback, reset: true, ignoreTimeScale);
        else
            callback?.Invoke();
    }

    /// <summary>Switches the object on, then plays the group.</summary>
    public float EnableAndPlay(string name, bool forward = true, bool reset = true, bool ignoreTimeScale = false)
    {
        Object.Active = true;
        return Play(name, forward, reset, ignoreTimeScale);
    }

    /// <summary>
    /// Switches the object off when the group has ended,
    /// unless the group has been played again or returned to its start in the meantime.
    /// </summary>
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

    /// <summary>Shows the group's end immediately, or its start.</summary>
    public void Finish(string name, bool forward = true) => Find(name)?.Finish(forward);

    public void Stop(string name) => Find(name)?.Stop();

    public void StopAll()
    {
        foreach (var group in l_animations)
            group.Stop();
    }

    public float Duration(string name) => Find(name)?.Duration() ?? 0;

    public float Value(string name) => Find(name)?.Value() ?? 0;

    /// <summary>Shows the group at this fraction of its time.</summary>
    public void SetValue(string name, float f) => Find(name)?.SetValue(f);

    public void SetDelay(string name, float delay) => Find(name)?.SetDelay(delay);

    /// <summary>Shows the group's start immediately.</summary>
    public void Reset(string name, bool b_resetDelay = false)
    {
        if (Find(name) is not { } group)
            return;
        group.Finish(false);
        if (b_resetDelay)
            group.ResetDelay();
    }
}
