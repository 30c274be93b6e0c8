using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Services;
using Frolix.Tools;
using SkiaSharp;

namespace Frolix.Tests.Framework;

public class FrameworkWidgetsTests
{
    [Fact]
    public void A_picker_is_turned_by_tap_wheel_keys_and_hand_and_rests_on_whole_steps()
    {
        using var stage = new EmptyStage();
        var picker = new ScrollSteps { Width = 200 };
        var changes = new List<int>();
        var settled = 0;
        picker.Init(["a", "b", "c", "d", "e", "f"], 2);
        picker.onChange = () => changes.Add(picker.current());
        picker.Settled = () => settled++;
        stage.Show(picker);
        Assert.Equal("b", picker.currentValue());

        stage.Stage.Tap(new Vector2(0, -picker.per_item));
        stage.Stage.Run(1);
        Assert.Equal((3, 1), (picker.current(), settled));

        picker.ScrollTo(6);
        stage.Stage.Run(1);
        Assert.Equal([3, 4, 5, 6], changes);
        Assert.Equal(1, settled);

        // A touchpad reports a notch of the wheel in many small steps.
        for (var part = 0; part < 10; part++)
            stage.Stage.Platform.Input.Wheel(Vector2.Zero, new Vector2(0, .1f));
        stage.Stage.Run(1);
        Assert.Equal(5, picker.current());

        // After a quick flick down, the wheel turns further than the pointer moved, but not beyond the first text.
        stage.Stage.Drag(new Vector2(0, 90), new Vector2(0, -90), seconds: .08);
        stage.Stage.Run(2);
        Assert.Equal((1, 3), (picker.current(), settled));
        stage.Stage.Drag(new Vector2(0, 0), new Vector2(0, -3000));
        Assert.Equal(1, picker.current());

        // The pointer is still below the middle, but a tap with the Enter key ignores its position.
        stage.Stage.Press(Key.Tab);
        stage.Stage.Press(Key.Enter);
        stage.Stage.Run(1);
        Assert.Equal(1, picker.current());

        // When the wheel is hidden, it jumps to its target.
        stage.Stage.Tap(new Vector2(0, -picker.per_item));
        picker.Active = false;
        Assert.Equal("b", picker.currentValue());
        picker.Init([], 3);
        Assert.Equal((0, ""), (picker.current(), picker.currentValue()));
    }

    [Fact]
    public void Guide_pages_change_automatically_and_by_swipes()
    {
        using var stage = new EmptyStage();
        var guide = stage.Show(new AutoScrollGuide
        {
            Width = 1000, Height = 600,
            Pages = [new Widget(), new Widget(), new Widget()]
        });
        stage.Stage.Run(4.9);
        Assert.Equal(0, guide.page);
        stage.Stage.Run(10.2);
        Assert.Equal(0, guide.page);

        Swipe(-150, .1);
        Assert.Equal(1, guide.page);
        Swipe(-150, .1);
        Swipe(-150, .1);
        Assert.Equal(2, guide.page);
        Swipe(150, 1);
        Assert.Equal(2, guide.page);
        Swipe(600, 1);
        Assert.Equal(1, guide.page);
        stage.Stage.Tap(guide.Tree().OfType<ScreenButton>().First());
        Assert.Equal(0, guide.page);

        stage.Show(new AutoScrollGuide { Width = 100, Height = 100 }).Reset();
        stage.Stage.Run(6);

        void Swipe(float by, double seconds)
        {
            stage.Stage.Drag(new Vector2(-by / 2, 50), new Vector2(by / 2, 50), seconds);
            stage.Stage.Run(1);
        }
    }

