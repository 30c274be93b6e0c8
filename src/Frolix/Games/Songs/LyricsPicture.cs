using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Games.Songs;

/// <summary>
/// The stall picture of the song quiz.
/// Lines of songs fly towards the singer in two lanes and fade out before they arrive.
/// </summary>
sealed class LyricsPicture : Widget, IAnimatedPicture, ILocalised
{
    /// <summary>A flying line. Only a few are created and used again and again.</summary>
    sealed class Line
    {
        public string Text = "";
        public float Y, Size;
        public float Time, Seconds = 1;
    }

    /// <summary>Seconds that the lines fly in each animation, and that they take to speed up and to slow down.</summary>
    const float FlightTime = 7, StartStopTime = 1;

    /// <summary>The slots of the upper and the lower lane, in tenths of the height.</summary>
    static readonly float[] i_word_order = [-.5f, .25f, 1, 1.75f], i_word_order2 = [5, 6, 7, 8, 9];

    const float SingerWidth = 381;

    readonly Sprite singer = new("game/song") { Width = SingerWidth };
    readonly Line[] l_words = [.. Enumerable.Range(0, 8).Select(_ => new Line { Time = 1 })];
    readonly Range_Float f_interval = new(1.9f, 2.3f), f_height = new(-86, 52), f_size = new(28, 38), f_time = new(8, 10);
    readonly List<int> i_world_index_prev = [], i_world_index_prev2 = [];
    List<string> l_lyrics = [];
    int i_lyric_index, i_pool_index;
    float interval_current, interval_max, remainingTime;
    bool b_word_alt;

    public LyricsPicture()
    {
        Anchor = Anchor.Fill;
        Add(singer);
        RefreshText();
    }

    public void RefreshText()
    {
        l_lyrics = [.. StallTexts.ReadList("ChooseGame_lyrics")];
        i_lyric_index = 0;
        foreach (var line in l_words)
            line.Time = 1;
        // Moves the lines for 15 seconds, so that some are already visible.
        const float prewarm = 15, step = .1f;
        for (var time = 0f; time < prewarm && l_lyrics.Count > 0; time += step)
            Step(step);
        Redraw();
    }

    public void Reset() => remainingTime = 0;

    public float Play()
    {
        remainingTime = FlightTime;
        StartAnimating();
        return FlightTime;
    }

    protected override bool Animate(float seconds)
    {
        if (remainingTime <= 0 || l_lyrics.Count == 0)
            return false;
        remainingTime -= seconds;
        Step(seconds * Math.Clamp(Math.Min(FlightTime - remainingTime, remainingTime) / StartStopTime, 0, 1));
        Redraw();
        return true;
    }

    void Step(float seconds)
    {
        foreach (var line in l_words)
            line.Time = Math.Min(1, line.Time + seconds / line.Seconds);
        interval_current += seconds;
        if (interval_current < interval_max)
            return;
        interval_current = 0;
        interval_max = f_interval.Randomize();
        Launch(l_words[i_pool_index]);
        i_pool_index = (i_pool_index + 1) % l_words.Length;
    }

    void Launch(Line line)
    {
        if (i_lyric_index >= l_lyrics.Count)
        {
            i_lyric_index = 0;
            JUtils.Shuffle(l_lyrics);
        }
        line.Text = l_lyrics[i_lyric_index++];

        var slot = b_word_alt ? PickSlot(i_word_order, i_world_index_prev) : PickSlot(i_word_order2, i_world_index_prev2);
        b_word_alt = !b_word_alt;
        line.Y = f_height.Lerp(0) + (f_height.to - f_height.from) * slot / 10
            + JUtils.Random.Next(f_height.from / 40, f_height.to / 40);
        line.Size = (int)f_size.Randomize();
        line.Seconds = f_time.Randomize();
        line.Time = 0;
    }

    /// <summary>A random slot that none of the last lines had, so that no lines overlap.</summary>
    static float PickSlot(float[] slots, List<int> recent)
    {
        int slot;
        do
            slot = JUtils.Random.Next(0, slots.Length);
        while (recent.Contains(slot));
        recent.Add(slot);
        if (recent.Count == slots.Length)
            recent.RemoveAt(0);
        return slots[slot];
    }

    /// <summary>In a wide stall, the singer is at the left and the lines have the rest.</summary>
    float SingerX => Size.X > 1.8f * SingerWidth ? SingerWidth / 2 - 24 : Size.X / 2;

    protected override void ArrangeChildren()
    {
        var size = singer.Measure();
        PlaceChild(singer, new Vector2(SingerX - Size.X / 2, (size.Y - Size.Y) / 2), size);
    }

    protected override void Draw(Painter p)
    {
        // The lines fade out before they reach the notes beside the singer.
        var end = Math.Min(SingerX + SingerWidth / 2, .7f * Size.X);
        using var fading = SKShader.CreateLinearGradient(
            new SKPoint(end - 20, 0), new SKPoint(end + 110, 0),
            [SKColors.Transparent, SKColors.Black], SKShaderTileMode.Clamp);
        using var mask = new SKPaint { Shader = fading, BlendMode = SKBlendMode.DstIn };

        var area = SKRect.Create(Size.X, Size.Y);
        var count = p.Canvas.SaveLayer(area, null);
        foreach (var line in l_words)
        {
            if (line.Time >= 1)
                continue;
            var run = Fonts.ShapeText(line.Text, line.Size, heavy: true);
            var x = Size.X - line.Time * (Size.X + run.Width);
            var opacity = .5f + .4f * (line.Size - f_size.from) / (f_size.to - f_size.from);
            p.Text(run, x, Size.Y / 2 - line.Y, line.Size, Colours.Fade(Theme.White, opacity));
        }
        p.Canvas.DrawRect(area, mask);
        p.Canvas.RestoreToCount(count);
    }
}
