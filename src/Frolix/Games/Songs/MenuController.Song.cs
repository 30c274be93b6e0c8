using Frolix.Framework;
using Frolix.Games.Charades;
using Frolix.Games.Songs;

namespace Frolix.Shell;

/// <summary>The steps of the song quiz, from the choice of songs to the result.</summary>
public sealed partial class MenuController
{
    /// <summary>Whether several categories are mixed.</summary>
    public bool b_guess_song_mode_rand;

    /// <summary>The keys of the chosen categories, and of those in the last mix.</summary>
    public List<string> l_guess_song_keys = [], l_guess_song_keys_randlast = [];

    /// <summary>The last settings since the app was started. The next round starts with them.</summary>
    public int i_guess_song_teams = 2, i_guess_song_rounds = 10;
    public bool b_guess_song_rand_start = true, b_guess_song_hide = true;
    public bool b_guess_song_voice;

    Guess_ChooseCategoryComponent comp_guess_song_cat => Screen<Guess_ChooseCategoryComponent>(UIView.GuessSong_ChooseCategory);

    GuessSong_PlayingComponent comp_guess_song_play => Screen<GuessSong_PlayingComponent>(UIView.GuessSong_Playing);

    static GuessSongGame Quiz => GuessSongGame.Instance;

    public void GuessSong_ChooseMode_Category()
    {
        comp_guess_song_cat.InitAsCat(true, true);
        AddViewOnTop(UIView.GuessSong_ChooseCategory, true, false);
    }

    public void GuessSong_ChooseMode_Random()
    {
        comp_guess_song_cat.InitAsRandom(l_guess_song_keys_randlast, true, true);
        AddViewOnTop(UIView.GuessSong_ChooseCategory, true, false);
    }

    public void GuessSong_ChooseCategory_Selected(string key)
    {
        b_guess_song_mode_rand = false;
        l_guess_song_keys = [key];
        AddViewOnTop(UIView.GuessSong_Tutorial, true, false);
    }

    public void GuessSong_ChooseRandom_Next(IReadOnlyList<string> keys)
    {
        b_guess_song_mode_rand = true;
        l_guess_song_keys = [.. keys];
        l_guess_song_keys_randlast = [.. keys];
        AddViewOnTop(UIView.GuessSong_Tutorial, true, false);
    }

    public void GuessSong_Tutorial_Next()
    {
        Screen<GuessSongSettingsComponent>(UIView.GuessSong_Settings)
            .Init(i_guess_song_teams, b_guess_song_rand_start, b_guess_song_hide);
        AddViewOnTop(UIView.GuessSong_Settings, true, false);
    }

    /// <param name="rand">Whether songs start at a random point of their section.</param>
    /// <param name="voice">Whether the singers' voices are changed. This version has no such songs.</param>
    /// <param name="hide">Whether titles are hidden until a player asks for them.</param>
    public void GuessSong_Settings_Next(int teams, int rounds, bool rand, bool voice, bool hide)
    {
        i_guess_song_teams = teams;
        i_guess_song_rounds = rounds;
        b_guess_song_rand_start = rand;
        b_guess_song_voice = voice;
        b_guess_song_hide = hide;

        Quiz.i_teams = teams;
        Quiz.b_randomStartTime = rand;
        Quiz.b_hideAnswers = hide;

        StartSoon(() =>
        {
            if (PrepareQuiz())
                AddViewOnTop(UIView.GuessSong_Playing, true, false);
        });
    }

    /// <summary>Prepares a round. Shows a toast and returns false if there are no songs.</summary>
    bool PrepareQuiz()
    {
        Quiz.ReadyGame(i_guess_song_rounds, i_guess_song_teams, i_guess_song_rounds, l_guess_song_keys, user.guess_song.l_played);
        if (Quiz.current == null)
        {
            Toast.Show("GuessSong_no_songs");
            return false;
        }
        comp_guess_song_play.Ready();
        user.audio.bgm_rolloff = 0;
        return true;
    }

    /// <summary>Starts the first song.</summary>
    public void GuessSong_Ready_Start()
    {
        Quiz.StartGame();
        GuessSong_Playing_Next();
    }

    public void GuessSong_Playing_Next()
    {
        user.guess_song.AddPlayed(Quiz.current!.title);
        comp_guess_song_play.OnFailed = ReplaceSong;
        comp_guess_song_play.SetEntry(Quiz.current);
    }

    /// <summary>Replaces the current song if its clip is missing. The song then counts as not played.</summary>
    void ReplaceSong()
    {
        user.guess_song.RemovePlayed(Quiz.current!.title);
        Quiz.SkipCurrent();
        GuessSong_Playing_Next();
    }

    public void GuessSong_Playing_Pause()
    {
        Open(UIView.GuessSong_Pause);
        Quiz.PauseGame(true);
        comp_guess_song_play.PauseSong(true);
    }

    public void GuessSong_Pause_Resume()
    {
        RemoveViewOnTop();
        Quiz.PauseGame(false);
        comp_guess_song_play.PauseSong(false);
    }

    public void GuessSong_Pause_Quit()
    {
        Quiz.QuitGame();
        BackToChooser();
    }

    public void GuessSong_Playing_Finish()
    {
        Screen<GuessSong_ResultComponent>(UIView.GuessSong_Result).Init();
        AddViewOnTop(UIView.GuessSong_Result, true, false);

        var category = b_guess_song_mode_rand ? "random" : user.guess_song.GetName(l_guess_song_keys.FirstOrDefault(""));
        CountPlay("估歌仔", "play_guess_song", ("category", category));
        user.links.LogEvent(
            "play_guess_song_details",
            ("category", category),
            ("change_voice", OnOff(b_guess_song_voice)),
            ("random_start", OnOff(b_guess_song_rand_start)),
            ("teams", $"{i_guess_song_teams}"),
            ("rounds", $"{i_guess_song_rounds}"));

        static string OnOff(bool value) => value ? "on" : "off";
    }

    /// <summary>Starts another round with the same teams and other songs.</summary>
    public void GuessSong_Result_Restart() => StartSoon(() =>
    {
        if (PrepareQuiz())
            RemoveViewOnTop();
    });

    public void GuessSong_Result_Quit()
    {
        Quiz.QuitGame();
        BackToChooser();
    }
}
