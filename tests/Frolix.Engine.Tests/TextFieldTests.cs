using System.Numerics;

namespace Frolix.Engine.Tests;

public sealed class TextFieldTests : IDisposable
{
    readonly Stage stage = EmptyApp.Open();
    readonly Platform.Scope scope;
    readonly TextField field = new() { Width = 600, Height = 84, Inset = new(24, 12), FontSize = 40 };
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

    /// <summary>Keys by name, with "^" for Control and "+" for Shift before them; anything in quotes is typed.</summary>
    void Do(string keys)
    {
        foreach (var part in keys.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            if (part.StartsWith('\''))
                stage.Type(part.Trim('\'').Replace('_', ' '));
            else
                stage.Press(Enum.Parse<Key>(part.TrimStart('^', '+')), part.Contains('+'), part.Contains('^'));
    }

    /// <summary>Up and down in a text of several lines, or of one.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_list_scrolls_by_its_texts_and_the_keyboard_stays_where_it_was(int lines)
    {
        var text = new TextField { Anchor = Anchor.Top, Y = -400, Width = 500, Height = 120, Lines = lines, Text = "one two" };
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
        Do(keys);
        Assert.Equal(text, field.Text);
        Assert.Equal(text, changed[^1]);
    }

    [Fact]
    public void The_length_limit_never_splits_a_character()
    {
        field.MostLength = 5;
        field.Focus();
        Do("'abc𨋢𨋢'");
        Assert.Equal("abc𨋢", field.Text);
        Do("'x' Left Backspace 'yz'");
        Assert.Equal("aby𨋢", field.Text);

        stage.Platform.Clipboard.Text = "1\r\n2\u0007\n3456";
        Do("^A ^V");
        Assert.Equal("1 2 3", field.Text);

        field.Filter = TextField.Digits;
        field.MostLength = 0;
        Do("^A '１2a-3'");
        Assert.Equal("123", field.Text);
    }

    [Fact]
    public void Composed_text_shows_in_place_and_counts_once_it_is_final()
    {
        field.Suggestion = "你們";
        field.Focus();
        Do("'你們' Left");
        var before = field.CaretArea.Left;
        stage.Platform.Input.Composition("ㄏㄠˇ", 3);
        stage.Run(.02);
        Assert.Equal("你們", field.Text);
        Assert.True(field.CaretArea.Left > before + 80, "The caret goes along.");

        // A right click leaves it alone.
        stage.Platform.Input.Paste(default);
        // Keys belong to the input method now.
        Do("Backspace Enter Left");
        Assert.Empty(submitted);

        stage.Platform.Input.Text("好");
        stage.Platform.Input.Composition("", 0);
        stage.Run(.02);
        Assert.Equal("你好們", field.Text);
        Do("Enter");
        Assert.Equal(["你好們"], submitted);
    }

    /// <summary>The input method hands in what is left when it is stopped, as some do.</summary>
    [Theory]
    [InlineData("other field", "好", "x")]
    [InlineData("same field", "好x", "")]
    [InlineData("other window", "好x", "")]
    [InlineData("mouse's back button", "好x", "")]
    [InlineData("new text", "newx", "")]
    [InlineData("nothing", "好", "")]
    public void What_is_being_composed_is_typed_once_whatever_comes_between(string between, string first, string second)
    {
        var input = stage.Platform.Input;
        var other = new TextField { Width = 600, Height = 84, Y = 200 };
        stage.Scene.Root.Add(other);
        field.Focus();
        input.Composition("好", 1);
        stage.Run(.02);

        var left = "好";
        input.TextWanted += widget =>
        {
            if (widget != null || left.Length == 0)
                return;
            input.Composition(left, 1);
            input.Composition("", 0);
            input.Text(left);
            left = "";
        };

        switch (between)
        {
            case "other field": stage.Tap(other); break;
            case "same field": stage.Tap(field); break;
            case "other window": input.ReleaseAll(); break;
            case "mouse's back button": input.Back(); break;
            case "new text": field.Text = "new"; break;
            case "nothing": input.Focus(null); break;
        }

        stage.Run(.1);
        Do("End 'x'");
        Assert.Equal((first, second), (field.Text, other.Text));
    }

    [Fact]
    public void A_field_for_codes_takes_the_keys_themselves()
    {
        List<Widget?> wanted = [];
        stage.Platform.Input.TextWanted += wanted.Add;
        field.HasPlainKeys = true;
        field.Focus();
        foreach (var sign in "4b")
            stage.Platform.Input.KeyDown(new KeyPress(Key.Other, Sign: sign));
        stage.Platform.Input.KeyDown(new KeyPress(Key.C, Control: true, Sign: 'c'));
        stage.Run(.02);
        Assert.Equal("4b", field.Text);
        Assert.Empty(wanted);

        // The system's keyboard on the glass tells of its keys and of their text.
        stage.Platform.Input.Focus(null);
        stage.Platform.Input.HasKeyboard = () => false;
        field.Focus();
        stage.Platform.Input.KeyDown(new KeyPress(Key.Other, Sign: 'c'));
        stage.Type("c");
        Assert.Equal("4bc", field.Text);
        Assert.Equal(field, wanted[0]);
    }

    [Fact]
    public void The_mouse_places_the_caret_and_selects()
    {
        field.Text = "hello wide world";
        float X(int letters) => -300 + 24 + Fonts.Width(field.Text[..letters], 40);

        stage.Tap(new Vector2(X(5) + 1, 0));
        Do("','");
        Assert.Equal("hello, wide world", field.Text);

        stage.Drag(new(X(7), 10), new(X(12), -5));
        Do("^C 'big_'");
        Assert.Equal("wide ", stage.Platform.Clipboard.Text);
        Assert.Equal("hello, big world", field.Text);

        stage.Run(1);
        stage.Tap(new Vector2(X(8), 0));
        stage.Tap(new Vector2(X(8), 0));
        Do("'large'");
        Assert.Equal("hello, large world", field.Text);
    }

    [Fact]
    public void A_long_text_scrolls_so_that_the_caret_stays_inside()
    {
        field.Focus();
        Do($"'{new string('W', 60)}'");
        Assert.InRange(field.CaretArea.Left, 500, 600 - 24);
        Do("Home");
        Assert.Equal(22, field.CaretArea.Left, 1f);
        Do("^A 'x'");
        Assert.Equal(22 + Fonts.Width("x", 40), field.CaretArea.Left, 1f);
    }

    [Fact]
    public void Several_lines_break_and_scroll()
    {
        field.Lines = 3;
        field.Height = float.NaN;
        field.Focus();
        Do("'first' Enter Enter 'third' Up Up End 'x' Down 'y' Home 'z'");
        Assert.Equal("firstx\nzy\nthird", field.Text);
        Do("^Enter");
        Assert.Single(submitted);

        stage.Type("\n" + string.Concat(Enumerable.Repeat("王小明", 20)));
        var bottom = field.Size.Y / 2;
        Assert.InRange(field.CaretArea.Bottom, 0, field.Size.Y);
        Do("^Home");
        Assert.Equal(12, field.CaretArea.Top, 2f);

        // Thirteen of the wide characters fit into a line.
        field.Text = string.Concat(Enumerable.Repeat("王", 20));
        Do("Home 'x'");
        Assert.Equal(13, field.Text.IndexOf('x'));
    }

    [Fact]
    public void The_field_answers_to_focus()
    {
        List<bool> focus = [];
        field.FocusChanged = focus.Add;
        field.Text = "old";
        field.Placeholder.Text = "name?";
        Assert.DoesNotContain("name?", stage.Texts());

        Do("Tab 'new_name' Escape 'lost'");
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
