using Frolix.Engine;
using Frolix.Games.Drawing.Guessing;
using Frolix.Tests.Services;

namespace Frolix.Tests.Games;

/// <summary>
/// The music of time attack. Its clips last four seconds here, and the last clip ends with the drawer's time.
/// </summary>
public sealed class DrawMusicTests : ServiceStage
{
    [Theory]
    [InlineData(20.5, "34567")]
    [InlineData(36.5, "301234567")]
    [InlineData(60, "123012301234567")]
    [InlineData(4.5, "7")]
    [InlineData(1, "")]
    public void The_music_ends_with_the_drawers_time(double time, string clips) =>
        Assert.Equal((clips, clips.Length > 0 ? time : 0), Play(time));

    [Fact]
    public void The_music_pauses_with_the_drawers_clock()
    {
        var (clips, end) = Play(20.5, pauseStarts: [3, 9.5, 15]);
        Assert.Equal(("34567", 20.5 + 3 * 7), (clips, end));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(.5)]
    public void The_music_starts_again_for_the_next_drawer(double secondsSinceLastDrawer) =>
        Assert.Equal(("34567", 20.5), Play(20.5, secondsSinceLastDrawer: secondsSinceLastDrawer));

    /// <summary>Plays the music to its end. Returns the numbers of the clips in order, and when the last clip ended.</summary>
    /// <param name="secondsSinceLastDrawer">The time since the previous drawer stopped early. Null if there was none.</param>
    (string Clips, double End) Play(double drawingTime, double[]? pauseStarts = null, double? secondsSinceLastDrawer = null)
    {
        const double FrameTime = 1 / 60.0, PauseTime = 7;
        using var _ = Stage.Platform.Enter();
        var music = new DrawMusic(Stage.Platform.Mixer);
        for (var previousTimeLeft = secondsSinceLastDrawer == null ? 0 : 9 + secondsSinceLastDrawer.Value;
            previousTimeLeft > FrameTime / 2;
            previousTimeLeft -= FrameTime)
        {
            music.Update(previousTimeLeft > secondsSinceLastDrawer ? previousTimeLeft : null, false, .5f, (float)FrameTime);
            Stage.Run(FrameTime);
        }

        var clips = "";
        var end = 0.0;
        var timeLeft = drawingTime;
        var nextPauses = new Queue<double>(pauseStarts ?? []);
        var pauseTimeLeft = 0.0;
        for (var elapsed = 0.0; elapsed < drawingTime + 30; elapsed += FrameTime)
        {
            if (nextPauses.TryPeek(out var next) && drawingTime - timeLeft >= next)
            {
                nextPauses.Dequeue();
                pauseTimeLeft = PauseTime;
            }

            music.Update(timeLeft > 0 ? timeLeft : null, pauseTimeLeft > 0, .5f, (float)FrameTime);
            var playing = Enumerable.Range(0, 8)
                .Where(i => music.audioClips[i].Time > 0 && music.audioClips[i].IsPlaying)
                .ToArray();
            Assert.True(pauseTimeLeft <= 0 || playing.Length == 0);
            if (playing.Length > 0)
            {
                end = elapsed;
                if (!clips.EndsWith($"{playing[^1]}"))
                    clips += playing[^1];
            }

            if (pauseTimeLeft > 0)
                pauseTimeLeft -= FrameTime;
            else
                timeLeft -= FrameTime;
            Stage.Run(FrameTime);
        }
        return (clips, Math.Round(end * 2) / 2);
    }
}
