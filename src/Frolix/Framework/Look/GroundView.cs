using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A screen's ground: its colour, a floor of hexagonal tiles and one soft light behind what matters most. Painted once a size.</summary>
public sealed class GroundView : Widget
{
    /// <summary>Distance from a tile's middle to its corners, and the joint round it.</summary>
    const float TileRadius = 30, Joint = 2.5f;

    static readonly SKColor HubGlow = Colours.Rgb(0x2FA79F);

    Vector2? glow;

    public GroundView() => Anchor = Anchor.Fill;

    /// <summary>The light's middle, from the top middle of the screen and y down; null for none.</summary>
    public Vector2? Glow
    {
        get => glow;
        set => Show(ref glow, value);
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        p.Still($"ground {hue.Id} {hue.Field} {glow}", Size.X, Size.Y, inner => Paint(inner, hue));
    }

    void Paint(Painter p, Hue hue)
    {
        p.Box(0, 0, Size.X, Size.Y, 0, hue.Field);
        PaintTiles(p);
        if (glow is not { } at)
            return;
        var isHub = hue.Id == Theme.Hub.Id;
        var light = isHub ? HubGlow : hue.Bright;
        using var shader = SKShader.CreateRadialGradient(new SKPoint(Size.X / 2 + at.X, at.Y), 900, [Colours.Fade(light, isHub ? .62f : .40f), light.WithAlpha(0)], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsDither = true };
        p.Canvas.DrawRect(0, 0, Size.X, Size.Y, paint);
    }

    void PaintTiles(Painter p)
    {
        // The pattern repeats after 7 × 6 tiles; in each, seven make a flower with a dark heart.
        const int across = 7, down = 6;
        var width = TileRadius * MathF.Sqrt(3);
        const float height = TileRadius * 1.5f;
        using var plain = new SKPathBuilder();
        using var petals = new SKPathBuilder();
        for (var y = -1; y * height < Size.Y; y++)
            for (var x = -1; x * width < Size.X; x++)
            {
                int column = (x + across) % across, row = (y + down) % down;
                var isHeart = (column, row) == (2, 2);
                if (isHeart)
                    continue;
                var isPetal = (column, row) is (2 or 3, 1) or (1 or 3, 2) or (2 or 3, 3);
                Tile(isPetal ? petals : plain, x * width + (row % 2 == 1 ? width : width / 2), y * height + TileRadius);
            }
        Fill(plain, .03f);
        Fill(petals, .085f);

        void Fill(SKPathBuilder tiles, float strength)
        {
            using var path = tiles.Detach();
            p.Path(path, Colours.Fade(Theme.White, strength));
        }
    }

    static void Tile(SKPathBuilder path, float x, float y)
    {
        for (var i = 0; i < 6; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.PI / 6 + i * MathF.PI / 3);
            var corner = new SKPoint(x + cos * (TileRadius - Joint), y + sin * (TileRadius - Joint));
            if (i == 0)
                path.MoveTo(corner);
            else
                path.LineTo(corner);
        }
        path.Close();
    }
}
