using Frolix.Services;

namespace Frolix.Shell;

static partial class Views
{
    static void AddServices()
    {
        AddStep(UIView.Profile, () => new ProfileComponent());
        Add(UIView.Locale, () => new LocaleComponent());
    }
}
