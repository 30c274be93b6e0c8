using System.Numerics;
using Frolix.Engine;
using Frolix.Engine.Tests;
using Frolix.Framework;
using Frolix.Games.Mastermind;
using Frolix.Games.Tiles;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Samples.Tests;

/// <summary>Only changed areas are drawn again. Nothing that has moved may leave a part of its picture on the screen.</summary>
public sealed class LeftoversTests
{
    /// <summary>A widget is dragged in steps, and rests after each step, so that its animations can end.</summary>
    const int Steps = 3, FramesPerStep = 12;

    /// <param name="dragged">The class of the widget that is dragged away and back. Null if the screen moves automatically.</param>
    /// <param name="x">How far the widget is dragged to the right, in units.</param>
    /// <param name="y">How far the widget is dragged up.</param>
    [Theory]
    [InlineData("MM_Playing/start", typeof(MMPlaying_Bead), 0, 500)]
    [InlineData("Cover_Settings/first-time", typeof(CountSlider), 900, 0)]
    [InlineData("RM_Playing/middle", typeof(RummiTileInstance), 600, 550, 1152)]
    [InlineData("Voice/entry", null, 0, 0)]
    [InlineData("Wheel/spinning", null, 0, 0)]
    public void A_partial_redraw_looks_like_a_full_one(string sample, Type? dragged, float x, float y, int windowWidth = 1280)
    {
        using var stage = new Stage(new App(), new StartOptions { Sample = sample, Language = "english" }, windowWidth, 720);
        stage.Run(3);
        using var _ = stage.Platform.Enter();
        var start = stage.Scene.Root.ActiveTree().OfType<Widget>().LastOrDefault(widget => widget.GetType() == dragged)?.WorldPosition;
        if (start is { } position)
            stage.Platform.Input.PointerDown(position);

        for (var frame = 0; frame < 2 * (Steps + 1) * FramesPerStep; frame++)
        {
            var step = Math.Min(frame / FramesPerStep, 2 * Steps);
            var distance = 1 - MathF.Abs(step - Steps) / Steps;
            if (start is { } from)
                stage.Platform.Input.PointerMoved(from + distance * new Vector2(x, y));
            stage.Run(1 / 60.0);

            using var partial = stage.Picture();
            stage.Scene.DamageAll();
            using var complete = stage.Picture();
            using SKPixmap first = partial.PeekPixels(), second = complete.PeekPixels();
            if (PictureComparison.FindDifference(first, second) is { } difference)
                Assert.Fail($"Different at {difference} in frame {frame}");
        }
    }
}