    [Fact]
    public void A_row_gives_its_buttons_one_width_and_shrinks_as_a_whole()
    {
        using var stage = new EmptyStage();
        var row = stage.Show(new BtnLayout
        {
            minWidth = 200, maxWidth = 200, minSpacing = 10,
            Children =
            [
                new SoftButton { Text = "1" },
                new SoftButton { Text = "2" },
                new SoftButton { Text = "a longer text than fits here" },
            ],
        });
        Assert.Equal((620, 1), (row.Size.X, row.Zoom));
        Assert.Equal([-210, 0, 210], row.Children.Select(c => c.Position.X));

        var letters = row.Children.Select(c => ((SoftButton)c).Label).ToArray();
        var shrunk = letters[2].FontSize;
        var full = ((SoftButton)row.Children[2]).FontSize;
        Assert.True(shrunk < full);
        Assert.All(letters, label => Assert.Equal(shrunk, label.FontSize));
        ((SoftButton)row.Children[2]).Text = "3";
        row.Refresh();
        Assert.All(letters, label => Assert.Equal(full, label.FontSize));

        row.maxDist = 310;
        row.Children[0].Active = false;
        row.Refresh();
        Assert.Equal((310, 310 / 410f), (row.Size.X, row.Zoom));
        row.Children[0].Active = true;
        row.Refresh();
        Assert.Equal((310, .5f), (row.Size.X, row.Zoom));
        Assert.Equal(-105, row.FromWorld(row.Children[0].WorldPosition).X * row.Zoom);
    }

    [Fact]
    public void Slices_run_clockwise_from_the_top()
    {
        using var stage = new EmptyStage();
        var pizza = stage.Show(new UIPizza
        {
            Width = 100, Height = 100,
            l_slices =
            [
                new() { to = .25f, color = SKColors.Red },
                new() { from = .25f, to = .25f },
                new() { from = .25f, to = 1, color = SKColors.Blue },
            ],
        });
        using var picture = SKBitmap.FromImage(SceneRenderer.CreatePicture(pizza, 1));
        Assert.Equal(
            [SKColors.Red, SKColors.Blue, SKColors.Blue, SKColors.Blue],
            new[] { (70, 30), (70, 70), (30, 70), (30, 30) }.Select(p => picture.GetPixel(p.Item1, p.Item2)));
        Assert.Equal(0, picture.GetPixel(2, 2).Alpha);
    }

    [Fact]
    public void Text_effects_add_a_shifted_copy_or_a_soft_glow()
    {
        using var stage = new EmptyStage();
        Assert.Equal(Inked(), Inked(new UIAdvLabel.EffectEntry { color = SKColors.Red, gaussian = 2, gaussian_len = 4 }));
        Assert.Empty(Inked(new UIAdvLabel.EffectEntry { color = SKColors.Red, gaussian = 2, gaussian_len = 4 }, red: true));
        Assert.NotEmpty(Inked(
            new UIAdvLabel.EffectEntry { color = SKColors.Red, gaussian = 2, gaussian_len = 4, gaussian_weight = 1 }, red: true));

        var copy = Inked(new UIAdvLabel.EffectEntry { color = SKColors.Red, transform = new(200, 20) }, red: true);
        Assert.Equal(Inked().Average(p => p.X) + 100, copy.Average(p => p.X), 1f);
        Assert.Equal(Inked().Average(p => p.Y) - 10, copy.Average(p => p.Y), 1f);

        // The opaque pixels, white or red.
        List<Vector2> Inked(UIAdvLabel.EffectEntry? effect = null, bool red = false)
        {
            var label = stage.Show(new UIAdvLabel
            {
                Text = "I", FontSize = 50, Width = 300, Align = TextAlign.Left,
                effectList = effect == null ? [] : [effect],
            });
            using var picture = SKBitmap.FromImage(SceneRenderer.CreatePicture(label, 1));
            return
            [
                .. from y in Enumerable.Range(0, picture.Height)
                   from x in Enumerable.Range(0, picture.Width)
                   let c = picture.GetPixel(x, y)
                   where c.Alpha > 40 && (c.Green < 128) == red
                   select new Vector2(x, y),
            ];
        }
    }

