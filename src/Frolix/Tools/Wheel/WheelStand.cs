using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>What holds the wheel: its stand, the rim with the lamps, and the pointer, which the wheel's pegs push aside.</summary>
sealed class WheelStand : Widget
{
    const float Side = 822, Rim = 44;

    /// <summary>A lamp is three bulbs, so that the light runs round in three places.</summary>
    public const int Lamps = 8;

    const int Bulbs = 3 * Lamps;

    /// <summary>How far a peg takes the pointer along, as a share of the way to the next one.</summary>
    const float Contact = .14f;

    readonly PointerView pointer;
    int lit = -1;
    int peg;

    public WheelStand()
    {
        Width = Height = Side;
        Bleed = new Edges(10, 10, 10, 80);
        Add(Face = new WheelFace { Width = Side - 2 * Rim - 16, Height = Side - 2 * Rim - 16 });
        Add(pointer = new PointerView());
    }

    public WheelFace Face { get; }

    /// <summary>The pointer has snapped back from a peg.</summary>
    public Action? PegPassed;

    /// <summary>The one lamp that is on; all of them when negative.</summary>
    public int Lit
    {
        get => lit;
        set => Show(ref lit, value);
    }

    /// <summary>The wheel's angle in degrees, counter-clockwise.</summary>
    public float Angle
    {
        get => Face.Rotation;
        set
        {
            Face.Rotation = value;
            // In pegs that have come past the top. The wheel turns clockwise, towards smaller angles.
            var way = -value / (360f / WheelFace.Pegs);
            var past = way - MathF.Floor(way);
            pointer.Push = Face.Turning && past < Contact ? past / Contact : 0;

            var before = peg;
            peg = (int)MathF.Floor(way - Contact);
            // Whole turns are no way.
            if (Face.Turning && (peg - before) % WheelFace.Pegs != 0)
                PegPassed?.Invoke();
        }
    }

    /// <summary>Upright and still, with all lamps on.</summary>
    public void Rest()
    {
        Face.Turning = false;
        Angle = 0;
        Lit = -1;
    }

    protected override void Draw(Painter p)
    {
        var middle = Side / 2;
        var radius = middle - 8;
        p.Still("wheel stand", Side, Side, PaintBack);
        for (var i = 0; i < Bulbs; i++)
        {
            var (sin, cos) = MathF.SinCos((i + .5f) * MathF.Tau / Bulbs);
            var x = middle + sin * (radius - Rim / 2);
            var y = middle - cos * (radius - Rim / 2);
            var on = lit < 0 || i % Lamps == lit;
            if (on)
                p.Dot(x, y, 15, Colours.Fade(Theme.Yolk, .45f));
            p.Dot(x, y, 10, on ? Theme.Yolk : Theme.Line);
        }
    }

    static void PaintBack(Painter p)
    {
        var middle = Side / 2;
        var radius = middle - 8;
        p.Dot(middle, middle + 8, radius, Colours.Fade(Theme.Shade, .3f));
        p.Dot(middle, middle, radius, Theme.Paper);
        p.Ring(middle, middle, radius - Rim + 2, Theme.Line, 4);
    }

    /// <summary>The pointer above the wheel and the cap in its middle.</summary>
    sealed class PointerView : Widget
    {
        /// <summary>Seconds that it takes to swing back.</summary>
        const float Back = .1f;

        float push, leaning;

        public PointerView() => Anchor = Anchor.Fill;

        /// <summary>0 when no peg touches it, 1 pushed furthest.</summary>
        public float Push
        {
            set
            {
                push = value;
                if (push != leaning)
                    StartAnimating();
            }
        }

        protected override bool Animate(float seconds)
        {
            Redraw();
            leaning = MathF.Max(push, leaning - seconds / Back);
            return leaning > push;
        }

        protected override void Draw(Painter p)
        {
            var middle = Size.X / 2;
            p.Dot(middle, middle + 8, WheelFace.Hub, Colours.Fade(Theme.Shade, .25f));
            p.Dot(middle, middle, WheelFace.Hub, Theme.Paper);
            p.Icon("star", middle, middle, 76, Theme.Yolk);

            var count = p.Canvas.Save();
            p.Canvas.Translate(middle, 14);
            p.Canvas.RotateDegrees(leaning * -27);
            using var builder = new SKPathBuilder();
            builder.AddPoly([new SKPoint(-36, -16), new SKPoint(36, -16), new SKPoint(0, 52)], close: true);
            using var path = builder.Detach();

            p.Canvas.Translate(0, 8);
            Fill(Colours.Fade(Theme.Shade, .3f));
            p.Canvas.Translate(0, -8);
            Fill(Theme.Ink);
            p.Dot(0, -2, 11, Theme.Paper);
            p.Canvas.RestoreToCount(count);

            void Fill(SKColor colour)
            {
                p.Path(path, colour);
                p.Canvas.DrawPath(path, p.Line(colour, 18));
            }
        }
    }
}
