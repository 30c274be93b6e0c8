using Frolix.Engine;
using Frolix.Framework;
using SongEntry = Frolix.Games.Songs.GuessSongController.SongEntry;

namespace Frolix.Games.Songs;

public sealed partial class GuessSong_PlayingComponent
{
    /// <summary>The change of volume in a second, and how many seconds before its end a song fades out.</summary>
    const float FadeInSpeed = .25f, FadeOutSpeed = .5f, TimeLeftAtFadeOut = 4;

    /// <summary>Seconds of silence before a song is repeated.</summary>
    const double RepeatDelay = .5;

    const float NoFade = -1;

    /// <summary>Whether the song player has a song.</summary>
    bool b_playing;

    /// <summary>Whether the song was playing when the quiz was paused.</summary>
    bool wasPlayingBeforePause;

    /// <summary>The time that is left of the song, and where in the clip it began. Seconds.</summary>
    float f_timeLeft, f_startTime;

    /// <summary>The position in the clip at which a fade began; <see cref="NoFade"/> if there is none.</summary>
    float b_fadingIn = NoFade, b_fadingOut = NoFade;

    /// <summary>Shows and plays a song.</summary>
    public void SetEntry(SongEntry song)
    {
        entry = song;
        (lbl_word.Text, lbl_sub.Text) = song.SplitTitle();
        ShowBreak(false);
        go_answer.Active = !Game.b_hideAnswers;
        go_hide_answer.Active = Game.b_hideAnswers;

        StopPlayer();
        f_startTime = Game.b_randomStartTime ? RandomStart() : song.from;
        Play();
    }

    /// <summary>A random start from which the song still fits into its section.</summary>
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
        // Cancels a repetition that hasn't started yet.
        Platform.Current.Scene.Sequences.Kill(this);
        b_playing = false;
        Player.StopVideo();
        Player.HidePlayer(true);
    }

    /// <summary>Pauses the song together with the quiz, and continues it afterwards.</summary>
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

    /// <summary>Opens the song's web page. The players may be able to hear the song there if its clip is missing.</summary>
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
        // Between two songs, the screen still shows the last title, so it also shows the number of that song.
        var done = Game.i_titleTotal - Game.i_titleLeft;
        top.Subtitle.Arguments = [b_next && entry != null ? done : done + 1, Game.i_titleTotal];

        if (b_playing)
            UpdateSong(Player.time);
        if (!b_next)
            lbl_who.Key = f_timeLeft > 0 ? "GuessSong_Playing_who" : "GuessSong_Playing_time_up";
        timeBar.Seconds = (int)MathF.Ceiling(f_timeLeft);
        timeBar.RemainingFraction = f_timeLeft / Game.f_songDuration;
        btn_playpause.Icon = Player.state == SongState.Paused ? "play" : "pause";
        wid_player.Refresh();
    }

    /// <param name="position">Seconds into the clip. The volume and the time that is left depend only on this.</param>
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
        if (f_timeLeft <= TimeLeftAtFadeOut && Player.volume > 0 && b_fadingOut < 0)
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
