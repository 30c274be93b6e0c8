using Frolix.Games.Charades;
using Frolix.Games.Songs;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddSong()
    {
        AddService(() => new GuessSongController());
        AddService(() => new GuessSongGame());
        AddService(() => new SongPlayer());
        Add(UIView.GuessSong_ChooseCategory, () => new Guess_ChooseCategoryComponent { b_guessSong = true });
        AddStep(UIView.GuessSong_Tutorial, () => new Guess_TutorialComponent { b_guessSong = true });
        AddStep(UIView.GuessSong_Settings, () => new GuessSongSettingsComponent());
        Add(UIView.GuessSong_Playing, () => new GuessSong_PlayingComponent());
        Add(UIView.GuessSong_Pause, () => new Guess_PauseComponent { b_guessSong = true });
        Add(UIView.GuessSong_Result, () => new GuessSong_ResultComponent());
    }
}
