using System.Numerics;

namespace Frolix.Engine.Tests;

public sealed class ScrollTests : IDisposable
{
    readonly Stage stage = EmptyApp.Open();
    readonly Platform.Scope scope;
    readonly ScrollView view;
    readonly OuterPanel outerPanel = new();
    readonly UIGrid list;
    int tappedRow = -1;

    public ScrollTests()
    {
        scope = stage.Platform.Enter();

        // Twenty rows of 100 in a window of 600.
        view = new ScrollView
        {
            Anchor = Anchor.Centre, Width = 400, Height = 600,
            Children =
            [
                list = new UIGrid
                {
                    Anchor = Anchor.Top, Columns = 1, CellSize = new(400, 100),
                    Children =
                    [
                        .. Enumerable.Range(0, 20).Select(i => new Box
                        {
                            Anchor = Anchor.Fill,
                            Touchable = true,
                            Tapped = () => tappedRow = i,
                        }),
                    ],
                },
            ],
        };

        outerPanel.Add(view);
        stage.Scene.Root.Add(outerPanel);
        stage.Run(.1);
    }

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
    }

    void AssertSettlesAt(float offset)
    {
        stage.Run(3);
        Assert.False(stage.Scene.IsBusy);
        Assert.Equal(offset, view.ClipOffset.Y, 1f);
        Assert.Equal(Vector2.Zero, view.ClipOffset + view.Position);
    }

    [Fact]
    public void Content_follows_the_finger_and_glides_on_when_let_go()
    {
        stage.Platform.Input.PointerDown(new(0, -200));
        stage.Run(.02);
        for (var y = -200; y <= 100; y += 20)
        {
            stage.Platform.Input.PointerMoved(new(0, y));
            stage.Run(1 / 60.0);
        }
        Assert.Equal(-280, view.ClipOffset.Y, 1f);

        stage.Platform.Input.PointerUp(new(0, 100));
        stage.Run(.1);
        Assert.True(view.ClipOffset.Y < -350, "It should have glided on.");

        // A tap that stops the scrolling doesn't choose a row.
        stage.Tap(Vector2.Zero);
        Assert.Equal(-1, tappedRow);
        var stoppedAt = view.ClipOffset.Y;
        stage.Run(.5);
        Assert.Equal(stoppedAt, view.ClipOffset.Y);
        stage.Tap(Vector2.Zero);
        Assert.Equal((int)((300 - stoppedAt) / 100), tappedRow);
    }

    [Fact]
    public void Content_held_still_stays_where_it_is_let_go()
    {
        stage.Platform.Input.PointerDown(new(0, -200));
        stage.Platform.Input.PointerMoved(new(0, -180));
        stage.Platform.Input.PointerMoved(new(0, 0));
        stage.Run(1);
        stage.Platform.Input.PointerUp(new(0, 0));
        AssertSettlesAt(-180);
    }

    [Fact]
    public void Content_pulled_past_its_edge_resists_and_springs_back()
    {
        stage.Platform.Input.PointerDown(new(0, 200));
        stage.Platform.Input.PointerMoved(new(0, 180));
        stage.Platform.Input.PointerMoved(new(0, -220));
        stage.Run(.5);
        Assert.InRange(view.ClipOffset.Y, 60, 200);
        stage.Platform.Input.PointerUp(new(0, -220));
        AssertSettlesAt(0);

        view.ScrollTo(new Vector2(0, -5000), animated: false);
        Assert.Equal(-1400, view.ClipOffset.Y);
        stage.Drag(new(0, -200), new(0, 200), .1);
        AssertSettlesAt(-1400);

        // Half of the rows are removed, so the list ends earlier.
        for (var i = 0; i < 10; i++)
            list.Children[^1].Destroy();
        AssertSettlesAt(-400);
        foreach (var row in list.Children)
            row.Active = false;
        AssertSettlesAt(0);
    }

    [Fact]
    public void The_wheel_scrolls_and_at_the_end_is_passed_to_the_parent()
    {
        stage.Platform.Input.Wheel(Vector2.Zero, new(0, -1));
        stage.Platform.Input.Wheel(Vector2.Zero, new(0, -1));
        AssertSettlesAt(-300);
        stage.Platform.Input.Wheel(Vector2.Zero, new(0, 5));
        AssertSettlesAt(0);
        Assert.Equal(0, outerPanel.Turns);

        stage.Platform.Input.Wheel(Vector2.Zero, new(0, 1));
        stage.Run(.1);
        Assert.Equal(1, outerPanel.Turns);
    }

    sealed class OuterPanel : Panel
    {
        public int Turns;

        protected internal override bool OnWheel(Vector2 notches)
        {
            Turns++;
            return true;
        }
    }

    [Fact]
    public void Content_that_fits_leaves_drags_to_the_parent()
    {
        var dragged = false;
        outerPanel.DragDirections = DragAxes.Both;
        outerPanel.DragStarted = _ => dragged = true;
        stage.Drag(Vector2.Zero, new(100, 0));
        Assert.True(dragged, "Across is not the view's direction.");

        dragged = false;
        stage.Drag(Vector2.Zero, new(0, 100));
        Assert.False(dragged);

        view.Height = 3000;
        stage.Run(.1);
        stage.Drag(Vector2.Zero, new(0, 100));
        Assert.True(dragged);
    }

    [Fact]
    public void A_list_scrolls_until_an_item_is_visible()
    {
        view.ScrollTo(list.Children[10], animated: false);
        Assert.Equal(new Vector2(0, 0), view.Parent!.FromWorld(list.Children[10].WorldPosition));
        view.Reveal((Widget)list.Children[13]);
        AssertSettlesAt(-(1400 - 600 + 24));
        view.ScrollTo(list.Children[19]);
        AssertSettlesAt(-1400);

        // ScrollTo also works while the user is dragging the list.
        stage.Platform.Input.PointerDown(new(0, 200));
        stage.Platform.Input.PointerMoved(new(0, 100));
        stage.Run(.02);
        view.ScrollTo(list.Children[0]);
        stage.Run(2);
        stage.Platform.Input.PointerMoved(new(0, 120));
        stage.Run(.02);
        Assert.Equal(0, view.ClipOffset.Y, 1f);
        stage.Platform.Input.PointerUp(new(0, 120));
        AssertSettlesAt(0);

        // ScrollTo also works if the view itself moves in the meantime, for example because the window gets larger.
        view.ScrollTo(list.Children[19]);
        stage.Run(.05);
        view.Y = 90;
        stage.Run(2);
        Assert.Equal(-1400, view.ClipOffset.Y, 1f);
    }

    [Fact]
    public void Dragging_the_scroll_bar_scrolls_the_view()
    {
        var bar = new ScrollBar(view) { Width = 20, Height = 600, Anchor = Anchor.Right };
        stage.Scene.Root.Add(bar);
        stage.Scene.Layout();
        var barCentre = bar.WorldPosition;

        // The thumb is 180 high and can move by 420. The content can scroll by 1400.
        stage.Drag(barCentre + new Vector2(0, 290), barCentre + new Vector2(0, 290 - 210));
        AssertSettlesAt(-700);
        stage.Drag(barCentre, barCentre + new Vector2(0, -1000));
        AssertSettlesAt(-1400);

        view.Height = 3000;
        stage.Scene.Layout();
        Assert.NotEqual(bar, InputState.Find(stage.Scene, barCentre));
    }
}
