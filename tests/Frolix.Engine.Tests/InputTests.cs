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

    string TakeLog()
    {
        var all = string.Join(" ", log);
        log.Clear();
        return all;
    }

    sealed class FocusBox : Box
    {
        protected internal override bool TakesFocus => true;
    }

    Box CreateButton(string name, float x = 0, float y = 0, float size = 100) => new FocusBox
    {
        Name = name,
        X = x, Y = y, Width = size, Height = size,
        Touchable = true,
        Tapped = () => log.Add(name),
        Pressed = down => log.Add(name + (down ? "+" : "-")),
    };

    [Fact]
    public void The_topmost_visible_widget_gets_the_touch()
    {
        var low = CreateButton("low", size: 400);
        var high = CreateButton("high");
        var cover = new Box { Width = 100, Height = 100 };
        var window = new Panel
        {
            Anchor = Anchor.Centre, Width = 100, Height = 100, X = 500,
            Clips = true,
            Children = [CreateButton("cut", size: 300)],
        };
        var rotated = new Widget { X = -600, Rotation = 45, Zoom = 2, Children = [CreateButton("turned")] };
        foreach (var widget in new Widget[] { low, high, cover, window, rotated })
            stage.Scene.Root.Add(widget);
        stage.Scene.Layout();

        string NameAt(float x, float y = 0) => InputState.Find(stage.Scene, new(x, y))?.Name ?? "";
        Assert.Equal(
            "high low cut  turned  turned",
            string.Join(" ", NameAt(0), NameAt(60), NameAt(540), NameAt(560), NameAt(-600), NameAt(-510, 90), NameAt(-470)));

        cover.Touchable = true;
        Assert.Equal("", NameAt(0));
        cover.Visible = false;
        high.Alpha = 0;
        Assert.Equal("low", NameAt(0));
        low.Active = false;
        Assert.Equal("", NameAt(0));
        Assert.Throws<InvalidOperationException>(() => stage.Tap(low));
    }

    [Fact]
    public void A_touch_taps_or_drags_but_never_both()
    {
        var parent = new Panel
        {
            DragDirections = DragAxes.Horizontal,
            DragStarted = s => log.Add("drag"),
            DragEnded = s => log.Add($"{s.Total.X:0}"),
            Children = [CreateButton("a"), CreateButton("b", 300)],
        };
        stage.Scene.Root.Add(parent);
        stage.RunFrame();

        stage.Drag(Vector2.Zero, new(8, 8));
        Assert.Equal("a+ a- a", TakeLog());
        stage.Drag(Vector2.Zero, new(300, 0));
        Assert.Equal("a+ a- drag 300", TakeLog());

        // The parent can't be dragged down, and leaving the button cancels the tap.
        stage.Drag(Vector2.Zero, new(0, 300));
        Assert.Equal("a+ a-", TakeLog());

        Input.PointerDown(Vector2.Zero, 1);
        Input.PointerDown(new(300, 0), 2);
        Input.PointerUp(Vector2.Zero, 1);
        Input.PointerUp(new(300, 0), 2);
        stage.RunFrame();
        Assert.Equal("a+ b+ a- a b- b", TakeLog());

        Input.PointerDown(Vector2.Zero);
        stage.RunFrame();
        Input.ReleaseAll();
        Input.PointerUp(Vector2.Zero);
        stage.RunFrame();
        Assert.Equal("a+ a-", TakeLog());

        // A widget that is destroyed while it is pressed isn't tapped.
        Input.PointerDown(Vector2.Zero);
        stage.RunFrame();
        parent.Children[0].Destroy();
        Input.PointerUp(Vector2.Zero);
        stage.RunFrame();
        Assert.DoesNotContain("a", TakeLog().Split(' '));
    }

    [Fact]
    public void A_double_click_does_not_press_a_widget_that_its_first_click_opened()
    {
        Widget first = CreateButton("first"), next = CreateButton("next");
        next.Active = false;
        first.Tapped += () => next.Active = true;
        stage.Scene.Root.Add(first);
        stage.Scene.Root.Add(next);

        stage.Tap(Vector2.Zero);
        stage.Run(.2);
        stage.Tap(Vector2.Zero);
        stage.Run(.3);
        Assert.Equal("first+ first- first", TakeLog());

        stage.Tap(Vector2.Zero);
        stage.Tap(Vector2.Zero);
        Assert.Equal("next+ next- next next+ next- next", TakeLog());
    }

    [Fact]
    public void A_second_click_presses_a_replacement_but_nothing_below_a_closed_page()
    {
        Widget below = CreateButton("below"), page = CreateButton("page");
        page.Tapped += page.Destroy;
        stage.Scene.Root.Add(below);
        stage.Scene.Root.Add(page);
        stage.Tap(Vector2.Zero);
        stage.Tap(Vector2.Zero);
        Assert.Equal("page+ page- page", TakeLog());
        stage.Run(.5);

        Widget row = CreateButton("row");
        row.Tapped += () =>
        {
            row.Destroy();
            stage.Scene.Root.Add(CreateButton("again"));
        };
        stage.Scene.Root.Add(row);
        stage.Tap(Vector2.Zero);
        stage.Tap(Vector2.Zero);
        Assert.Equal("row+ row- row again+ again- again", TakeLog());
    }

    [Fact]
    public void A_repeated_tap_is_ignored_but_a_drag_at_the_same_place_counts()
    {
        Widget sheet = CreateButton("sheet", size: 400), question = CreateButton("question");
        sheet.DragDirections = DragAxes.Both;
        sheet.DragStarted = _ => log.Add("draw");
        question.Tapped += () =>
        {
            question.Active = false;
            Input.IgnoreRepeatedTap();
        };
        stage.Scene.Root.Add(sheet);
        stage.Scene.Root.Add(question);

        stage.Tap(Vector2.Zero);
        stage.Run(.5);
        stage.Tap(new Vector2(30, 0));
        Assert.Equal("question+ question- question", TakeLog());
        stage.Drag(Vector2.Zero, new(50, 0), .1);
        Assert.Equal("draw", TakeLog());
        stage.Run(.5);
        stage.Tap(Vector2.Zero);
        Assert.Equal("sheet+ sheet- sheet", TakeLog());
    }

    [Fact]
    public void Hovering_changes_when_a_widget_moves_under_the_mouse()
    {
        var a = CreateButton("a");
        a.Hovered = over => log.Add(over ? "in" : "out");
        stage.Scene.Root.Add(a);

        Input.PointerMoved(new(500, 0));
        Input.PointerMoved(Vector2.Zero);
        Input.PointerMoved(new(10, 0));
        stage.RunFrame();
        Assert.Equal("in", TakeLog());

        a.X = 300;
        stage.RunFrame();
        Assert.Equal("out", TakeLog());
        a.X = 0;
        stage.RunFrame();
        a.Active = false;
        stage.RunFrame();
        Assert.Equal("in out", TakeLog());
    }

    [Fact]
    public void Tab_visits_the_reachable_widgets_in_reading_order()
    {
        var list = new ScrollView
        {
            Anchor = Anchor.Centre, Y = -300, Width = 600, Height = 300,
            Children =
            [
                new UIGrid
                {
                    Anchor = Anchor.Top, Columns = 1, CellSize = new(600, 200),
                    Children = [CreateButton("row1"), CreateButton("row2"), CreateButton("row3")],
                },
            ],
        };
        var covered = new Panel { Children = [CreateButton("hidden", 700)] };
        Widget[] widgets =
        [
            covered,
            CreateButton("b", 200, 310),
            CreateButton("c", -200, 100),
            CreateButton("a", -200, 300),
            list,
            new Box { X = 700, Width = 200, Height = 200, Touchable = true },
        ];
        foreach (var widget in widgets)
            stage.Scene.Root.Add(widget);
        stage.RunFrame();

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
        Assert.Equal("row3", TakeLog());
        Assert.True(list.ClipOffset.Y < -200);

        // A tap gives a button the focus without showing it, and Space then taps nothing.
        stage.Tap(new Vector2(-200, 100));
        stage.Press(Key.Space);
        Assert.Equal("c+ c- c", TakeLog());
        Assert.False(Input.ShowsFocus);
        Input.Focus(null);
        stage.Press(Key.Tab);
        Assert.Equal("row1", Input.Focused!.Name);
    }

    [Fact]
    public void A_covered_text_field_gets_the_focus_back_when_it_is_visible_again()
    {
        var field = new TextField { Width = 200 };
        var panel = new Panel { Touchable = true, Active = false, Children = [CreateButton("answer")] };
        var backCount = 0;
        stage.Scene.Root.Add(field);
        var below = new Panel
        {
            Active = false,
            Components = [new KeyListener(_ => log.Add("key")), new BackListener(() => backCount++)],
        };
        stage.Scene.Root.Add(below);
        stage.Scene.Root.Add(panel);
        panel.Add(new BackListener(() => panel.Active = false));

        field.Focus();
        stage.Type("a");
        panel.Active = true;
        below.Active = true; // the game continues below the panel
        stage.RunFrame();
        stage.Type("b");
        stage.Press(Key.Z);
        stage.Tap(Vector2.Zero);
        field.Focus();
        Assert.Equal("answer", Input.Focused!.Name);

        stage.Press(Key.Escape);
        Assert.Equal(("a", 0, "answer+ answer- answer"), (field.Text, backCount, TakeLog()));
        stage.Type("c");
        stage.Press(Key.F5);
        Assert.Equal(("ac", "key"), (field.Text, TakeLog()));

        // A panel that moves off the screen loses the focus, and the text field gets it back.
        panel.Active = true;
        stage.RunFrame();
        stage.Tap(Vector2.Zero);
        panel.Shift = new(0, 900);
        stage.RunFrame();
        stage.Type("d");
        Assert.Equal("acd", field.Text);
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void Enter_presses_the_button_again_after_a_panel_has_closed_unless_the_pointer_was_used(bool tapped)
    {
        var panel = new Panel { Touchable = true, Active = false };
        panel.Add(new BackListener(() => panel.Active = false));
        stage.Scene.Root.Add(CreateButton("notes"));
        stage.Scene.Root.Add(panel);

        stage.Press(Key.Tab);
        panel.Active = true;
        stage.RunFrame();
        if (tapped)
            stage.Tap(Vector2.Zero);
        stage.Press(Key.Escape);

        TakeLog();
        stage.Press(Key.Enter);
        Assert.Equal(tapped ? "" : "notes", TakeLog());
    }

    [Fact]
    public void Escape_goes_back_unless_a_text_field_uses_it()
    {
        var backCount = 0;
        var field = new TextField { Width = 200, Text = "half a sen" };
        stage.Scene.Root.Add(field);
        stage.Scene.Root.Add(new SceneObject { Components = [new BackListener(() => backCount++)] });

        field.Focus();
        stage.Press(Key.Escape);
        Assert.Equal(0, backCount);
        stage.Press(Key.Escape);
        Input.Back();
        stage.Run(.1);
        Assert.Equal(2, backCount);

        field.Text = "";
        field.Focus();
        stage.Press(Key.Escape);
        Assert.Equal(3, backCount);
    }

    sealed class BackListener(Action onBack) : Component
    {
        protected internal override void OnStep()
        {
            if (Platform.Current.Input.BackPressed)
                onBack();
        }
    }
}
