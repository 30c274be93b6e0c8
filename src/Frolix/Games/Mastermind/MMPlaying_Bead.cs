using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Mastermind;

/// <summary>A colour of the tray. It can be tapped or dragged into a guess any number of times.</summary>
sealed class MMPlaying_Bead : DragItem
{
    readonly Peg spr;
    AnimatedValue pressProgress, shade;
    bool disabled;

    public MMPlaying_Bead(int colour)
    {
        Colour = colour;
        Name = $"mm_{colour}";
        LeftBehindAlpha = 1;
        CanPickUp = () => draggable;
        Add(spr = new Peg(colour));
        // A drag that ends on the same colour counts as a tap.
        LetGo = target =>
        {
            if (target == null && Contains(FromWorld(Platform.Current.Input.Pointer) * new Vector2(1, -1) + Size / 2))
                Tapped?.Invoke();
        };
    }

    public int Colour { get; }

    public bool draggable { get; set; }

    /// <summary>
    /// Whether the colour can't be used now. Then it gets darker.
    /// It does so slowly, because the result of a guess usually arrives in the next moment.
    /// </summary>
    public bool IsDisabled
    {
        get => disabled;
        set
        {
            disabled = value;
            shade.Target = value ? 1 : 0;
            StartAnimating();
        }
    }

    protected override bool IsDrawn => false;

    protected override void OnPress(bool down)
    {
        base.OnPress(down);
        pressProgress.Target = down && !disabled ? 1 : 0;
        StartAnimating();
    }

    protected override void OnTap()
    {
        pressProgress.SnapTo(disabled ? 0 : 1);
        pressProgress.Target = 0;
        StartAnimating();
        base.OnTap();
    }

    protected override bool Animate(float seconds)
    {
        var moving = pressProgress.Step(seconds, Motion.Tap, Motion.TapUp);
        moving |= shade.Step(seconds, Motion.Scene, Motion.Quick);
        spr.Zoom = 1 - .1f * pressProgress.EasedValue;
        spr.BlendColor = Theme.Shade.WithAlpha((byte)(150 * shade.Value));
        return moving | base.Animate(seconds);
    }

    protected override void ArrangeChildren() => PlaceChild(spr, Vector2.Zero, Size);
}

/// <summary>The colours to choose from, each with its key.</summary>
sealed class MMTray : Widget
{
    const float MaxTrayWidth = 992, MaxCellDistance = 124, CellHeight = 146, CellGap = 14, MaxBeadSize = 88;

    readonly MMPlaying_Bead[] l_beads = [.. Enumerable.Range(0, Peg.Count).Select(i => new MMPlaying_Bead(i))];
    readonly Label[] keys =
    [
        .. Enumerable.Range(1, Peg.Count)
            .Select(i => new Label { Text = $"{i % 10}", FontSize = Theme.MinFontSize, Colour = Theme.WhiteText2 }),
    ];
    int colourCount = Peg.Count;

    /// <param name="onTap">Called with the colour.</param>
    public MMTray(Action<int> onTap)
    {
        Height = CellHeight;
        foreach (var bead in l_beads)
        {
            bead.Tapped = () => onTap(bead.Colour);
            Add(bead);
        }
        foreach (var key in keys)
            Add(key);
    }

    public IReadOnlyList<MMPlaying_Bead> Beads => l_beads;

    /// <summary>How many colours the game has.</summary>
    public int ColourCount
    {
        get => colourCount;
        set
        {
            SetAndRelayout(ref colourCount, Math.Clamp(value, 1, Peg.Count));
            for (var i = 0; i < l_beads.Length; i++)
                l_beads[i].Active = keys[i].Active = i < colourCount;
        }
    }

    float CellDistance => Math.Min(MaxCellDistance, MaxTrayWidth / colourCount);

    protected override Vector2 MeasureContent() => new(CellDistance * colourCount - CellGap, CellHeight);

    protected override void ArrangeChildren()
    {
        var beadSize = Math.Min(MaxBeadSize, CellDistance - CellGap - 10);
        for (var i = 0; i < colourCount; i++)
        {
            var x = CellDistance * i + (CellDistance - CellGap - Size.X) / 2;
            PlaceChild(l_beads[i], new Vector2(x, 16), new Vector2(beadSize));
            PlaceChild(keys[i], new Vector2(x, 24 - Size.Y / 2), new Vector2(CellDistance - CellGap, 34));

            // The whole cell reacts to taps.
            var sideMargin = (CellDistance - beadSize) / 2;
            var verticalMargin = (Size.Y - beadSize) / 2;
            l_beads[i].TouchMargin = new Edges(sideMargin, verticalMargin - 16, sideMargin, verticalMargin + 16);
        }
    }

    protected override void Draw(Painter p)
    {
        for (var i = 0; i < colourCount; i++)
            p.Box(CellDistance * i, 0, CellDistance - CellGap, Size.Y, Theme.ButtonRadius, Colours.Fade(Theme.White, .13f));
    }
}
