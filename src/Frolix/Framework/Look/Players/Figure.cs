using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A widget that shows animals of the crew. Other widgets use this to choose different ones.</summary>
interface ICrew
{
    /// <summary>The indexes of the heads, see <see cref="AvatarLook"/>.</summary>
    IEnumerable<int> Heads { get; }
}

/// <summary>Paints animals without a background. An edge in the colour of paper makes them visible on every colour.</summary>
static class Figure
{
    public const float RimWidth = 5;

    /// <summary>Paints an animal. The image is cached.</summary>
    /// <param name="photo">A photo that replaces the head.</param>
    public static void Paint(Painter p, AvatarLook look, SKRect area, SKImage? photo = null, bool gliding = false) =>
        DrawCached(p, $"figure {look.Head} {look.Body} {photo?.UniqueId}", area, gliding, (inner, innerArea) =>
        {
            if (photo == null)
                PaintNodding(inner, look, innerArea, 0);
            else
                PaintPhoto(inner, look, photo, innerArea);
        });

    /// <summary>Paints an animal whose head is lower than usual by nodDepth.</summary>
    public static void PaintNodding(Painter p, AvatarLook look, SKRect area, float nodDepth)
    {
        var head = area;
        head.Offset(0, nodDepth);
        var moves = nodDepth != 0;
        p.Rim(look.BodyImage, area, RimWidth, Theme.Paper);
        p.Rim(look.HeadImage, head, RimWidth, Theme.Paper, gliding: moves);
        p.Art(look.BodyImage, area);
        p.Art(look.HeadImage, head, gliding: moves);
    }

    static void PaintPhoto(Painter p, AvatarLook look, SKImage photo, SKRect area)
    {
        var side = area.Width * .56f;
        var head = SKRect.Create(area.MidX - side / 2, area.Top + area.Height * .1f, side, side);
        var radius = area.Width * .14f;
        p.Rim(look.BodyImage, area, RimWidth, Theme.Paper);
        p.Box(head.Left - RimWidth, head.Top - RimWidth, side + 2 * RimWidth, side + 2 * RimWidth, radius + RimWidth, Theme.Paper);
        p.Art(look.BodyImage, area);
        p.Image(photo, head, radius);
    }

    /// <summary>Paints only a head. On paper it has a thin line around it, because many heads are as light as paper.</summary>
    public static void PaintHead(Painter p, AvatarLook look, SKRect area, bool onPaper, bool gliding = false) =>
        DrawCached(p, $"head {look.Head} {onPaper}", area, gliding, (inner, innerArea) =>
        {
            var (rim, colour) = onPaper ? (3, Theme.Line) : (RimWidth, Theme.Paper);
            inner.Rim(look.HeadImage, innerArea, rim, colour, AvatarLook.HeadPart);
            inner.Art(look.HeadImage, innerArea, AvatarLook.HeadPart);
        });

    static void DrawCached(Painter p, string name, SKRect area, bool gliding, Action<Painter, SKRect> paint)
    {
        var width = area.Width;
        var height = area.Height;
        var count = p.Canvas.Save();
        p.Canvas.Translate(area.Left - RimWidth, area.Top - RimWidth);
        p.DrawCached(
            name, width + 2 * RimWidth, height + 2 * RimWidth,
            inner => paint(inner, SKRect.Create(RimWidth, RimWidth, width, height)), gliding: gliding);
        p.Canvas.RestoreToCount(count);
    }
}
