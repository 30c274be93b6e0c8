using Frolix.Games.Charades;

namespace Frolix.Shell;

static partial class Views
{
    static void AddCharades()
    {
        AddStall(new("btn_guess", "charades", "ChooseGame_guess", () => new TvPicture(),
            new("btn_guess_cat", "ChooseGame_guess_btn_cat", "topic",
                UIView.Guess_ChooseCategory, () => user.menu.Guess_ChooseMode_Category()),
            new("btn_guess_rand", "ChooseGame_guess_btn_rand", "random",
                UIView.Guess_ChooseCategory, () => user.menu.Guess_ChooseMode_Random()),
            new("btn_guess_custom", "ChooseGame_guess_btn_custom", "pencil",
                UIView.Guess_ChooseCategory, () => user.menu.Guess_ChooseMode_Custom())));

        AddService(() => new GuessController());
        AddService(() => new GuessGame());
        AddService(() => new GuessSearchController());
        AddService(() => new ReplayController());

        Add(UIView.Guess_ChooseCategory, () => new Guess_ChooseCategoryComponent());
        Add(UIView.Guess_Search, () => new Guess_SearchComponent());
        AddStep(UIView.Guess_Settings, () => new Guess_SettingsComponent());
        AddStep(UIView.Guess_Tutorial, () => new Guess_TutorialComponent());
        AddStep(UIView.Guess_Edit, () => new Guess_EditComponent());
        Add(UIView.Guess_Playing, () => new Guess_PlayingComponent(), music: null, keepsScreenOn: true);
        Add(UIView.Guess_Pause, () => new Guess_PauseComponent(), music: null, keepsScreenOn: true);
        Add(UIView.Guess_Result, () => new Guess_ResultComponent());
    }
}
