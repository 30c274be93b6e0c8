using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Mastermind;

/// <summary>A guess: past, being put together, or still to come.</summary>
sealed class MMPlaying_Item : MMColumn
{
    static readonly SKColor ToCome = Colours.Rgb(0x8A9A9E);

    readonly Label lbl = new() { FontSize = Theme.Lead, Heavy = true };
    readonly MMPegs l_ans = new();
    readonly MMPlaying_Item_Drop[] l_slots;
    bool isCurrent;

    /// <param name="dropped">A colour was dropped on a place of this column.</param>
    /// <param name="hovered">A colour is held over a place, or no longer.</param>
    public MMPlaying_Item(Action<int, MMPlaying_Bead> dropped, Action<int, bool> hovered)
    {
        l_slots =
        [
            .. Enumerable.Range(0, MMCode.Length)
                .Select(i => new MMPlaying_Item_Drop(() => active, bead => dropped(i, bead), over => hovered(i, over))),
        ];
        Add(lbl);
        foreach (var slot in l_slots)
            Add(slot);
        Add(l_ans);
    }

    /// <summary>Shows a guess, past or current.</summary>
    public bool active { get; private set; }

    protected override bool IsDrawn => true;

    /// <param name="slots">The colours; <see cref="Peg.None"/> where there is none yet.</param>
    /// <param name="onClick">A tap on a place; null when taps do nothing.</param>
    public void InitOn(bool current, int number, IReadOnlyList<int> slots, Action<int>? onClick, IReadOnlyList<int> pegs)
    {
        active = true;
        Show(current, number, Theme.Ink, pegs);
        for (var i = 0; i < l_slots.Length; i++)
        {
            var slot = i;
            l_slots[i].Show(slots[i], current, onClick == null || slots[i] == Peg.None ? null : () => onClick(slot));
        }
    }

    public void InitOff(int number)
    {
        active = false;
        Show(false, number, ToCome, MMPegs.None);
        foreach (var slot in l_slots)
            slot.Show(Peg.None, false, null);
    }

    void Show(bool current, int number, SKColor colour, IReadOnlyList<int> pegs)
    {
        Show(ref isCurrent, current);
        lbl.Text = $"{number}";
        lbl.Colour = colour;
        l_ans.Show(pegs, current);
    }

    /// <summary>Makes a place swell while a colour is held over it.</summary>
    public void Beckon(int slot, bool on) => l_slots[slot].Zoom = on ? 1.14f : 1;

    public void Play() => l_ans.Play(sounds: true);

    public void Reset() => l_ans.Reset();

    protected override void ArrangeChildren()
    {
        ArrangeEnds(lbl, l_ans);
        for (var i = 0; i < l_slots.Length; i++)
        {
            l_slots[i].BeadSize = BeadSize;
            PlaceChild(l_slots[i], Place(i), new Vector2(Size.X, Pitch));
        }
    }

    protected override void Draw(Painter p) =>
        p.Box(Size.X * .15f, Size.Y - Foot + 4, Size.X * .7f, 3, 0, isCurrent ? Theme.YolkDeep : Theme.Line);
}

/// <summary>A place in a column: it can be tapped, and colours can be dropped on it.</summary>
sealed class MMPlaying_Item_Drop : Widget
{
    readonly Peg peg = new(Peg.None);
    float popped = 1;

    public MMPlaying_Item_Drop(Func<bool> takes, Action<MMPlaying_Bead> dropped, Action<bool> hovered)
    {
        Add(peg);
        Add(new DropTarget
        {
            Takes = _ => takes(),
            Dropped = item => dropped((MMPlaying_Bead)item),
            Hovered = item => hovered(item != null),
            Swallows = true,
        });
        Add(new GenericMenuViewBtn { a_callback = () => Clicked?.Invoke() });
    }

    Action? Clicked { get; set; }

    public float BeadSize
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Yellow must be told from the lit column, so what lies in it has an edge.</summary>
    protected override bool IsDrawn => peg.IsNow && peg.Kind != Peg.None;

    protected override void Draw(Painter p) =>
        p.Dot(Size.X / 2, Size.Y / 2 + BeadSize * .04f, BeadSize * .56f * peg.Zoom, Theme.Paper);

    public void Show(int colour, bool isCurrent, Action? clicked)
    {
        if (colour != peg.Kind || isCurrent != peg.IsNow)
            Redraw();
        if (isCurrent && colour != Peg.None && colour != peg.Kind)
        {
            popped = 0;
            StartAnimating();
        }

        peg.Kind = colour;
        peg.IsNow = isCurrent;
        Clicked = clicked;
        Touchable = clicked != null;
    }

    protected override bool Animate(float seconds)
    {
        popped = Math.Min(1, popped + seconds / Motion.Move);
        peg.Zoom = .7f + .3f * Ease.Pop(popped);
        Redraw();
        return popped < 1;
    }

    protected override void ArrangeChildren() => PlaceChild(peg, Vector2.Zero, new Vector2(BeadSize));
}
