using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;
using SongEntry = Frolix.Games.Songs.GuessSongController.SongEntry;

namespace Frolix.Games.Songs;

/// <summary>
/// The screen of the song quiz. A song plays, the teams call out their answers,
/// and a player taps the team that was right. Between two songs, the teams can rest and read the title.
/// </summary>
public sealed partial class GuessSong_PlayingComponent : GenericMenuViewComponent, IPausedByBack
{
    SongEntry? entry;

    /// <summary>Whether the next tap starts the round.</summary>
    bool b_ready;

    /// <summary>Whether the screen is between two songs.</summary>
    bool b_next;

    /// <summary>Called to replace a song that can't be played. The hub sets it.</summary>
    public Action? OnFailed { get; set; }

    static GuessSongGame Game => GuessSongGame.Instance;

    static SongPlayer Player => SongPlayer.Instance;

    IEnumerable<TeamTile> Teams => go_team.Children.OfType<TeamTile>();

    /// <summary>Prepares a new round before the screen is shown.</summary>
    public void Ready()
    {
        b_ready = true;
        entry = null;
        f_timeLeft = Game.f_songDuration;
        StopPlayer();

        go_team.Clear();
        for (var team = 1; team <= Game.i_teams; team++)
        {
            var number = team;
            go_team.Add(new TeamTile(team)
            {
                Tapped = () =>
                {
                    // The question's buttons appear at the place of the teams.
                    Platform.Current.Input.IgnoreRepeatedTap();
                    Ask(
                        "GuessSong_Playing_score_team", "GuessSong_Playing_btn_score",
                        () => ConfirmTeam(number), TeamTile.TeamName(number));
                },
            });
        }

        CloseConfirm();
        ShowBreak(true);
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

    /// <summary>Called when the round is over, or when the players follow an invitation.</summary>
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

    /// <summary>Switches between a song and the rest after it.</summary>
    void ShowBreak(bool isBreak)
    {
        b_next = btn_next.Active = isBreak;
        go_playing.Active = !isBreak;
        lbl_who.Key = isBreak ? "GuessSong_Playing_scores" : "GuessSong_Playing_who";
        lbl_ready.Active = isBreak && entry == null;
        btn_next.Key = entry == null ? "common_btn_start" : "GuessSong_Playing_btn_next";
        foreach (var tile in Teams)
            tile.Enabled = !isBreak;

        if (isBreak && entry != null)
            ShowAnswer();
        else if (isBreak)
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

    void Ask(string question, string answer, Action onConfirm, params object?[] arguments)
    {
        if (Game.state == GuessSongGame.State.FINISH)
            return;
        // The players haven't noticed the question, because it is far from the button.
        if (go_confirm.Active && lbl_confirm.Key == question)
            Motion.Shake(go_confirm);

        lbl_confirm.Key = question;
        lbl_confirm.Arguments = arguments;
        btn_confirm_yes.Key = answer;
        btn_confirm_yes.Tapped = () =>
        {
            onConfirm();
            // At the end of the quiz, the question stays until the screen has disappeared.
            if (Game.IsRunning)
                CloseConfirm();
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
        // Only a visible tile animates its score.
        CloseConfirm();
        Game.AddScore(team);
        UpdateScores();
        AudioSet.playSFX("correct");
        confetti.Burst();
        EndSong();
    }

    void Skip()
    {
        // A song that can't be played doesn't count.
        if (Player.IsMissing)
        {
            OnFailed?.Invoke();
        }
        else if (Game.state == GuessSongGame.State.PLAYING)
        {
            Ask("GuessSong_Playing_skip_desc", "GuessSong_Playing_btn_skip", () =>
            {
                Game.AddScore(0);
                EndSong();
            });
        }
    }

    void EndSong()
    {
        StopPlayer();
        f_timeLeft = Game.f_songDuration;
        Game.Next();
        if (Game.state == GuessSongGame.State.FINISH)
            user.menu.GuessSong_Playing_Finish();
        else
            ShowBreak(true);
    }

    void FinishGame() => Ask("GuessSong_Playing_finish", "GuessSong_Playing_btn_finish", () =>
    {
        // Without a song, there is no result.
        if (b_ready)
        {
            user.menu.GuessSong_Pause_Quit();
            return;
        }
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
