using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Moves the children of a grid, table, row or column in, one after the other.
/// Each goes from an offset to its position in the layout. Children that are scrolled out of view take no time:
/// they jump to the end. The duration depends on how many children are visible.
/// </summary>
public sealed class TweenGrid : UITweener
{
    /// <summary>Called with a child's index when the child begins to move.</summary>
    public Action<int>? OnItemStarted;

    /// <summary>Offsets from the child's position in the layout.</summary>
    public Vector2 from, to;
    /// <summary>
    /// Whether all children start at <see cref="from_absolute"/>, a point in the grid, instead of at an offset.
    /// </summary>
    public bool b_useAbsolute;
    public Vector2 from_absolute;
    public Vector2 from_scale = Vector2.One, to_scale = Vector2.One;
    public float from_alpha = 1, to_alpha = 1;
    /// <summary>Seconds between the starts of two children, and seconds that each child takes.</summary>
    public float f_perDelay, f_perDuration;
    /// <summary>Seconds. The last child starts no later than this. In long lists the interval gets shorter.</summary>
    public float f_lastStart = float.PositiveInfinity;
    /// <summary>Whether a child is hidden while it is at its start or end.</summary>
    public bool b_disableAtZero, b_disableAtOne;
    public Curve perCurve = Ease.Linear;
    /// <summary>The curve for the scale. Null for <see cref="perCurve"/>.</summary>
    public Curve? perCurve_scale;
    public bool b_reverse;

    protected override TweenedProperties ChangedProperties => TweenedProperties.Content;

    (int From, int To)? range_compulsory, range_ignore;
    readonly List<Item> items = [];
    float startInterval;

    sealed class Item(Widget widget, bool visible)
    {
        public readonly Widget Widget = widget;
        public readonly bool Visible = visible;
        public bool Started;
    }

    /// <summary>Treats children in this range as visible, even if they are scrolled out of view.</summary>
    public void SetInclude(bool b, int from, int to) => range_compulsory = b ? (from, to) : null;

    /// <summary>Ignores children in this range.</summary>
    public void SetExclude(bool b, int from, int to) => range_ignore = b ? (from, to) : null;

    static bool IsInRange((int From, int To)? range, int index) => range is { } r && r.From <= index && index <= r.To;

    public override float totalDuration => delay + GetTotalDuration();

    /// <summary>Calculates the duration. If the tweener is played alone, nothing else has done this before.</summary>
    protected override void OnEnable()
    {
        base.OnEnable();
        GetTotalDuration();
    }

    public float GetTotalDuration()
    {
        if (tweenFactor is 0 or 1)
            FindItems();
        return duration;
    }

    void FindItems()
    {
        Object.Scene?.Layout();
        var clip = Object.FindUp<Panel>();
        while (clip is { Clips: false })
            clip = clip.Parent?.FindUp<Panel>();

        items.Clear();
        var visibleCount = 0;
        foreach (var child in Object is CellContainer cells ? cells.Items : Object.Children)
        {
            if (child is not Widget { Active: true } widget)
                continue;
            var isVisible = !IsInRange(range_ignore, items.Count)
                && (clip == null || IsInRange(range_compulsory, items.Count) || IsInView(clip, widget));
            items.Add(new Item(widget, isVisible));
            if (isVisible)
                visibleCount++;
        }

        startInterval = visibleCount > 1 ? Math.Min(f_perDelay, f_lastStart / (visibleCount - 1)) : f_perDelay;
        duration = items.Count > 0 ? startInterval * visibleCount + f_perDuration : 0;
    }

    bool IsInView(Panel clip, Widget widget)
    {
        var middle = clip.FromWorld(Object.ToWorld(widget.Position)) - clip.ClipOffset;
        var maxDistance = (clip.Size + widget.Size) / 2;
        return MathF.Abs(middle.X) < maxDistance.X && MathF.Abs(middle.Y) < maxDistance.Y;
    }

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (tweenFactor is 0 or 1)
            FindItems();
        var rank = 0;
        for (var i = 0; i < items.Count; i++)
        {
            var index = b_reverse ? items.Count - 1 - i : i;
            var item = items[index];
            if (IsInRange(range_ignore, index) || item.Widget.IsDestroyed)
                continue;
            float t;
            if (item.Visible)
            {
                t = ProgressOf(factor, rank);
                rank++;
            }
            else
            {
                t = amountPerDelta > 0 ? 1 : 0;
            }

            if (t is > 0 and < 1 && !item.Started)
            {
                item.Started = true;
                OnItemStarted?.Invoke(index);
            }
            ShowProgress(item.Widget, t);
        }
    }

    /// <summary>The progress of the child with this rank, from 0 to 1, when the whole tweener is at this factor.</summary>
    float ProgressOf(float factor, int rank)
    {
        if (duration <= 0)
            return 1;
        var start = startInterval * rank / duration;
        var length = f_perDuration / duration;
        if (length > 0)
            return Math.Clamp((factor - start) / length, 0, 1);
        return factor >= start ? 1 : 0;
    }

    void ShowProgress(Widget widget, float progress)
    {
        var p = perCurve(progress);
        var start = b_useAbsolute ? from_absolute - widget.Position : from;
        widget.Shift = Vector2.Lerp(start, to, p);
        if (from_scale != to_scale)
            widget.Scale = Vector2.Lerp(from_scale, to_scale, (perCurve_scale ?? perCurve)(progress));
        if (from_alpha != to_alpha)
            widget.Alpha = from_alpha + (to_alpha - from_alpha) * progress;
        if (b_disableAtZero || b_disableAtOne)
        {
            var isHidden = progress == 0 && b_disableAtZero || progress == 1 && b_disableAtOne;
            widget.Visible = !isHidden;
        }
    }
}
