using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Tests;

public class ViewsScreenTests
{
    enum View { Placeholder, Title, Choose, Game, Dialog }

    enum Btn { Generic, Back }

    sealed class Hub : GenericMenuViewControllerEnum<View, Btn>;

    [Fact]
    public void Screens_are_created_when_first_needed_and_move_in()
    {
        using var world = new ViewsWorld();
        world.Push("Title");
        Assert.Equal(["Title"], world.Stack.d_allMenuViewComponent.Keys);

        using (world.Stage.Platform.Enter())
            world.Stack.AddViewOnTop("Game", true, false);
        world.Stage.Run(.12);
        var content = world.Screen("Game").go_root!;
        Assert.InRange(content.Alpha, .1f, .9f);
        Assert.InRange(content.Children[0].Shift.Y, -39, -1);
        world.Settle();
        Assert.Equal((1f, 0f), (content.Alpha, content.Children[0].Shift.Y));
    }

    [Fact]
    public void A_screen_without_motion_appears_immediately_and_raises_each_event_once()
    {
        using var world = new ViewsWorld(_ => new PlainScreen { Moves = false });
        Assert.Equal(
            ["begin show Title", "enter Title", "Title begins to show", "shown Title", "Title shows", "rest"],
            world.Do(() =>
            {
                world.Stack.AddViewOnTop("Title", true, false);
                world.Stage.Run(.1);
            }));
    }

    sealed class WholeScreen : PlainScreen
    {
        protected override Widget Layout() => new StagePanel
        {
            Top = new TopBar { Text = menuViewComponentType },
            Counter = new Counter { Children = [new Label { Text = menuViewComponentType }] },
            Content = [base.Layout()!, new Label { Text = menuViewComponentType }],
        };

        /// <summary>The lowest and highest opacity of the screen's texts.</summary>
        public (float Min, float Max) TextAlphas()
        {
            var texts = go_root!.Tree().OfType<Label>()
                .Where(l => l.IsActive && l.Text.Length > 0)
                .Select(AlphaOf)
                .DefaultIfEmpty()
                .ToArray();
            return (texts.Min(), texts.Max());
        }

        static float AlphaOf(SceneObject o)
        {
            var alpha = 1f;
            for (SceneObject? up = o; up != null; up = up.Parent)
                alpha *= up.Alpha * up.TemporaryAlpha;
            return alpha;
        }
    }

    [Fact]
    public void One_screen_always_covers_the_window_during_a_change()
    {
        using var world = new ViewsWorld(_ => new WholeScreen());
        world.Push("Title");
        Action[] changes = [() => world.Stack.AddViewOnTop("Game", true, false), () => world.Stack.RemoveViewOnTop(true)];
        foreach (var change in changes)
        {
            using (world.Stage.Platform.Enter())
                change();
            do
            {
                world.Stage.Run(1 / 60.0);
                var screens = world.Stack.d_allMenuViewComponent.Values.Cast<WholeScreen>().ToArray();
                Assert.Contains(screens, s => s.go_root is { IsActive: true, Alpha: 1 });
                // The texts of the two screens are never readable at the same time.
                Assert.True(screens.Min(s => s.TextAlphas().Max) < .15f);
            }
            while (world.Stack.IsTweening);
            Assert.Equal((1, 1), ((WholeScreen)world.Stack.d_allMenuViewComponent[world.Stack.currentGameView!]).TextAlphas());
        }
    }

    [Fact]
    public void A_screen_comes_from_the_other_side_on_the_way_back()
    {
        using var world = new ViewsWorld(_ => new WholeScreen { ForwardOffset = GenericMenuViewComponent.FromRight });
        world.Push("Title");
        world.Push("Game");
        using (world.Stage.Platform.Enter())
            world.Stack.RemoveViewOnTop(true);
        world.Stage.Run(.05);
        var stage = ((StagePanel)world.Screen("Title").go_root!).ContentPanel;
        Assert.InRange(stage.Shift.X, -63, -1);
        world.Settle();
        Assert.Equal(0, stage.Shift.X);
    }

