using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class WidgetTests : IDisposable
{
    readonly Stage stage = EmptyApp.Open();
    readonly Platform.Scope scope;

    public WidgetTests() => scope = stage.Platform.Enter();

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
    }

    static Box[] CreateBoxes(int count, float width = 0, float height = 0) =>
    [
        .. Enumerable.Range(0, count).Select(i => new Box
        {
            Name = i.ToString(),
            Width = width > 0 ? width : float.NaN,
            Height = height > 0 ? height : float.NaN,
        }),
    ];

    T Show<T>(T widget) where T : Widget
    {
        stage.Scene.Root.Add(widget);
        stage.Scene.Layout();
        return widget;
    }

    static string PositionsOf(CellContainer cells) =>
        string.Join(" ", cells.Items.Select(o => $"{o.Name}:{o.Position.X:0},{o.Position.Y:0}"));

    [Theory]
    [InlineData(3, false, 0, "0:-110,30 1:0,30 2:110,30 3:-110,-30 4:0,-30")]
    [InlineData(3, false, .5f, "0:-110,30 1:0,30 2:110,30 3:-55,-30 4:55,-30")]
    [InlineData(0, false, 0, "0:-220,0 1:-110,0 2:0,0 3:110,0 4:220,0")]
    [InlineData(3, true, 0, "0:-55,60 1:-55,0 2:-55,-60 3:55,60 4:55,0")]
    public void A_grid_fills_its_cells_line_by_line(int columns, bool vertical, float lastLine, string positions)
    {
        var grid = Show(new UIGrid
        {
            Columns = columns, IsVertical = vertical, LastLineAlign = lastLine,
            CellSize = new(100, 50), Gap = 10,
            Children = CreateBoxes(5, 20, 20),
        });
        Assert.Equal(positions, PositionsOf(grid));
    }

    [Fact]
    public void A_grid_takes_as_many_columns_as_fit_and_grows_downwards()
    {
        var grid = Show(new UIGrid
        {
            Anchor = Anchor.FillTop, Reflows = true,
            CellSize = new(400, 100), Gap = 20,
            Children = CreateBoxes(9),
        });
        // The grid is 2276 wide. Five cells of 400 fit with their gaps, but six don't.
        Assert.Equal(220, grid.Size.Y);
        Assert.Equal(grid.Items[0].Position.X, grid.Items[5].Position.X);

        grid.Margin = new Edges(0, 0, 1000, 0);
        stage.Scene.Layout();
        Assert.Equal(340, grid.Size.Y);
    }

    [Fact]
    public void A_grid_shares_its_width_among_its_columns()
    {
        var boxes = CreateBoxes(4, 0, 60);
        foreach (var box in boxes)
            box.Anchor = Anchor.FillMiddle;
        Show(new UIGrid { Width = 430, Columns = 4, Gap = 10, Children = boxes });
        Assert.All(boxes, b => Assert.Equal(new Vector2(100, 60), b.Size));
    }

    [Fact]
    public void Hidden_children_leave_no_gap_and_a_grid_can_be_sorted()
    {
        var grid = Show(new UIGrid { CellSize = new(10, 10), Children = CreateBoxes(4) });
        grid.Children[1].Active = false;
        grid.Order = (a, b) => CellContainer.ByName(b, a);
        grid.Reposition();
        Assert.Equal("3:-10,0 2:0,0 0:10,0", PositionsOf(grid));

        grid.SkipsInactive = false;
        grid.Reposition();
        Assert.Equal("3:-15,0 2:-5,0 1:5,0 0:15,0", PositionsOf(grid));
    }

    [Fact]
    public void A_table_gives_each_column_and_line_the_size_it_needs()
    {
        var table = Show(new UITable
        {
            Columns = 2, Gap = 10,
            Children =
            [
                new Box { Width = 100, Height = 20 },
                new Box { Width = 30, Height = 40 },
                new Box { Width = 50, Height = 10, Anchor = Anchor.Left },
                new Box { Width = 60, Height = 10 },
            ],
        });
        Assert.Equal(new Vector2(170, 60), table.Size);
        Assert.Equal(":-35,10 :55,10 :-60,-25 :55,-25", PositionsOf(table));
    }

    [Fact]
    public void A_repeating_texture_has_no_seam()
    {
        using var surface = SKSurface.Create(new SKImageInfo(64, 32));
        surface.Canvas.Clear(SKColors.Red);
        surface.Canvas.DrawRect(0, 0, 32, 32, new SKPaint { Color = SKColors.Blue });
        Show(new Texture { Image = surface.Snapshot(), Width = 400, Height = 200, Offset = new(.65f, 1.3f) });
        using var picture = SKBitmap.FromImage(stage.Picture());

        // Red, then blue where the texture begins again. Colours are mixed only at the two borders.
        SKColor At(int x, int y) => picture.GetPixel(640 + x, 360 + y);
        Assert.Equal((SKColors.Red, SKColors.Blue), (At(-100, 0), At(0, 0)));
        Assert.All(Enumerable.Range(-50, 100), y => Assert.Equal(SKColors.Red, At(-100, y)));
        Assert.InRange(Enumerable.Range(-110, 220).Count(x => At(x, 0) != SKColors.Red && At(x, 0) != SKColors.Blue), 1, 20);
        Assert.All(Enumerable.Range(-110, 220), x => Assert.Equal(0, At(x, 0).Green));
    }

    [Fact]
    public void A_slider_moves_in_steps_by_pointer_keys_and_wheel()
    {
        List<float> changed = [], settled = [];
        var slider = Show(new Slider
        {
            MinValue = 2, MaxValue = 12, Step = 1,
            KnobSize = 40, Width = 540,
            Value = 4,
            Changed = changed.Add, Settled = settled.Add,
        });
        Vector2 At(float value) => new(-250 + (value - 2) * 50, 0);

        stage.Drag(At(4) + new Vector2(10, 0), At(6) + new Vector2(10, 0));
        Assert.Equal([5, 6], changed);
        Assert.Equal([6], settled);

        stage.Tap(At(9.2f));
        Assert.Equal(9, slider.Value);
        stage.Press(Key.Left);
        stage.Press(Key.End);
        stage.Press(Key.Right);

        // One notch of a mouse wheel, then two notches in small steps, as from a touchpad.
        stage.Platform.Input.Wheel(Vector2.Zero, new(0, -1));
        for (var part = 0; part < 20; part++)
            stage.Platform.Input.Wheel(Vector2.Zero, new(.02f, -.1f));
        stage.Run(.1);
        Assert.Equal([5, 6, 9, 8, 12, 11, 10, 9], changed);
        Assert.Equal(9, slider.Value);
    }

    [Fact]
    public void Scrolling_a_list_over_a_slider_keeps_the_sliders_value()
    {
        Slider slider;
        var view = Show(new ScrollView
        {
            Children =
            [
                slider = new Slider { Anchor = Anchor.Top, Width = 500, Value = .5f },
                new Box { Anchor = Anchor.Top, Width = 10, Height = 5000 },
            ],
        });
        slider.Anchor = Anchor.Centre;

        stage.Drag(new(150, 0), new(150, 200));
        Assert.True(view.ClipOffset.Y < 0 || view.Position.Y != 0);
        Assert.Equal(.5f, slider.Value);

        view.ScrollTo(Vector2.Zero, animated: false);
        stage.Platform.Input.Wheel(Vector2.Zero, new(0, -1));
        stage.Run(1);
        Assert.Equal(.5f, slider.Value);
        Assert.NotEqual(0, view.ClipOffset.Y);
    }

    SKColor ColourAt(Vector2 position)
    {
        using var picture = stage.Picture();
        using var pixels = SKBitmap.FromImage(picture);
        return pixels.GetPixel((int)(640 + position.X * 720 / 1280), (int)(360 - position.Y * 720 / 1280));
    }

    [Fact]
    public void A_dragged_item_is_drawn_above_everything_and_stays_where_it_is_dropped()
    {
        DragItem item;
        DropTarget? reachedTarget = null;
        List<string> events = [];
        var acceptingTarget = new Box
        {
            X = 500, Width = 200, Height = 200,
            Colour = SKColors.Blue,
            Components = [new DropTarget { Hovered = i => events.Add(i == null ? "off" : "on") }],
        };
        var refusingTarget = new Box { X = 800, Width = 200, Height = 200, Components = [new DropTarget { Filter = _ => false }] };
        var view = Show(new ScrollView
        {
            Anchor = Anchor.Centre, X = -500, Width = 300, Height = 300,
            Children =
            [
                new Box { Anchor = Anchor.Top, Width = 300, Height = 900, Colour = SKColors.Green },
                item = new DragItem
                {
                    Anchor = Anchor.Top, Width = 100, Height = 100,
                    DragDirections = DragAxes.Horizontal,
                    Children = [new Box { Anchor = Anchor.Fill, Colour = SKColors.Red }],
                },
            ],
        });
        Show(acceptingTarget);
        Show(refusingTarget);
        item.LetGo = t => reachedTarget = t;
        var startPosition = item.WorldPosition;
        var pointerPosition = startPosition + new Vector2(20, 20);

        stage.Platform.Input.PointerDown(pointerPosition);
        stage.Platform.Input.PointerMoved(pointerPosition + new Vector2(20, 0));
        stage.Platform.Input.PointerMoved(acceptingTarget.WorldPosition);
        stage.Run(.2);
        Assert.Equal(SKColors.Red, ColourAt(acceptingTarget.WorldPosition));
        Assert.Equal(SKColors.Green, ColourAt(startPosition));

        stage.Platform.Input.PointerMoved(refusingTarget.WorldPosition);
        stage.Platform.Input.PointerUp(refusingTarget.WorldPosition);
        stage.Run(1);
        Assert.Null(reachedTarget);
        Assert.Equal(SKColors.Red, ColourAt(startPosition));

        stage.Drag(pointerPosition, acceptingTarget.WorldPosition);
        Assert.Equal(acceptingTarget, reachedTarget?.Object);
        Assert.Equal(acceptingTarget, item.Parent);
        stage.Run(1);
        Assert.Equal(SKColors.Green, ColourAt(startPosition));
        Assert.Equal(["on", "off", "on", "off"], events);
        Assert.Equal(3, stage.Scene.Root.Children.Count);

        // The list scrolls vertically, but the item can only be dragged horizontally.
        view.Add(item);
        stage.Run(.1);
        stage.Drag(pointerPosition, pointerPosition + new Vector2(0, 100), 1);
        Assert.True(view.ClipOffset.Y < -50);
    }

    [Fact]
    public void An_item_with_a_hold_time_ignores_quick_drags_and_disappears_with_its_screen()
    {
        DragItem item;
        var screen = Show(new Panel
        {
            Children =
            [
                item = new DragItem
                {
                    Width = 100, Height = 100,
                    HoldTime = .3f,
                    Children = [new Box { Anchor = Anchor.Fill }],
                },
            ],
        });
        var pickUps = 0;
        item.PickedUp = () => pickUps++;

        stage.Drag(Vector2.Zero, new(0, 200));
        Assert.Equal(0, pickUps);

        stage.Platform.Input.PointerDown(Vector2.Zero);
        stage.Run(.4);
        stage.Platform.Input.PointerMoved(new(300, 0));
        stage.Run(.1);
        Assert.Equal(1, pickUps);
        Assert.Equal(SKColors.White, ColourAt(new(300, 0)));

        screen.Active = false;
        Assert.Equal(SKColors.Black, ColourAt(new(300, 0)));
        stage.Platform.Input.PointerUp(new(300, 0));
        screen.Active = true;
        stage.Run(.1);
        Assert.Equal(SKColors.White, ColourAt(Vector2.Zero));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_item_that_disappears_while_pressed_is_not_dragged(bool isDestroyed)
    {
        var screen = Show(new Panel
        {
            Children =
            [
                new DragItem
                {
                    Width = 100, Height = 100,
                    DragDirections = DragAxes.Horizontal,
                    Children = [new Box { Anchor = Anchor.Fill }],
                },
            ],
        });

        stage.Platform.Input.PointerDown(Vector2.Zero);
        stage.RunFrame();
        if (isDestroyed)
            screen.Destroy();
        else
            screen.Active = false;

        stage.Platform.Input.PointerMoved(new(300, 0));
        stage.Platform.Input.PointerUp(new(300, 0));
        stage.Run(1);
        Assert.Equal(SKColors.Black, ColourAt(new(300, 0)));
        Assert.Empty(stage.Errors);
    }
}