    [Fact]
    public void A_drawing_lifts_its_pen_between_strokes()
    {
        var far = 10 + 10 * MathF.Sqrt(2);
        var drawing = new LineDrawing([new(0, 0), new(10, 0), new(far, 0), new(far + 5, 0)], 10, SKRect.Create(0, 0, 100, 100));
        Assert.Equal([0, 1, 2, 2, 3], drawing.Frames.Select(f => f.fill));
        Assert.Equal(10, drawing.Frames[2].position.X);
        Assert.Equal(10 + (far - 10) / 2, drawing.Frames[3].position.X, 4);
        foreach (var name in DrawingAnimationSet.Names)
            Assert.InRange(new LineDrawing(name).Frames.Count, 200, 2000);
    }

    [Fact]
    public void A_photo_frame_rotates_to_right_angles_and_can_be_restored()
    {
        using var stage = new EmptyStage();
        using var wide = SKSurface.Create(new SKImageInfo(400, 100));
        wide.Canvas.Clear(SKColors.Red);
        wide.Canvas.DrawRect(0, 0, 200, 100, new SKPaint { Color = SKColors.Blue });
        using var picture = wide.Snapshot();
        var frame = stage.Show(new IGFrame(picture, new(300, 200)));
        Assert.Equal(new IGFrame.Framing(new(200, 50), 2, 0), frame.CurrentFraming);

        // Turning goes to the next multiple of 90° in that direction.
        foreach (var (from, left, right) in new[]
        {
            (0f, 270f, 90f), (30, 0, 90), (90, 0, 180), (100, 90, 180), (270, 180, 0), (300, 270, 0)
        })
        {
            Assert.Equal(left, Turned(from, frame.TurnLeft), .01f);
            Assert.Equal(right, Turned(from, frame.TurnRight), .01f);
        }

        stage.Stage.Drag(Vector2.Zero, new Vector2(-1000, 0));
        frame.Reset();
        stage.Stage.Drag(Vector2.Zero, new Vector2(-1000, 0));
        using (var cut = SKBitmap.FromImage(frame.Crop(30)))
            Assert.Equal((20, SKColors.Red), (cut.Height, cut.GetPixel(1, 10)));

        var kept = frame.CurrentFraming;
        frame.Reset();
        frame.CurrentFraming = kept;
        Assert.True(Vector2.Distance(kept.Middle, frame.CurrentFraming.Middle) < .1f);

        // If a corner would be empty, the picture is moved to fill it.
        frame.CurrentFraming = new(new(-500, 0), .1f, 45);
        using var full = SKBitmap.FromImage(frame.Crop(30));
        Assert.All(
            [full.GetPixel(0, 0), full.GetPixel(29, 0), full.GetPixel(0, 19), full.GetPixel(29, 19)],
            corner => Assert.Equal(255, corner.Alpha));

        // Transparent areas become white.
        wide.Canvas.Clear(SKColors.Transparent);
        using var clear = wide.Snapshot();
        using var paper = SKBitmap.FromImage(new IGFrame(clear, new(300, 200)).Crop(30));
        Assert.Equal(SKColors.White, paper.GetPixel(15, 10));

        float Turned(float from, Action turn)
        {
            frame.CurrentFraming = frame.CurrentFraming with { Angle = from };
            turn();
            return MathF.Round(frame.CurrentFraming.Angle, 2) % 360;
        }
    }

    [Fact]
    public void Particles_start_after_the_delay_and_end_after_StopEmission()
    {
        using var stage = new EmptyStage();
        var confetti = stage.Show(new Confetti { Loops = true });
        var tween = Tween.Particles(confetti, delay: 1);
        JUtils.ResetAndPlay(tween, true);
        stage.Stage.Run(.9);
        Assert.False(Flies());
        stage.Stage.Run(3);
        Assert.True(Flies());

        tween._StopEmission();
        stage.Stage.Run(1.4);
        Assert.True(Flies());
        stage.Stage.Run(.4);
        Assert.False(Flies());

        bool Flies()
        {
            using var picture = SKBitmap.FromImage(SceneRenderer.CreatePicture(confetti, .2f));
            return picture.Pixels.Any(pixel => pixel.Alpha > 0);
        }
    }
}
