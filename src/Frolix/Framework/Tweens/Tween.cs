using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Creates tweeners for widgets. They don't move until they are played,
/// alone or in a named group (<c>widget.Tweens["name"] = [Tween.Fade(…), …]</c>).
/// A tweener that is played alone is removed when it ends. All times are seconds.
/// </summary>
public static class Tween
{
    /// <summary>
    /// The group number of the tweeners that this class creates.
    /// <see cref="UITweener.Begin{T}"/> only reuses tweeners with group 0.
    /// </summary>
    const int DeclaredGroup = 1;

    extension(Widget widget)
    {
        /// <summary>The widget's named groups of tweeners.</summary>
        public UITweenerAnimation Tweens => widget.Get<UITweenerAnimation>() ?? widget.Add(new UITweenerAnimation());
    }

    static T Add<T>(SceneObject target, T tween, float seconds, float delay, Curve? ease, Curve defaultEase) where T : UITweener
    {
        tween.Enabled = false;
        tween.tweenGroup = DeclaredGroup;
        tween.IsTemporary = true;
        tween.duration = seconds;
        tween.delay = delay;
        tween.animationCurve = ease ?? defaultEase;
        return target.Add(tween);
    }

    public static TweenAlpha Fade(
        SceneObject target, float from, float to,
        float seconds = Motion.Move, float delay = 0, Curve? ease = null) =>
        Add(target, new TweenAlpha { from = from, to = to }, seconds, delay, ease, Ease.Linear);

    /// <summary>Moves an object relative to its position in the layout.</summary>
    public static TweenPosition Shift(
        SceneObject target, Vector2 from, Vector2 to,
        float seconds = Motion.Move, float delay = 0, Curve? ease = null) =>
        Add(target, new TweenPosition { inLayout = true, from = from, to = to }, seconds, delay, ease, Ease.Out);

    /// <summary>Throws an object to its position in the layout, like a card. The path differs each time.</summary>
    /// <param name="from">The start, relative to the position in the layout.</param>
    public static TweenPositionVariant Toss(SceneObject target, Vector2 from)
    {
        var tween = new TweenPositionVariant { inLayout = true, from = from, var_right_abs = new(40, 260) };
        return Add(target, tween, Motion.Scene, 0, null, Ease.Out);
    }

    /// <summary>Moves an object up to its position in the layout.</summary>
    public static TweenPosition Rise(
        SceneObject target, float distance = 40,
        float seconds = Motion.Scene, float delay = 0, Curve? ease = null) =>
        Shift(target, new Vector2(0, -distance), Vector2.Zero, seconds, delay, ease);

    /// <summary>Moves an object between two positions in its parent. Only for objects that the layout doesn't place.</summary>
    public static TweenPosition Move(
        SceneObject target, Vector2 from, Vector2 to,
        float seconds = Motion.Move, float delay = 0, Curve? ease = null) =>
        Add(target, new TweenPosition { from = from, to = to }, seconds, delay, ease, Ease.Out);

    public static TweenScale Scale(
        SceneObject target, Vector2 from, Vector2 to,
        float seconds = Motion.Move, float delay = 0, Curve? ease = null) =>
        Add(target, new TweenScale { from = from, to = to }, seconds, delay, ease, Ease.Out);

    /// <summary>Scales an object up to its full size, slightly beyond it and back.</summary>
    public static TweenScale Pop(SceneObject target, float from = .7f, float seconds = Motion.Scene, float delay = 0) =>
        Scale(target, new Vector2(from), Vector2.One, seconds, delay, Ease.Pop);

    public static TweenRotation Rotate(
        SceneObject target, float from, float to,
        float seconds = Motion.Move, float delay = 0, Curve? ease = null) =>
        Add(target, new TweenRotation { from = from, to = to }, seconds, delay, ease, Ease.Out);

    public static TweenColor Colour(
        Widget target, SKColor from, SKColor to,
        float seconds = Motion.Quick, float delay = 0, Curve? ease = null) =>
        Add(target, new TweenColor { from = from, to = to }, seconds, delay, ease, Ease.Linear);

    /// <summary>Counts a label from one number to another.</summary>
    public static TweenLabel Count(
        Label target, float from, float to,
        float seconds = Motion.Show, float delay = 0, string format = "") =>
        Add(target, new TweenLabel { from = from, to = to, s_format = format }, seconds, delay, null, Ease.Linear);

    /// <summary>Shows or hides an object after a delay.</summary>
    public static TweenActive Show(SceneObject target, bool show = true, float delay = 0) =>
        Add(target, new TweenActive { from = !show, to = show }, 0, delay, null, Ease.Linear);

    /// <summary>Starts particles after a delay. A group doesn't wait for them to end.</summary>
    public static TweenParticles Particles(Particles target, float delay = 0) =>
        Add(target, new TweenParticles { b_ignored = true }, target.Duration, delay, null, Ease.Linear);

    /// <summary>Calls code in each frame with a number that goes from 0 to 1.</summary>
    public static TweenValue Value(
        SceneObject target, Action<float> set,
        float seconds = Motion.Move, float delay = 0, Curve? ease = null) =>
        Add(target, new TweenValue().init(() => 0, new TweenValue.SetterDelegate(set)), seconds, delay, ease, Ease.Linear);

    /// <summary>Moves the children of a grid, table, row or column in, one after the other.</summary>
    public static TweenGrid Stagger(
        Widget container, float interval = .035f,
        float seconds = Motion.Move, float distance = 40, float delay = 0)
    {
        var tween = new TweenGrid
        {
            f_perDelay = interval, f_perDuration = seconds, f_lastStart = .35f,
            from = new Vector2(0, -distance), from_alpha = 0,
            perCurve = Ease.Out,
        };
        return Add(container, tween, 0, delay, null, Ease.Linear);
    }
}
