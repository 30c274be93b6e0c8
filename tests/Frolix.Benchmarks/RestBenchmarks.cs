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
    const double Allowed = 30;

    /// <summary>Made to move.</summary>
    static readonly string[] Moving = ["Engine/", "Dev/", "Gallery/motion", "Dice/rolling", "Wheel/spinning"];

    public static async IAsyncEnumerable<Result> RunAsync()
    {
        var busy = 0;
        foreach (var sample in Sample.All.Where(s => !Moving.Any(s.Name.StartsWith)))
        {
            var pictures = await CountAsync(sample);
            if (pictures <= Allowed)
                continue;
            busy++;
            yield return new($"at_rest_{sample.Name}", pictures, "pictures/s");
        }
        yield return new("at_rest_all", busy, "restless");
    }

    static async Task<double> CountAsync(Sample sample)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample.Name }, 320, 180);
        Run(stage, 10, .05);
        // Past all that moves to keep a screen alive while somebody is there.
        Run(stage, 60, .5);

        for (var tries = 0; ; tries++)
        {
            var pictures = Run(stage, 2, 1 / 60.0) / 2.0;
            if (pictures <= Allowed || tries == 10)
                return pictures;
            // What other threads make comes in their own time.
            await Task.Delay(500);
        }
    }

    /// <returns>How often it looked different.</returns>
    static int Run(Stage stage, double seconds, double frame)
    {
        var pictures = 0;
        for (var left = (int)Math.Round(seconds / frame); left > 0; left--)
        {
            stage.Time.Advance(frame);
            stage.Frame();
            if (!stage.Scene.IsChanged)
                continue;
            pictures++;
            stage.Picture().Dispose();
        }
        return pictures;
    }
}
