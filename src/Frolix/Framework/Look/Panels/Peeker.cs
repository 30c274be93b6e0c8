using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Paints an animal of the crew that looks over the edge of a dialog, with both paws on the edge.</summary>
static class Peeker
{
    const float FigureSize = 380;

    static readonly SKPath Paw = SKPath.ParseSvgPathData("M-38 -8C-40 -44 -26 -56 0 -56C26 -56 40 -44 38 -8C39 8 18 12 13 2C10 14 -10 14 -13 2C-18 12 -39 8 -38 -8Z")!;

    static SKColor PawColour(AvatarLook look) => Colours.Rgb(look.Animal.PawColour);

    /// <summary>Chooses a random animal that isn't on the screen yet.</summary>
    public static AvatarLook ChooseLook(Scene scene)
    {
        var seen = scene.Root.Tree().Where(o => o.IsActive).OfType<ICrew>().SelectMany(c => c.Heads).ToHashSet();
        var free = Enumerable.Range(0, AvatarLook.Heads.Count).Where(h => !seen.Contains(h)).ToArray();
        var random = JUtils.Random;
        var head = free.Length == 0 ? random.Next(0, AvatarLook.Heads.Count) : free[random.Next(0, free.Length)];
        return new AvatarLook(head, random.Next(0, AvatarLook.Bodies.Count), 0);
    }

    /// <summary>Paints the part of the animal above the edge. <paramref name="progress"/> goes from 0 if hidden to 1.</summary>
    public static void PaintFigure(Painter p, AvatarLook look, float x, float edge, float progress)
    {
        var count = p.Canvas.Save();
        p.Canvas.ClipRect(new SKRect(x - FigureSize, edge - FigureSize, x + FigureSize, edge + 10));
        var area = SKRect.Create(x - FigureSize / 2, edge - 286 + 300 * (1 - progress), FigureSize, FigureSize);
        Figure.Paint(p, look, area);
        p.Canvas.RestoreToCount(count);
    }

    /// <summary>Paints the paws. Call it after the edge has been drawn.</summary>
    public static void PaintPaws(Painter p, AvatarLook look, float x, float edge, float progress)
    {
        if (progress <= 0)
            return;
        for (var side = -1; side <= 1; side += 2)
            PaintPaw(p, look, x + side * 156, edge + 24 - 30 * (1 - progress), progress, side, hasRim: true);
    }

    /// <summary>Paints a paw that hangs over an edge.</summary>
    /// <param name="x">The middle of the toes.</param>
    /// <param name="side">
    /// -1 for the left paw, 1 for the right paw, 0 for an upright one. The left and right paw lean towards each other.
    /// </param>
    public static void PaintPaw(Painter p, AvatarLook look, float x, float y, float scale, int side, bool hasRim = false)
    {
        var colour = PawColour(look);
        var isDark = colour.Red + colour.Green + colour.Blue < 300;
        var line = Colours.Mix(colour, isDark ? Theme.White : Theme.Ink, .3f);

        var count = p.Canvas.Save();
        p.Canvas.Translate(x, y);
        p.Canvas.RotateDegrees(side * 5);
        p.Canvas.Scale(scale);
        if (hasRim)
            p.Canvas.DrawPath(Paw, p.StrokePaint(Theme.Paper, 10));
        p.Canvas.Translate(0, 4);
        p.Path(Paw, Colours.Mix(colour, Theme.Ink, .25f));
        p.Canvas.Translate(0, -4);
        p.Path(Paw, colour);
        for (var toe = -1; toe <= 1; toe += 2)
            p.Canvas.DrawLine(toe * 13, 0, toe * 13, -15, p.StrokePaint(line, 4.5f));
        p.Canvas.RestoreToCount(count);
    }

    /// <summary>Paints an arm that reaches up, with a paw at its end.</summary>
    public static void PaintArm(Painter p, AvatarLook look, SKPoint from, SKPoint paw, float scale)
    {
        p.Canvas.DrawLine(from, paw, p.StrokePaint(Colours.Mix(PawColour(look), Theme.Ink, .25f), 30 * scale));
        var count = p.Canvas.Save();
        p.Canvas.Translate(paw.X, paw.Y);
        p.Canvas.RotateDegrees(180);
        PaintPaw(p, look, 0, 20 * scale, .74f * scale, 0);
        p.Canvas.RestoreToCount(count);
    }
}
