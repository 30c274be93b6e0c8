using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Voice;

/// <summary>Three friends go from stall to stall and never stop talking.</summary>
sealed class VoiceTour : Widget, ICrew
{
    const float Stay = 3.4f, Walk = .9f, Word = .85f;
    const float Head = 196;

    static readonly string[] Games = ["werewolf", "draw", "tiles"];
    static readonly AvatarLook[] Friends =
    [
        AvatarLook.Of("rabbit", "hoodie"), AvatarLook.Of("tiger", "hoodie"), AvatarLook.Of("penguin", "hoodie"),
    ];

    float time;

    public VoiceTour() => Add(new WhenShown(StartAnimating));

    IEnumerable<int> ICrew.Heads => Friends.Select(f => f.Head);

    protected override bool Animate(float seconds)
    {
        if (Platform.Current.Input.IsUnattended)
            return true;
        time += seconds;
        Redraw();
        return true;
    }

    protected override void Draw(Painter p)
    {
        var width = Math.Min(460, (Size.X - 2 * 40) / 3);
        var height = width * 2 / 3;
        // Stalls, heads and what is said stand in the middle.
        var top = (Size.Y - height + Head * 1.1f) / 2;
        for (var i = 0; i < Games.Length; i++)
        {
            var x = Place(i, width);
            var hue = Theme.Game(Games[i]);
            p.Box(x, top, width, height, Theme.PanelRadius, hue.Field);
            p.Art($"game/{Games[i]}", SKRect.Create(x + width * .06f, top + height * .06f, width * .88f, height * .88f));
        }

        var tour = time / (Stay + Walk);
        var stop = (int)tour;
        var walked = Math.Clamp((tour - stop) * (Stay + Walk) - Stay, 0, Walk) / Walk;
        var speaker = (int)(time / Word) % Friends.Length;
        for (var i = 0; i < Friends.Length; i++)
        {
            // One after another, and each with a jump.
            var way = Math.Clamp(walked * 1.6f - i * .2f, 0, 1);
            var from = Place(stop % 3, width);
            var to = Place((stop + 1) % 3, width);
            var x = from + (to - from) * (.5f - .5f * MathF.Cos(way * MathF.PI)) + width / 2 + (i - 1) * Head * .84f;
            var y = top - Head * .4f - 90 * MathF.Sin(way * MathF.PI);

            var talks = i == speaker;
            var nod = talks ? 5 * MathF.Abs(MathF.Sin(time * 11)) : 0;
            if (talks)
                PaintWaves(p, x, y - nod - Head * .62f, time / Word % 1);
            Figure.PaintHead(p, Friends[i], SKRect.Create(x - Head / 2, y - nod - Head / 2, Head, Head), onPaper: true, gliding: true);
        }
    }

    float Place(int game, float width) => (Size.X - 3 * width) / 2 * game + game * width;

    /// <summary>Sound rises from a head.</summary>
    static void PaintWaves(Painter p, float x, float y, float age)
    {
        for (var i = 0; i < 3; i++)
        {
            var radius = 26 + i * 22;
            var strength = Math.Clamp(age * 4 - i, 0, 1) * Math.Clamp((1 - age) * 4, 0, 1);
            p.Canvas.DrawArc(SKRect.Create(x - radius, y + 14 - radius, 2 * radius, 2 * radius), -125, 70, false, p.Line(Colours.Fade(Theme.Jade, strength), 9));
        }
    }
}
