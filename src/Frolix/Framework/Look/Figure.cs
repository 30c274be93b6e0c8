using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>What shows members of the crew, so that no other place shows the same ones.</summary>
interface ICrew
{
    /// <summary>Numbers of heads; see <see cref="AvatarLook"/>.</summary>
    IEnumerable<int> Heads { get; }
}

/// <summary>Members of the crew without a background. On a coloured ground they are cut out of paper, so that nobody vanishes there.</summary>
static class Figure
{
    public const float Rim = 5;

    /// <summary>Head and shoulders.</summary>
    /// <param name="nod">How much lower than usual the head is.</param>
    public static void Paint(Painter p, AvatarLook look, SKRect place, float nod = 0, bool gliding = false)
    {
        var head = place;
        head.Offset(0, nod);
        p.Rim(look.BodyImage, place, Rim, Theme.Paper, gliding: gliding);
        p.Rim(look.HeadImage, head, Rim, Theme.Paper, gliding: gliding);
        p.Art(look.BodyImage, place, gliding: gliding);
        p.Art(look.HeadImage, head, gliding: gliding);
    }

    /// <summary>Head and shoulders with a photo for a head.</summary>
    public static void Paint(Painter p, AvatarLook look, SKImage photo, SKRect place, bool gliding = false)
    {
        var side = place.Width * .56f;
        var head = SKRect.Create(place.MidX - side / 2, place.Top + place.Height * .1f, side, side);
        var radius = place.Width * .14f;
        p.Rim(look.BodyImage, place, Rim, Theme.Paper, gliding: gliding);
        p.Box(head.Left - Rim, head.Top - Rim, side + 2 * Rim, side + 2 * Rim, radius + Rim, Theme.Paper);
        p.Art(look.BodyImage, place, gliding: gliding);
        p.Image(photo, head, radius);
    }

    /// <summary>A head alone.</summary>
    public static void PaintHead(Painter p, AvatarLook look, SKRect place, bool onPaper, bool gliding = false)
    {
        if (!onPaper)
            p.Rim(look.HeadImage, place, Rim, Theme.Paper, AvatarLook.HeadPart, gliding);
        p.Art(look.HeadImage, place, AvatarLook.HeadPart, gliding: gliding);
    }
}
