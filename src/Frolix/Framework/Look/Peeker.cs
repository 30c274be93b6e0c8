using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A member of the crew who looks over the edge of a dialog, both paws on it.</summary>
static class Peeker
{
    const float Size = 380;

    /// <summary>The paws' colours, in the order of <see cref="AvatarLook.Heads"/>.</summary>
    static readonly SKColor[] Paws =
    [
        .. new uint[]
        {
            0xF59A3C, 0xD98B4B, 0xE9E3DB, 0x8B5A3C, 0x24424E, 0xE8622C, 0x5DB75A, 0xFFB0BD, 0xF7A823, 0xF9BE4B, 0xA9BBC5, 0x8A5236, 0xFFD53F, 0x27485A, 0xA8713F,
            0x5A4A4C, 0xEFE3CF, 0x8695A0, 0xE6DCCB, 0x14A38B,
        }.Select(c => Colours.Rgb(c)),
    ];

    public static SKColor PawColour(AvatarLook look) => Paws[(look.Head % Paws.Length + Paws.Length) % Paws.Length];

    /// <summary>One who is not on the screen already.</summary>
    public static AvatarLook Choose(Scene scene)
    {
        var seen = scene.Root.Tree().OfType<Avatar>().Where(a => a.IsActive).Select(a => a.Look.Head).ToHashSet();
        var free = Enumerable.Range(0, AvatarLook.Heads.Count).Where(h => !seen.Contains(h)).ToArray();
        return new AvatarLook(free.Length == 0 ? JUtils.Random.Next(0, AvatarLook.Heads.Count) : free[JUtils.Random.Next(0, free.Length)],
            JUtils.Random.Next(0, AvatarLook.Bodies.Count), 0);
    }

    /// <summary>What is seen above the edge. <paramref name="up"/> runs from 0, hidden, to 1.</summary>
    public static void PaintFigure(Painter p, AvatarLook look, float x, float edge, float up)
    {
        var count = p.Canvas.Save();
        p.Canvas.ClipRect(new SKRect(x - Size, edge - Size, x + Size, edge + 10));
        var place = SKRect.Create(x - Size / 2, edge - 286 + 300 * (1 - up), Size, Size);
        p.Art(look.BodyImage, place);
        p.Art(look.HeadImage, place);
        p.Canvas.RestoreToCount(count);
    }

    /// <summary>The paws on the edge, drawn after it.</summary>
    public static void PaintPaws(Painter p, AvatarLook look, float x, float edge, float up)
    {
        if (up <= 0)
            return;
        var colour = PawColour(look);
        var lift = 24 * (1 - up);
        for (var side = -1; side <= 1; side += 2)
        {
            float left = x + side * 156 - 36, top = edge - 28 + lift, height = 60 * up;
            p.Box(left, top + 4, 72, height + 2, Math.Min(30, height / 2), Colours.Mix(colour, Theme.Ink, .25f));
            p.Box(left, top, 72, height, Math.Min(30, height / 2), colour);
            for (var toe = -12; toe <= 12; toe += 24)
                p.Box(left + 36 + toe - 2.5f, top + 34, 5, 20 * up, 2.5f, Colours.Fade(Theme.Ink, .35f * up));
        }
    }
}
