using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>The front of a stall: an awning, a window with a picture, the game's name and a short description.</summary>
sealed class GameStall : Pressable, IHued
{
    const float RoofHeight = 58, TextHeight = 192;

    readonly Panel window;
    readonly Roof roof;
    readonly Label name, description;

    /// <param name="game">The game's id in <see cref="Theme.Games"/>.</param>
    /// <param name="key">The text key of the name. With "_desc" at the end, it is the key of the description.</param>
    /// <param name="picture">The picture in the window, below the awning.</param>
    public GameStall(string game, string key, Widget picture)
    {
        Hue = Theme.Game(game);
        Add(window = new Panel { Clips = true, Children = [picture] });
        Add(roof = new Roof(Hue));
        Add(name = new Label(key) { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left });
        Add(description = new Label(key + "_desc")
        {
            FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left, MaxLines = 2,
            Anchor = Anchor.FillMiddle,
        });
    }

    public Hue Hue { get; }

    float WindowBottom => Size.Y - TextHeight;

    float PressDepth => 6 * PressProgress - 5 * HoverProgress * (1 - PressProgress);

    protected override void OnAppearanceChanged()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -PressDepth);
    }

    protected override void ArrangeChildren()
    {
        const float open = RoofHeight - 16;
        var left = 28 - Size.X / 2;
        var top = Size.Y / 2;
        var width = Size.X - 50;
        PlaceChild(window, new Vector2(0, top - (WindowBottom + open) / 2), new Vector2(Size.X, WindowBottom - open));
        PlaceChild(roof, new Vector2(0, top - RoofHeight / 2), new Vector2(Size.X, RoofHeight));
        PlaceChild(name, new Vector2(left + width / 2, top - WindowBottom - 62), new Vector2(width, name.FontSize * TextLayout.LineHeight));

        width = Size.X - 44;
        var height = Math.Min(MeasureChild(description, width).Y, TextHeight - 110);
        PlaceChild(description, new Vector2(left + width / 2, top - WindowBottom - 92 - height / 2), new Vector2(width, height));
    }

    protected override void Draw(Painter p)
    {
        var pressDepth = PressDepth;
        var radius = Theme.PanelRadius;
        p.Ledge(Size.X, Size.Y, radius, Theme.PanelLedgeHeight, Theme.PanelLedgeColour);
        p.Canvas.Translate(0, pressDepth);
        var size = Size;
        var windowBottom = WindowBottom;
        p.DrawCached($"stall {Hue.Id}", size.X, size.Y, inner => Paint(inner, Hue, size, windowBottom));
        p.Canvas.Translate(0, -pressDepth);
        DrawFocus(p, radius);
    }

    static void Paint(Painter p, Hue hue, Vector2 size, float windowBottom)
    {
        p.ClipRound(SKRect.Create(size.X, size.Y), Theme.PanelRadius);
        p.Box(0, 0, size.X, size.Y, 0, Theme.Paper);
        p.Box(0, 0, size.X, windowBottom, 0, hue.Field);
        using (var light = new SKPaint { IsDither = true })
        {
            light.Shader = SKShader.CreateRadialGradient(
                new SKPoint(size.X / 2, windowBottom * .55f), size.X * .62f,
                [Colours.Fade(hue.Bright, .75f), hue.Bright.WithAlpha(0)], SKShaderTileMode.Clamp);
            p.Canvas.DrawRect(0, 0, size.X, windowBottom, light);
        }
        p.Box(0, windowBottom - 2, size.X, 10, 0, hue.Deep);
    }

    /// <summary>The awning, in front of the picture.</summary>
    public sealed class Roof : Widget
    {
        readonly Hue hue;

        public Roof(Hue hue)
        {
            this.hue = hue;
            Height = RoofHeight;
            Bleed = new Edges(0, 0, 0, Awning.ShadowHeight);
        }

        protected override void Draw(Painter p) => p.DrawCached($"roof {hue.Id}", Size.X, Size.Y + Awning.ShadowHeight, inner =>
        {
            inner.ClipRound(SKRect.Create(Size.X, 2 * Size.Y), Theme.PanelRadius);
            // An odd number of stripes, which are about equally wide on narrow and wide stalls.
            Awning.Paint(inner, 0, -2, Size.X, Size.Y, (int)(Size.X / RoofHeight) | 1, hue.Bright);
        });
    }
}
