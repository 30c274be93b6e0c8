using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tests;

public sealed class TweensTests : IApp, IDisposable
{
    readonly Stage stage;
    readonly Box box = new() { Width = 100, Height = 100 };

    public TweensTests() => stage = new Stage(this);

    void IApp.Start(StartOptions options) => Platform.Current.Scene.Root.Add(box);

    public void Dispose() => stage.Dispose();

    /// <summary>Advances the time in frames of this length. The total must be a multiple of it.</summary>
    void Run(double seconds, double frame = .05)
    {
        for (var i = 0; i < Math.Round(seconds / frame); i++)
        {
            stage.Clock.Advance(frame);
            stage.RunFrame();
        }
    }

    T Do<T>(Func<T> action)
    {
        using (stage.Platform.Enter())
            return action();
    }

    void Do(Action action) => Do(() =>
    {
        action();
        return 0;
    });

    [Fact]
    public void A_tweener_waits_runs_and_ends_exactly()
    {
        var fade = Tween.Fade(box, .2f, .8f, .5f, delay: .5f);
        int started = 0, finished = 0, once = 0;
        fade.AddOnStarted(() => started++);
        fade.AddOnFinished(() => finished++);
        fade.AddOnFinishedOneShot(() => once++);

        Run(.1);
        Do(fade.Play);
        Run(.45);
        Assert.Equal((1f, 0), (box.Alpha, started));
        Run(.3);
        Assert.InRange(box.Alpha, .45f, .6f);
        Run(.4);
        Assert.Equal((.8f, 1, 1, 1, false), (box.Alpha, started, finished, once, fade.Enabled));

        Do(fade.PlayReverse);
        Run(1.2);
        Assert.Equal((.2f, 2, 2, 1), (box.Alpha, started, finished, once));
        Do(fade.ResetToBeginning);
        Assert.Equal(1, fade.tweenFactor);
    }

    [Fact]
    public void A_tweener_without_duration_shows_its_end_immediately()
    {
        var fade = Tween.Fade(box, .2f, .8f, 0);
        var finished = 0;
        fade.SetOnFinished(() => finished++);
        Do(fade.Play);
        Assert.Equal((.8f, 1), (box.Alpha, finished));
        Do(fade.PlayReverse);
        Assert.Equal((.2f, 2), (box.Alpha, finished));

        foreach (var style in Enum.GetValues<UITweener.Style>())
        {
            fade.style = style;
            Do(fade.Play);
            Run(.1);
            Assert.InRange(box.Alpha, .2f, .8f);
        }
    }

    [Fact]
    public void A_callback_can_remove_itself()
    {
        var fade = Tween.Fade(box, 0, 1, 0);
        var calls = "";

        void Once()
        {
            calls += "once ";
            fade.RemoveOnFinished(Once);
        }

        fade.AddOnFinished(Once);
        fade.AddOnFinished(() => calls += "always ");
        Do(fade.Play);
        Do(fade.Play);
        Assert.Equal("once always always ", calls);
    }

    [Fact]
    public void A_new_widget_moves_from_its_place_in_the_layout()
    {
        Box[] added =
        [
            new() { Anchor = Anchor.TopRight, Width = 10, Height = 10 },
            new() { Anchor = Anchor.TopRight, Width = 10, Height = 10 },
        ];
        Do(() =>
        {
            stage.Scene.Root.Add(added[0]);
            TweenPosition.Begin(added[0], 1, Vector2.Zero).Play();
            stage.Scene.Root.Add(added[1]);
            TweenTransform.Begin(added[1], 1, box).Play();
        });
        Run(.05);
        Assert.All(added, b => Assert.InRange(b.Position.Y, 550, 635));
    }

    [Fact]
    public void A_long_frame_before_the_start_does_not_count()
    {
        Run(1, frame: 1);
        var fade = Tween.Fade(box, 0, 1, .3f);
        Do(fade.Play);
        Assert.InRange(box.Alpha, 0, .2f);
    }

    [Fact]
    public void Loops_repeat_and_synchronized_loops_show_the_same_moment()
    {
        var loop = Tween.Fade(box, 0, 1, 1);
        loop.style = UITweener.Style.Loop;
        Do(loop.PlayReverse);
        for (var i = 0; i < 30; i++)
        {
            Run(.05);
            Assert.InRange(loop.tweenFactor, 0, 1);
        }
        Assert.True(loop.Enabled);

        loop.style = UITweener.Style.PingPong;
        Do(() => JUtils.ResetAndPlay(loop, true));
        Run(1.2);
        Assert.InRange(loop.tweenFactor, .7f, .85f);
        Assert.Equal(UITweener.Direction.Reverse, loop.direction);

        UITweener[] others = [Tween.Fade(box, 0, 1, .7f), Tween.Rotate(box, 0, 1, .7f)];
        foreach (var twn in others)
        {
            twn.style = UITweener.Style.SynchronizedLoop;
            Do(twn.Play);
            Run(.25);
        }
        Assert.Equal(others[0].tweenFactor, others[1].tweenFactor);
    }

