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

    static Box[] Boxes(int count, float width = 0, float height = 0) =>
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

    static string Places(Cells cells) => string.Join(" ", cells.Items.Select(o => $"{o.Name}:{o.Position.X:0},{o.Position.Y:0}"));

    [Theory]
    [InlineData(3, false, 0, "0:-110,30 1:0,30 2:110,30 3:-110,-30 4:0,-30")]
    [InlineData(3, false, .5f, "0:-110,30 1:0,30 2:110,30 3:-55,-30 4:55,-30")]
    [InlineData(0, false, 0, "0:-220,0 1:-110,0 2:0,0 3:110,0 4:220,0")]
    [InlineData(3, true, 0, "0:-55,60 1:-55,0 2:-55,-60 3:55,60 4:55,0")]
    public void A_grid_fills_its_cells_line_by_line(int columns, bool vertical, float lastLine, string places)
    {
        var grid = Show(new UIGrid
        {
            Columns = columns, Vertical = vertical, LastLine = lastLine,
            Cell = new(100, 50), Gap = 10,
            Children = Boxes(5, 20, 20),
        });
        Assert.Equal(places, Places(grid));
    }

    [Fact]
    public void A_grid_takes_as_many_columns_as_fit_and_grows_downwards()
    {
        var grid = Show(new UIGrid { Anchor = Anchor.FillTop, Reflows = true, Cell = new(400, 100), Gap = 20, Children = Boxes(9) });
        // 2276 wide: five of 400 and their gaps fit, six do not.
        Assert.Equal(220, grid.Size.Y);
        Assert.Equal(grid.Items[0].Position.X, grid.Items[5].Position.X);

        grid.Margin = new Edges(0, 0, 1000, 0);
        stage.Scene.Layout();
        Assert.Equal(340, grid.Size.Y);
    }

    [Fact]
    public void A_grid_shares_its_width_among_its_columns()
    {
        var boxes = Boxes(4, 0, 60);
        foreach (var box in boxes)
            box.Anchor = Anchor.FillMiddle;
        Show(new UIGrid { Width = 430, Columns = 4, Gap = 10, Children = boxes });
        Assert.All(boxes, b => Assert.Equal(new Vector2(100, 60), b.Size));
    }

    [Fact]
    public void Hidden_children_leave_no_gap_and_order_is_by_request()
    {
        var grid = Show(new UIGrid { Cell = new(10, 10), Children = Boxes(4) });
        grid.Children[1].Active = false;
        grid.Order = (a, b) => Cells.ByName(b, a);
        grid.Reposition();
        Assert.Equal("3:-10,0 2:0,0 0:10,0", Places(grid));

        grid.HidesInactive = false;
        grid.Reposition();
        Assert.Equal("3:-15,0 2:-5,0 1:5,0 0:15,0", Places(grid));
    }

    [Fact]
    public void A_table_gives_each_column_and_line_the_room_it_needs()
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
        Assert.Equal(":-35,10 :55,10 :-60,-25 :55,-25", Places(table));
    }

    [Fact]
    public void A_picture_that_is_scrolled_round_has_no_seam()
    {
        using var surface = SKSurface.Create(new SKImageInfo(64, 32));
        surface.Canvas.Clear(SKColors.Red);
        surface.Canvas.DrawRect(0, 0, 32, 32, new SKPaint { Color = SKColors.Blue });
        Show(new Texture { Image = surface.Snapshot(), Width = 400, Height = 200, Offset = new(.65f, 1.3f) });
        using var picture = SKBitmap.FromImage(stage.Picture());

        // Red, then blue from where the picture begins again; only their two borders are mixed.
        SKColor At(int x, int y) => picture.GetPixel(640 + x, 360 + y);
        Assert.Equal((SKColors.Red, SKColors.Blue), (At(-100, 0), At(0, 0)));
        Assert.All(Enumerable.Range(-50, 100), y => Assert.Equal(SKColors.Red, At(-100, y)));
        Assert.InRange(Enumerable.Range(-110, 220).Count(x => At(x, 0) != SKColors.Red && At(x, 0) != SKColors.Blue), 1, 20);
        Assert.All(Enumerable.Range(-110, 220), x => Assert.Equal(0, At(x, 0).Green));
    }

    [Fact]
    public void A_slider_follows_hand_and_keys_in_its_steps()
    {
        List<float> changed = [], settled = [];
        var slider = Show(new Slider
        {
            Least = 2, Most = 12, Step = 1,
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

        // A notch of a wheel, and two that a touchpad tells in parts.
        stage.Platform.Input.Wheel(Vector2.Zero, new(0, -1));
        for (var part = 0; part < 20; part++)
            stage.Platform.Input.Wheel(Vector2.Zero, new(.02f, -.1f));
        stage.Run(.1);
        Assert.Equal([5, 6, 9, 8, 12, 11, 10, 9], changed);
        Assert.Equal(9, slider.Value);
    }

    [Fact]
    public void Scrolling_a_list_by_one_of_its_sliders_leaves_the_value_alone()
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

    SKColor ColourAt(Vector2 at)
    {
        using var picture = stage.Picture();
        using var pixels = SKBitmap.FromImage(picture);
        return pixels.GetPixel((int)(640 + at.X * 720 / 1280), (int)(360 - at.Y * 720 / 1280));
    }

    [Fact]
    public void A_carried_item_is_seen_above_everything_and_stays_where_it_is_dropped()
    {
        DragItem item;
        DropTarget? reached = null;
        List<string> events = [];
        var taken = new Box
        {
            X = 500, Width = 200, Height = 200,
            Colour = SKColors.Blue,
            Components = [new DropTarget { Hovered = i => events.Add(i == null ? "off" : "on") }],
        };
        var refusing = new Box { X = 800, Width = 200, Height = 200, Components = [new DropTarget { Takes = _ => false }] };
        var view = Show(new ScrollView
        {
            Anchor = Anchor.Centre, X = -500, Width = 300, Height = 300,
            Children =
            [
                new Box { Anchor = Anchor.Top, Width = 300, Height = 900, Colour = SKColors.Green },
                item = new DragItem
                {
                    Anchor = Anchor.Top, Width = 100, Height = 100,
                    Drags = DragAxes.Across,
                    Children = [new Box { Anchor = Anchor.Fill, Colour = SKColors.Red }],
                },
            ],
        });
        Show(taken);
        Show(refusing);
        item.LetGo = t => reached = t;
        var home = item.WorldPosition;
        var grabbed = home + new Vector2(20, 20);

        stage.Platform.Input.PointerDown(grabbed);
        stage.Platform.Input.PointerMoved(grabbed + new Vector2(20, 0));
        stage.Platform.Input.PointerMoved(taken.WorldPosition);
        stage.Run(.2);
        Assert.Equal(SKColors.Red, ColourAt(taken.WorldPosition));
        Assert.Equal(SKColors.Green, ColourAt(home));

        stage.Platform.Input.PointerMoved(refusing.WorldPosition);
        stage.Platform.Input.PointerUp(refusing.WorldPosition);
        stage.Run(1);
        Assert.Null(reached);
        Assert.Equal(SKColors.Red, ColourAt(home));

        stage.Drag(grabbed, taken.WorldPosition);
        Assert.Equal(taken, reached?.Object);
        Assert.Equal(taken, item.Parent);
        stage.Run(1);
        Assert.Equal(SKColors.Green, ColourAt(home));
        Assert.Equal(["on", "off", "on", "off"], events);
        Assert.Equal(3, stage.Scene.Root.Children.Count);

        // Down is the view's direction, not the item's.
        view.Add(item);
        stage.Run(.1);
        stage.Drag(grabbed, grabbed + new Vector2(0, 100), 1);
        Assert.True(view.ClipOffset.Y < -50);
    }

    [Fact]
    public void An_item_that_needs_holding_can_be_scrolled_by_and_vanishes_with_its_screen()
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
        var carried = 0;
        item.PickedUp = () => carried++;

        stage.Drag(Vector2.Zero, new(0, 200));
        Assert.Equal(0, carried);

        stage.Platform.Input.PointerDown(Vector2.Zero);
        stage.Run(.4);
        stage.Platform.Input.PointerMoved(new(300, 0));
        stage.Run(.1);
        Assert.Equal(1, carried);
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
    public void What_vanishes_under_the_finger_is_not_carried_off(bool forGood)
    {
        var screen = Show(new Panel
        {
            Children =
            [
                new DragItem
                {
                    Width = 100, Height = 100,
                    Drags = DragAxes.Across,
                    Children = [new Box { Anchor = Anchor.Fill }],
                },
            ],
        });

        stage.Platform.Input.PointerDown(Vector2.Zero);
        stage.Frame();
        if (forGood)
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
