using Frolix.Games.Charades;
using Frolix.Games.Songs;

namespace Frolix.Shell;

static partial class Views
{
    static void AddSong()
    {
        AddStall(new("btn_guess_song", "song", "ChooseGame_song", () => new LyricsPicture(),
            new("btn_guess_song_cat", "ChooseGame_song_btn_cat", "topic",
                UIView.GuessSong_ChooseCategory, () => user.menu.GuessSong_ChooseMode_Category()),
            new("btn_guess_song_rand", "ChooseGame_song_btn_rand", "random",
                UIView.GuessSong_ChooseCategory, () => user.menu.GuessSong_ChooseMode_Random()))
        {
            CanBeWide = true,
        });

        AddService(() => new GuessSongController());
        AddService(() => new GuessSongGame());
        AddService(() => new SongPlayer());

        Add(UIView.GuessSong_ChooseCategory, () => new Guess_ChooseCategoryComponent { b_guessSong = true });
        AddStep(UIView.GuessSong_Tutorial, () => new Guess_TutorialComponent { b_guessSong = true });
        AddStep(UIView.GuessSong_Settings, () => new GuessSongSettingsComponent());
        Add(UIView.GuessSong_Playing, () => new GuessSong_PlayingComponent(), music: null, keepsScreenOn: true);
        Add(UIView.GuessSong_Pause, () => new Guess_PauseComponent { b_guessSong = true }, keepsScreenOn: true);
        Add(UIView.GuessSong_Result, () => new GuessSong_ResultComponent());
    }
}
