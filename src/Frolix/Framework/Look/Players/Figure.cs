using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>What shows members of the crew, so that no other place shows the same ones.</summary>
interface ICrew
{
    /// <summary>Numbers of heads; see <see cref="AvatarLook"/>.</summary>
    IEnumerable<int> Heads { get; }
}

/// <summary>
/// Members of the crew without a background. On a coloured ground they are cut out of paper, so that nobody vanishes there.
/// </summary>
static class Figure
{
    public const float Rim = 5;

    /// <summary>Head and shoulders, kept as one image.</summary>
    /// <param name="photo">Takes the head's place.</param>
    public static void Paint(Painter p, AvatarLook look, SKRect place, SKImage? photo = null, bool gliding = false) =>
        Keep(p, $"figure {look.Head} {look.Body} {photo?.UniqueId}", place, gliding, (inner, area) =>
        {
            if (photo == null)
                PaintNodding(inner, look, area, 0);
            else
                PaintPhoto(inner, look, photo, area);
        });

    /// <summary>While the head is this much lower than usual.</summary>
    public static void PaintNodding(Painter p, AvatarLook look, SKRect place, float nod)
    {
        var head = place;
        head.Offset(0, nod);
        var moves = nod != 0;
        p.Rim(look.BodyImage, place, Rim, Theme.Paper);
        p.Rim(look.HeadImage, head, Rim, Theme.Paper, gliding: moves);
        p.Art(look.BodyImage, place);
        p.Art(look.HeadImage, head, gliding: moves);
    }

    static void PaintPhoto(Painter p, AvatarLook look, SKImage photo, SKRect place)
    {
        var side = place.Width * .56f;
        var head = SKRect.Create(place.MidX - side / 2, place.Top + place.Height * .1f, side, side);
        var radius = place.Width * .14f;
        p.Rim(look.BodyImage, place, Rim, Theme.Paper);
        p.Box(head.Left - Rim, head.Top - Rim, side + 2 * Rim, side + 2 * Rim, radius + Rim, Theme.Paper);
        p.Art(look.BodyImage, place);
        p.Image(photo, head, radius);
    }

    /// <summary>A head alone. On paper, where many are as white as the ground, only a thin edge shows.</summary>
    public static void PaintHead(Painter p, AvatarLook look, SKRect place, bool onPaper, bool gliding = false) =>
        Keep(p, $"head {look.Head} {onPaper}", place, gliding, (inner, area) =>
        {
            var (rim, colour) = onPaper ? (3, Theme.Line) : (Rim, Theme.Paper);
            inner.Rim(look.HeadImage, area, rim, colour, AvatarLook.HeadPart);
            inner.Art(look.HeadImage, area, AvatarLook.HeadPart);
        });

    static void Keep(Painter p, string name, SKRect place, bool gliding, Action<Painter, SKRect> paint)
    {
        var width = place.Width;
        var height = place.Height;
        var count = p.Canvas.Save();
        p.Canvas.Translate(place.Left - Rim, place.Top - Rim);
        p.Still(
            name, width + 2 * Rim, height + 2 * Rim,
            inner => paint(inner, SKRect.Create(Rim, Rim, width, height)), gliding: gliding);
        p.Canvas.RestoreToCount(count);
    }
}
