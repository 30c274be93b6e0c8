using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Tests.Services;

public sealed class AudioTests : ServiceStage
{
    Mixer Mixer => Stage.Platform.Mixer;

    [Fact]
    public void Volumes_reach_the_mixer_in_decibels()
    {
        user.audio.vol_bgm = 0;
        Assert.Equal(-80, Mixer.GetVolume("bgm"), 2);
        user.audio.vol_bgm = 1;
        Assert.Equal(0, Mixer.GetVolume("bgm"), 2);
        user.audio.vol_sfx = 0.78f;
        Assert.Equal(-2.16f, Mixer.GetVolume("sfx"), 2);
        Assert.Equal(-1.94f, Mixer.GetVolume("bgm_duck"), 2);
    }

    [Fact]
    public void A_fade_ignores_the_speed_of_the_game()
    {
        Clocks.TimeScale = 0.1f;
        Mixer.SetVolume("sfx", -80);
        user.audio.StartFade("sfx", 1, 1);
        Stage.Run(0.5);
        Assert.Equal(-6, Mixer.GetVolume("sfx"), 0.5);
        Stage.Run(0.6);
        Assert.Equal(0, Mixer.GetVolume("sfx"), 3);
    }

    [Fact]
    public void The_music_that_was_requested_last_plays()
    {
        AudioSet.playBGM("bgm");
        Assert.True(user.audio.as_bgm.IsPlaying);
        Assert.Equal(0, Mixer.GetVolume("bgm_fade"));
        Stage.Run(2);
        AudioSet.playBGM("bgm");
        Assert.Equal(2, user.audio.as_bgm.Time, 0.1);

        AudioSet.playBGM("bgm_wolf");
        Stage.Run(0.2);
        AudioSet.playBGM("bgm_spy");
        Stage.Run(0.1);
        Assert.Equal("bgm", user.audio.as_bgm.Clip!.Name);
        Stage.Run(2);
        Assert.Equal("bgm_spy", user.audio.as_bgm.Clip!.Name);
        Assert.Equal(0, Mixer.GetVolume("bgm_fade"), 3);
    }

    [Fact]
    public void The_music_of_the_drawing_games_starts_after_the_other_music_has_faded()
    {
        user.audio.bgm_group = "group_draw";
        Assert.Equal(-20, Mixer.GetVolume("group_draw"));
        Stage.Run(0.45);
        Assert.Equal(-20, Mixer.GetVolume("group_draw"));
        Stage.Run(0.2);
        Assert.Equal(-80, Mixer.GetVolume("group_bgm"), 2);
        Stage.Run(0.5);
        Assert.Equal(0, Mixer.GetVolume("group_draw"), 3);
    }

    [Fact]
    public void All_sounds_of_the_app_exist()
    {
        string[] names =
        [
            "bgm", "bgm_spy", "bgm_wolf", "bgm_draw", "bgm_mm", "bgm_rm",
            "sfx_genericBtn", "card_flip", "card_push", "ding", "correct", "wheel", "prize", "dice",
            "mm0", "mm1", "mm2", "mm3", "mm4", "rmWin", "rmDraw", "rmTurn", "rmPut",
        ];
        Assert.All(names, n => Assert.True(AudioSet.getSFX(n)?.Length > 0, n));
        Assert.Null(AudioSet.getSFX("no_such"));
        Assert.Contains("Missing sound: no_such", Logged);
    }
}
