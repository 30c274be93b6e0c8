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
        Assert.Equal(-80, Mixer.GetFloat("bgm"), 2);
        user.audio.vol_bgm = 1;
        Assert.Equal(0, Mixer.GetFloat("bgm"), 2);
        user.audio.vol_sfx = 0.78f;
        Assert.Equal(-2.16f, Mixer.GetFloat("sfx"), 2);
        Assert.Equal(-1.94f, Mixer.GetFloat("bgm_duck"), 2);
    }

    [Fact]
    public void A_fade_runs_evenly_in_loudness_whatever_the_speed_of_the_game()
    {
        Clocks.TimeScale = 0.1f;
        Mixer.SetFloat("sfx", -80);
        user.audio.StartFade("sfx", 1, 1);
        Stage.Run(0.5);
        Assert.Equal(-6, Mixer.GetFloat("sfx"), 0.5);
        Stage.Run(0.6);
        Assert.Equal(0, Mixer.GetFloat("sfx"), 3);
    }

    [Fact]
    public void The_music_asked_for_last_is_the_one_that_plays()
    {
        AudioSet.playBGM("bgm");
        Assert.True(user.audio.as_bgm.IsPlaying);
        Assert.Equal(0, Mixer.GetFloat("bgm_fade"));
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
        Assert.Equal(0, Mixer.GetFloat("bgm_fade"), 3);
    }

    [Fact]
    public void The_drawing_games_music_follows_after_the_other_has_gone()
    {
        user.audio.bgm_group = "group_draw";
        Assert.Equal(-20, Mixer.GetFloat("group_draw"));
        Stage.Run(0.45);
        Assert.Equal(-20, Mixer.GetFloat("group_draw"));
        Stage.Run(0.2);
        Assert.Equal(-80, Mixer.GetFloat("group_bgm"), 2);
        Stage.Run(0.5);
        Assert.Equal(0, Mixer.GetFloat("group_draw"), 3);
    }

    [Fact]
    public void Every_sound_that_the_app_names_is_there()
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
