using Frolix.Engine;
using Frolix.Framework;
using SongEntry = Frolix.Games.Songs.GuessSongController.SongEntry;

namespace Frolix.Games.Songs;

public sealed partial class GuessSong_PlayingComponent
{
    /// <summary>How quickly a song is heard, and gone, in volume a second; and the seconds at its end in which it goes.</summary>
    const float FadeInSpeed = .25f, FadeOutSpeed = .5f, FadeOutBeforeEnd = 4;

    /// <summary>Seconds of silence before a song comes again.</summary>
    const double RepeatDelay = .5;

    const float NoFade = -1;

    /// <summary>A song was handed to the player.</summary>
    bool b_playing;

    /// <summary>The song was playing when the quiz was paused.</summary>
    bool wasPlayingBeforePause;

    /// <summary>Seconds: what is left of the song, and where in the clip it began.</summary>
    float f_timeLeft, f_startTime;

    /// <summary>Where in the clip a fade began; <see cref="NoFade"/> without one.</summary>
    float b_fadingIn = NoFade, b_fadingOut = NoFade;

    /// <summary>Shows and starts a song.</summary>
    public void SetEntry(SongEntry song)
    {
        entry = song;
        (lbl_word.Text, lbl_sub.Text) = song.SplitTitle();
        ShowNext(false);
        go_answer.Active = !Game.b_hideAnswers;
        go_hide_answer.Active = Game.b_hideAnswers;

        StopPlayer();
        f_startTime = Game.b_randomStartTime ? RandomStart() : song.from;
        Play();
    }

    /// <summary>Anywhere from where a whole song still fits into the stretch.</summary>
    float RandomStart() => JUtils.Random.Next((float)entry!.from, Math.Max(entry.from, entry.to - Game.f_songDuration));

    void Play()
    {
        f_timeLeft = Game.f_songDuration;
        b_fadingIn = f_startTime;
        b_fadingOut = NoFade;
        b_playing = true;
        Player.SetVolume(0);
        Player.PlayVideo(JUtils.TryParseVideoId(entry!.link, out var id) ? id : null, f_startTime);
        Player.HidePlayer(false);
    }

    void Repeat(bool random)
    {
        if (entry == null)
            return;
        if (random)
            f_startTime = RandomStart();
        StopPlayer();
        f_timeLeft = Game.f_songDuration;
        new Sequence(this, unscaled: true).Wait(RepeatDelay).Call(Play);
    }

    void StopPlayer()
    {
        // A song that was to come again doesn't any more.
        Platform.Current.Scene.Sequences.Kill(this);
        b_playing = false;
        Player.StopVideo();
        Player.HidePlayer(true);
    }

    /// <summary>Stops the song while the quiz pauses, and goes on with it after.</summary>
    public void PauseSong(bool paused)
    {
        if (paused)
        {
            wasPlayingBeforePause = Player.state == SongState.Playing;
            Player.PauseVideo();
            Platform.Current.Scene.Sequences.Kill(this);
        }
        else if (wasPlayingBeforePause)
        {
            Player.ResumeVideo();
        }
        else if (!b_playing && !b_next)
        {
            Play();
        }
    }

    /// <summary>Opens the song's own page, where the players may hear what can't be played here.</summary>
    void YT()
    {
        if (IsPage(entry?.link))
            Platform.Current.OpenAddress(entry!.link);
    }

    static bool IsPage(string? link) =>
        Uri.TryCreate(link, UriKind.Absolute, out var address)
        && (address.Scheme == Uri.UriSchemeHttp || address.Scheme == Uri.UriSchemeHttps);

    void PlayPause()
    {
        if (f_timeLeft <= 0)
            Repeat(false);
        else if (Player.state == SongState.Playing)
            Player.PauseVideo();
        else if (b_playing)
            Player.ResumeVideo();
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing)
            return;

        top.Subtitle.Key = "GuessSong_Playing_round";
        // Between two songs the title of the last one is read, so that is the one counted.
        var done = Game.i_titleTotal - Game.i_titleLeft;
        top.Subtitle.Arguments = [b_next && entry != null ? done : done + 1, Game.i_titleTotal];

        if (b_playing)
            UpdateSong(Player.time);
        timeBar.Seconds = (int)MathF.Ceiling(f_timeLeft);
        timeBar.RemainingFraction = f_timeLeft / Game.f_songDuration;
        btn_playpause.Icon = Player.state == SongState.Paused ? "play" : "pause";
        wid_player.Refresh();
    }

    /// <param name="position">Seconds into the clip, which decide about everything.</param>
    void UpdateSong(float position)
    {
        if (b_fadingIn >= 0)
        {
            Player.SetVolume((position - b_fadingIn) * FadeInSpeed);
            if (Player.volume > .95f)
            {
                Player.SetVolume(1);
                b_fadingIn = NoFade;
            }
        }
        if (b_fadingOut >= 0)
        {
            Player.SetVolume(1 - (position - b_fadingOut) * FadeOutSpeed);
            if (Player.volume < .05f)
            {
                Player.SetVolume(0);
                b_fadingOut = NoFade;
            }
        }

        if (position > f_startTime)
            f_timeLeft = Math.Clamp(Game.f_songDuration - (position - f_startTime), 0, Game.f_songDuration);
        if (f_timeLeft <= FadeOutBeforeEnd && Player.volume > 0 && b_fadingOut < 0)
        {
            b_fadingIn = NoFade;
            b_fadingOut = position;
        }

        if (f_timeLeft > 0 || Player.state != SongState.Playing)
            return;
        Player.PauseVideo();
        Player.HidePlayer(true);
    }
}
