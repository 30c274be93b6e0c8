using Frolix.Games.Guessing;

namespace Frolix.Shell;

/// <summary>The song quiz: from the choice of songs over the round to its result.</summary>
public sealed partial class MenuController
{
    const string SongKey = "估歌仔";

    /// <summary>Several categories are mixed.</summary>
    public bool b_guess_song_mode_rand;

    /// <summary>The chosen categories, and those that were mixed last.</summary>
    public List<string> l_guess_song_keys = [], l_guess_song_keys_randlast = [];

    Guess_ChooseCatergoryComponent comp_guess_song_cat => Screen<Guess_ChooseCatergoryComponent>(UIView.GuessSong_ChooseCategory);

    public void GuessSong_ChooseMode_Category()
    {
        comp_guess_song_cat.InitAsCat(true, true);
        Enter(UIView.GuessSong_ChooseCategory, SongKey);
    }

    public void GuessSong_ChooseMode_Random()
    {
        comp_guess_song_cat.InitAsRandom(l_guess_song_keys_randlast, true, true);
        Enter(UIView.GuessSong_ChooseCategory, SongKey);
    }

    public void GuessSong_ChooseCategory_Selected(string key)
    {
        (b_guess_song_mode_rand, l_guess_song_keys) = (false, [key]);
        Enter(UIView.GuessSong_Tutorial, SongKey);
    }

    public void GuessSong_ChooseRandom_Next(IReadOnlyList<string> keys)
    {
        (b_guess_song_mode_rand, l_guess_song_keys, l_guess_song_keys_randlast) = (true, [.. keys], [.. keys]);
        Enter(UIView.GuessSong_Tutorial, SongKey);
    }

    public void GuessSong_Tutorial_Next() => AddViewOnTop(UIView.GuessSong_Settings, true, false);
}
