namespace Frolix.Shell;

static partial class Views
{
    static void AddShell()
    {
        Add(UIView.Title, () => new TitleComponent());
        Add(UIView.ChooseGame, () => new ChooseGameComponent());
        Add(UIView.Dialog, () => new DialogComponent(), music: null);
        Add(UIView.Settings, () => new SettingsComponent(), music: null);
        Add(UIView.History_List, () => new HistoryListComponent());
        Add(UIView.Update, () => new UpdateComponent());
    }
}
