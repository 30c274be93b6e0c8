using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Charades;

/// <summary>A word that was shown, and whether it was guessed.</summary>
public readonly record struct GuessResult(string s_key, bool b_correct);

/// <summary>
/// A round of charades: its words, its time and its result. The time runs only while a word is shown.
/// Players answer with a key or a button, and the next word appears when the key is released.
/// </summary>
public sealed class GuessGame : Service, ILocalGame
{
    public enum State
    {
        START, READY, PLAYING, PAUSED,

        /// <summary>Continues with the same word as soon as no key is held.</summary>
        PAUSED_NEXT,

        /// <summary>The answer is shown.</summary>
        CONFIRM,
        FINISH,

        /// <summary>Continues with the next word as soon as no key is held.</summary>
        CONFIRM_NEXT,
    }

    /// <summary>
    /// Seconds that an answer is shown,
    /// and how long a key can be held after that before the players are asked to release it.
    /// </summary>
    const float AnswerTime = .5f, HeldKeyTimeout = .5f;

    /// <summary>
    /// Added to the round's time, because the clock shows it rounded down.
    /// Otherwise the first second would be over at once.
    /// </summary>
    const float ExtraTime = .99f;

    /// <summary>If fewer unplayed words are left, played words are used again.</summary>
    const int MinWords = 25;

    /// <summary>About how many words are picked from several categories.</summary>
    const int MixedWords = 100;

    public static GuessGame Instance => FindService<GuessGame>();

    public event Action? OnReady, OnCorrect, OnIncorrect, OnNext, OnFinish, OnReadyMid;

    public new event Action? OnStart;

    public State state { get; private set; }

    public bool IsRunning => state is not (State.START or State.READY or State.FINISH);

    /// <summary>Whether the result offers a film that the players haven't saved.</summary>
    public bool HasUnsavedFilm => state == State.FINISH && user.menu.b_guess_film && ReplayController.Instance.IsUnsaved;

    string ILocalGame.ClosingQuestion =>
        IsRunning ? user.loc("Dialog_close_ask")
        : HasUnsavedFilm ? user.loc("Guess_Result_closing")
        : "";

    /// <summary>The time that is left in the round. Seconds.</summary>
    public float f_timeLeft { get; private set; }

    public List<string> l_currentList { get; private set; } = [];

    public int i_currentIndex { get; private set; }

    /// <summary>
    /// The words in the order in which they were answered. The last one was on the screen when the time ended.
    /// </summary>
    public List<GuessResult> l_result { get; private set; } = [];

    public int i_score { get; private set; }

    float f_confirmNextTime;

    /// <summary>The state before the pause.</summary>
    State lastState;

    public string current => l_currentList.Count == 0 ? "" : l_currentList[i_currentIndex];

    static GuessController Words => GuessController.Instance;

    static AccelPos Tilt => TiltSensor.Instance.current;

    protected override void OnCreate()
    {
        base.OnCreate();
        TiltSensor.Instance.OnChange += HandleTilt;
    }

    protected override void OnDestroy()
    {
        TiltSensor.Instance.OnChange -= HandleTilt;
        base.OnDestroy();
    }

    /// <param name="time">Seconds.</param>
    /// <param name="exclude">
    /// The played words. Pass the controller's own list: the method removes words from it if too few others are left.
    /// </param>
    public void ReadyGame(float time, IReadOnlyList<string> keys, IReadOnlyCollection<string>? exclude)
    {
        Prepare(time);
        l_currentList = Without(Draw(), exclude);
        if (l_currentList.Count < MinWords)
        {
            Words.ClearPlayed(keys);
            l_currentList = Draw();
        }
        SetState(State.READY, OnReady);

        List<string> Draw() =>
            keys.Count == 1 ? Words.GetPhrases(keys) : Words.GetPhrasesBalanced(keys, exclude ?? [], MixedWords);
    }

    /// <summary>Prepares a round with one of the players' own lists.</summary>
    public void ReadyGame_Custom(float time, int index, IReadOnlyCollection<string>? exclude)
    {
        Prepare(time);
        var all = Words.l_custom[index].l_list;
        var fresh = Without(all, exclude);
        if (fresh.Count < MinWords)
        {
            Words.ClearPlayedWords(all);
            fresh = [.. all];
        }
        l_currentList = JUtils.ShuffleFromMemory(fresh, "guess_game_custom");
        SetState(State.READY, OnReady);
    }

