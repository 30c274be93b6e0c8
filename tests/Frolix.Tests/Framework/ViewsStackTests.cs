using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Tests;

public class ViewsStackTests
{
    [Fact]
    public void The_stack_decides_which_screens_are_visible()
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        world.Push("Choose");
        world.Push("Game");
        Assert.Equal("Game Header", world.VisibleScreens);

        Assert.Equal(
            ["begin show Dialog", "enter Dialog", "Dialog begins to show", "shown Dialog", "Dialog shows", "rest"],
            world.Do(() => world.Stack.AddViewOnTop("Dialog", false, false)));
        Assert.Equal("Game Header Dialog", world.VisibleScreens);
        Assert.Equal(("Dialog", "Game"), (world.Stack.currentGameView, world.Stack.currentBaseGameView));

        // The game's view was never hidden, so only its screens are checked. It gets no events.
        Assert.Equal(
            ["begin hide Dialog", "enter Game", "hidden Dialog", "Dialog is hidden", "rest"],
            world.Do(() => world.Stack.RemoveViewOnTop(true)));

        // An entry hides only the view directly below it. If that is an overlay, the game further down is visible again.
        world.Push("Dialog", hidePrevious: false);
        world.Push("Title");
        Assert.Equal("Game Header Title", world.VisibleScreens);
        world.Push("Choose", hidePrevious: false, hideAll: true);
        Assert.Equal("Choose", world.VisibleScreens);
        world.Do(() => world.Stack.RemoveViewOnTop(true));
        Assert.Equal("Game Header Title", world.VisibleScreens);
    }

    [Fact]
    public void AddViewOver_covers_only_the_given_view()
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        world.Push("Game");
        world.Push("Dialog", hidePrevious: false);
        world.Do(() => world.Stack.AddViewOver("Game", "Album"));
        Assert.Equal("Album Header Dialog", world.VisibleScreens);
        world.Do(() => world.Stack.RemoveViewOnTop(true));
        Assert.Equal("Album Header", world.VisibleScreens);
        world.Do(() => world.Stack.RemoveViewOnTop(true));
        Assert.Equal("Game Header", world.VisibleScreens);

        // The view below is hidden, or no longer on the stack.
        world.Push("Choose");
        world.Do(() => world.Stack.AddViewOver("Game", "Album"));
        world.Do(() => world.Stack.AddViewOver("Dialog", "Title"));
        Assert.Equal("Choose", world.VisibleScreens);
        world.Do(() => world.Stack.RemoveViewOnTop(true));
        Assert.Equal("Album Header", world.VisibleScreens);
    }

    [Fact]
    public void Several_changes_in_one_frame_make_one_transition()
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        var log = world.Do(() =>
        {
            world.Stack.AddViewOnTop("Choose", true, false);
            world.Stack.RemoveAllViews();
            world.Stack.AddViewOnTop("Title", true, false);
            world.Stack.AddViewOnTop("Choose", true, false);
            world.Stack.AddViewOnTop("Game", true, false);
        });
        // Choose is covered at the end, so it never begins to show.
        Assert.Equal(["begin hide Title", "begin show Game", "enter Game"], log[..3]);
        Assert.DoesNotContain(log, l => l.Contains("Choose"));
        Assert.Equal("Game Header", world.VisibleScreens);

        Assert.Equal(["enter Game", "rest"], world.Do(() =>
        {
            world.Stack.AddViewOnTop("Dialog", false, false);
            world.Stack.RemoveViewOnTop(true);
        }));
    }

    [Fact]
    public void The_last_view_stays_and_unknown_ones_are_refused()
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        world.Do(() => world.Stack.RemoveViewOnTop(true));
        world.Push("Nowhere");
        Assert.Equal("Title", world.VisibleScreens);

        world.Push("Choose");
        world.Do(() => world.Stack.SwitchView("Nowhere", false, true, false));
        Assert.Equal("Choose", world.VisibleScreens);
        world.Do(() => world.Stack.RemoveViewOnTop(true));

        // The stack has only one view, which always stays. The new view is added above it.
        world.Do(() => world.Stack.SwitchView("Choose", false, true, false));
        Assert.Equal(2, world.Stack.l_menuStack.Count);

        // Returning to the view directly below raises its events.
        Assert.Contains("shown Title", world.Do(() => world.Stack.SwitchView("Title", false, true, false)));
        Assert.Equal(("Title", 1, true), (world.VisibleScreens, world.Stack.l_menuStack.Count, world.Stack.l_menuStack[0].showing));

        world.Push("Game");
        world.Do(world.Stack.RemoveAllViews);
        Assert.Equal(("", false), (world.VisibleScreens, world.Stack.IsShowing()));
    }

    [Fact]
    public void A_view_with_two_entries_is_placed_at_the_upper_one()
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        foreach (var view in (string[])["Dialog", "Choose", "Dialog"])
            world.Push(view, hidePrevious: false);
        Assert.Equal("Title Choose Dialog", world.VisibleScreens);

        var answered = false;
        world.Do(() => world.Stack.RemoveViewOnTop(true));
        Assert.Equal("Title Dialog Choose", world.VisibleScreens);
        world.Screen("Choose").Tapped = () => answered = true;
        world.Stage.Tap("Choose button");
        Assert.True(answered);
    }

    [Theory]
    [InlineData(0), InlineData(1), InlineData(3), InlineData(30)]
    public void A_screen_over_two_views_stays_while_one_follows_the_other(int frames)
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        var taps = 0;
        // The first change has to wait for another transition.
        foreach (var view in (string[])["Choose", "Game", "Album", "Game"])
        {
            using (world.Stage.Platform.Enter())
                world.Stack.SwitchView(view, false, true, false);
            for (var i = 0; i < frames; i++)
                world.Stage.Run(1 / 60.0);
            if (frames == 30 && view != "Choose")
            {
                Assert.Equal($"{view} Header", world.VisibleScreens);
                world.Screen("Header").Tapped = () => taps++;
                world.Stage.Tap("Header button");
            }
        }

        world.Settle();
        Assert.Equal(("Game Header", frames == 30 ? 3 : 0), (world.VisibleScreens, taps));
        if (frames == 30)
            Assert.Single(world.Log, "Header begins to show");
    }

    [Fact]
    public void Screens_change_one_after_the_other_or_simultaneously()
    {
        using var world = new ViewsWorld(simultaneous: false);
        world.Push("Title");
        var log = world.Do(() => world.Stack.AddViewOnTop("Choose", true, false));
        Assert.Equal(
            [
                "begin hide Title", "enter Choose", "hidden Title", "Title is hidden",
                "begin show Choose", "Choose begins to show", "shown Choose", "Choose shows", "rest",
            ],
            log);

        log = world.Do(() =>
        {
            world.Stack.SetSimultaneousTweeningForNextUpdate();
            world.Stack.AddViewOnTop("Game", true, false);
        });
        Assert.Equal(["begin hide Choose", "begin show Game", "enter Game"], log[..3]);
    }

    [Theory]
    [InlineData(0), InlineData(1), InlineData(3), InlineData(8), InlineData(30)]
    public void Quick_changes_end_with_the_last_request(int frames)
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        for (var i = 0; i < 3; i++)
        {
            Step(() => world.Stack.AddViewOnTop("Game", true, false));
            Step(() => world.Stack.RemoveViewOnTop(true));
        }
        world.Settle();
        Assert.Equal("Title", world.VisibleScreens);
        Assert.Equal((1f, 0f), (world.Screen("Title").go_root!.Alpha, world.Screen("Title").go_root!.Shift.Y));

        world.Push("Game");
        Assert.Equal(("Game Header", 1f), (world.VisibleScreens, world.Screen("Game").go_root!.Alpha));

        void Step(Action action)
        {
            using (world.Stage.Platform.Enter())
                action();
            for (var i = 0; i < frames; i++)
                world.Stage.Run(1 / 60.0);
        }
    }

    [Fact]
    public void A_screen_reappears_however_briefly_another_one_covers_it()
    {
        List<(int, int)> missing = [];
        for (var frames = 0; frames < 12 * 12; frames++)
        {
            var (before, meanwhile) = Math.DivRem(frames, 12);
            using var world = new ViewsWorld();
            world.Push("Title");
            world.Push("Choose");
            using (world.Stage.Platform.Enter())
                world.Stack.SwitchView("Game", false, false, false);
            world.Stage.Run(before / 60.0);
            using (world.Stage.Platform.Enter())
                world.Stack.AddViewOnTop("Album", true, true);
            world.Stage.Run(meanwhile / 60.0);
            world.Do(() => world.Stack.RemoveViewOnTop(true));
            if (world.VisibleScreens != "Title Game Header")
                missing.Add((before, meanwhile));
        }
        Assert.Empty(missing);
    }

    [Fact]
    public void A_screen_that_disappears_or_fails_does_not_block_other_transitions()
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        Action<PlainScreen>[] disturbances = [s => s.Object.Active = false, s => s.Enabled = false, s => s.Object.Destroy()];
        foreach (var disturb in disturbances)
        {
            using (world.Stage.Platform.Enter())
                world.Stack.AddViewOnTop("Game", true, false);
            world.Stage.Run(.1);
            using (world.Stage.Platform.Enter())
                disturb(world.Screen("Game"));
            world.Settle();
            // The screen is requested again while it is inactive.
            world.Do(() => world.Stack.RemoveViewOnTop(true));
            world.Push("Game");
            world.Do(() => world.Stack.RemoveViewOnTop(true));
            Assert.Equal("Title", world.VisibleScreens);
            world.Screen("Game").Object.Active = world.Screen("Game").Enabled = true;
        }

        var screen = world.Screen("Game");
        using (world.Stage.Platform.Enter())
            screen.twn_open.Insert(0, Tween.Value(screen.go_root!, _ => throw new InvalidOperationException("A tweener fails.")));
        world.Push("Game");
        Assert.Equal(("Game Header", 1f), (world.VisibleScreens, screen.go_root!.Alpha));

        world.Stack.OnBeginShowView += _ => throw new InvalidOperationException("A handler fails.");
        world.Push("Choose");
        Assert.Equal("Choose", world.VisibleScreens);
    }

    [Fact]
    public void A_new_screen_replaces_an_old_one_with_the_same_name()
    {
        using var world = new ViewsWorld();
        world.Push("Choose");
        var old = world.Screen("Choose");
        var other = new PlainScreen { menuViewComponentType = "Choose", Log = world.Log };
        world.Do(() =>
        {
            old.Object.Active = false;
            world.Stack.Object.Add(new Panel { Components = [other] });
            world.Stack.SetMenuViewActive(other, true);
        });
        Assert.Same(other, world.Stack.GetComponent("Choose"));
        Assert.True(other.go_root!.IsActive);
        world.Stack.OnFinishedHideComponent += world.Log.Add;
        Assert.DoesNotContain("Choose", world.Do(() => old.FinishTweens(false)));
    }
}
