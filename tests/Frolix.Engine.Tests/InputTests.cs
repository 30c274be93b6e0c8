using System.Numerics;

namespace Frolix.Engine.Tests;

public sealed class InputTests : IDisposable
{
    readonly Stage stage = EmptyApp.Open();
    readonly Platform.Scope scope;
    readonly List<string> log = [];

    public InputTests() => scope = stage.Platform.Enter();

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
    }

    InputState Input => stage.Platform.Input;

    string Log()
    {
        var all = string.Join(" ", log);
        log.Clear();
        return all;
    }

    sealed class FocusBox : Box
    {
        protected internal override bool TakesFocus => true;
    }

    Box Button(string name, float x = 0, float y = 0, float size = 100) => new FocusBox
    {
        Name = name,
        X = x, Y = y, Width = size, Height = size,
        Touchable = true,
        Tapped = () => log.Add(name),
        Pressed = down => log.Add(name + (down ? "+" : "-")),
    };

    [Fact]
    public void The_topmost_widget_that_can_be_seen_there_gets_the_touch()
    {
        var low = Button("low", size: 400);
        var high = Button("high");
        var cover = new Box { Width = 100, Height = 100 };
        var window = new Panel
        {
            Anchor = Anchor.Centre, Width = 100, Height = 100, X = 500,
            Clips = true,
            Children = [Button("cut", size: 300)],
        };
        var turned = new Widget { X = -600, Rotation = 45, Zoom = 2, Children = [Button("turned")] };
        foreach (var widget in new Widget[] { low, high, cover, window, turned })
            stage.Scene.Root.Add(widget);
        stage.Scene.Layout();

        string At(float x, float y = 0) => InputState.Find(stage.Scene, new(x, y))?.Name ?? "";
        Assert.Equal("high low cut  turned  turned", string.Join(" ", At(0), At(60), At(540), At(560), At(-600), At(-510, 90), At(-470)));

        cover.Touchable = true;
        Assert.Equal("", At(0));
        cover.Visible = false;
        high.Alpha = 0;
        Assert.Equal("low", At(0));
        low.Active = false;
        Assert.Equal("", At(0));
        Assert.Throws<InvalidOperationException>(() => stage.Tap(low));
    }

    [Fact]
    public void A_touch_taps_or_drags_but_never_both()
    {
        var around = new Panel
        {
            Drags = DragAxes.Across,
            DragStarted = s => log.Add("drag"),
            DragEnded = s => log.Add($"{s.Total.X:0}"),
            Children = [Button("a"), Button("b", 300)],
        };
        stage.Scene.Root.Add(around);
        stage.Frame();

        stage.Drag(Vector2.Zero, new(8, 8));
        Assert.Equal("a+ a- a", Log());
        stage.Drag(Vector2.Zero, new(300, 0));
        Assert.Equal("a+ a- drag 300", Log());

        // Down is nobody's direction: leaving the widget ends it, and coming back does not help.
        stage.Drag(Vector2.Zero, new(0, 300));
        Assert.Equal("a+ a-", Log());

        Input.PointerDown(Vector2.Zero, 1);
        Input.PointerDown(new(300, 0), 2);
        Input.PointerUp(Vector2.Zero, 1);
        Input.PointerUp(new(300, 0), 2);
        stage.Frame();
        Assert.Equal("a+ b+ a- a b- b", Log());

        Input.PointerDown(Vector2.Zero);
        stage.Frame();
        Input.ReleaseAll();
        Input.PointerUp(Vector2.Zero);
        stage.Frame();
        Assert.Equal("a+ a-", Log());

        // What vanishes under the finger is not tapped.
        Input.PointerDown(Vector2.Zero);
        stage.Frame();
        around.Children[0].Destroy();
        Input.PointerUp(Vector2.Zero);
        stage.Frame();
        Assert.DoesNotContain("a", Log().Split(' '));
    }

    [Fact]
    public void A_double_click_does_not_press_what_its_first_click_brought_up()
    {
        Widget first = Button("first"), next = Button("next");
        next.Active = false;
        first.Tapped += () => next.Active = true;
        stage.Scene.Root.Add(first);
        stage.Scene.Root.Add(next);

        stage.Tap(Vector2.Zero);
        stage.Run(.2);
        stage.Tap(Vector2.Zero);
        stage.Run(.3);
        Assert.Equal("first+ first- first", Log());

        stage.Tap(Vector2.Zero);
        stage.Tap(Vector2.Zero);
        Assert.Equal("next+ next- next next+ next- next", Log());
    }

    [Fact]
    public void A_double_click_on_what_is_gone_by_then_is_for_what_was_made_anew_there()
    {
        Widget below = Button("below"), page = Button("page");
        page.Tapped += page.Destroy;
        stage.Scene.Root.Add(below);
        stage.Scene.Root.Add(page);
        stage.Tap(Vector2.Zero);
        stage.Tap(Vector2.Zero);
        Assert.Equal("page+ page- page", Log());
        stage.Run(.5);

        Widget row = Button("row");
        row.Tapped += () =>
        {
            row.Destroy();
            stage.Scene.Root.Add(Button("again"));
        };
        stage.Scene.Root.Add(row);
        stage.Tap(Vector2.Zero);
        stage.Tap(Vector2.Zero);
        Assert.Equal("row+ row- row again+ again- again", Log());
    }

    [Fact]
    public void Hovering_follows_what_moves_under_the_mouse()
    {
        var a = Button("a");
        a.Hovered = over => log.Add(over ? "in" : "out");
        stage.Scene.Root.Add(a);

        Input.PointerMoved(new(500, 0));
        Input.PointerMoved(Vector2.Zero);
        Input.PointerMoved(new(10, 0));
        stage.Frame();
        Assert.Equal("in", Log());

        a.X = 300;
        stage.Frame();
        Assert.Equal("out", Log());
        a.X = 0;
        stage.Frame();
        a.Active = false;
        stage.Frame();
        Assert.Equal("in out", Log());
    }

    [Fact]
    public void Tab_goes_through_what_can_be_reached_in_reading_order()
    {
        var list = new ScrollView
        {
            Anchor = Anchor.Centre, Y = -300, Width = 600, Height = 300,
            Children =
            [
                new UIGrid
                {
                    Anchor = Anchor.Top, Columns = 1, Cell = new(600, 200),
                    Children = [Button("row1"), Button("row2"), Button("row3")],
                },
            ],
        };
        var covered = new Panel { Children = [Button("hidden", 700)] };
        Widget[] widgets =
        [
            covered,
            Button("b", 200, 310),
            Button("c", -200, 100),
            Button("a", -200, 300),
            list,
            new Box { X = 700, Width = 200, Height = 200, Touchable = true },
        ];
        foreach (var widget in widgets)
            stage.Scene.Root.Add(widget);
        stage.Frame();

        List<string> reached = [];
        for (var i = 0; i < 7; i++)
        {
            stage.Press(Key.Tab);
            stage.Run(1);
            reached.Add(Input.Focused!.Name);
        }
        Assert.Equal("a b c row1 row2 row3 a", string.Join(" ", reached));

        stage.Press(Key.Tab, shift: true);
        stage.Press(Key.Enter);
        Assert.Equal("row3", Log());
        Assert.True(list.ClipOffset.Y < -200);

        // A tap takes the keyboard without showing it, and Space then taps nothing.
        stage.Tap(new Vector2(-200, 100));
        stage.Press(Key.Space);
        Assert.Equal("c+ c- c", Log());
        Assert.False(Input.ShowsFocus);
        Input.Focus(null);
        stage.Press(Key.Tab);
        Assert.Equal("row1", Input.Focused!.Name);
    }

    [Fact]
    public void What_is_covered_gets_the_keyboard_back_when_it_can_be_seen_again()
    {
        var field = new TextField { Width = 200 };
        var panel = new Panel { Touchable = true, Active = false, Children = [Button("answer")] };
        var back = 0;
        stage.Scene.Root.Add(field);
        var below = new Panel
        {
            Active = false,
            Components = [new KeyListener(_ => log.Add("key")), new BackCounter(() => back++)],
        };
        stage.Scene.Root.Add(below);
        stage.Scene.Root.Add(panel);
        panel.Add(new BackCounter(() => panel.Active = false));

        field.Focus();
        stage.Type("a");
        panel.Active = true;
        below.Active = true; // the game has gone on
        stage.Frame();
        stage.Type("b");
        stage.Press(Key.Z);
        stage.Tap(Vector2.Zero);
        field.Focus();
        Assert.Equal("answer", Input.Focused!.Name);

        stage.Press(Key.Escape);
        Assert.Equal(("a", 0, "answer+ answer- answer"), (field.Text, back, Log()));
        stage.Type("c");
        stage.Press(Key.F5);
        Assert.Equal(("ac", "key"), (field.Text, Log()));

        // It moves out, and what was tapped on it goes along.
        panel.Active = true;
        stage.Frame();
        stage.Tap(Vector2.Zero);
        panel.Shift = new(0, 900);
        stage.Frame();
        stage.Type("d");
        Assert.Equal("acd", field.Text);
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void Who_uses_the_keys_goes_on_with_them_when_a_panel_has_closed(bool tapped)
    {
        var panel = new Panel { Touchable = true, Active = false };
        panel.Add(new BackCounter(() => panel.Active = false));
        stage.Scene.Root.Add(Button("notes"));
        stage.Scene.Root.Add(panel);

        stage.Press(Key.Tab);
        panel.Active = true;
        stage.Frame();
        if (tapped)
            stage.Tap(Vector2.Zero);
        stage.Press(Key.Escape);

        Log();
        stage.Press(Key.Enter);
        Assert.Equal(tapped ? "" : "notes", Log());
    }

    [Fact]
    public void Escape_goes_back_unless_somebody_uses_it()
    {
        var back = 0;
        var field = new TextField { Width = 200, Text = "half a sen" };
        stage.Scene.Root.Add(field);
        stage.Scene.Root.Add(new SceneObject { Components = [new BackCounter(() => back++)] });

        field.Focus();
        stage.Press(Key.Escape);
        Assert.Equal(0, back);
        stage.Press(Key.Escape);
        Input.Back();
        stage.Run(.1);
        Assert.Equal(2, back);

        field.Text = "";
        field.Focus();
        stage.Press(Key.Escape);
        Assert.Equal(3, back);
    }

    sealed class BackCounter(Action count) : Component
    {
        protected internal override void OnStep()
        {
            if (Platform.Current.Input.BackPressed)
                count();
        }
    }
}
