using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A text with effects below it: shifted copies in other colours, and soft glows.
/// Later effects are above earlier ones. All lengths scale with the font size.
/// </summary>
public sealed class UIAdvLabel : Label
{
    /// <summary>One effect. Lengths are hundredths of the font size.</summary>
    public sealed class EffectEntry
    {
        public SKColor color;

        /// <summary>The offset from the text, y up. Any other value than (0, 0) adds a sharp copy with this offset.</summary>
        public Vector2 transform;

        /// <summary>
        /// How many samples the glow reaches to each side. They are <see cref="gaussian_len"/> apart. 0 for no glow.
        /// </summary>
        public int gaussian;
        public float gaussian_len;
        public float gaussian_str = 1;

        /// <summary>The softness of the glow, in samples. 0 for no glow.</summary>
        public float gaussian_weight;

        /// <summary>The standard deviation of the glow, in hundredths of the font size.</summary>
        internal float Softness
        {
            get
            {
                if (gaussian <= 0 || gaussian_len <= 0 || gaussian_weight <= 0)
                    return 0;
                // The glow is cut off after the last sample, so its deviation is smaller than its weight.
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
    /// Effects for a winner or result: a glow in the game's colour,
    /// and a dark shade that keeps the letters readable from afar.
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

    /// <summary>
    /// Blurring is slow, so the glow is cached.
    /// It is also painted in a smaller size, because a soft image can be enlarged.
    /// </summary>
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
