using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>The wheel's stand, its rim with lamps, and the pointer, which the wheel's pegs push aside.</summary>
sealed class WheelStand : Widget
{
    const float StandSize = 822, RimWidth = 44;

    /// <summary>Each lamp has three bulbs, so that the light runs round in three places.</summary>
    public const int LampCount = 8;

    const int BulbCount = 3 * LampCount;

    /// <summary>The fraction of the distance between two pegs in which a peg pushes the pointer.</summary>
    const float ContactFraction = .14f;

    readonly PointerView pointer;
    int litLamp = -1;
    int lastPeg;

    public WheelStand()
    {
        Width = Height = StandSize;
        Bleed = new Edges(10, 10, 10, 80);
        Add(Face = new WheelFace { Width = StandSize - 2 * RimWidth - 16, Height = StandSize - 2 * RimWidth - 16 });
        Add(pointer = new PointerView());
    }

    public WheelFace Face { get; }

    /// <summary>Called when the pointer has snapped back from a peg.</summary>
    public Action? PegPassed;

    /// <summary>The index of the only lamp that is on. If negative, all lamps are on.</summary>
    public int LitLamp
    {
        get => litLamp;
        set => SetAndRedraw(ref litLamp, value);
    }

    /// <summary>The wheel's angle in degrees, counter-clockwise.</summary>
    public float Angle
    {
        get => Face.Rotation;
        set
        {
            Face.Rotation = value;
            // The number of pegs that have passed the top. The wheel turns clockwise, so its angle decreases.
            var turnedPegs = -value / (360f / WheelFace.PegCount);
            var pegProgress = turnedPegs - MathF.Floor(turnedPegs);
            pointer.Push = Face.IsTurning && pegProgress < ContactFraction ? pegProgress / ContactFraction : 0;

            var previousPeg = lastPeg;
            lastPeg = (int)MathF.Floor(turnedPegs - ContactFraction);
            // The animation may change the angle by whole turns, which doesn't count.
            if (Face.IsTurning && (lastPeg - previousPeg) % WheelFace.PegCount != 0)
                PegPassed?.Invoke();
        }
    }

    /// <summary>Stops the wheel upright, with all lamps on.</summary>
    public void Rest()
    {
        Face.IsTurning = false;
        Angle = 0;
        LitLamp = -1;
    }

    protected override void Draw(Painter p)
    {
        var middle = StandSize / 2;
        var radius = middle - 8;
        p.DrawCached("wheel stand", StandSize, StandSize, PaintBack);
        for (var i = 0; i < BulbCount; i++)
        {
            var (sin, cos) = MathF.SinCos((i + .5f) * MathF.Tau / BulbCount);
            var x = middle + sin * (radius - RimWidth / 2);
            var y = middle - cos * (radius - RimWidth / 2);
            var on = litLamp < 0 || i % LampCount == litLamp;
            if (on)
                p.Dot(x, y, 15, Colours.Fade(Theme.Yolk, .45f));
            p.Dot(x, y, 10, on ? Theme.Yolk : Theme.Line);
        }
    }

    static void PaintBack(Painter p)
    {
        var middle = StandSize / 2;
        var radius = middle - 8;
        p.Dot(middle, middle + 8, radius, Colours.Fade(Theme.Shade, .3f));
        p.Dot(middle, middle, radius, Theme.Paper);
        p.Ring(middle, middle, radius - RimWidth + 2, Theme.Line, 4);
    }

    /// <summary>The pointer above the wheel, and the cap in the wheel's middle.</summary>
    sealed class PointerView : Widget
    {
        /// <summary>Seconds that the pointer takes to swing back.</summary>
        const float SwingBackTime = .1f;

        float push, shownPush;

        public PointerView()
        {
            Anchor = Anchor.Fill;
            Bleed = new Edges(0, 30, 0, 0);
        }

        /// <summary>How far a peg pushes the pointer, from 0 to 1.</summary>
        public float Push
        {
            set
            {
                push = value;
                if (push != shownPush)
                    StartAnimating();
            }
        }

        protected override bool Animate(float seconds)
        {
            Redraw();
            shownPush = MathF.Max(push, shownPush - seconds / SwingBackTime);
            return shownPush > push;
        }

        protected override void Draw(Painter p)
        {
            var middle = Size.X / 2;
            p.Dot(middle, middle + 8, WheelFace.HubRadius, Colours.Fade(Theme.Shade, .25f));
            p.Dot(middle, middle, WheelFace.HubRadius, Theme.Paper);
            p.Icon("star", middle, middle, 76, Theme.Yolk);

            var count = p.Canvas.Save();
            p.Canvas.Translate(middle, 14);
            p.Canvas.RotateDegrees(shownPush * -27);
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
                p.Canvas.DrawPath(path, p.StrokePaint(colour, 18));
            }
        }
    }
}
