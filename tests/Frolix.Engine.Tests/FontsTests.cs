using System.ComponentModel;
using System.Diagnostics;
using SkiaSharp;

namespace Frolix.Engine.Tests;

/// <summary>
/// Characters that the bundled fonts don't have are drawn with the system's fonts, or else as a box.
/// They are never left out.
/// </summary>
public sealed class FontsTests
{
    const float Size = 60;

    /// <summary>
    /// Whether one of the system's fonts has a character, or a coloured picture of it.
    /// Finds this out without the app's code.
    /// </summary>
    static bool SystemHasCharacter(int character, bool isColoured = false)
    {
        if (!OperatingSystem.IsLinux())
            return character != 0x10FFFD;
        try
        {
            var pattern = $":charset={character:x}{(isColoured ? ":color=true" : "")}";
            using var list = Process.Start(new ProcessStartInfo("fc-list", pattern) { RedirectStandardOutput = true })!;
            return list.StandardOutput.ReadToEnd().Length > 0;
        }
        catch (Win32Exception)
        {
            return false;
        }
    }

    static SKBitmap Draw(string text)
    {
        var bitmap = new SKBitmap(600, 100);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(SKColors.White);
        using var paint = new SKPaint { Color = SKColors.Black };
        Fonts.ShapeText(text, Size).Draw(canvas, 0, 75, paint);
        return bitmap;
    }

    static float InkBetween(SKBitmap bitmap, float from, float to) =>
        Enumerable.Range(0, bitmap.Height).Sum(y =>
            Enumerable.Range((int)from, (int)(to - from)).Sum(x => 1 - bitmap.GetPixel(x, y).Green / 255f));

    [Fact]
    public void Every_character_of_a_name_is_drawn()
    {
        const string name = "김민수 😀\U0010FFFD";
        using SKBitmap drawn = Draw(name), box = Draw("□");
        var (starts, ends) = Fonts.MeasureLetters(name, Size);
        var boxInk = InkBetween(box, 0, 100);

        for (var i = 0; i < name.Length; i += char.IsHighSurrogate(name[i]) ? 2 : 1)
        {
            var ink = InkBetween(drawn, starts[i], ends[i]);
            if (name[i] == ' ')
                Assert.Equal(0, ink);
            else if (SystemHasCharacter(char.ConvertToUtf32(name, i)))
                Assert.True(ink > 200 && Math.Abs(ink - boxInk) > 20, $"{i}: {ink}, a box has {boxInk}");
            else
                Assert.InRange(ink, boxInk * .9, boxInk * 1.1);
        }
    }

    [Fact]
    public void An_emoji_of_several_characters_is_drawn_as_one()
    {
        var hasEmoji = SystemHasCharacter(0x1F600, isColoured: true);
        if (hasEmoji)
            foreach (var emoji in (string[])["👨‍👩‍👧", "👍🏽", "🤷🏻‍♀️", "🇭🇰"])
                Assert.Equal(Fonts.MeasureWidth("😀", Size), Fonts.MeasureWidth(emoji, Size), .5f);
        Assert.Equal(Fonts.MeasureWidth(hasEmoji ? "😀" : "❤", Size), Fonts.MeasureWidth("❤️", Size), .5f);

        var (starts, ends) = Fonts.MeasureLetters("a👍🏽b", Size);
        Assert.Equal(starts[1] + Fonts.MeasureWidth("👍🏽", Size), ends[4], .5f);
        Assert.Equal(ends[4], starts[5], .5f);
    }
}
