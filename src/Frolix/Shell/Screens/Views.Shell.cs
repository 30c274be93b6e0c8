namespace Frolix.Shell;

static partial class Views
{
    static partial void AddShell()
    {
        Add(UIView.ChooseGame, () => new ChooseGameComponent());
    }
}
