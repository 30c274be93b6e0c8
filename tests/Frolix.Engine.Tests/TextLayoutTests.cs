namespace Frolix.Engine.Tests;

/// <summary>Tests that measure what the process does, and so run when no others do.</summary>
[CollectionDefinition(nameof(Alone), DisableParallelization = true)]
public sealed class Alone;

[Collection(nameof(Alone))]
public sealed class TextLayoutTests
{
    const float Size = 30;

    [Fact]
    public void A_field_may_have_no_room_yet() => Assert.Single(TextLayout.Fit("", Size, false, -Size, 2).Lines);

    /// <summary>The lines in a room as wide as so many Chinese characters.</summary>
    static string Lines(string text, float room, int most = 0)
    {
        var fit = TextLayout.Fit(text, Size, false, room * Size, most, least: 1);
        // Runs keep no text, but each letter of these texts can be told by where the next line begins.
        var at = 0;
        List<string> lines = [];
        foreach (var line in fit.Lines)
        {
            while (at < text.Length && text[at] is ' ' or '\n')
                at++;
            var end = at + 1;
            while (end < text.Length && Fonts.Width(text[at..end], Size) < line.Width - 1)
                end++;
            lines.Add(text[at..end]);
            at = end;
        }
        return string.Join("|", lines);
    }

    [Theory]
    [InlineData("一二三四五六七八九十一", 10, "一二三四五六|七八九十一")] // no scrap on the last line
    [InlineData("輪到你了，說說你的詞語吧", 10, "輪到你了，|說說你的詞語吧")] // rather at a mark than in the middle
    [InlineData("一二三四五，六七八", 5, "一二三四|五，六七八")] // no mark at a line's beginning
    [InlineData("Everybody is called together first", 12, "Everybody is called|together first")]
    [InlineData("還要再過三十秒，12個人", 10, "還要再過三十秒，|12個人")]
    [InlineData("你的珠璣妙算房間還在，要回去嗎？", 14, "你的珠璣妙算房間還在，|要回去嗎？")]
    [InlineData("每晚查看一名玩家是好人還是狼人", 14, "每晚查看一名玩家|是好人還是狼人")] // no word is broken
    [InlineData("一二三四五騎士六七八九十", 6, "一二三四|五騎士六|七八九十")] // not even to save a line
    [InlineData("一二三\n四五六", 10, "一二三|四五六")]
    [InlineData("Four colours, ten guesses, one code", 13, "Four colours,|ten guesses, one code")]
    [InlineData("Sleep, accuse, vote. Trust nobody", 13, "Sleep, accuse, vote.|Trust nobody")] // a sentence rather than a part of it
    public void Lines_break_where_a_reader_would(string text, float room, string lines) => Assert.Equal(lines, Lines(text, room));

    [Theory]
    [InlineData(-16)]
    [InlineData(float.NaN)]
    public void No_text_fits_also_where_there_is_no_room_yet(float room) =>
        Assert.Single(TextLayout.Fit("", Size, false, room, 2).Lines);

    [Fact]
    public void Chinese_and_Latin_keep_apart_in_labels_and_in_fields()
    {
        float one = Fonts.Width("第", Size) + Fonts.Width("12", Size) + Fonts.Width("局", Size);
        Assert.Equal(one + Size / 3, Fonts.Width("第12局", Size), .01f);
        Assert.Equal(Fonts.Width("第", Size) + Fonts.Width("，", Size) + Fonts.Width("a", Size), Fonts.Width("第，a", Size), .01f);

        var flow = new TextFlow("第12局", Size, float.PositiveInfinity, Size);
        Assert.Equal(one + Size / 3, flow.Size.X, .01f);
        Assert.Equal(Fonts.Width("第", Size) + Size / 6, flow.PlaceOf(1, 0, TextAlign.Left).X, .01f);
    }

    [Fact]
    public void Black_shows_no_infinity_and_half_a_character_hides_nothing()
    {
        Assert.Equal(Fonts.Width("∞", Size), Fonts.Width("∞", Size, heavy: true));
        Assert.True(Fonts.Width("王\uD83D小明", Size) > 3 * Size);
        // What only joins or varies characters takes no room.
        Assert.Equal(Fonts.Width("ab", Size), Fonts.Width("a\u200D\uFE0Fb", Size), .01f);
    }

    [Theory]
    [InlineData("W")]
    [InlineData("王")]
    [InlineData("i ")]
    [InlineData("\u200D")]
    [InlineData("\n")]
    [InlineData("\uD83D")]
    public void No_text_is_long_enough_to_hold_a_window_up(string letter)
    {
        var text = string.Concat(Enumerable.Repeat(letter, 100_000));
        TextLayout.Fit($"warm 王{letter}", Size, true, 300, 2);

        // A busy machine makes it take longer, but not do more.
        var before = Environment.CpuUsage.TotalTime;
        foreach (var most in new[] { 1, 3, 0 })
        {
            var fit = TextLayout.Fit(text + most, Size, true, 300, most);
            Assert.True(fit.IsCut);
            Assert.InRange(fit.Lines.Count, 1, most == 0 ? 5000 : most);
        }
        Assert.InRange((Environment.CpuUsage.TotalTime - before).TotalMilliseconds, 0, 400);
    }
}
