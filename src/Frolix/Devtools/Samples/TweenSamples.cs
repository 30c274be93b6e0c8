using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Devtools.Samples;

/// <summary>Tweens for more than fading and moving. Each is on a tile that repeats it after a tap.</summary>
static class TweenSamples
{
    static readonly Vector2 ToyArea = new(640, 240);

    public static IEnumerable<Sample> All => [new("Widgets/tweens", Open)];

    static void Open()
    {
        (string Name, Widget Toy, Action Play)[] toys = [Toss(), Orbit(), Tiles(), Crowd(), List(), Together(), Paper(), Count(), Draws()];
        Platform.Current.Scene.Root.Add(new StagePanel(Theme.Game("cheers"))
        {
            Top = new TopBar { Text = "Tweens" },
            Content = [new UITable { Columns = 3, Gap = 24, Children = [.. toys.Select(toy => Tile(toy.Name, toy.Toy, toy.Play))] }],
        });
        foreach (var toy in toys)
            toy.Play();
    }

    static PaperPanel Tile(string name, Widget toy, Action play)
    {
        var colours = new UIButtonColors();
        colours.SetCallback(play);
        return new PaperPanel
        {
            Width = ToyArea.X, Height = ToyArea.Y + 80, Padding = default, Components = [colours],
            Children =
            [
                new Label { Text = name, Anchor = Anchor.Bottom, Y = 24, FontSize = Theme.Small, Colour = Theme.Ink2 },
                toy,
            ],
        };
    }

    static Panel Box(params Widget[] toys) =>
        new() { Anchor = Anchor.FillTop, Height = ToyArea.Y, Clips = true, Children = [.. toys] };

    static Badge Coin(float x = 0) => new(64) { X = x, Icon = "star" };

    /// <summary>Each throw is different.</summary>
    static (string, Widget, Action) Toss()
    {
        var coin = Coin(-170);
        var toss = new TweenPositionVariant
        {
            Enabled = false,
            from = new(-170, -40), to = new(170, -40), var_y = new(60, 130),
            duration = 1, animationCurve = Ease.Linear,
        };
        coin.Add(toss);
        return ("TweenPositionVariant", Box(coin), () => JUtils.ResetAndPlay(toss, true));
    }

    static (string, Widget, Action) Orbit()
    {
        var coin = Coin();
        var left = new Badge(40) { X = -170 };
        var right = new Badge(40) { X = 170 };
        var away = false;
        return ("TweenTransformVariant", Box(left, right, coin), Go);

        void Go()
        {
            away = !away;
            var (from, to) = away ? (left, right) : (right, left);
            TweenTransformVariant.Begin(coin, .8f, from, to).variant_right = 90;
        }
    }

    static (string, Widget, Action) Tiles()
    {
        using var surface = SKSurface.Create(new SKImageInfo(240, 120));
        surface.Canvas.Clear(Theme.Sky);
        using (var ink = new SKPaint { Color = Theme.White, IsAntialias = true })
            for (var i = 0; i < 6; i++)
                surface.Canvas.DrawCircle(20 + 40 * i, 30 + i % 2 * 60, 12, ink);

        var picture = new Texture { Image = surface.Snapshot(), Width = 380, Height = 190, Radius = 20 };
        var scroll = picture.Add(new TweenUV { Enabled = false, to = new(1, 1), duration = 1.5f });
        return ("TweenUV", Box(picture), () => JUtils.ResetAndPlay(scroll, true));
    }

    static (string, Widget, Action) Crowd()
    {
        var grid = new UIGrid { Columns = 4, CellSize = new(40), Children = [.. Enumerable.Range(0, 8).Select(i => new Peg(i, 56))] };
        var spread = grid.Add(new TweenGridDimension
        {
            Enabled = false,
            from = new(20), to = new(96),
            duration = .6f, animationCurve = Ease.Pop,
        });
        return ("TweenGridDimension", Box(grid), () => JUtils.ResetAndPlay(spread, true));
    }

    /// <summary>A row appears between two others.</summary>
    static (string, Widget, Action) List()
    {
        SKColor[] colours = [Theme.Jade, Theme.Yolk, Theme.Sky];
        Box[] rows = [.. colours.Select(colour => new Box { Width = 380, Height = 56, Radius = 16, Colour = colour })];
        var open = Tween.Scale(rows[1], new(1, 0), Vector2.One, .6f);
        open.updateTable = true;
        var table = new UITable { Columns = 1, Gap = 12, Children = rows };
        return ("TweenScale.updateTable", Box(table), () => JUtils.ResetAndPlay(open, true));
    }

    /// <summary>Moves a whole group forward and back, as one animation.</summary>
    static (string, Widget, Action) Together()
    {
        Badge[] coins = [Coin(-110), Coin(), Coin(110)];
        var box = Box(coins);
        box.Tweens["jump"] = [.. coins.Select((coin, i) => (UITweener)Tween.Shift(coin, default, new Vector2(0, 60), .2f, i * .1f))];
        var animation = box.Add(new TweenAnimation { Enabled = false, name = "jump", duration = 1, animationCurve = Ease.Swell });
        return ("TweenAnimation", box, () => JUtils.ResetAndPlay(animation, true));
    }

    static (string, Widget, Action) Paper()
    {
        var confetti = new Confetti { Loops = true };
        var shower = Tween.Particles(confetti);
        return ("TweenParticles", Box(confetti), Go);

        void Go()
        {
            JUtils.ResetAndPlay(shower, true);
            _ = new Sequence(shower).Wait(1).Call(shower._StopEmission);
        }
    }

    static (string, Widget, Action) Count()
    {
        var label = new Label { FontSize = Theme.Mega, Heavy = true, Colour = Theme.Ink };
        var count = Tween.Count(label, 0, 352, 1.5f);
        label.Tweens["count"] = [count];
        return ("TweenLabel", Box(label), () => label.Tweens.Play("count"));
    }

    static (string, Widget, Action) Draws()
    {
        var label = new Label { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink };
        var dice = new Range_Int(1, 6);
        var point = new Range_Vector3(new(-1), new(1));
        return ("Range_Int, Range_Vector3", Box(label), Go);

        void Go()
        {
            var drawn = point.Randomize();
            label.Text = $"{dice.Randomize()}   ({ArrayUtil.ToString([drawn.X, drawn.Y, drawn.Z], ":F1")})";
        }
    }
}
