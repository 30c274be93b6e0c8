using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Samples.Tests;

/// <summary>Screens are reused. They must work again if the player has left them in the middle of an action.</summary>
public sealed class RevisitTests
{
    /// <summary>Long frames, because animations don't matter here.</summary>
    const double FrameTime = .05;

    [Fact]
    public void Every_screen_can_be_left_at_any_moment_and_opened_again()
    {
        var errors = new HashSet<string>();
        var situation = "";
        void HandleLog(LogLevel level, string text)
        {
            // Ignores errors from a sample that continues after its screen was left,
            // and from samples whose server doesn't answer.
            if (level == LogLevel.Error
                && !text.Contains("Frolix.Devtools.Samples", StringComparison.Ordinal)
                && !text.Contains("The server ", StringComparison.Ordinal))
            {
                errors.Add($"{situation}: {text}");
            }
        }

        using var stage = new Stage(new App(), new StartOptions { Language = "english" });
        stage.Platform.Logged += HandleLog;
        Run(stage, 1);

        // Opens a room first, because online screens keep listening to it.
        var samples = Sample.All.Where(s => s.IsView).OrderByDescending(s => s.Name == "RM_Lobby/3-players").ToArray();
        foreach (var seconds in (double[])[.7, 1.9])
            foreach (var sample in samples)
            {
                situation = $"{sample.Name}, left after {seconds} s";
                using (stage.Platform.Enter())
                    sample.Open();
                Run(stage, seconds);
                Leave(stage, situation);
            }
        Assert.True(errors.Count == 0, string.Join("\n", errors));
    }

    /// <summary>Returns to the choice of games, even if the sample opens its screen only now.</summary>
    static void Leave(Stage stage, string situation)
    {
        for (var frame = 0; frame < 200; frame++)
        {
            using (stage.Platform.Enter())
                if (frame == 0 || user.menu.viewController is { IsTweening: false, b_updatedViews: false })
                {
                    if (frame > 0 && user.menu.currentViewEnum == UIView.ChooseGame)
                        return;
                    Sample.ReturnToChooser();
                }
            Run(stage, FrameTime);
        }
        Assert.Fail($"{situation}: there is no way out");
    }

    static void Run(Stage stage, double seconds)
    {
        for (var passed = 0.0; passed < seconds; passed += FrameTime)
        {
            stage.Clock.Advance(FrameTime);
            stage.RunFrame();
        }
    }
}
