using System.Globalization;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Devtools;

/// <summary>
/// Shows frame times and memory. They are updated once a second while frames are drawn.
/// A still screen stays still, because this widget requests no frames.
/// </summary>
sealed class FrameStats : Box
{
    const double Interval = 1;
    const int MegabyteShift = 20;

    readonly Label text = new()
    {
        FontSize = 22, Colour = SKColors.White, Align = TextAlign.Left, MaxLines = 3,
        Anchor = Anchor.Fill,
    };
    double intervalStartedAt = Clocks.RealTime;
    double frameRateSum;
    int frameCount, refreshCount;

    public FrameStats(AppWindow window)
    {
        Anchor = Anchor.TopLeft;
        Width = 1080;
        Height = 92;
        Colour = Colours.Fade(SKColors.Black, .7f);
        Add(text);
        window.Drawn += _ => CountFrame();
    }

    void CountFrame()
    {
        frameCount++;
        var elapsed = Clocks.RealTime - intervalStartedAt;
        // If only one frame was drawn, it was needed for this widget's last update.
        if (elapsed <= Interval || frameCount == 1)
            return;

        var frameRate = frameCount / elapsed;
        frameRateSum += frameRate;
        refreshCount++;

        var used = GC.GetTotalMemory(false);
        var reserved = GC.GetGCMemoryInfo().TotalCommittedBytes;
        text.Text = string.Create(CultureInfo.InvariantCulture, $"""
            Time : {1000 / Math.Max(frameRate, .00001):0.0}ms   Current FPS : {frameRate:0.00}   AvgFps : {frameRateSum / refreshCount:0.00}
            Sys Memory : {Environment.WorkingSet >> MegabyteShift}
            TotalAllocatedMemory : {used >> MegabyteShift}mb   TotalReservedMemory : {reserved >> MegabyteShift}mb   TotalUnusedReservedMemory : {Math.Max(0, reserved - used) >> MegabyteShift}mb
            """);
        frameCount = 0;
        intervalStartedAt = Clocks.RealTime;
    }
}