    /// <summary>A screen that only has a tween for closing. When it is shown again, it must be opaque.</summary>
    sealed class FadesOut : PlainScreen
    {
        protected override Widget Layout()
        {
            var content = base.Layout();
            content.Tweens["close"] = [Tween.Fade(content, 1, 0, .1f)];
            return content;
        }
    }

    [Fact]
    public void A_screen_that_has_faded_out_is_opaque_the_next_time()
    {
        using var world = new ViewsWorld(_ => new FadesOut { Moves = false });
        world.Push("Title");
        world.Push("Game");
        Assert.Equal(0, world.Screen("Title").go_root!.Alpha);
        world.Do(() => world.Stack.RemoveViewOnTop(true));
        Assert.Equal(1, world.Screen("Title").go_root!.Alpha);
    }

    [Fact]
    public void Buttons_react_only_on_the_top_view_and_not_during_a_transition()
    {
        using var world = new ViewsWorld();
        List<string> heard = [];
        world.Stack.OnClicked += heard.Add;
        world.Push("Title");
        Hear("Title");

        world.Stage.Tap("Title button");
        Assert.Equal(["click", "Generic", "Title"], heard);

        heard.Clear();
        using (world.Stage.Platform.Enter())
            world.Stack.AddViewOnTop("Dialog", false, false);
        Hear("Dialog");
        world.Stage.Run(.2);
        world.Stage.Tap("Dialog button");
        Assert.Empty(heard);
        world.Settle();

        // The title is still visible, but its view isn't on top.
        world.Screen("Dialog").go_root!.Active = false;
        world.Stage.Tap("Title button");
        Assert.Empty(heard);

        world.Screen("Dialog").go_root!.Active = true;
        world.Stage.Run(.5);
        world.Stage.Tap("Dialog button");
        Assert.Equal(["click", "Generic", "Dialog"], heard);

        void Hear(string screen)
        {
            world.Screen(screen).Tapped = () => heard.Add(screen);
            world.Screen(screen).go_root!.Tree().OfType<PlainButton>().Single().Btn.OnGenericSFX += () => heard.Add("click");
        }
    }

    [Fact]
    public void The_hub_gets_enum_values_and_can_catch_clicks()
    {
        using var world = new ViewsWorld();
        var hub = new Hub { viewController = world.Stack };
        List<object> heard = [];
        hub.OnFinishedShowView += v => heard.Add(v);
        hub.OnClick += b => heard.Add(b);
        world.Do(() => world.Stack.Object.Add(hub));
        Assert.Equal((View.Placeholder, View.Placeholder), (hub.currentViewEnum, hub.lastViewEnum));

        world.Do(() => hub.AddViewOnTop(View.Title, true, false));
        world.Do(() => hub.AddViewOnTop(View.Dialog, false, false));
        Assert.Equal((View.Dialog, View.Title, true), (hub.currentViewEnum, hub.currentBaseViewEnum, hub.HasView(View.Title)));

        hub.Clicked(Btn.Back);
        world.Stack.Clicked("Unheard-of");
        hub.AppendClickDelegate(_ => false);
        hub.PrependClickDelegate(b => b == Btn.Back);
        hub.Clicked(Btn.Back);
        hub.Clicked(Btn.Generic);
        Assert.Equal([View.Title, View.Dialog, Btn.Back, Btn.Generic], heard);

        // The sequence waits until the view has been shown.
        var passed = false;
        using (world.Stage.Platform.Enter())
            hub.AddViewOnTopSequence(new Sequence(), View.Game, true, false).Call(() => passed = !world.Stack.IsTweening);
        world.Stage.Run(.1);
        Assert.False(passed);
        world.Settle();
        world.Stage.Run(.1);
        Assert.True(passed);
    }
}