    [Fact]
    public void The_newer_of_two_tweeners_takes_a_property_over()
    {
        var before = box.Components.Count;
        // The older tweener starts later and would end later.
        Do(() => Tween.Fade(box, 1, 0, .5f, delay: .2f).Play());
        Do(() => Tween.Pop(box, .5f, .4f).Play());
        Run(.1);
        Do(() => Tween.Fade(box, 0, .6f, .3f).Play());
        Run(1);
        Assert.Equal((.6f, 1f), (box.Alpha, box.Zoom));

        // During its delay, a tweener leaves the property to the previous one.
        Do(() => Tween.Fade(box, 0, 1, .3f).Play());
        Do(() => Tween.Fade(box, 1, .25f, .3f, delay: 1).Play());
        Run(.5);
        Assert.Equal(1, box.Alpha);
        Run(1);
        Assert.Equal((.25f, before), (box.Alpha, box.Components.Count));

        // Tweeners that are kept can be played again, alone or in a group. Newer ones take properties over from groups too.
        var fade = Tween.Fade(box, 0, 1, .2f);
        box.Tweens["out"] = [Tween.Fade(box, 1, 0, .6f), Tween.Rotate(box, 0, 90, .6f)];
        for (var i = 0; i < 2; i++)
        {
            Do(() => box.Tweens.Play("out"));
            Run(.1);
            Do(() => JUtils.ResetAndPlay(fade, true));
            Run(1);
            Assert.Equal((1f, 90f), (box.Alpha, box.Rotation));
        }

        // If only the scale is taken over, the position still moves to its target.
        var target = new Box { Anchor = Anchor.TopRight, Width = 10, Height = 10, Zoom = 2 };
        Do(() => stage.Scene.Root.Add(target));
        Do(() => TweenTransform.Begin(box, .5f, target).Play());
        Do(() => Tween.Scale(box, Vector2.One, new(3), .1f).Play());
        Run(1);
        Assert.Equal(3, box.Zoom);
        Assert.True(Vector2.Distance(target.WorldPosition, box.WorldPosition) < .1f);
    }

    [Fact]
    public void A_tweener_finishes_when_its_widget_is_switched_off()
    {
        var ended = 0;
        var fade = Tween.Fade(box, 0, .8f, .5f, delay: .2f);
        fade.AddOnFinished(() => ended++);
        var loop = Tween.Rotate(box, 0, 90, 1);
        loop.style = UITweener.Style.Loop;
        Do(() =>
        {
            fade.Play();
            loop.Play();
        });
        Run(.3);

        // Switching the widget off and on again immediately has no effect.
        Do(() => box.Active = false);
        Do(() => box.Active = true);
        Run(.05);
        Assert.Equal(0, ended);

        Do(() => box.Active = false);
        Run(.1);
        Assert.Equal((.8f, 1, false, true), (box.Alpha, ended, fade.Enabled, loop.Enabled));

        // A tweener that starts while the widget is off also jumps to its end.
        // If the widget is about to be shown, the tweener waits.
        Do(fade.PlayReverse);
        Run(.1);
        Assert.Equal((0f, 2), (box.Alpha, ended));

        Do(() => box.WillBeActive = true);
        Do(fade.Play);
        Run(1);
        Assert.Equal((0f, 2), (box.Alpha, ended));
        Do(() => box.Active = true);
        Run(1);
        Assert.Equal((.8f, 3), (box.Alpha, ended));
    }

    [Fact]
    public void The_tweener_of_a_group_that_ends_last_decides()
    {
        box.Tweens["notice"] = [Tween.Fade(box, 1, .25f, .3f, delay: 1), Tween.Fade(box, 0, 1, .3f)];
        Do(() => box.Tweens.Finish("notice"));
        Assert.Equal(.25f, box.Alpha);
        Do(() => box.Tweens.Finish("notice", false));
        Assert.Equal(0, box.Alpha);
        Do(() => box.Tweens.SetValue("notice", .5f));
        Assert.Equal(1, box.Alpha);

        var ended = 0;
        Do(() => box.Tweens.Play("notice", true, () => ended++));
        Run(1);
        Do(() => box.Tweens.Play("notice", true, () => ended += 10));
        Run(.4);
        Assert.Equal((0, 1f), (ended, box.Alpha));
        Run(1);
        Assert.Equal((10, .25f), (ended, box.Alpha));
        Do(() => box.Tweens.Play("no such group", true, () => ended++));
        Assert.Equal(11, ended);
    }

