using Frolix.Framework;
using Frolix.Games.Charades;

namespace Frolix.Shell;

/// <summary>The steps of charades, from the choice of words to the result.</summary>
public sealed partial class MenuController
{
    /// <summary>
    /// Whether the words are from several categories, a search or an own list.
    /// If all three are false, they are from one category.
    /// </summary>
    public bool b_guess_mode_rand, b_guess_mode_search, b_guess_mode_custom;

    /// <summary>The index of the chosen own list.</summary>
    public int i_guess_custom;

    /// <summary>The keys of the chosen categories, and of those in the last mix.</summary>
    public List<string> l_guess_keys = [], l_guess_keys_randlast = [];

    public List<string> l_guess_search_words = [];

    /// <summary>The time of a round. Seconds.</summary>
    public float f_guess_time;

    /// <summary>Whether the rounds are filmed.</summary>
    public bool b_guess_film;

    /// <summary>
    /// Whether a round has ended since the app was started.
    /// <see cref="i_guess_last_round"/> is the number of words that were guessed in it.
    /// </summary>
    public bool b_guess_last_round;
    public int i_guess_last_round;

    Guess_ChooseCategoryComponent comp_guess_cat => Screen<Guess_ChooseCategoryComponent>(UIView.Guess_ChooseCategory);

    Guess_PlayingComponent comp_guess_play => Screen<Guess_PlayingComponent>(UIView.Guess_Playing);

    Guess_ResultComponent comp_guess_result => Screen<Guess_ResultComponent>(UIView.Guess_Result);

    static GuessGame Charades => GuessGame.Instance;

    static ReplayController Film => ReplayController.Instance;

    partial void SubscribeToCharades(bool on)
    {
        if (on)
        {
            GuessGame.Instance.OnCorrect += Guess_Playing_Correct;
            GuessGame.Instance.OnIncorrect += Guess_Playing_Incorrect;
            GuessGame.Instance.OnNext += Guess_Playing_Next;
            GuessGame.Instance.OnFinish += Guess_Playing_Finish;
            GuessGame.Instance.OnReadyMid += Guess_Playing_ReadyMid;
            user.regions.OnUpdatedLocale += ClearMixedCategories;
        }
        else
        {
            GuessGame.Instance.OnCorrect -= Guess_Playing_Correct;
            GuessGame.Instance.OnIncorrect -= Guess_Playing_Incorrect;
            GuessGame.Instance.OnNext -= Guess_Playing_Next;
            GuessGame.Instance.OnFinish -= Guess_Playing_Finish;
            GuessGame.Instance.OnReadyMid -= Guess_Playing_ReadyMid;
            user.regions.OnUpdatedLocale -= ClearMixedCategories;
        }
    }

    /// <summary>Clears the last mixes, because another region has other categories.</summary>
    void ClearMixedCategories()
    {
        l_guess_keys_randlast.Clear();
        l_guess_song_keys_randlast.Clear();
    }

    // ---- choosing words

    public void Guess_ChooseMode_Category()
    {
        b_guess_mode_custom = false;
        user.guess.RefreshDownload();
        comp_guess_cat.InitAsCat(true, true);
        AddViewOnTop(UIView.Guess_ChooseCategory, true, false);
    }

    public void Guess_ChooseMode_Random()
    {
        b_guess_mode_custom = false;
        user.guess.RefreshDownload();
        comp_guess_cat.InitAsRandom(l_guess_keys_randlast, true, true);
        AddViewOnTop(UIView.Guess_ChooseCategory, true, false);
    }

    public void Guess_ChooseMode_Custom()
    {
        b_guess_mode_custom = true;
        comp_guess_cat.InitAsCustom(true);
        AddViewOnTop(UIView.Guess_ChooseCategory, true, false);
    }

    public void Guess_ChooseMode_Search() => AddViewOnTop(UIView.Guess_Search, true, false);

    /// <summary>Chooses words that a search has found.</summary>
    public void Guess_Search_Next(IReadOnlyList<string> words)
    {
        l_guess_search_words = [.. words];
        OpenCharadesSettings(search: true);
    }

    public void Guess_ChooseCategory_Selected(string key)
    {
        l_guess_keys = [key];
        OpenCharadesSettings();
    }

    public void Guess_ChooseRandom_Next(IReadOnlyList<string> keys)
    {
        l_guess_keys = [.. keys];
        l_guess_keys_randlast = [.. keys];
        OpenCharadesSettings(random: true);
    }

    public void Guess_ChooseCategory_Edit(int index)
    {
        Screen<Guess_EditComponent>(UIView.Guess_Edit).index = index;
        AddViewOnTop(UIView.Guess_Edit, true, false);
    }

    public void Guess_ChooseCategory_Custom(int index)
    {
        i_guess_custom = index;
        OpenCharadesSettings(custom: true);
    }

    void OpenCharadesSettings(bool random = false, bool custom = false, bool search = false)
    {
        b_guess_mode_rand = random;
        b_guess_mode_custom = custom;
        b_guess_mode_search = search;
        if (HasGuessWords)
            AddViewOnTop(UIView.Guess_Settings, true, false);
        else
            Toast.Show("common_no_words");
    }

