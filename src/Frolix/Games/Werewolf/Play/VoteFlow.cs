using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>Votes side by side, in as many lines as they need.</summary>
sealed class VoteFlow : Widget
{
    /// <summary>How much larger those are who have most.</summary>
    const float Lead = 1.6f;

    const float Gap = 14;
    readonly Dictionary<Widget, (Vector2 Place, float Zoom)> places = [];
    (float Scale, bool Brief) fit = (1, false);
    bool glides, isLeft;

    /// <summary>How large the items are, and whether only those who have most show their voters.</summary>
    public (float Scale, bool Brief) Fit
    {
        set => Change(ref fit, value);
    }

    public bool IsLeft
    {
        set => Change(ref isLeft, value);
    }

    protected override bool IsDrawn => false;

    public float HeightAt(float width, (float Scale, bool Brief) fit) => Lines(width, fit).Sum(l => l.Height + Gap) - Gap;

    protected override float HeightFor(float width) => Math.Max(0, HeightAt(width, fit));

    /// <summary>Puts the items into another order.</summary>
    /// <param name="glide">Before everybody's eyes, and so is whatever moves them from then on.</param>
    public void Sort(IEnumerable<VoteItem> order, bool glide)
    {
        glides = glide;
        foreach (var item in order.ToArray())
            Add(item);
        Relayout();
    }

    static bool IsLarge(Widget item) => item is VoteItem { IsLarge: true, IsLeading: true };

    /// <summary>The items of each line with their own sizes and how much they are enlarged.</summary>
    List<(List<(Widget Item, Vector2 Size, float Zoom)> Items, float Width, float Height)> Lines(float width, (float Scale, bool Brief) fit)
    {
        List<(List<(Widget Item, Vector2 Size, float Zoom)> Items, float Width, float Height)> lines = [];
        foreach (var item in Children.OfType<Widget>())
        {
            var size = item is VoteItem vote ? vote.Measure(fit.Brief && !vote.IsLeading) : item.Measure();
            if (IsLarge(item) && size.X * fit.Scale * Lead > width * 1.2f)
                size = ((VoteItem)item).Measure(brief: false, rows: true);
            var zoom = item is Break
                ? 1
                : Math.Min(IsLarge(item) ? fit.Scale * Lead : fit.Scale, width / size.X);

            if (BeginsLine(item, size.X * zoom))
            {
                lines.Add(([(item, size, zoom)], size.X * zoom, size.Y * zoom));
                continue;
            }
            var (before, wide, high) = lines[^1];
            lines[^1] = ([.. before, (item, size, zoom)], wide + Gap + size.X * zoom, Math.Max(high, size.Y * zoom));
        }
        return lines;

        bool BeginsLine(Widget item, float itemWidth)
        {
            if (lines.Count == 0 || item is Break)
                return true;
            var last = lines[^1].Items[^1].Item;
            return last is Break
                || IsLarge(item) != IsLarge(last)
                || lines[^1].Width + Gap + itemWidth > width + .1f;
        }
    }

    protected override void ArrangeChildren()
    {
        foreach (var gone in places.Keys.Where(item => item.Parent != this).ToArray())
            places.Remove(gone);
        var y = Size.Y / 2;
        foreach (var (items, width, height) in Lines(Size.X, fit))
        {
            var x = -(isLeft ? Size.X : width) / 2;
            foreach (var (item, size, zoom) in items)
            {
                Put(item, new Vector2(x + size.X * zoom / 2, y - height / 2), size, zoom);
                x += size.X * zoom + Gap;
            }
            y -= height + Gap;
        }
    }

    void Put(Widget item, Vector2 place, Vector2 size, float zoom)
    {
        var isNew = !places.TryGetValue(item, out var before);
        PlaceChild(item, place, size);
        if (before == (place, zoom))
            return;
        places[item] = (place, zoom);
        if (isNew || !glides)
        {
            item.Zoom = zoom;
            return;
        }

        Tween.Shift(item, before.Place - place + item.Shift, default, Motion.Scene).Play();
        Tween.Scale(item, item.Scale, new Vector2(zoom), Motion.Scene, ease: Ease.Pop).Play();
    }

    /// <summary>Stands between two rounds.</summary>
    internal sealed class Break : Widget
    {
        public Break(string key)
        {
            Height = 40;
            Add(new SurfaceLabel { Key = key, FontSize = Theme.Small, IsSecond = true });
        }
    }
}