    [Fact]
    public void A_group_does_not_wait_for_ignored_tweeners()
    {
        var spin = Tween.Rotate(box, 0, 90, 2);
        spin.b_ignored = true;
        box.Tweens["spin"] = [spin, Tween.Fade(box, 0, 1, .4f, delay: .1f)];
        Assert.Equal(.5f, Do(() => box.Tweens.PlayAndDisable("spin")));
        Run(1);
        Assert.True(box.Active);
        Assert.InRange(box.Rotation, 50, 89);

        Do(() => box.Tweens.Stop("spin"));
        Do(() => box.Tweens.Get("spin")!.twns.Remove(spin));
        Do(() => box.Tweens.PlayAndDisable("spin"));
        Run(.7);
        Assert.False(box.Active);
        Assert.Equal(.5f, Do(() => box.Tweens.EnableAndPlay("spin")));
        Assert.True(box.Active);
    }

    /// <summary>
    /// The widget is shown again by playing the group or immediately.
    /// Then it is hidden again at the same point of the animation.
    /// </summary>
    [Theory]
    [InlineData(true), InlineData(false)]
    public void A_widget_that_is_shown_again_while_it_hides_stays(bool atOnce)
    {
        box.Tweens["both"] = [Tween.Fade(box, 0, 1, .2f)];
        Do(() => box.Tweens.PlayAndDisable("both", false));
        Run(.1);
        Do(() =>
        {
            if (atOnce)
                box.Tweens.Finish("both");
            else
                box.Tweens.EnableAndPlay("both");
        });
        Run(1);
        Assert.Equal((true, 1f), (box.Active, box.Alpha));

        Do(() => box.Tweens.PlayAndDisable("both", false));
        Run(.1);
        // If the animation is finished early, the widget is still switched off.
        if (atOnce)
            Do(() => box.Tweens.Finish("both", false));
        Run(1);
        Assert.False(box.Active);
    }

    [Fact]
    public void Children_come_in_one_by_one_and_hidden_ones_take_no_time()
    {
        var grid = new UIGrid
        {
            Columns = 1, CellSize = new(100, 100), Anchor = Anchor.Top,
            Children = [.. Enumerable.Range(0, 12).Select(_ => new Box { Anchor = Anchor.Fill })],
        };
        Do(() => stage.Scene.Root.Add(new Panel
        {
            Clips = true, Width = 400, Height = 500, Anchor = Anchor.Centre,
            Children = [grid]
        }));

        var started = new List<int>();
        var stagger = Tween.Stagger(grid, interval: .1f, seconds: .3f);
        stagger.f_lastStart = 10;
        stagger.OnItemStarted = started.Add;
        grid.Tweens["in"] = [stagger];

        Assert.Equal(.8f, Do(() => grid.Tweens.Play("in")), 3);
        Assert.Equal((0f, -40f), (grid.Children[4].Alpha, grid.Children[4].Shift.Y));
        Assert.Equal((1f, 0f), (grid.Children[5].Alpha, grid.Children[5].Shift.Y));
        Run(.25);
        Assert.Equal([0, 1, 2], started);
        Run(.7);
        Assert.Equal([0, 1, 2, 3, 4], started);
        Assert.All(grid.Children, c => Assert.Equal((1f, 0f), (c.Alpha, c.Shift.Y)));

        Do(Tween.Stagger(grid, interval: .1f, seconds: .3f).Play);
        Run(.1);
        Assert.Equal((0f, -40f), (grid.Children[4].Alpha, grid.Children[4].Shift.Y));
        Run(1);
        Assert.All(grid.Children, c => Assert.Equal((1f, 0f), (c.Alpha, c.Shift.Y)));

        // In long lists, the last child doesn't start later than f_lastStart.
        stagger.SetInclude(true, 0, 11);
        stagger.f_lastStart = .2f;
        Assert.InRange(Do(() => grid.Tweens.Play("in")), .5f, .52f);
        Do(grid.Clear);
        Assert.Equal(0, Do(() => grid.Tweens.Play("in")));
    }

