using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

public abstract partial class GenericMenuViewComponent
{
    /// <summary>Played forward when the screen is shown.</summary>
    public List<UITweener> twn_open = [];
    /// <summary>Played forward when the screen is hidden.</summary>
    public List<UITweener> twn_close = [];
    /// <summary>Played forward when the screen is shown, and backward when it is hidden.</summary>
    public List<UITweener> twn_both = [];

    /// <summary>
    /// Named groups for the same three purposes.
    /// If this is set before the screen is created, it replaces the default motion.
    /// </summary>
    public UITweenerAnimation? anim;
    public string s_anim_open = "", s_anim_close = "", s_anim_both = "";

    /// <summary>
    /// The sides from which screens come: below for something new, the right for the next step of the same task.
    /// </summary>
    public static readonly Vector2 FromBelow = new(0, -40), FromRight = new(64, 0);

    /// <summary>
    /// The offset from which the screen comes on the way forward.
    /// When it closes, the screen below it comes from the opposite side.
    /// </summary>
    public Vector2 ForwardOffset { get; set; } = FromBelow;

    /// <summary>The offset at which the content starts in the default motion.</summary>
    public Vector2 EntryOffset { get; set; } = FromBelow;

    /// <summary>Whether the screen has the default motion. The screen's own tweeners play at the same time.</summary>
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

    /// <summary>Sets all tweeners to the state from which the screen starts to move in or out.</summary>
    void ResetTweens(bool show)
    {
        if (show)
        {
            // The last transition may have left the screen faded or shifted.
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

    /// <summary>Starts all tweeners that move the screen in or out. Returns how many seconds they take.</summary>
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
