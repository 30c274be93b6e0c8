using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Benchmarks;

/// <summary>
/// Opens each sample, and counts the frames that it still draws when there is no input.
/// Works with a stepped clock and without a window.
/// </summary>
static class RestBenchmarks
{
    /// <summary>The limit for clocks, blinking carets and pages that turn automatically.</summary>
    const double MaxFramesPerSecond = 30;

    /// <summary>Samples that show motion on purpose.</summary>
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
        // After a minute without a touch, decorative animations have stopped.
        CountChangedFrames(stage, 60, .5);

        for (var tries = 0; ; tries++)
        {
            var framesPerSecond = CountChangedFrames(stage, 2, 1 / 60.0) / 2.0;
            if (framesPerSecond <= MaxFramesPerSecond || tries == 10)
                return framesPerSecond;
            // Other threads need real time for their work.
            await Task.Delay(500);
        }
    }

    /// <returns>The number of frames in which the scene changed.</returns>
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