    [Theory]
    [InlineData(0, 352, .5f, "320")]
    [InlineData(0, 352, .3f, "300")]
    [InlineData(0, 352, 1, "352")]
    [InlineData(352, 0, 1, "0")]
    [InlineData(10, -20, .5f, "-5")]
    [InlineData(4, 5, 0, "4")]
    public void A_label_counts_digit_by_digit(float from, float to, float factor, string shown)
    {
        var label = new Label();
        Do(() => stage.Scene.Root.Add(label));
        var count = Tween.Count(label, from, to);
        Do(() => JUtils.SetTween(count, factor));
        Assert.Equal(shown, label.Text);

        count.s_format = "x{0}";
        count.i_padding = 5;
        count.c_paddingChar = '0';
        Do(() => JUtils.SetTween(count, factor));
        Assert.Equal("x" + shown.PadLeft(5, '0'), label.Text);
    }

    [Fact]
    public void A_widget_that_flies_to_another_one_arrives_exactly()
    {
        var target = new Box { Anchor = Anchor.TopRight, Width = 10, Height = 10, Rotation = 350, Zoom = 2 };
        Do(() => stage.Scene.Root.Add(target));
        Do(() => TweenTransformVariant.Begin(box, .5f, box, target).variant_right = 100);
        Run(1);
        Assert.True(Vector2.Distance(target.WorldPosition, box.WorldPosition) < .1f);
        Assert.Equal((2f, -10f), (box.Zoom, MathF.Round(box.Rotation)));

        // The random offsets change the path, but not its ends.
        var toss = box.Add(new TweenPositionVariant { Enabled = false, to = new(300, 0), var_y = new(50, 90), duration = 1 });
        Do(() => JUtils.ResetAndPlay(toss, true));
        Run(.5);
        Assert.InRange(box.Position.Y, 40, 95);
        Run(1);
        Assert.True(Vector2.Distance(new(300, 0), box.Position) < .1f);

        // The random offsets also work if the tweener was never reset.
        var card = new Box { Anchor = Anchor.Centre, Width = 10, Height = 10 };
        Do(() => stage.Scene.Root.Add(card));
        Do(Tween.Toss(card, new(0, 1000)).Play);
        Run(.15);
        Assert.InRange(Math.Abs(card.Shift.X), 15, 260);
        Run(1);
        Assert.True(card.Shift.Length() < .1f);

        toss.to = toss.from;
        toss.var_right = new(5, 5);
        Do(() => JUtils.SetTween(toss, .5f));
        Assert.False(float.IsNaN(box.Position.X));
    }

    [Fact]
    public void A_list_makes_room_while_a_row_grows()
    {
        Box[] rows = [.. Enumerable.Range(0, 3).Select(_ => new Box { Width = 200, Height = 50 })];
        var table = new UITable { Columns = 1, Gap = 10, Anchor = Anchor.Top, Children = rows };
        Do(() => stage.Scene.Root.Add(table));
        var grow = Tween.Scale(rows[1], new(1, 0), new(1, 2));
        grow.updateTable = true;
        foreach (var (factor, height) in new[] { (0f, 0f), (.5f, 50), (1, 100) })
        {
            Do(() => JUtils.SetTween(grow, factor));
            var shown = rows[1].Scale.Y * 50;
            Assert.Equal(120 + shown, table.Size.Y, .1f);
            Assert.Equal(70 + shown, rows[0].Position.Y - rows[2].Position.Y, .1f);
            Assert.True(factor == .5f || shown == height);
        }

        var alone = Tween.Scale(box, Vector2.One, new(2));
        alone.updateTable = true;
        Do(() => JUtils.SetTween(alone, 1));
        Assert.False(alone.updateTable);
    }

    [Fact]
    public void UIButtonColors_shows_presses_by_colours_and_ignores_nested_taps()
    {
        var button = new UIButtonColors();
        var taps = 0;
        Do(() => box.Add(button));
        button.SetCallback(() =>
        {
            taps++;
            // A tap within the callback is ignored.
            box.Tapped!();
        });

        stage.Platform.Input.PointerDown(Vector2.Zero);
        Run(.1);
        Assert.Equal((new SKColor(255, 255, 255, 32), 1.064f, SKColors.White), (box.BlendColor, box.GammaCorrection, box.Colour));
        stage.Platform.Input.PointerUp(Vector2.Zero);
        Run(.3);
        Assert.Equal((0, 1f, 1), (box.BlendColor.Alpha, box.GammaCorrection, taps));

        button.SetCallback(() => throw new InvalidOperationException("The action fails."));
        stage.Tap(box);
        button.SetCallback(() => taps++);
        stage.Tap(box);
        Assert.Equal(2, taps);
        Do(() => button.state = UIButtonColors.State.Disabled);
        Assert.Equal(128, box.BlendColor.Alpha);
    }
}
