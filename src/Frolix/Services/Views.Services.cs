using Frolix.Services;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddServices()
    {
        AddStep(UIView.Profile, () => new ProfileComponent());
        Add(UIView.Locale, () => new LocaleComponent());
    }
}
