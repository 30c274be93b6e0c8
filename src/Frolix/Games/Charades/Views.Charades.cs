using Frolix.Games.Charades;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddCharades()
    {
        AddService(() => new GuessController());
        AddService(() => new GuessGame());
        AddService(() => new GuessSearchController());
        AddService(() => new ReplayController());
        Add(UIView.Guess_ChooseCategory, () => new Guess_ChooseCategoryComponent());
        Add(UIView.Guess_Search, () => new Guess_SearchComponent());
        AddStep(UIView.Guess_Settings, () => new Guess_SettingsComponent());
        AddStep(UIView.Guess_Tutorial, () => new Guess_TutorialComponent());
        AddStep(UIView.Guess_Edit, () => new Guess_EditComponent());
        Add(UIView.Guess_Playing, () => new Guess_PlayingComponent());
        Add(UIView.Guess_Pause, () => new Guess_PauseComponent());
        Add(UIView.Guess_Result, () => new Guess_ResultComponent());
    }
}
