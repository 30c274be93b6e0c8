using System.Globalization;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Devtools;

/// <summary>
/// Frame times and memory, refreshed once a second while pictures are drawn.
/// It asks for none itself: a still screen stays still.
/// </summary>
sealed class FrameStats : Box
{
    const double Interval = 1;
    const int Megabyte = 20;

    readonly Label text = new()
    {
        FontSize = 22, Colour = SKColors.White, Align = TextAlign.Left, Lines = 3,
        Anchor = Anchor.Fill,
    };
    double since = Clocks.RealTime;
    double sum;
    int frames, refreshes;

    public FrameStats(AppWindow window)
    {
        Anchor = Anchor.TopLeft;
        Width = 1080;
        Height = 92;
        Colour = Colours.Fade(SKColors.Black, .7f);
        Add(text);
        window.Drawn += _ => Count();
    }

    void Count()
    {
        frames++;
        var passed = Clocks.RealTime - since;
        // One picture is that of the last refresh.
        if (passed <= Interval || frames == 1)
            return;

        var rate = frames / passed;
        sum += rate;
        refreshes++;

        var used = GC.GetTotalMemory(false);
        var reserved = GC.GetGCMemoryInfo().TotalCommittedBytes;
        text.Text = string.Create(CultureInfo.InvariantCulture, $"""
            Time : {1000 / Math.Max(rate, .00001):0.0}ms   Current FPS : {rate:0.00}   AvgFps : {sum / refreshes:0.00}
            Sys Memory : {Environment.WorkingSet >> Megabyte}
            TotalAllocatedMemory : {used >> Megabyte}mb   TotalReservedMemory : {reserved >> Megabyte}mb   TotalUnusedReservedMemory : {Math.Max(0, reserved - used) >> Megabyte}mb
            """);
        frames = 0;
        since = Clocks.RealTime;
    }
}
