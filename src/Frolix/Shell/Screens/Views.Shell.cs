namespace Frolix.Shell;

static partial class Views
{
    static partial void AddShell()
    {
        Add(UIView.Title, () => new TitleComponent());
        Add(UIView.ChooseGame, () => new ChooseGameComponent());
        Add(UIView.Dialog, () => new DialogComponent());
        Add(UIView.Settings, () => new SettingsComponent());
        Add(UIView.History_List, () => new HistoryListComponent());
        Add(UIView.Update, () => new UpdateComponent());
    }
}
