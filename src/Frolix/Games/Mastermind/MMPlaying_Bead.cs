using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Mastermind;

/// <summary>A colour of the tray, to be tapped or to be dragged into a guess. There are always more of it.</summary>
sealed class MMPlaying_Bead : DragItem
{
    readonly Peg spr;
    Glide press;
    bool disabled;

    public MMPlaying_Bead(int colour)
    {
        Colour = colour;
        Name = $"mm_{colour}";
        LeftBehind = 1;
        MayLeave = () => draggable;
        Add(spr = new Peg(colour));
        // A tap that slips a little is still one.
        LetGo = target =>
        {
            if (target == null && Contains(FromWorld(Platform.Current.Input.Pointer) * new Vector2(1, -1) + Size / 2))
                Tapped?.Invoke();
        };
    }

    public int Colour { get; }

    public bool draggable { get; set; }

    /// <summary>It is in the guess and must not be there twice.</summary>
    public bool IsDisabled
    {
        get => disabled;
        set
        {
            disabled = value;
            spr.BlendColor = value ? Theme.Shade.WithAlpha(150) : Theme.White.WithAlpha(0);
        }
    }

    protected override bool IsDrawn => false;

    protected override void OnPress(bool down)
    {
        base.OnPress(down);
        press.To = down && !disabled ? 1 : 0;
        StartAnimating();
    }

    protected override void OnTap()
    {
        press.Jump(disabled ? 0 : 1);
        press.To = 0;
        StartAnimating();
        base.OnTap();
    }

    protected override bool Animate(float seconds)
    {
        var moving = press.Step(seconds, Motion.Tap, Motion.TapUp);
        spr.Zoom = 1 - .1f * press.Eased;
        return moving | base.Animate(seconds);
    }

    protected override void ArrangeChildren() => PlaceChild(spr, Vector2.Zero, Size);
}

/// <summary>The colours to choose from, each with the key that takes it.</summary>
sealed class MMTray : Widget
{
    const float Widest = 992, Cell = 124, CellHeight = 146, Gap = 14, Bead = 88;

    readonly MMPlaying_Bead[] l_beads = [.. Enumerable.Range(0, Peg.Count).Select(i => new MMPlaying_Bead(i))];
    readonly Label[] keys =
    [
        .. Enumerable.Range(1, Peg.Count)
            .Select(i => new Label { Text = $"{i % 10}", FontSize = Theme.Least, Colour = Theme.WhiteText2 }),
    ];
    int colours = Peg.Count;

    /// <param name="tapped">With the colour.</param>
    public MMTray(Action<int> tapped)
    {
        Height = CellHeight;
        foreach (var bead in l_beads)
        {
            bead.Tapped = () => tapped(bead.Colour);
            Add(bead);
        }
        foreach (var key in keys)
            Add(key);
    }

    public IReadOnlyList<MMPlaying_Bead> Beads => l_beads;

    /// <summary>How many colours are in play.</summary>
    public int Count
    {
        get => colours;
        set
        {
            Change(ref colours, Math.Clamp(value, 1, Peg.Count));
            for (var i = 0; i < l_beads.Length; i++)
                l_beads[i].Active = keys[i].Active = i < colours;
        }
    }

    float Pitch => Math.Min(Cell, Widest / colours);

    protected override Vector2 MeasureContent() => new(Pitch * colours - Gap, CellHeight);

    protected override void ArrangeChildren()
    {
        var bead = Math.Min(Bead, Pitch - Gap - 10);
        for (var i = 0; i < colours; i++)
        {
            var x = Pitch * i + (Pitch - Gap - Size.X) / 2;
            PlaceChild(l_beads[i], new Vector2(x, 16), new Vector2(bead));
            PlaceChild(keys[i], new Vector2(x, 24 - Size.Y / 2), new Vector2(Pitch - Gap, 34));

            // The whole cell answers.
            var beside = (Pitch - bead) / 2;
            var above = (Size.Y - bead) / 2;
            l_beads[i].TouchMargin = new Edges(beside, above - 16, beside, above + 16);
        }
    }

    protected override void Draw(Painter p)
    {
        for (var i = 0; i < colours; i++)
            p.Box(Pitch * i, 0, Pitch - Gap, Size.Y, Theme.ButtonRadius, Colours.Fade(Theme.White, .13f));
    }
}
