namespace Frolix.Engine.Tests;

/// <summary>For tests that measure the whole process. No other tests run at the same time.</summary>
[CollectionDefinition(nameof(NotParallel), DisableParallelization = true)]
public sealed class NotParallel;

[Collection(nameof(NotParallel))]
public sealed class TextLayoutTests
{
    const float Size = 30;

    [Fact]
    public void An_empty_text_has_one_line_in_a_field_without_a_size() =>
        Assert.Single(TextLayout.Fit("", Size, false, -Size, 2).Lines);

    /// <summary>The lines of a text, separated by "|". The width is a number of Chinese characters.</summary>
    static string LinesOf(string text, float width, int maxLines = 0)
    {
        var fit = TextLayout.Fit(text, Size, false, width * Size, maxLines, minScale: 1);
        // Lines don't store their text, but their widths show which characters they have.
        var start = 0;
        List<string> lines = [];
        foreach (var line in fit.Lines)
        {
            while (start < text.Length && text[start] is ' ' or '\n')
                start++;
            var end = start + 1;
            while (end < text.Length && Fonts.MeasureWidth(text[start..end], Size) < line.Width - 1)
                end++;
            lines.Add(text[start..end]);
            start = end;
        }
        return string.Join("|", lines);
    }

    [Theory]
    [InlineData("一二三四五六七八九十一", 10, "一二三四五六|七八九十一")] // no very short last line
    [InlineData("輪到你了，說說你的詞語吧", 10, "輪到你了，|說說你的詞語吧")] // better after a punctuation mark than in the middle
    [InlineData("一二三四五，六七八", 5, "一二三四|五，六七八")] // no punctuation mark at the beginning of a line
    [InlineData("Everybody is called together first", 12, "Everybody is called|together first")]
    [InlineData("還要再過三十秒，12個人", 10, "還要再過三十秒，|12個人")]
    [InlineData("你的珠璣妙算房間還在，要回去嗎？", 14, "你的珠璣妙算房間還在，|要回去嗎？")]
    [InlineData("每晚查看一名玩家是好人還是狼人", 14, "每晚查看一名玩家|是好人還是狼人")] // no break within a word
    [InlineData("一二三四五騎士六七八九十", 6, "一二三四|五騎士六|七八九十")] // no break within a word, even if this takes one more line
    [InlineData("一二三\n四五六", 10, "一二三|四五六")]
    [InlineData("Four colours, ten guesses, one code", 13, "Four colours,|ten guesses, one code")]
    [InlineData("Sleep, accuse, vote. Trust nobody", 13, "Sleep, accuse, vote.|Trust nobody")] // better between sentences than within one
    public void Lines_break_where_a_reader_would(string text, float width, string lines) => Assert.Equal(lines, LinesOf(text, width));

    [Theory]
    [InlineData(-16)]
    [InlineData(float.NaN)]
    public void An_empty_text_has_one_line_even_without_a_valid_width(float width) =>
        Assert.Single(TextLayout.Fit("", Size, false, width, 2).Lines);

    [Fact]
    public void A_gap_separates_Chinese_and_Latin_in_labels_and_fields()
    {
        float widthWithoutGaps = Fonts.MeasureWidth("第", Size) + Fonts.MeasureWidth("12", Size) + Fonts.MeasureWidth("局", Size);
        Assert.Equal(widthWithoutGaps + Size / 3, Fonts.MeasureWidth("第12局", Size), .01f);
        Assert.Equal(
            Fonts.MeasureWidth("第", Size) + Fonts.MeasureWidth("，", Size) + Fonts.MeasureWidth("a", Size),
            Fonts.MeasureWidth("第，a", Size), .01f);

        var flow = new TextFlow("第12局", Size, float.PositiveInfinity, Size);
        Assert.Equal(widthWithoutGaps + Size / 3, flow.Size.X, .01f);
        Assert.Equal(Fonts.MeasureWidth("第", Size) + Size / 6, flow.PositionOf(1, 0, TextAlign.Left).X, .01f);
    }

    [Fact]
    public void An_infinity_sign_is_never_heavy_and_half_a_character_hides_no_text()
    {
        Assert.Equal(Fonts.MeasureWidth("∞", Size), Fonts.MeasureWidth("∞", Size, heavy: true));
        Assert.True(Fonts.MeasureWidth("王\uD83D小明", Size) > 3 * Size);
        // Characters that only join or vary others have no width.
        Assert.Equal(Fonts.MeasureWidth("ab", Size), Fonts.MeasureWidth("a\u200D\uFE0Fb", Size), .01f);
    }

    [Theory]
    [InlineData("W")]
    [InlineData("王")]
    [InlineData("i ")]
    [InlineData("\u200D")]
    [InlineData("\n")]
    [InlineData("\uD83D")]
    public void Very_long_texts_are_laid_out_quickly(string letter)
    {
        var text = string.Concat(Enumerable.Repeat(letter, 100_000));
        TextLayout.Fit($"warm 王{letter}", Size, true, 300, 2);

        // On a busy computer this takes longer, but not more processor time.
        var timeBefore = Environment.CpuUsage.TotalTime;
        foreach (var maxLines in new[] { 1, 3, 0 })
        {
            var fit = TextLayout.Fit(text + maxLines, Size, true, 300, maxLines);
            Assert.True(fit.IsTruncated);
            Assert.InRange(fit.Lines.Count, 1, maxLines == 0 ? 5000 : maxLines);
        }
        Assert.InRange((Environment.CpuUsage.TotalTime - timeBefore).TotalMilliseconds, 0, 400);
    }
}
