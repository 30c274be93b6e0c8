/*
 * Fills the scene with many tiles or constant drawing so that the engine can be timed. Each sample
 * builds its tree once, and a small component then changes it in each step. The components reach
 * their target through Object, so Scrolling must sit on a ScrollView and Scribbling on a Surface,
 * or the cast fails.
 */
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Devtools.Samples;

/// <summary>Scenes for measuring the engine's speed.</summary>
static class EngineSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Engine/moving-tiles", () =>
        {
            var root = Platform.Current.Scene.Root;
            root.Add(new Box { Anchor = Anchor.Fill, Colour = Colours.Rgb(0x0E5C66) });
            for (var i = 0; i < 60; i++)
            {
                // Six rows of ten tiles, centred on 0. The integer division i / 10 gives the row,
                // so tile 23 is in column 3 of row 2, at X = -315 and Y = -95.
                root.Add(new Box
                {
                    Width = 180, Height = 150, Radius = 24, Ledge = 8, LedgeColour = SKColors.Black, Colour = SKColors.White,
                    X = (i % 10 - 4.5f) * 210, Y = (i / 10 - 2.5f) * 190,
                    Children = [new Label { Text = $"狼人 {i}", FontSize = 38, Heavy = true, Colour = SKColors.Black }],
                    Components = [new Swaying { Phase = i }],
                });
            }
        }),
        new("Engine/2000-tiles", () =>
        {
            var root = Platform.Current.Scene.Root;
            root.Add(new Box { Anchor = Anchor.Fill, Colour = Colours.Rgb(0x0E5C66) });
            root.Add(new ScrollView
            {
                Components = [new Scrolling()],
                Children =
                [
                    new UIGrid
                    {
                        Columns = 10, CellSize = new(200, 160), Anchor = Anchor.Top,
                        Children = [.. Enumerable.Range(1, 2000).Select(i => new Box
                        {
                            Width = 180, Height = 140, Radius = 24, Ledge = 8, LedgeColour = SKColors.Black, Colour = SKColors.White,
                            Children = [new Label { Text = $"狼人 {i}", FontSize = 38, Heavy = true, Colour = SKColors.Black }],
                        })],
                    },
                ],
            });
        }),
        new("Engine/drawing", () => Platform.Current.Scene.Root.Add(new Surface(3840, 2160, SKColors.White)
        {
            Anchor = Anchor.Fill,
            Components = [new Scribbling()],
        })),
    ];

    /// <summary>Draws like a mouse that reports eight moves in each frame.</summary>
    sealed class Scribbling : Component
    {
        const int Moves = 8;

        readonly SKPaint pen = new() { Color = SKColors.Black, StrokeWidth = 24, StrokeCap = SKStrokeCap.Round, IsAntialias = true };
        int moves;

        protected override void OnStep()
        {
            for (var i = 0; i < Moves; i++)
            {
                var from = PointOf(moves);
                moves++;
                var to = PointOf(moves);
                // The round pen reaches 12 beyond the line, so a margin of 24 on each side holds
                // its caps and soft edge.
                var area = SKRect.Union(SKRect.Create(from, SKSize.Empty), SKRect.Create(to, SKSize.Empty));
                area.Inflate(pen.StrokeWidth, pen.StrokeWidth);
                ((Surface)Object).Paint(area, canvas => canvas.DrawLine(from, to, pen));
            }
        }

        /// <summary>
        /// Stays within 420 to 3420 across and 280 to 1880 down, inside the 3840 by 2160 surface.
        /// </summary>
        static SKPoint PointOf(int move) => new(1920 + 1500 * MathF.Sin(move * .011f), 1080 + 800 * MathF.Sin(move * .017f));
    }

    sealed class Scrolling : Component
    {
        /// <summary>
        /// In C# the result of % keeps the sign of its left side, so the offset runs from 0 down
        /// towards -20000 and then jumps back: -4000 at time 10, 0 again at 50.
        /// </summary>
        protected override void OnStep() =>
            ((ScrollView)Object).ScrollTo(new System.Numerics.Vector2(0, -(float)Clocks.Time * 400 % 20000), animated: false);
    }

    sealed class Swaying : Component
    {
        /// <summary>
        /// Added to the sine's angle, in radians, so that tiles with different values are out of
        /// step.
        /// </summary>
        public float Phase { get; init; }

        protected override void OnStep() => Object.Shift = new(0, 10 * MathF.Sin((float)Clocks.Time * 3 + Phase));
    }
}
