/*
 * Breaks its children into rows and places them from top to bottom. RowsFor does all the measuring
 * and wrapping, for both the height queries and the layout, so the two agree. VoteGraph tries
 * several scales with HeightAt, then sets the chosen one as Fit. After Sort has turned gliding on,
 * PlaceItem compares each new place with the remembered one and animates the difference.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>The votes next to each other, in as many rows as necessary.</summary>
sealed class VoteFlow : Widget
{
    /// <summary>How much larger the players with the most votes are.</summary>
    const float LeaderScale = 1.6f;

    const float Gap = 14;

    /// <summary>The last position of each item on the screen, and its zoom.</summary>
    readonly Dictionary<Widget, (Vector2 Position, float Zoom)> placements = [];

    (float Scale, bool Brief) fit = (1, false);
    bool glides, isLeftAligned;

    /// <summary>The scale of the items, and whether only the players with the most votes show their voters.</summary>
    public (float Scale, bool Brief) Fit
    {
        set => SetAndRelayout(ref fit, value);
    }

    public bool IsLeftAligned
    {
        set => SetAndRelayout(ref isLeftAligned, value);
    }

    protected override bool IsDrawn => false;

    /// <summary>
    /// Each row adds a gap, and the one after the last row is taken off again. Without rows the
    /// result is -14, which HeightFor raises to 0. The fit is a parameter so that a caller can try
    /// one without a relayout.
    /// </summary>
    public float HeightAt(float width, (float Scale, bool Brief) fit) => RowsFor(width, fit).Sum(l => l.Height + Gap) - Gap;

    protected override float HeightFor(float width) => Math.Max(0, HeightAt(width, fit));

    /// <summary>Changes the order of the items.</summary>
    /// <param name="glide">Whether the items move visibly, now and after later changes.</param>
    public void Sort(IEnumerable<VoteItem> order, bool glide)
    {
        glides = glide;
        // The array is made first because the order may be a lazy query over the children, which
        // Add changes.
        foreach (var item in order.ToArray())
            Add(item);
        Relayout();
    }

    /// <summary>
    /// Both flags are needed, so an item grows only once it is marked as leading.
    /// </summary>
    static bool IsLarge(Widget item) => item is VoteItem { IsLarge: true, IsLeading: true };

    /// <summary>The items of each row, with their original sizes and their zoom.</summary>
    List<(List<(Widget Item, Vector2 Size, float Zoom)> Items, float Width, float Height)> RowsFor(
        float width, (float Scale, bool Brief) fit)
    {
        List<(List<(Widget Item, Vector2 Size, float Zoom)> Items, float Width, float Height)> rows = [];
        foreach (var item in Children.OfType<Widget>())
        {
            var size = item is VoteItem vote ? vote.Measure(fit.Brief && !vote.IsLeading) : item.Measure();
            // A large item that would be over 1.2 times too wide is measured in two rows instead
            // of being shrunk a lot. With a width of 600 and a scale of 1, an item of 500 needs
            // 800, more than 720.
            if (IsLarge(item) && size.X * fit.Scale * LeaderScale > width * 1.2f)
                size = ((VoteItem)item).Measure(brief: false, hasTwoRows: true);
            // The second limit keeps an item from being wider than the whole row.
            var zoom = item is Divider
                ? 1
                : Math.Min(IsLarge(item) ? fit.Scale * LeaderScale : fit.Scale, width / size.X);

            if (BeginsRow(item, size.X * zoom))
            {
                rows.Add(([(item, size, zoom)], size.X * zoom, size.Y * zoom));
                continue;
            }
            var (previousItems, rowWidth, rowHeight) = rows[^1];
            // The row is a value tuple, so the extended copy must be written back.
            rows[^1] = (
                [.. previousItems, (item, size, zoom)],
                rowWidth + Gap + size.X * zoom, Math.Max(rowHeight, size.Y * zoom));
        }
        return rows;

        bool BeginsRow(Widget item, float itemWidth)
        {
            // The first item must be handled here, because rows[^1] fails on an empty list.
            if (rows.Count == 0 || item is Divider)
                return true;
            var last = rows[^1].Items[^1].Item;
            // A divider stays alone in its row, and large items never share one with small items.
            return last is Divider
                || IsLarge(item) != IsLarge(last)
                || rows[^1].Width + Gap + itemWidth > width + .1f;
        }
    }

    protected override void ArrangeChildren()
    {
        // Forgets items that have left this widget, so that the dictionary doesn't keep them
        // alive.
        foreach (var gone in placements.Keys.Where(item => item.Parent != this).ToArray())
            placements.Remove(gone);

        var y = Size.Y / 2;
        foreach (var (items, width, height) in RowsFor(Size.X, fit))
        {
            // In a width of 600, a row of 400 starts at -200 if centred and at -300 if
            // left-aligned.
            var x = -(isLeftAligned ? Size.X : width) / 2;
            foreach (var (item, size, zoom) in items)
            {
                PlaceItem(item, new Vector2(x + size.X * zoom / 2, y - height / 2), size, zoom);
                x += size.X * zoom + Gap;
            }
            y -= height + Gap;
        }
    }

    void PlaceItem(Widget item, Vector2 position, Vector2 size, float zoom)
    {
        var placement = (ToWorld(position), zoom);
        var isNew = !placements.TryGetValue(item, out var previous);
        PlaceChild(item, position, size);
        // A relayout that changes nothing must not restart a glide that is still running.
        if (previous == placement)
            return;
        placements[item] = placement;
        if (isNew || !glides)
        {
            item.Zoom = zoom;
            return;
        }

        // The item is already at its new place, so the shift starts at the way back to the old one
        // and ends at zero. The old place is the target of the last glide. Adding the current
        // shift, which is what remains of that glide, prevents a jump.
        Tween.Shift(item, FromWorld(previous.Position) - position + item.Shift, default, Motion.Scene).Play();
        Tween.Scale(item, item.Scale, new Vector2(zoom), Motion.Scene, ease: Ease.Pop).Play();
    }

    /// <summary>The text between two rounds.</summary>
    internal sealed class Divider : Widget
    {
        public Divider(string key)
        {
            Height = 40;
            Add(new SurfaceLabel { Key = key, FontSize = Theme.Small, IsSecondary = true });
        }
    }
}
