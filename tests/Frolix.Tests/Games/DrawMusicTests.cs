using Frolix.Engine;
using Frolix.Games.Drawing.Guessing;
using Frolix.Tests.Services;

namespace Frolix.Tests.Games;

/// <summary>Clips of four seconds, so that the last one ends with the drawer's time.</summary>
public sealed class DrawMusicTests : ServiceStage
{
    [Theory]
    [InlineData(20.5, "34567")]
    [InlineData(36.5, "301234567")]
    [InlineData(60, "123012301234567")]
    [InlineData(4.5, "7")]
    [InlineData(1, "")]
    public void It_ends_with_the_time(double time, string clips) =>
        Assert.Equal((clips, clips.Length > 0 ? time : 0), Play(time));

    [Fact]
    public void It_stands_still_with_the_drawers_clock()
    {
        var (clips, end) = Play(20.5, pauses: [3, 9.5, 15]);
        Assert.Equal(("34567", 20.5 + 3 * 7), (clips, end));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(.5)]
    public void Who_draws_right_after_somebody_else_gets_a_music_of_their_own(double gap) =>
        Assert.Equal(("34567", 20.5), Play(20.5, gap: gap));

    /// <summary>Plays it to the end; returns the clips in order and when the last one was over.</summary>
    /// <param name="gap">Seconds since somebody else stopped drawing early.</param>
    (string Clips, double End) Play(double time, double[]? pauses = null, double? gap = null)
    {
        const double Step = 1 / 60.0, Pause = 7;
        using var _ = Stage.Platform.Enter();
        var music = new DrawMusic(Stage.Platform.Mixer);
        for (var before = gap == null ? 0 : 9 + gap.Value; before > Step / 2; before -= Step)
        {
            music.Update(before > gap ? before : null, false, .5f, (float)Step);
            Stage.Run(Step);
        }

        var clips = "";
        var end = 0.0;
        var left = time;
        var waits = new Queue<double>(pauses ?? []);
        var paused = 0.0;
        for (var passed = 0.0; passed < time + 30; passed += Step)
        {
            if (waits.TryPeek(out var next) && time - left >= next)
            {
                waits.Dequeue();
                paused = Pause;
            }

            music.Update(left > 0 ? left : null, paused > 0, .5f, (float)Step);
            var playing = Enumerable.Range(0, 8)
                .Where(i => music.audioClips[i].Time > 0 && music.audioClips[i].IsPlaying)
                .ToArray();
            Assert.True(paused <= 0 || playing.Length == 0);
            if (playing.Length > 0)
            {
                end = passed;
                if (!clips.EndsWith($"{playing[^1]}"))
                    clips += playing[^1];
            }

            if (paused > 0)
                paused -= Step;
            else
                left -= Step;
            Stage.Run(Step);
        }
        return (clips, Math.Round(end * 2) / 2);
    }
}
