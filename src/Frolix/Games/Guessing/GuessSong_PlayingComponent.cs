using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;
using SongEntry = Frolix.Games.Guessing.GuessSongController.SongEntry;

namespace Frolix.Games.Guessing;

/// <summary>
/// A song plays, the teams shout, and whoever is at the screen taps the team that knew it. Between two songs everybody gets their breath
/// back, and reads what it was.
/// </summary>
public sealed partial class GuessSong_PlayingComponent : GenericMenuViewComponent, IPausedByBack
{
    /// <summary>How quickly a song is heard, and gone, in volume a second; and the seconds at its end in which it goes.</summary>
    const float FadeIn = .25f, FadeOut = .5f, Ending = 4;

    /// <summary>Seconds of silence before a song comes again.</summary>
    const double Gap = .5;

    const float None = -1;

    SongEntry? entry;

    /// <summary>The next tap starts the round.</summary>
    bool b_ready;

    /// <summary>Between two songs.</summary>
    bool b_next;

    /// <summary>A song was handed to the player.</summary>
    bool b_playing;

    /// <summary>The song was playing when the quiz was paused.</summary>
    bool isHeld;

    /// <summary>Seconds: what is left of the song, and where in the clip it began.</summary>
    float f_timeLeft, f_startTime;

    /// <summary>Where in the clip a fade began; <see cref="None"/> without one.</summary>
    float b_fadingIn = None, b_fadingOut = None;

    /// <summary>Replaces a song that can't be played; set by the hub.</summary>
    public Action? OnFailed { get; set; }

    static GuessSongGame Game => GuessSongGame.Instance!;

    static DodirudUraVizizo Player => DodirudUraVizizo.Instance!;

    IEnumerable<TeamTile> Teams => go_team.Children.OfType<TeamTile>();

    /// <summary>Prepares a new round, before the screen shows.</summary>
    public void Ready()
    {
        (b_ready, entry, f_timeLeft) = (true, null, Game.f_songDuration);
        StopPlayer();
        go_team.Clear();
        for (var team = 1; team <= Game.i_teams; team++)
        {
            var number = team;
            go_team.Add(new TeamTile(team) { Tapped = () => Ask("GuessSong_Playing_score_team", "GuessSong_Playing_btn_score", () => ConfirmTeam(number), TeamTile.TeamName(number)) });
        }
        CloseConfirm();
        ShowNext(true);
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_next.Tapped = Next;
        btn_skip.Tapped = Skip;
        btn_repeat.Tapped = () => Repeat(false);
        btn_repeat_random.Tapped = () => Ask("GuessSong_Playing_change_desc", "GuessSong_Playing_btn_change", () => Repeat(true));
        btn_repeat_random.Active = Game.b_randomStartTime;
        btn_playpause.Tapped = PlayPause;
        wid_player.btn_link.Tapped = YT;
        UpdateScores();
    }

