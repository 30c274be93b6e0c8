using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Mastermind;

/// <summary>The column of a guess: a past, the current or a future one.</summary>
sealed class MMPlaying_Item : MMColumn
{
    static readonly SKColor FutureNumberColour = Colours.Rgb(0x8A9A9E);

    readonly Label lbl = new() { FontSize = Theme.Lead, Heavy = true };
    readonly MMPegs l_ans = new();
    readonly MMPlaying_Item_Drop[] l_slots;
    bool isCurrent;

    /// <param name="onDropped">Called when a colour is dropped on a slot.</param>
    /// <param name="onHovered">Called when a colour is dragged over a slot, and when it leaves the slot.</param>
    public MMPlaying_Item(Action<int, MMPlaying_Bead> onDropped, Action<int, bool> onHovered)
    {
        l_slots =
        [
            .. Enumerable.Range(0, MMCode.Length)
                .Select(i => new MMPlaying_Item_Drop(() => active, bead => onDropped(i, bead), over => onHovered(i, over))),
        ];
        Add(lbl);
        foreach (var slot in l_slots)
            Add(slot);
        Add(l_ans);
    }

    /// <summary>Whether the column shows a past guess or the current one.</summary>
    public bool active { get; private set; }

    protected override bool IsDrawn => true;

    /// <param name="slots">The colours; <see cref="Peg.None"/> for an empty slot.</param>
    /// <param name="onClick">Called when a slot is tapped. Null if taps do nothing.</param>
    public void InitOn(bool current, int number, IReadOnlyList<int> slots, Action<int>? onClick, IReadOnlyList<int> pegs)
    {
        active = true;
        Show(current, number, Theme.Ink, pegs);
        for (var i = 0; i < l_slots.Length; i++)
        {
            var slot = i;
            l_slots[i].Show(slots[i], current, onClick == null ? null : () => onClick(slot));
        }
    }

    public void InitOff(int number)
    {
        active = false;
        Show(false, number, FutureNumberColour, MMPegs.NotJudged);
        foreach (var slot in l_slots)
            slot.Show(Peg.None, false, null);
    }

    void Show(bool current, int number, SKColor colour, IReadOnlyList<int> pegs)
    {
        SetAndRedraw(ref isCurrent, current);
        lbl.Text = $"{number}";
        lbl.Colour = colour;
        l_ans.Show(pegs, current);
    }

    /// <summary>Enlarges a slot while a colour is dragged over it.</summary>
    public void HighlightSlot(int slot, bool on) => l_slots[slot].Zoom = on ? 1.14f : 1;

    public void Play() => l_ans.Play(playsSounds: true);

    public void Reset() => l_ans.Reset();

    protected override void ArrangeChildren()
    {
        ArrangeEnds(lbl, l_ans);
        for (var i = 0; i < l_slots.Length; i++)
        {
            l_slots[i].BeadSize = BeadSize;
            PlaceChild(l_slots[i], PositionOf(i), new Vector2(Size.X, SlotDistance));
        }
    }

    protected override void Draw(Painter p) =>
        p.Box(Size.X * .15f, Size.Y - FootHeight + 4, Size.X * .7f, 3, 0, isCurrent ? Theme.YolkDeep : Theme.Line);
}

/// <summary>A slot of a column. It can be tapped, and colours can be dropped on it.</summary>
sealed class MMPlaying_Item_Drop : Widget
{
    readonly Peg peg = new(Peg.None);
    float popProgress = 1;

    public MMPlaying_Item_Drop(Func<bool> canDrop, Action<MMPlaying_Bead> onDropped, Action<bool> onHovered)
    {
        Add(peg);
        Add(new DropTarget
        {
            Filter = _ => canDrop(),
            Dropped = item => onDropped((MMPlaying_Bead)item),
            Hovered = item => onHovered(item != null),
            HidesPictureOnDrop = true,
        });
        Add(new GenericMenuViewBtn { a_callback = () => Clicked?.Invoke() });
    }

    Action? Clicked { get; set; }

    public float BeadSize
    {
        get;
        set => SetAndRelayout(ref field, value);
    }

    /// <summary>The current column is yellow, so its colours have an edge. Otherwise yellow would be hard to see.</summary>
    protected override bool IsDrawn => peg.IsCurrent && peg.Kind != Peg.None;

    protected override void Draw(Painter p) =>
        p.Dot(Size.X / 2, Size.Y / 2 + BeadSize * .04f, BeadSize * .56f * peg.Zoom, Theme.Paper);

    public void Show(int colour, bool isCurrent, Action? onClick)
    {
        if (colour != peg.Kind || isCurrent != peg.IsCurrent)
            Redraw();
        if (isCurrent && colour != Peg.None && colour != peg.Kind)
        {
            popProgress = 0;
            StartAnimating();
        }

        peg.Kind = colour;
        peg.IsCurrent = isCurrent;
        Clicked = onClick;
        Touchable = onClick != null;
    }

    protected override bool Animate(float seconds)
    {
        popProgress = Math.Min(1, popProgress + seconds / Motion.Move);
        peg.Zoom = .7f + .3f * Ease.Pop(popProgress);
        Redraw();
        return popProgress < 1;
    }

    protected override void ArrangeChildren() => PlaceChild(peg, Vector2.Zero, new Vector2(BeadSize));
}
