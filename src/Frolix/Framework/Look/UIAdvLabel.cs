using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A text on layers of itself: coloured copies set off to a side, and soft glows. They lie in the order of the list,
/// the text on top. All lengths grow with the letters.
/// </summary>
public sealed class UIAdvLabel : Label
{
    /// <summary>One layer. Lengths are hundredths of the letters' size.</summary>
    public sealed class EffectEntry
    {
        public SKColor color;

        /// <summary>Where the layer lies from the text, y up. Other than (0, 0), it shows a sharp copy there.</summary>
        public Vector2 transform;

        /// <summary>How many samples of <see cref="gaussian_len"/> a glow reaches to each side; 0 for none.</summary>
        public int gaussian;
        public float gaussian_len;
        public float gaussian_str = 1;

        /// <summary>The glow's softness, in samples; 0 for none.</summary>
        public float gaussian_weight;

        /// <summary>Standard deviation of the glow, in hundredths.</summary>
        internal float Softness
        {
            get
            {
                if (gaussian <= 0 || gaussian_len <= 0 || gaussian_weight <= 0)
                    return 0;
                // A bell that is cut off after its last sample spreads less than its weight says.
                double sum = 0, spread = 0;
                for (var i = -gaussian; i <= gaussian; i++)
                {
                    var sampleWeight = Math.Exp(-i * i / (2.0 * gaussian_weight * gaussian_weight));
                    sum += sampleWeight;
                    spread += sampleWeight * i * i;
                }
                return (float)Math.Sqrt(spread / sum) * gaussian_len;
            }
        }

        internal float Reach => Math.Max(MathF.Abs(transform.X), MathF.Abs(transform.Y)) + 3 * Softness;
    }

    public UIAdvLabel()
    {
    }

    public UIAdvLabel(string key) : base(key)
    {
    }

    public IReadOnlyList<EffectEntry> effectList { get; init; } = [];

    /// <summary>
    /// For what everybody has waited for: the game's light shines behind it,
    /// and letters on their own shade can be read from afar.
    /// </summary>
    public static IReadOnlyList<EffectEntry> WinnerEffects(Hue hue) =>
    [
        new() { color = hue.Bright, gaussian = 3, gaussian_len = 16, gaussian_weight = 2, gaussian_str = 1.5f },
        new() { color = hue.Deep, gaussian = 3, gaussian_len = 5, gaussian_weight = 2, gaussian_str = 2 },
        new() { color = hue.Deep, transform = new(4, -6) },
    ];

    float Reach => MathF.Ceiling(effectList.Select(e => e.Reach).DefaultIfEmpty().Max() * FontSize / 100);

    protected override void ArrangeChildren()
    {
        Bleed = Reach;
        base.ArrangeChildren();
    }

    protected override void DrawLine(Painter painter, TextRun line, float x, float middle, float size)
    {
        foreach (var effect in effectList)
        {
            var offset = effect.transform * size / 100;
            if (offset != Vector2.Zero)
                painter.Text(line, x + offset.X, middle - offset.Y, size, effect.color, Align);
            if (effect.Softness > 0)
                DrawGlow(painter, line, x + offset.X, middle - offset.Y, size, effect);
        }
        base.DrawLine(painter, line, x, middle, size);
    }

    /// <summary>Blurring is slow, so it is done once for a text, and in a small picture: what is so soft can be stretched.</summary>
    void DrawGlow(Painter painter, TextRun line, float x, float middle, float size, EffectEntry effect)
    {
        var softness = effect.Softness * size / 100;
        var pixelSize = Math.Max(1, softness / 3);
        var margin = MathF.Ceiling(3 * softness);
        var width = MathF.Ceiling(line.Width) + 2 * margin;
        var height = MathF.Ceiling(1.4f * size) + 2 * margin;
        var left = Align switch { TextAlign.Left => x, TextAlign.Right => x - line.Width, _ => x - line.Width / 2 };

        var canvas = painter.Canvas;
        var count = canvas.Save();
        canvas.Translate(left - margin, middle - height / 2);
        canvas.Scale(pixelSize);
        var name = $"glow {Text} {middle} {line.Width} {size} {Heavy} {effect.color} {softness} {effect.gaussian_str}";
        painter.DrawCached(name, width / pixelSize, height / pixelSize, p =>
        {
            p.Canvas.Scale(1 / pixelSize);
            using var blur = SKImageFilter.CreateBlur(softness, softness);
            using var strength = SKColorFilter.CreateColorMatrix(
            [
                1, 0, 0, 0, 0,
                0, 1, 0, 0, 0,
                0, 0, 1, 0, 0,
                0, 0, 0, effect.gaussian_str, 0,
            ]);
            using var glow = SKImageFilter.CreateColorFilter(strength, blur);
            using var layer = new SKPaint { ImageFilter = glow };
            p.Canvas.SaveLayer(layer);
            p.Text(line, margin, height / 2, size, effect.color);
            p.Canvas.Restore();
        }, gliding: pixelSize > 1);
        canvas.RestoreToCount(count);
    }
}
