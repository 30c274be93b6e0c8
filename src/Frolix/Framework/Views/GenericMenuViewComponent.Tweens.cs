using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

public abstract partial class GenericMenuViewComponent
{
    /// <summary>Played forward when the screen shows.</summary>
    public List<UITweener> twn_open = [];
    /// <summary>Played forward when it hides.</summary>
    public List<UITweener> twn_close = [];
    /// <summary>Played forward when it shows and backward when it hides.</summary>
    public List<UITweener> twn_both = [];

    /// <summary>Named groups with the same three roles. Set before the screen is created, it stands in for the usual motion.</summary>
    public UITweenerAnimation? anim;
    public string s_anim_open = "", s_anim_close = "", s_anim_both = "";

    /// <summary>The two ways on: something new from below, the next step of what one is doing from the right.</summary>
    public static readonly Vector2 FromBelow = new(0, -40), FromRight = new(64, 0);

    /// <summary>The screen's way on. When it leaves, what it uncovers comes from the opposite side.</summary>
    public Vector2 ForwardOffset { get; set; } = FromBelow;

    /// <summary>Where the content comes from in the usual motion, measured from its place.</summary>
    public Vector2 EntryOffset { get; set; } = FromBelow;

    /// <summary>Whether the screen comes and goes in the usual way; what it declares itself plays along with that.</summary>
    protected virtual bool HasDefaultMotion => true;

    void CollectTweens(Widget content)
    {
        var groups = content.Get<UITweenerAnimation>();
        foreach (var (name, list) in new[] { ("open", twn_open), ("close", twn_close), ("both", twn_both) })
            if (groups?.Get(name) is { } group)
                list.AddRange(group.twns);

        if (HasDefaultMotion && anim == null)
        {
            twn_open.Add(content.Add(new ScreenEntrance { Enabled = false, duration = Motion.Move }));
            twn_close.Add(content.Add(new ScreenExit { Enabled = false, duration = Motion.SceneOut }));
        }
        anim ??= groups;
    }

    bool HasGroup(string name) => name.Length > 0 && anim?.Contains(name) == true;

    public bool b_noForwardTweens() =>
        twn_open.Count == 0 && twn_both.Count == 0 && !HasGroup(s_anim_open) && !HasGroup(s_anim_both);

    public bool b_noReverseTweens() =>
        twn_close.Count == 0 && twn_both.Count == 0 && !HasGroup(s_anim_close) && !HasGroup(s_anim_both);

    static UITweener[] LongestFirst(List<UITweener> twns) =>
        [.. twns.Where(t => !t.IsDestroyed).OrderByDescending(t => t.totalDuration)];

    static UITweener[] ShortestFirst(List<UITweener> twns) =>
        [.. twns.Where(t => !t.IsDestroyed).OrderBy(t => t.totalDuration)];

    static void Snap(IEnumerable<UITweener> twns, float factor)
    {
        foreach (var twn in twns)
        {
            twn.Enabled = false;
            GenericMenuViewController.RunSafely(() => JUtils.ResetTween(twn, factor));
        }
    }

    void SnapGroup(string name, bool atEnd)
    {
        if (HasGroup(name))
            GenericMenuViewController.RunSafely(() => anim!.Finish(name, atEnd));
    }

    /// <summary>Shows the state from which the screen moves in or out.</summary>
    void ResetTweens(bool show)
    {
        if (show)
        {
            // What moved the screen out last time may have left it faded or shifted.
            Snap(LongestFirst(twn_close), 0);
            Snap(LongestFirst(twn_both), 0);
        }
        else
        {
            Snap(ShortestFirst(twn_both), 1);
        }
        Snap(LongestFirst(show ? twn_open : twn_close).Where(t => t.Object.IsActive), 0);
        SnapGroup(show ? s_anim_close : s_anim_open, true);
        SnapGroup(show ? s_anim_open : s_anim_close, false);
        SnapGroup(s_anim_both, !show);
        foreach (var twn in twn_both.Concat(twn_open).Concat(twn_close))
            twn.Enabled = false;
    }

    /// <summary>Starts everything that moves the screen in or out; returns the seconds until the last of it has ended.</summary>
    float StartTweens(bool show)
    {
        var seconds = 0f;
        var playNumber = UITweener.CreatePlayNumber();
        PlayList(twn_both, show);
        PlayList(show ? twn_open : twn_close, true);
        PlayGroup(show ? s_anim_open : s_anim_close, true);
        PlayGroup(s_anim_both, show);
        return seconds;

        void PlayList(List<UITweener> twns, bool forward)
        {
            foreach (var twn in twns)
                if (twn.Object.IsActive)
                {
                    seconds = Math.Max(seconds, twn.totalDuration);
                    twn.Play(forward, playNumber);
                }
        }

        void PlayGroup(string name, bool forward)
        {
            if (HasGroup(name))
                seconds = Math.Max(seconds, anim!.Get(name)!.Play(forward, reset: true, ignoreTimeScale: false, playNumber));
        }
    }

    void SnapTweens(bool shown)
    {
        if (shown)
        {
            Snap(ShortestFirst(twn_open), 1);
            Snap(ShortestFirst(twn_both), 1);
        }
        else
        {
            Snap(LongestFirst(twn_both), 0);
        }
        Snap(LongestFirst(shown ? twn_close : twn_open), 0);
        SnapGroup(shown ? s_anim_close : s_anim_open, false);
        SnapGroup(shown ? s_anim_open : s_anim_close, true);
        SnapGroup(s_anim_both, shown);
    }
}
