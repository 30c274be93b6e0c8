using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>
/// A game in the chooser: a small stall with an awning, a window in which something lives,
/// the game's name and a line about it.
/// </summary>
sealed class GameStall : Pressable, IHued
{
    const float RoofHeight = 58, Below = 192;

    readonly Panel window;
    readonly Roof roof;
    readonly Label name, about;

    /// <param name="game">The game's id in <see cref="Theme.Games"/>.</param>
    /// <param name="key">Key of its name. With "_desc" behind it, that of the line below.</param>
    /// <param name="picture">Hangs in the part of the window that the roof leaves open.</param>
    public GameStall(string game, string key, Widget picture)
    {
        Hue = Theme.Game(game);
        Add(window = new Panel { Clips = true, Children = [picture] });
        Add(roof = new Roof(Hue));
        Add(name = new Label(key) { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left });
        Add(about = new Label(key + "_desc")
        {
            FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left, Lines = 2,
            Anchor = Anchor.FillMiddle,
        });
    }

    public Hue Hue { get; }

    float Sill => Size.Y - Below;

    float Sunk => 6 * Pressing - 5 * Pointing * (1 - Pressing);

    protected override void FaceMoved()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -Sunk);
    }

    protected override void ArrangeChildren()
    {
        const float open = RoofHeight - 16;
        var left = 28 - Size.X / 2;
        var top = Size.Y / 2;
        var width = Size.X - 50;
        PlaceChild(window, new Vector2(0, top - (Sill + open) / 2), new Vector2(Size.X, Sill - open));
        PlaceChild(roof, new Vector2(0, top - RoofHeight / 2), new Vector2(Size.X, RoofHeight));
        PlaceChild(name, new Vector2(left + width / 2, top - Sill - 62), new Vector2(width, name.FontSize * TextLayout.LineHeight));

        width = Size.X - 44;
        var height = Math.Min(MeasureChild(about, width).Y, Below - 110);
        PlaceChild(about, new Vector2(left + width / 2, top - Sill - 92 - height / 2), new Vector2(width, height));
    }

    protected override void Draw(Painter p)
    {
        var sunk = Sunk;
        var radius = Theme.PanelRadius;
        p.Ledge(Size.X, Size.Y, radius, Theme.PanelLedgeHeight, Theme.PanelLedge);
        p.Canvas.Translate(0, sunk);
        var size = Size;
        var sill = Sill;
        p.Still($"stall {Hue.Id}", size.X, size.Y, inner => Paint(inner, Hue, size, sill));
        p.Canvas.Translate(0, -sunk);
        DrawFocus(p, radius);
    }

    static void Paint(Painter p, Hue hue, Vector2 size, float sill)
    {
        p.ClipRound(SKRect.Create(size.X, size.Y), Theme.PanelRadius);
        p.Box(0, 0, size.X, size.Y, 0, Theme.Paper);
        p.Box(0, 0, size.X, sill, 0, hue.Field);
        using (var light = new SKPaint { IsDither = true })
        {
            light.Shader = SKShader.CreateRadialGradient(
                new SKPoint(size.X / 2, sill * .55f), size.X * .62f,
                [Colours.Fade(hue.Bright, .75f), hue.Bright.WithAlpha(0)], SKShaderTileMode.Clamp);
            p.Canvas.DrawRect(0, 0, size.X, sill, light);
        }
        p.Box(0, sill - 2, size.X, 10, 0, hue.Deep);
    }

    /// <summary>The awning, over what moves in the window.</summary>
    public sealed class Roof : Widget
    {
        readonly Hue hue;

        public Roof(Hue hue)
        {
            this.hue = hue;
            Height = RoofHeight;
            Bleed = new Edges(0, 0, 0, Awning.Shadow);
        }

        protected override void Draw(Painter p) => p.Still($"roof {hue.Id}", Size.X, Size.Y + Awning.Shadow, inner =>
        {
            inner.ClipRound(SKRect.Create(Size.X, 2 * Size.Y), Theme.PanelRadius);
            // An odd number of about the same width on narrow and wide stalls.
            Awning.Paint(inner, 0, -2, Size.X, Size.Y, (int)(Size.X / RoofHeight) | 1, hue.Bright);
        });
    }
}
