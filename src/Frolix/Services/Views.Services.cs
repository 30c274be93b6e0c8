using Frolix.Services;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddServices()
    {
        Add(UIView.Profile, () => new ProfileComponent());
        Add(UIView.Locale, () => new LocaleComponent());
    }
}