    /// <summary>Whether the current choice has any words.</summary>
    bool HasGuessWords =>
        b_guess_mode_custom ? user.guess.l_custom.ElementAtOrDefault(i_guess_custom) is { l_list.Count: > 0 }
        : b_guess_mode_search ? l_guess_search_words.Count > 0
        : l_guess_keys.Exists(user.guess.HasKey);

    // ---- the round

    /// <param name="time">Seconds.</param>
    public void Guess_Settings_Next(float time)
    {
        f_guess_time = time;
        b_guess_film = user.data.replay && Film.HasCamera;
        AddViewOnTop(UIView.Guess_Tutorial, true, false);
        if (b_guess_film)
            PrepareFilm();
    }

    public void Guess_Tutorial_Next() => StartSoon(() =>
    {
        if (!TryPrepareCharades(user.guess.l_played))
            return;
        comp_guess_play.Ready();
        AddViewOnTop(UIView.Guess_Playing, true, false);
        LowerSoundForFilm();
    });

    static void PrepareFilm()
    {
        Film.DeleteVideos();
        Film.Prepare();
    }

    /// <summary>
    /// In a filmed round, turns the music off and lowers the effects, so that the microphone records the players.
    /// </summary>
    void LowerSoundForFilm()
    {
        if (b_guess_film)
        {
            user.audio.bgm_rolloff = 0;
            user.audio.sfx_rolloff = .1f;
        }
    }

    /// <summary>Ends the film when the players leave the round in any way.</summary>
    internal static void EndFilm()
    {
        Film.StopRecording();
        Film.Unprepare();
        user.audio.bgm_rolloff = 1;
        // The result screen plays its fanfare now.
        user.audio.RestoreEffects();
    }

    /// <summary>Prepares a round. If there are no words, shows a toast and returns false.</summary>
    /// <param name="played">Words that are left out; null for none.</param>
    bool TryPrepareCharades(List<string>? played)
    {
        // The region or its word list may have changed since the choice.
        if (!HasGuessWords)
        {
            Toast.Show("common_no_words");
            return false;
        }

        if (b_guess_mode_custom)
            Charades.ReadyGame_Custom(f_guess_time, i_guess_custom, played);
        else if (b_guess_mode_search)
            Charades.ReadyGame_Search(f_guess_time, l_guess_search_words, played);
        else
            Charades.ReadyGame(f_guess_time, l_guess_keys, played);
        return true;
    }

    /// <summary>Starts the round after the countdown.</summary>
    public void Guess_Ready_Start()
    {
        Charades.StartGame();
        user.guess.AddPlayed(Charades.current);
        comp_guess_play.Begin(Charades.current);
        if (b_guess_film)
            Film.StartRecording();
    }

    /// <param name="checking">Whether the players are still getting ready for the round.</param>
    public void Guess_Playing_Pause(bool checking)
    {
        Open(UIView.Guess_Pause);
        if (checking)
            return;
        Charades.PauseGame(true);
        Film.PauseRecording(true);
    }

    public void Guess_Pause_Resume(bool checking)
    {
        RemoveViewOnTop();
        if (checking)
        {
            comp_guess_play.Ready();
            return;
        }
        Charades.PauseGame(false);
        Film.PauseRecording(false);
    }

    public void Guess_Pause_Quit()
    {
        Charades.QuitGame();
        BackToChooser();
    }

    public void Guess_Playing_Correct() => comp_guess_play.Correct();

    public void Guess_Playing_Incorrect() => comp_guess_play.Incorrect();

    public void Guess_Playing_ReadyMid() => comp_guess_play.ReadyMid();

    public void Guess_Playing_Next()
    {
        user.guess.AddPlayed(Charades.current);
        comp_guess_play.SetWord(Charades.current);
    }

    public void Guess_Playing_Finish()
    {
        var results = Charades.l_result;
        comp_guess_result.Init(results, b_guess_last_round, i_guess_last_round);
        b_guess_last_round = true;
        i_guess_last_round = results.Count(r => r.b_correct);
        AddViewOver(UIView.Guess_Playing, UIView.Guess_Result);

        var category = b_guess_mode_rand ? "random" : user.guess.GetName(l_guess_keys.FirstOrDefault(""));
        CountPlay("orvasq", "play_orvasq", ("category", category));
        user.links.LogEvent(
            "play_orvasq_details",
            ("category", category), ("replay", b_guess_film ? "on" : "off"), ("time", f_guess_time));
    }

    /// <summary>Starts the next round with the same kind of words.</summary>
    public void Guess_Result_Restart() => StartSoon(() =>
    {
        // An own list is short, and the players know its words anyway. That's why played words aren't left out.
        if (!TryPrepareCharades(b_guess_mode_custom ? null : user.guess.l_played))
            return;
        if (b_guess_film)
            PrepareFilm();
        RemoveViewOnTop();
        comp_guess_play.Ready();
        LowerSoundForFilm();
    });

    public void Guess_Result_Quit()
    {
        Charades.QuitGame();
        Film.DeleteVideos();
        BackToChooser();
    }
}