    /// <summary>Prepares a round with words from a search.</summary>
    public void ReadyGame_Search(float time, IReadOnlyList<string> words, IReadOnlyCollection<string>? exclude)
    {
        Prepare(time);
        var fresh = Without(words, exclude);
        l_currentList = JUtils.ShuffleFromMemory(fresh.Count < MinWords ? [.. words] : fresh, "guess_game_search");
        SetState(State.READY, OnReady);
    }

    void Prepare(float time)
    {
        StopSequences();
        Platform.Current.Motion.Open();
        InitGame();
        f_timeLeft = time + ExtraTime;
    }

    static List<string> Without(IEnumerable<string> words, IReadOnlyCollection<string>? exclude)
    {
        var unwanted = exclude?.ToHashSet() ?? [];
        return [.. words.Where(word => !unwanted.Contains(word))];
    }

    public void StartGame() => SetState(State.PLAYING, OnStart);

    /// <summary>Answers the word on the screen.</summary>
    public void Next(bool correct)
    {
        l_result.Add(new GuessResult(current, correct));
        if (correct)
            i_score++;
        SetState(State.CONFIRM, correct ? OnCorrect : OnIncorrect);

        new Sequence(this, unscaled: true).Wait(AnswerTime).Call(() =>
        {
            state = State.CONFIRM_NEXT;
            f_confirmNextTime = 0;
        });
    }

    void HandleTilt(AccelPos tilt)
    {
        if (state == State.PLAYING && tilt != AccelPos.RIGHT)
            Next(tilt == AccelPos.DOWN);
    }

    public void PauseGame(bool paused)
    {
        if (!paused)
        {
            SetState(lastState == State.CONFIRM_NEXT ? State.CONFIRM_NEXT : State.PAUSED_NEXT, OnReadyMid);
            return;
        }

        if (state == State.CONFIRM)
        {
            StopSequences();
            state = State.CONFIRM_NEXT;
        }
        if (state is State.PLAYING or State.CONFIRM_NEXT or State.PAUSED_NEXT)
        {
            lastState = state;
            state = State.PAUSED;
        }
    }

    public void QuitGame()
    {
        StopSequences();
        InitGame();
        state = State.START;
    }

    /// <summary>Clears the round, but keeps the state.</summary>
    public void InitGame()
    {
        f_timeLeft = 0;
        i_currentIndex = 0;
        i_score = 0;
        l_currentList = [];
        l_result = [];
    }

    /// <summary>Players who follow an invitation leave without stopping the round, or the camera if it is already on.</summary>
    void ILocalGame.InitGame()
    {
        QuitGame();
        MenuController.EndFilm();
    }

    void FinishGame()
    {
        StopSequences();
        l_result.Add(new GuessResult(current, false));
        SetState(State.FINISH, OnFinish);
    }

    void StopSequences() => Object.Scene?.Sequences.Kill(this);

    void SetState(State next, Action? onEntered)
    {
        state = next;
        JUtils.Callback(onEntered);
    }

    protected override void OnStep()
    {
        var elapsed = Clocks.UnscaledDelta;
        switch (state)
        {
            case State.CONFIRM_NEXT:
                StepToNext(elapsed);
                break;
            case State.PAUSED_NEXT when Tilt == AccelPos.RIGHT:
                SetState(State.PLAYING, OnNext);
                break;
            case State.PLAYING:
                f_timeLeft -= elapsed;
                if (f_timeLeft <= 0)
                    FinishGame();
                break;
        }
    }

    void StepToNext(float elapsed)
    {
        var previousTime = f_confirmNextTime;
        f_confirmNextTime += elapsed;
        if (Tilt == AccelPos.RIGHT)
        {
            i_currentIndex = (i_currentIndex + 1) % Math.Max(1, l_currentList.Count);
            SetState(State.PLAYING, OnNext);
        }
        else if (previousTime < HeldKeyTimeout && f_confirmNextTime >= HeldKeyTimeout)
        {
            JUtils.Callback(OnReadyMid);
        }
    }
}
