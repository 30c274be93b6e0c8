using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>Shows whether the king of a suit has been drawn: as an outline before, as a card with a crown afterwards.</summary>
sealed class KingMark : Widget
{
    const float CardZoom = 1.25f;

    readonly int pattern;
    AnimatedValue flipProgress;

    public KingMark(int pattern)
    {
        this.pattern = pattern;
        (Width, Height) = MarkSize;
        Bleed = new Edges(4, 4, 4, 12);
    }

    public static (float Width, float Height) MarkSize => (CardPlace.Width * CardZoom, CardPlace.Height * CardZoom);

    public bool IsDrawnOut
    {
        get => flipProgress.Target > 0;
        set
        {
            flipProgress.Target = value ? 1 : 0;
            StartAnimating();
        }
    }

    protected override bool Animate(float seconds)
    {
        Redraw();
        return flipProgress.Step(seconds, Motion.Show, Motion.Quick);
    }

    protected override void Draw(Painter p)
    {
        if (flipProgress.Value < 1)
        {
            p.Frame(4, 4, Size.X - 8, Size.Y - 8, 18, Colours.Fade(Theme.White, .55f), 5, [14, 13]);
            p.Icon(FireFace.SuitIcon(pattern), Size.X / 2, Size.Y / 2, 76, Colours.Fade(Theme.White, .55f));
        }

        if (flipProgress.Value <= 0)
            return;
        var scale = Motion.FlipScale(flipProgress.Value);
        if (flipProgress.Value < .5f)
            return;

        p.Canvas.Save();
        p.Canvas.Translate(Size.X / 2 * (1 - scale.X), 0);
        p.Canvas.Scale(scale.X, 1);
        p.Box(0, 8, Size.X, Size.Y, 18, Theme.PanelLedgeColour);
        FireFace.DrawFace(p, new FireCardData(FireRule.King, pattern), CardZoom);
        p.Canvas.Restore();
    }
}

/// <summary>A small picture of the ring. When the ring breaks, a card falls out of it.</summary>
sealed class RingMark : Widget
{
    const int CardCount = 14;

    AnimatedValue breakProgress;

    public RingMark(float size)
    {
        Width = Height = size;
        Bleed = new Edges(size / 5);
    }

    public bool IsBroken
    {
        get => breakProgress.Target > 0;
        set
        {
            breakProgress.Target = value ? 1 : 0;
            StartAnimating();
        }
    }

    /// <summary>Shows the new state without an animation.</summary>
    public void SetWithoutAnimation(bool isBroken)
    {
        breakProgress.SnapTo(isBroken ? 1 : 0);
        Redraw();
    }

    protected override bool Animate(float seconds)
    {
        Redraw();
        return breakProgress.Step(seconds, Motion.Show, Motion.Quick);
    }

    protected override void Draw(Painter p)
    {
        var zoom = Size.X / 300;
        float w = 50, h = 70;
        p.Canvas.Translate(Size.X / 2, Size.Y / 2);
        p.Canvas.Scale(zoom);

        var progress = Ease.Out(breakProgress.Value);
        for (var i = 0; i < CardCount; i++)
        {
            // The gap is at the top right. The cards beside it lean into it.
            var near = i switch { 2 => 1f, 1 or 3 => .35f, _ => 0 };
            var lean = near < 1 ? (i - 2) * 9 * near * progress : 0;
            var fall = near == 1 ? progress : 0;
            p.Canvas.Save();
            p.Canvas.RotateDegrees(i * 360f / CardCount + lean);
            p.Canvas.Translate(0, -112 - 62 * fall);
            p.Canvas.RotateDegrees(38 * fall);
            p.Box(-w / 2 - 3, -h / 2 + 1, w + 6, h + 4, 11, Colours.Fade(Theme.Shade, .25f));
            p.Box(-w / 2, -h / 2, w, h, 9, Theme.Paper);
            p.Box(-w / 2 + 5, -h / 2 + 5, w - 10, h - 10, 5, fall > 0 ? Theme.Yolk : Theme.Red);
            p.Canvas.Restore();
        }
    }
}
