using System.Numerics;

namespace Frolix.Engine.Tests;

public sealed class TextFieldTests : IDisposable
{
    readonly Stage stage = EmptyApp.Open();
    readonly Platform.Scope scope;
    readonly TextField field = new() { Width = 600, Height = 84, Padding = new(24, 12), FontSize = 40 };
    readonly List<string> changed = [], submitted = [];

    public TextFieldTests()
    {
        scope = stage.Platform.Enter();
        field.Changed = changed.Add;
        field.Submitted = submitted.Add;
        stage.Scene.Root.Add(field);
        stage.Run(.1);
    }

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
    }

    /// <summary>
    /// Presses keys by their names, with "^" for Control and "+" for Shift. Types text in quotes, with "_" for a space.
    /// </summary>
    void PressKeys(string keys)
    {
        foreach (var part in keys.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            if (part.StartsWith('\''))
                stage.Type(part.Trim('\'').Replace('_', ' '));
            else
                stage.Press(Enum.Parse<Key>(part.TrimStart('^', '+')), part.Contains('+'), part.Contains('^'));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Scrolling_a_list_over_a_text_field_keeps_the_focus(int lines)
    {
        var text = new TextField { Anchor = Anchor.Top, Y = -400, Width = 500, Height = 120, VisibleLines = lines, Text = "one two" };
        var list = new ScrollView
        {
            Anchor = Anchor.Centre, Width = 600, Height = 900,
            Children = [text, new Box { Anchor = Anchor.Top, Width = 10, Height = 3000 }],
        };
        stage.Scene.Root.Add(list);
        stage.Run(.1);

        field.Focus();
        stage.Drag(text.WorldPosition, text.WorldPosition + new Vector2(0, 200));
        Assert.True(list.ClipOffset.Y < -100);
        Assert.True(field.IsFocused);

        list.ScrollTo(text, animated: false);
        stage.Drag(text.WorldPosition, text.WorldPosition - new Vector2(300, 0));
        Assert.True(text.IsFocused);
    }

    [Theory]
    [InlineData("'ab' 'c' Left 'd'", "abdc")]
    [InlineData("'one_two_three' ^Left ^Left '-' ^Backspace", "one two three")]
    [InlineData("'one_two_three' ^Left ^Backspace", "one three")]
    [InlineData("'one_two' Home ^Delete Delete", "two")]
    [InlineData("'abc' +Left +Left 'x'", "ax")]
    [InlineData("'abcd' +Home Left 'x'", "xabcd")]
    [InlineData("'abcd' Home Right +Right +Right ^X End ^V ^V", "adbcbc")]
    [InlineData("'a👨‍👩‍👧b𨋢' Backspace Backspace Backspace", "a")]
    [InlineData("'a👨‍👩‍👧b' Left Left 'x'", "ax👨‍👩‍👧b")]
    [InlineData("'a' 'b' '_' 'c' 'd' ^Z", "ab ")]
    [InlineData("'a' 'b' '_' 'c' 'd' ^Z ^Z ^Z ^Y", "ab")]
    [InlineData("'abc' ^A 'x' ^Z", "abc")]
    [InlineData("'abc' Backspace Backspace ^Z +^Z", "a")]
    public void Keys_edit_the_text(string keys, string text)
    {
        field.Focus();
        PressKeys(keys);
        Assert.Equal(text, field.Text);
        Assert.Equal(text, changed[^1]);
    }

    [Fact]
    public void The_length_limit_never_splits_a_character()
    {
        field.MaxLength = 5;
        field.Focus();
        PressKeys("'abc𨋢𨋢'");
        Assert.Equal("abc𨋢", field.Text);
        PressKeys("'x' Left Backspace 'yz'");
        Assert.Equal("aby𨋢", field.Text);

        stage.Platform.Clipboard.Text = "1\r\n2\u0007\n3456";
        PressKeys("^A ^V");
        Assert.Equal("1 2 3", field.Text);

        field.Filter = TextField.DigitsOnly;
        field.MaxLength = 0;
        PressKeys("^A '１2a-3'");
        Assert.Equal("123", field.Text);
    }

    sealed class CountingField : TextField
    {
        public int RefusedCount { get; private set; }

        protected override void OnTextRefused() => RefusedCount++;
    }

    [Fact]
    public void A_field_reports_only_text_that_it_does_not_take()
    {
        var digits = new CountingField { Filter = TextField.DigitsOnly, MaxLength = 2 };
        stage.Scene.Root.Add(digits);
        digits.Focus();
        foreach (var (keys, text, count) in ((string, string, int)[])
            [("'１' '2'", "12", 0), ("'3'", "12", 1), ("^A '1'", "1", 1), ("'x'", "1", 2), ("'234'", "12", 3), ("Backspace", "1", 3)])
        {
            PressKeys(keys);
            Assert.Equal((text, count), (digits.Text, digits.RefusedCount));
        }
    }

    [Fact]
    public void Composed_text_is_shown_at_the_caret_and_added_when_it_is_final()
    {
        field.Suggestion = "你們";
        field.Focus();
        PressKeys("'你們' Left");
        var caretBefore = field.CaretArea.Left;
        stage.Platform.Input.CompositionChanged("ㄏㄠˇ", 3);
        stage.Run(.02);
        Assert.Equal("你們", field.Text);
        Assert.True(field.CaretArea.Left > caretBefore + 80, "The caret goes along.");

        // A right click doesn't end the composition.
        stage.Platform.Input.Paste(default);
        // During the composition, these keys are for the input method.
        PressKeys("Backspace Enter Left");
        Assert.Empty(submitted);

        stage.Platform.Input.TextTyped("好");
        stage.Platform.Input.CompositionChanged("", 0);
        stage.Run(.02);
        Assert.Equal("你好們", field.Text);
        PressKeys("Enter");
        Assert.Equal(["你好們"], submitted);
    }

    /// <summary>The input method of this test sends the remaining text when it is stopped, as some real ones do.</summary>
    [Theory]
    [InlineData("other field", "好", "x")]
    [InlineData("same field", "好x", "")]
    [InlineData("other window", "好x", "")]
    [InlineData("mouse's back button", "好x", "")]
    [InlineData("new text", "newx", "")]
    [InlineData("nothing", "好", "")]
    public void Composed_text_is_added_only_once_when_the_composition_is_interrupted(
        string interruption, string expectedText, string expectedOtherText)
    {
        var input = stage.Platform.Input;
        var other = new TextField { Width = 600, Height = 84, Y = 200 };
        stage.Scene.Root.Add(other);
        field.Focus();
        input.CompositionChanged("好", 1);
        stage.Run(.02);

        var remainingText = "好";
        input.TextTargetChanged += widget =>
        {
            if (widget != null || remainingText.Length == 0)
                return;
            input.CompositionChanged(remainingText, 1);
            input.CompositionChanged("", 0);
            input.TextTyped(remainingText);
            remainingText = "";
        };

        switch (interruption)
        {
            case "other field": stage.Tap(other); break;
            case "same field": stage.Tap(field); break;
            case "other window": input.ReleaseAll(); break;
            case "mouse's back button": input.Back(); break;
            case "new text": field.Text = "new"; break;
            case "nothing": input.Focus(null); break;
        }

        stage.Run(.1);
        PressKeys("End 'x'");
        Assert.Equal((expectedText, expectedOtherText), (field.Text, other.Text));
    }

    [Fact]
    public void A_field_for_codes_reads_the_keys_without_an_input_method()
    {
        List<Widget?> textTargets = [];
        stage.Platform.Input.TextTargetChanged += textTargets.Add;
        field.IgnoresInputMethod = true;
        field.Focus();
        foreach (var character in "4b")
            stage.Platform.Input.KeyDown(new KeyPress(Key.Other, Character: character));
        stage.Platform.Input.KeyDown(new KeyPress(Key.C, Control: true, Character: 'c'));
        stage.Run(.02);
        Assert.Equal("4b", field.Text);
        Assert.Empty(textTargets);

        // The system's on-screen keyboard reports each key and also its text.
        stage.Platform.Input.Focus(null);
        stage.Platform.Input.HasKeyboard = () => false;
        field.Focus();
        stage.Platform.Input.KeyDown(new KeyPress(Key.Other, Character: 'c'));
        stage.Type("c");
        Assert.Equal("4bc", field.Text);
        Assert.Equal(field, textTargets[0]);
    }

    [Fact]
    public void The_mouse_places_the_caret_and_selects()
    {
        field.Text = "hello wide world";
        float X(int letters) => -300 + 24 + Fonts.MeasureWidth(field.Text[..letters], 40);

        stage.Tap(new Vector2(X(5) + 1, 0));
        PressKeys("','");
        Assert.Equal("hello, wide world", field.Text);

        stage.Drag(new(X(7), 10), new(X(12), -5));
        PressKeys("^C 'big_'");
        Assert.Equal("wide ", stage.Platform.Clipboard.Text);
        Assert.Equal("hello, big world", field.Text);

        stage.Run(1);
        stage.Tap(new Vector2(X(8), 0));
        stage.Tap(new Vector2(X(8), 0));
        PressKeys("'large'");
        Assert.Equal("hello, large world", field.Text);
    }

    [Fact]
    public void A_long_text_scrolls_so_that_the_caret_stays_inside()
    {
        field.Focus();
        PressKeys($"'{new string('W', 60)}'");
        Assert.InRange(field.CaretArea.Left, 500, 600 - 24);
        PressKeys("Home");
        Assert.Equal(22, field.CaretArea.Left, 1f);
        PressKeys("^A 'x'");
        Assert.Equal(22 + Fonts.MeasureWidth("x", 40), field.CaretArea.Left, 1f);
    }

    [Fact]
    public void A_text_of_several_lines_wraps_and_scrolls()
    {
        field.VisibleLines = 3;
        field.Height = float.NaN;
        field.Focus();
        PressKeys("'first' Enter Enter 'third' Up Up End 'x' Down 'y' Home 'z'");
        Assert.Equal("firstx\nzy\nthird", field.Text);
        PressKeys("^Enter");
        Assert.Single(submitted);

        stage.Type("\n" + string.Concat(Enumerable.Repeat("王小明", 20)));
        var bottom = field.Size.Y / 2;
        Assert.InRange(field.CaretArea.Bottom, 0, field.Size.Y);
        PressKeys("^Home");
        Assert.Equal(12, field.CaretArea.Top, 2f);

        // Thirteen of these wide characters fit into a line.
        field.Text = string.Concat(Enumerable.Repeat("王", 20));
        PressKeys("Home 'x'");
        Assert.Equal(13, field.Text.IndexOf('x'));
    }

    [Fact]
    public void Focus_changes_are_reported_and_an_empty_field_shows_its_placeholder()
    {
        List<bool> focus = [];
        field.FocusChanged = focus.Add;
        field.Text = "old";
        field.Placeholder.Text = "name?";
        Assert.DoesNotContain("name?", stage.Texts());

        PressKeys("Tab 'new_name' Escape 'lost'");
        Assert.Equal("new name", field.Text);
        Assert.Equal([true, false], focus);

        field.Text = "";
        Assert.Contains("name?", stage.Texts());
        field.Focus();
        field.Active = false;
        stage.Run(.1);
        Assert.Equal([true, false, true, false], focus);
    }
}
