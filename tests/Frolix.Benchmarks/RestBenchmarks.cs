using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Benchmarks;

/// <summary>
/// Opens every sample and counts the pictures that it needs when nobody does anything any more.
/// On a stepped clock, without a window.
/// </summary>
static class RestBenchmarks
{
    /// <summary>Pictures a second that a clock, a blinking caret or a page that turns by itself may need.</summary>
    const double MaxFramesPerSecond = 30;

    /// <summary>Made to move.</summary>
    static readonly string[] AnimatedSamples = ["Engine/", "Dev/", "Gallery/motion", "Dice/rolling", "Wheel/spinning"];

    public static async IAsyncEnumerable<Result> RunAsync()
    {
        var busySamples = 0;
        foreach (var sample in Sample.All.Where(s => !AnimatedSamples.Any(s.Name.StartsWith)))
        {
            var framesPerSecond = await CountFramesAsync(sample);
            if (framesPerSecond <= MaxFramesPerSecond)
                continue;
            busySamples++;
            yield return new($"at_rest_{sample.Name}", framesPerSecond, "pictures/s");
        }
        yield return new("at_rest_all", busySamples, "restless");
    }

    static async Task<double> CountFramesAsync(Sample sample)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample.Name }, 320, 180);
        CountChangedFrames(stage, 10, .05);
        // Past all that moves to keep a screen alive while somebody is there.
        CountChangedFrames(stage, 60, .5);

        for (var tries = 0; ; tries++)
        {
            var framesPerSecond = CountChangedFrames(stage, 2, 1 / 60.0) / 2.0;
            if (framesPerSecond <= MaxFramesPerSecond || tries == 10)
                return framesPerSecond;
            // What other threads make comes in their own time.
            await Task.Delay(500);
        }
    }

    /// <returns>How often it looked different.</returns>
    static int CountChangedFrames(Stage stage, double seconds, double frameTime)
    {
        var changedFrames = 0;
        for (var left = (int)Math.Round(seconds / frameTime); left > 0; left--)
        {
            stage.Clock.Advance(frameTime);
            stage.RunFrame();
            if (!stage.Scene.IsChanged)
                continue;
            changedFrames++;
            stage.Picture().Dispose();
        }
        return changedFrames;
    }
}
