using System.Collections;
using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Charades;

/// <summary>
/// Shows the word as large as possible, the time and two answer buttons.
/// All of it can be used from across the room. Before the first word, the guesser has a few seconds to turn away.
/// </summary>
public sealed partial class Guess_PlayingComponent : GenericMenuViewComponent, IPausedByBack
{
    const float TurnAwayTime = 1, CountdownTime = 3;

    /// <summary>How many of the last seconds have an alarm.</summary>
    const int AlarmSeconds = 10;

    Routine? check;
    bool b_ready;
    int i_timeLeft_last = -1;
    int i_count;
    float f_total = 1;

    /// <summary>Whether the players are getting ready. The round hasn't begun yet.</summary>
    public bool b_checking { get; private set; }

    static GuessGame Game => GuessGame.Instance;

    static bool IsPlaying => GuessGame.Instance.state == GuessGame.State.PLAYING;

    protected override void addListeners()
    {
        base.addListeners();
        Platform.Current.SleepChanged += HandleSuspended;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        Platform.Current.SleepChanged -= HandleSuspended;
    }

    /// <summary>Pauses the round when the computer is suspended.</summary>
    void HandleSuspended(bool asleep)
    {
        if (asleep && user.menu.currentViewEnum == UIView.Guess_Playing)
            Pause();
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        ShowCamera(ReplayController.Instance.IsPrepared);
        btn_correct.Tapped = () =>
        {
            // A second tap would count the next word too.
            Platform.Current.Input.IgnoreRepeatedTap();
            Answer(true);
        };
        btn_incorrect.Tapped = () => Answer(false);
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        MenuController.EndFilm();
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        if (b_ready)
            StartCheck();
    }

    static void Answer(bool correct)
    {
        if (IsPlaying)
            Game.Next(correct);
    }

    /// <summary>Prepares the screen for a new round and starts the countdown.</summary>
    public void Ready()
    {
        b_ready = true;
        f_total = Math.Max(1, Game.f_timeLeft);
        i_timeLeft_last = -1;
        ShowTime();

        lbl_word.Text = "";
        ShowCount("");
        btn_correct.Enabled = btn_incorrect.Enabled = toastBlocker.Enabled = false;
        ShowMark(null);
        ShowPrompt(go_prepare_time);

        if (isShowing && hasFinishedShowing)
            StartCheck();
    }

    void StartCheck()
    {
        b_ready = false;
        b_checking = true;
        check?.Stop();
        check = StartRoutine(Check());
    }

    IEnumerator Check()
    {
        yield return Wait.RealSeconds(TurnAwayTime);
        while (TiltSensor.Instance.current != AccelPos.RIGHT)
            yield return null;

        ShowPrompt(null);
        i_count = 0;
        for (var left = CountdownTime; left > 0; left -= Clocks.UnscaledDelta)
        {
            CountDown((int)MathF.Ceiling(left));
            yield return null;
        }

        user.menu.Guess_Ready_Start();
    }

    void CountDown(int second)
    {
        if (second == i_count)
            return;
        i_count = second;
        ShowCount(second.ToString(CultureInfo.InvariantCulture));
        Tween.Pop(lbl_count, .5f).Play();
        AudioSet.playGenericSFX();
    }

    void ShowCount(string number)
    {
        lbl_count.Text = number;
        go_turn_away.Active = number.Length > 0;
    }

    /// <summary>Pauses the round, or the preparation for it.</summary>
    public void Pause()
    {
        if (b_ready)
        {
            b_ready = false;
            b_checking = true;
        }
        if (b_checking)
            check?.Stop();
        else if (!Game.IsRunning || Game.state == GuessGame.State.PAUSED)
            return;

        ShowCount("");
        ShowMark(null);
        ShowPrompt(null);
        user.menu.Guess_Playing_Pause(b_checking);
    }

    /// <summary>Starts the round with this word.</summary>
    public void Begin(string word)
    {
        check?.Stop();
        b_ready = b_checking = false;
        // After this reset, even the first second of a short round has an alarm.
        i_timeLeft_last = -1;
        ShowCount("");
        btn_correct.Enabled = btn_incorrect.Enabled = toastBlocker.Enabled = true;
        SetWord(word);
    }

    public void SetWord(string word)
    {
        lbl_word.Text = word;
        ShowPrompt(null);
        ShowMark(null);
        Tween.Pop(lbl_word, .8f, Motion.Move).Play();
        AudioSet.playSFX("card_flip");
    }

    public void Correct()
    {
        JUtils.Vibrate();
        ShowMark(go_correct);
        ShowScore();
        AudioSet.playSFX("correct");
    }

    public void Incorrect()
    {
        JUtils.Vibrate();
        ShowMark(go_incorrect);
        AudioSet.playGenericSFX();
    }

    /// <summary>Asks the players to release the answer's key, or to get ready after a pause.</summary>
    public void ReadyMid()
    {
        lbl_word.Text = "";
        ShowMark(null);
        go_prepare.Key = TiltSensor.Instance.IsTilted ? "Guess_Playing_prepare_tilted" : "Guess_Playing_prepare";
        ShowPrompt(go_prepare);
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (isShowing && IsPlaying)
            ShowTime();
    }

    void ShowTime()
    {
        timeBar.RemainingFraction = Game.f_timeLeft / f_total;
        var second = (int)MathF.Floor(Math.Max(0, Game.f_timeLeft));
        if (second == i_timeLeft_last)
            return;
        i_timeLeft_last = timeBar.Seconds = second;
        ShowScore();

        if (second > AlarmSeconds || !IsPlaying)
            return;
        timeBar.Beat();
        JUtils.Vibrate_Strong();
        AudioSet.playSFX("alert");
    }
}
