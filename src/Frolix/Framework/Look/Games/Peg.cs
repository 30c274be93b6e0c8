using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// One of ten pegs in the code game, with different colours and signs.
/// Other games use some of the colours and signs too, for example for teams.
/// </summary>
public sealed class Peg : Widget
{
    /// <summary>The kind of an empty hole.</summary>
    public const int None = -1;

    public const int Count = 10;

    static readonly SKColor[] Fills =
    [
        Colours.Rgb(0xE4402E), Colours.Rgb(0xFFC62B), Colours.Rgb(0x12A87B), Colours.Rgb(0x2E9BE0), Colours.Rgb(0xF0629B),
        Colours.Rgb(0x7A55C7), Colours.Rgb(0xF2792B), Colours.Rgb(0x24424E), Colours.Rgb(0x8B5A36), Colours.Rgb(0xF7F1E3),
    ];

    /// <summary>
    /// Star, triangle, square, drop, heart, moon, plus, diamond, circle and cross, in a circle with radius 1.
    /// </summary>
    static readonly SKPath[] Signs =
    [
        .. new[]
        {
            "M0 -.95L.26 -.34L.92 -.3L.42 .13L.58 .78L0 .42L-.58 .78L-.42 .13L-.92 -.3L-.26 -.34Z",
            "M0 -.8L.82 .62H-.82Z",
            "M-.62 -.62H.62V.62H-.62Z",
            "M0 -.9C.5 -.3 .62 0 .62 .25A.62 .6 0 0 1 -.62 .25C-.62 0 -.5 -.3 0 -.9Z",
            "M0 .78C-1.3 -.1 -.7 -.95 0 -.4C.7 -.95 1.3 -.1 0 .78Z",
            "M.2 -.8A.82 .82 0 1 0 .8 .35A.68 .68 0 0 1 .2 -.8Z",
            "M-.22 -.8H.22V-.22H.8V.22H.22V.8H-.22V.22H-.8V-.22H-.22Z",
            "M0 -.88L.72 0L0 .88L-.72 0Z",
            "M0 -.7A.7 .7 0 0 1 0 .7A.7 .7 0 0 1 0 -.7Z",
            "M-.45 -.75L0 -.3L.45 -.75L.75 -.45L.3 0L.75 .45L.45 .75L0 .3L-.45 .75L-.75 .45L-.3 0L-.75 -.45Z",
        }.Select(data => SKPath.ParseSvgPathData(data)!),
    ];

    /// <summary>
    /// The first eight colours as backgrounds for text.
    /// Green, blue and pink are darker, so that white text is readable on them.
    /// </summary>
    static readonly SKColor[] Surfaces =
    [
        Colours.Rgb(0xE4402E), Colours.Rgb(0xFFC62B), Colours.Rgb(0x0F8F69), Colours.Rgb(0x1F80C4), Colours.Rgb(0xDB4A83),
        Colours.Rgb(0x7A55C7), Colours.Rgb(0xF2792B), Colours.Rgb(0x24424E),
    ];

    int kind;
    bool isCurrent;

    /// <param name="kind">From 0 to 9, or <see cref="None"/>.</param>
    public Peg(int kind, float size = 92)
    {
        this.kind = kind;
        Width = Height = size;
        Bleed = new Edges(0, 0, 0, size * .08f);
    }

    public int Kind
    {
        get => kind;
        set => SetAndRedraw(ref kind, value);
    }

    /// <summary>Whether this hole is in the current row, which is yellow.</summary>
    public bool IsCurrent
    {
        get => isCurrent;
        set => SetAndRedraw(ref isCurrent, value);
    }

    public static SKColor FillColour(int kind) => Fills[kind];

    /// <summary>The peg's colour as a background for text, for example on a team's tile or a slice of the wheel.</summary>
    public static SKColor SurfaceColour(int kind) => Surfaces[kind];

    /// <summary>The colour for texts and signs on a peg.</summary>
    public static SKColor TextColour(int kind) => kind is 1 or 6 or 9 ? Theme.Ink : Theme.White;

    protected override void Draw(Painter p)
    {
        var r = Size.X / 2;
        if (kind == None)
        {
            p.Dot(r, r, r * .957f, isCurrent ? Colours.Rgb(0xE8B84A) : Colours.Rgb(0xDDD1BB));
            p.Dot(r, r * 1.09f, r * .842f, isCurrent ? Colours.Rgb(0xF7D98A) : Theme.RowLine);
        }
        else
        {
            p.DrawCached($"peg {kind}", Size.X, Size.Y * 1.08f, inner => Paint(inner, kind, r));
        }
    }

    static void Paint(Painter p, int kind, float r)
    {
        p.Dot(r, r * 1.16f, r, Colours.Mix(Fills[kind], Theme.Ink, .45f));
        p.Dot(r, r, r, Fills[kind]);
        p.Canvas.DrawArc(SKRect.Create(r * .2f, r * .2f, r * 1.6f, r * 1.6f), 190, 70, false, p.StrokePaint(Colours.Fade(Theme.White, .35f), r * .11f));
        PaintSign(p, kind, r, r, r * .48f, TextColour(kind));
    }

    /// <summary>Paints only the sign, with its middle at (x, y).</summary>
    public static void PaintSign(Painter p, int kind, float x, float y, float radius, SKColor colour)
    {
        var count = p.Canvas.Save();
        p.Canvas.Translate(x, y);
        p.Canvas.Scale(radius);
        p.Path(Signs[kind], colour);
        // Rounds the corners.
        p.Canvas.DrawPath(Signs[kind], p.StrokePaint(colour, .2f));
        p.Canvas.RestoreToCount(count);
    }
}

/// <summary>
/// The result of a guess: full dots for pegs at the right place, and rings for right colours at a wrong place.
/// </summary>
public sealed class Marks : Widget
{
    readonly float radius;
    readonly int pegCount;
    int rightPlaceCount, wrongPlaceCount;
    bool isCurrent;

    /// <param name="radius">The radius of a dot. With 18, four dots need a square of about 84.</param>
    /// <param name="pegCount">How many pegs each guess has.</param>
    public Marks(int pegCount = 4, float radius = 18)
    {
        this.pegCount = pegCount;
        this.radius = radius;
        Width = (pegCount + 1) / 2 * MarkDistance - MarkDistance + 2 * radius;
        Height = pegCount == 1 ? 2 * radius : MarkDistance + 2 * radius;
    }

    float MarkDistance => radius * 2.7f;

    public int RightPlaceCount
    {
        get => rightPlaceCount;
        set => SetAndRedraw(ref rightPlaceCount, value);
    }

    public int WrongPlaceCount
    {
        get => wrongPlaceCount;
        set => SetAndRedraw(ref wrongPlaceCount, value);
    }

    public bool IsCurrent
    {
        get => isCurrent;
        set => SetAndRedraw(ref isCurrent, value);
    }

    protected override void Draw(Painter p)
    {
        var columns = (pegCount + 1) / 2;
        for (var i = 0; i < pegCount; i++)
        {
            var x = radius + i % columns * MarkDistance;
            var y = radius + i / columns * MarkDistance;
            if (i < rightPlaceCount)
            {
                p.Dot(x, y, radius, Theme.Jade);
            }
            else if (i < rightPlaceCount + wrongPlaceCount)
            {
                p.Dot(x, y, radius, Theme.White);
                p.Ring(x, y, radius - 2.5f, Theme.Ink, 5);
            }
            else
            {
                p.Dot(x, y, radius * .42f, isCurrent ? Colours.Rgb(0xD6A233) : Colours.Rgb(0xC9BCA4));
            }
        }
    }
}
