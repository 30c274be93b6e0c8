using System.Collections;
using SkiaSharp;

namespace Frolix.Engine.Tests;

/// <summary>An app with an empty scene, for tests that build their own.</summary>
sealed class EmptyApp : IApp
{
    public static Stage Open(int width = 1280, int height = 720) => new(new EmptyApp(), width: width, height: height);

    public void Start(StartOptions options) { }
}

public sealed class SceneTests : IDisposable
{
    readonly Stage stage = EmptyApp.Open();
    readonly Platform.Scope scope;
    readonly List<string> log = [];

    public SceneTests() => scope = stage.Platform.Enter();

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
    }

    /// <summary>Returns the log since the last call, and clears it.</summary>
    string TakeLog()
    {
        var all = string.Join(" ", log);
        log.Clear();
        return all;
    }

    sealed class Recorder(List<string> log, string name) : Component
    {
        public Action? Stepping, Enabling;

        protected internal override void OnCreate() => log.Add(name + ".create");
        protected internal override void OnStart() => log.Add(name + ".start");
        protected internal override void OnAfterStep() => log.Add(name + ".after");
        protected internal override void OnDisable() => log.Add(name + ".disable");
        protected internal override void OnDestroy() => log.Add(name + ".destroy");

        protected internal override void OnEnable()
        {
            log.Add(name + ".enable");
            Enabling?.Invoke();
        }

        protected internal override void OnStep()
        {
            log.Add(name + ".step");
            Stepping?.Invoke();
        }
    }

    [Fact]
    public void The_methods_of_components_are_called_in_order()
    {
        var child = new SceneObject { Components = [new Recorder(log, "b")] };
        var parent = new SceneObject { Active = false, Components = [new Recorder(log, "a")], Children = [child] };
        Assert.Equal("", TakeLog());
        stage.Scene.Root.Add(parent);
        stage.RunFrame();
        Assert.Equal("a.create b.create", TakeLog());

        parent.Active = true;
        Assert.Equal("a.enable b.enable", TakeLog());
        stage.RunFrame();
        Assert.Equal("a.start b.start a.step b.step a.after b.after", TakeLog());

        child.Components[0].Enabled = false;
        stage.RunFrame();
        Assert.Equal("b.disable a.step a.after", TakeLog());
        child.Components[0].Enabled = true;
        stage.Scene.Root.Insert(0, child);
        Assert.Equal("b.enable", TakeLog());

        parent.Destroy();
        child.Active = false;
        child.Destroy();
        Assert.Equal("a.disable a.destroy b.disable b.destroy", TakeLog());
    }

    [Fact]
    public void Objects_can_be_added_and_removed_during_a_step()
    {
        Recorder first = new(log, "a"), second = new(log, "b"), third = new(log, "c");
        SceneObject a = new() { Components = [first] }, b = new() { Components = [second] }, c = new() { Components = [third] };
        stage.Scene.Root.Add(a);
        stage.Scene.Root.Add(b);
        stage.Scene.Root.Add(c);
        stage.RunFrame();
        TakeLog();

        first.Stepping = () =>
        {
            b.Destroy();
            c.Active = false;
            stage.Scene.Root.Add(new SceneObject { Components = [new Recorder(log, "new")] });
            first.Stepping = a.Destroy;
        };
        stage.RunFrame();
        Assert.Equal("a.step b.disable b.destroy c.disable new.create new.enable new.start a.after new.after", TakeLog());

        // A component that deactivates its own object while it is being enabled is completely disabled afterwards.
        third.Enabling = () => c.Active = false;
        c.Active = true;
        stage.RunFrame();
        Assert.Equal("c.enable c.disable a.step a.disable a.destroy new.step new.after", TakeLog());
        Assert.False(third.IsLive);
    }

    [Fact]
    public void A_failing_component_or_widget_does_not_stop_the_others()
    {
        var failing = new Recorder(log, "a") { Stepping = () => throw new InvalidOperationException("on purpose") };
        stage.Scene.Root.Add(new SceneObject { Components = [failing, new Recorder(log, "b")] });
        var moving = new AnimatedWidget { Left = 3, Fails = true };
        stage.Scene.Root.Add(moving);
        moving.Start();
        stage.Scene.Root.Add(new Box { Width = 4000, Height = 4000, Colour = SKColors.Red });
        stage.Scene.Root.Add(new FailingWidget { Width = 100, Height = 100, Touchable = true });
        stage.Scene.Root.Add(new Box { Width = 50, Height = 50, X = 200, Colour = SKColors.Lime });
        stage.Platform.Input.PointerMoved(default);
        _ = new Sequence().Call(() => throw new InvalidOperationException("on purpose")).Call(() => log.Add("never"));

        stage.Run(.1);
        Assert.Equal(6, log.Count(l => l == "b.after"));
        Assert.DoesNotContain("never", log);

        using var picture = SKBitmap.FromImage(stage.Picture());
        Assert.Equal((SKColors.Red, SKColors.Lime), (picture.GetPixel(640, 360), picture.GetPixel(640 + 200 * 720 / 1280, 360)));
    }

    sealed class FailingWidget : Widget
    {
        protected override void ArrangeChildren() => throw new InvalidOperationException("on purpose");

        protected internal override void OnHover(bool over) => throw new InvalidOperationException("on purpose");

        protected internal override void Draw(Painter painter)
        {
            painter.Canvas.Save();
            painter.Canvas.ClipRect(SKRect.Empty);
            throw new InvalidOperationException("on purpose");
        }
    }

    sealed class AnimatedWidget : Widget
    {
        public int Left, Steps;
        public bool Fails;

        public void Start() => StartAnimating();

        protected internal override bool Animate(float seconds)
        {
            if (Fails)
                throw new InvalidOperationException("on purpose");
            Steps++;
            if (--Left == 0)
            {
                // Starts again when it ends.
                Left = Steps < 5 ? 2 : 0;
                if (Left > 0)
                    StartAnimating();
                return false;
            }
            return Left > 0;
        }
    }

    [Fact]
    public void An_animation_can_restart_when_it_ends()
    {
        var moving = new AnimatedWidget { Left = 3 };
        stage.Scene.Root.Add(moving);
        moving.Start();
        moving.Start();
        stage.Run(.5);
        Assert.Equal(5, moving.Steps);
        Assert.False(stage.Scene.IsBusy);
    }

    [Fact]
    public void The_animations_of_an_inactive_widget_jump_to_their_end()
    {
        var moving = new AnimatedWidget { Left = 30 };
        var value = 0f;
        stage.Scene.Root.Add(moving);
        moving.Start();
        new Sequence(moving).Run(1, t => value = t).Call(() => log.Add("in time"));
        stage.Run(.1);
        Assert.InRange(value, .01f, .2f);

        moving.Active = false;
        stage.Run(.1);
        Assert.Equal((0, 1f, ""), (moving.Left, value, TakeLog()));
        stage.Run(1);
        Assert.Equal("in time", TakeLog());

        // The animations of a widget that will soon be active run normally. They stop when it is destroyed.
        moving.WillBeActive = true;
        new Sequence(moving).Run(1, t => value = t);
        stage.Run(.5);
        Assert.InRange(value, .4f, .6f);
        moving.Destroy();
        stage.Run(1);
        Assert.InRange(value, .4f, .6f);
    }

    [Fact]
    public void Routines_wait_for_frames_times_conditions_and_each_other()
    {
        var owner = new Recorder([], "");
        var ready = false;
        stage.Scene.Root.Add(new SceneObject { Components = [owner] });

        IEnumerator Inner()
        {
            log.Add("in");
            yield return null;
            log.Add("out");
        }

        IEnumerator Outer()
        {
            log.Add("begin");
            yield return Inner();
            log.Add("wait");
            yield return Wait.Seconds(.5);
            log.Add("scaled");
            yield return Wait.RealSeconds(.5);
            log.Add("real");
            yield return Wait.Until(() => ready);
            log.Add("end");
        }

        stage.RunFrame();
        var routine = owner.StartRoutine(Outer());
        Assert.Equal("begin in", TakeLog());
        stage.RunFrame();
        Assert.Equal("out wait", TakeLog());

        Clocks.TimeScale = .5f;
        stage.Run(.9);
        Assert.Equal("", TakeLog());
        stage.Run(.2);
        Assert.Equal("scaled", TakeLog());
        stage.Run(.6);
        Assert.Equal("real", TakeLog());

        ready = true;
        stage.RunFrame();
        Assert.Equal("end", TakeLog());
        Assert.False(routine.IsRunning);

        // When an object is deactivated, its routines still run their finally blocks.
        IEnumerator Careful()
        {
            try
            {
                yield return Outer();
            }
            finally
            {
                log.Add("tidy");
            }
        }

        routine = owner.StartRoutine(Careful());
        owner.Object.Active = false;
        stage.RunFrame();
        owner.Object.Active = true;
        stage.Run(1);
        Assert.False(routine.IsRunning);
        Assert.Equal("begin in tidy", TakeLog());

        // A routine that is stopped can start another one.
        IEnumerator Restarting()
        {
            try
            {
                yield return null;
            }
            finally
            {
                owner.StartRoutine(Inner());
            }
        }

        owner.StartRoutine(Restarting());
        owner.StopRoutines();
        stage.RunFrame();
        Assert.Equal("in out", TakeLog());
    }

    [Fact]
    public void Sequences_make_their_calls_on_time_and_can_be_killed()
    {
        List<float> values = [];
        new Sequence("a").Wait(.25).Call(() => log.Add("first")).Run(.05, values.Add).Call(() => log.Add("last"));
        new Sequence("b", unscaled: true).Wait(.25).Call(() => log.Add("unscaled"));
        new Sequence("c").Wait(.1).Call(() => stage.Scene.Sequences.Kill("d"));
        new Sequence("d").Wait(.2).Call(() => log.Add("killed"));
        var gone = new SceneObject();
        new Sequence(gone).Wait(.2).Call(() => log.Add("gone"));
        gone.Destroy();

        stage.Run(.2);
        Assert.Equal("", TakeLog());
        Clocks.TimeScale = .5f;
        stage.Run(.06);
        Assert.Equal("unscaled", TakeLog());
        stage.Run(.2);
        Assert.Equal("first last", TakeLog());
        Assert.Equal(values.Order(), values);
        Assert.Equal(1, values[^1]);

        var late = new Sequence().Wait(9).Run(1, _ => { }).Call(() => log.Add("done"));
        late.Pause().Complete();
        Assert.Equal("done", TakeLog());
        stage.RunFrame();
        Assert.False(stage.Scene.IsBusy);
    }

    [Fact]
    public async Task Background_work_can_not_use_the_app_even_if_a_test_runs_it()
    {
        var isDone = stage.Platform.RunInBackground(() => true);
        var time = stage.Platform.RunInBackground(() => Clocks.Time);
        stage.RunFrame();
        Assert.True(await isDone);
        await Assert.ThrowsAsync<InvalidOperationException>(() => time);
        Assert.Equal(1, Clocks.Frame);
    }
}