    /// <summary>The round is over, or the players follow an invitation.</summary>
    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        StopPlayer();
        confetti.Stop();
        OnFailed = null;
        user.audio.bgm_rolloff = 1;
    }

    void UpdateScores()
    {
        var team = 1;
        foreach (var tile in Teams)
            tile.Score = Game.d_teamScores[team++].Count;
    }

    /// <summary>Changes between a song and the rest after it.</summary>
    void ShowNext(bool next)
    {
        b_next = btn_next.Active = next;
        go_playing.Active = !next;
        lbl_who.Key = next ? "GuessSong_Playing_scores" : "GuessSong_Playing_who";
        lbl_ready.Active = next && entry == null;
        foreach (var tile in Teams)
            tile.Enabled = !next;
        if (next && entry != null)
            ShowAnswer();
        else if (next)
            go_answer.Active = go_hide_answer.Active = false;
    }

    void ShowAnswer()
    {
        if (go_answer.Active)
            return;
        go_answer.Active = true;
        go_hide_answer.Active = false;
        Tween.Pop(go_answer, .8f).Play();
    }

    void Next()
    {
        var isFirst = b_ready;
        b_ready = false;
        if (isFirst)
            user.menu.GuessSong_Ready_Start();
        else
            user.menu.GuessSong_Playing_Next();
    }

    // ---- the song

    /// <summary>Shows and starts a song.</summary>
    public void SetEntry(SongEntry song)
    {
        entry = song;
        (lbl_word.Text, lbl_sub.Text) = song.Parts();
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
        (b_fadingIn, b_fadingOut, b_playing) = (f_startTime, None, true);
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
        new Sequence(this, unscaled: true).Wait(Gap).Call(Play);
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
    public void Hold(bool held)
    {
        if (held)
        {
            isHeld = Player.state == YTPlayerState.kYTPlayerStatePlaying;
            Player.PauseVideo();
            Platform.Current.Scene.Sequences.Kill(this);
        }
        else if (isHeld)
            Player.ResumeVideo();
        else if (!b_playing && !b_next)
            Play();
    }

    /// <summary>Opens the song's own page, where the players may hear what can't be played here.</summary>
    void YT()
    {
        if (IsPage(entry?.link))
            Platform.Current.OpenAddress(entry!.link);
    }

    static bool IsPage(string? link) => Uri.TryCreate(link, UriKind.Absolute, out var address) && (address.Scheme == Uri.UriSchemeHttp || address.Scheme == Uri.UriSchemeHttps);

    void PlayPause()
    {
        if (f_timeLeft <= 0)
            Repeat(false);
        else if (Player.state == YTPlayerState.kYTPlayerStatePlaying)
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
        top.Subtitle.Arguments = [Game.i_titleTotal - Game.i_titleLeft + 1, Game.i_titleTotal];
        if (b_playing)
            Follow(Player.time);
        time.Seconds = (int)MathF.Ceiling(f_timeLeft);
        time.Left = f_timeLeft / Game.f_songDuration;
        btn_playpause.Icon = Player.state == YTPlayerState.kYTPlayerStatePaused ? "play" : "pause";
        wid_player.Refresh();
    }

    /// <param name="at">Seconds into the clip, which decide about everything.</param>
    void Follow(float at)
    {
        if (b_fadingIn >= 0)
        {
            Player.SetVolume((at - b_fadingIn) * FadeIn);
            if (Player.volume > .95f)
            {
                Player.SetVolume(1);
                b_fadingIn = None;
            }
        }
        if (b_fadingOut >= 0)
        {
            Player.SetVolume(1 - (at - b_fadingOut) * FadeOut);
            if (Player.volume < .05f)
            {
                Player.SetVolume(0);
                b_fadingOut = None;
            }
        }
        if (at > f_startTime)
            f_timeLeft = Math.Clamp(Game.f_songDuration - (at - f_startTime), 0, Game.f_songDuration);
        if (f_timeLeft <= Ending && Player.volume > 0 && b_fadingOut < 0)
            (b_fadingIn, b_fadingOut) = (None, at);
        if (f_timeLeft > 0 || Player.state != YTPlayerState.kYTPlayerStatePlaying)
            return;
        Player.PauseVideo();
        Player.HidePlayer(true);
    }

    // ---- who knew it

    void Ask(string question, string answer, Action then, params object?[] arguments)
    {
        if (Game.state == GuessSongGame.State.FINISH)
            return;
        lbl_confirm.Key = question;
        lbl_confirm.Arguments = arguments;
        btn_confirm_yes.Key = answer;
        btn_confirm_yes.Tapped = () =>
        {
            CloseConfirm();
            then();
        };
        btn_confirm_no.Tapped = CloseConfirm;
        go_confirm.Active = true;
        go_team.Active = lbl_who.Active = false;
    }

    void CloseConfirm()
    {
        go_confirm.Active = false;
        go_team.Active = lbl_who.Active = true;
    }

    void ConfirmTeam(int team)
    {
        Game.AddScore(team);
        UpdateScores();
        AudioSet.playSFX("correct");
        confetti.Burst();
        EndSong();
    }

    void Skip()
    {
        // One that nobody could hear doesn't count.
        if (Player.IsMissing)
            OnFailed?.Invoke();
        else if (Game.state == GuessSongGame.State.PLAYING)
            Ask("GuessSong_Playing_skip_desc", "GuessSong_Playing_btn_skip", () =>
            {
                Game.AddScore(0);
                EndSong();
            });
    }

    void EndSong()
    {
        StopPlayer();
        f_timeLeft = Game.f_songDuration;
        Game.Next();
        if (Game.state == GuessSongGame.State.FINISH)
            user.menu.GuessSong_Playing_Finish();
        else
            ShowNext(true);
    }

    void FinishGame() => Ask("GuessSong_Playing_finish", "GuessSong_Playing_btn_finish", () =>
    {
        Game.FinishGame();
        user.menu.GuessSong_Playing_Finish();
    });

    public void Pause()
    {
        if (go_confirm.Active)
            CloseConfirm();
        else if (Game.state != GuessSongGame.State.FINISH)
            user.menu.GuessSong_Playing_Pause();
    }
}
