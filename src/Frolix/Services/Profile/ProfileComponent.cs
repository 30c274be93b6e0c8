using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Services;

/// <summary>The screen with the user's name and picture.</summary>
public sealed class ProfileComponent : GenericMenuViewComponent
{
    readonly ProfilePicSelector profile_selector = new(isWide: true);

    public static ProfileComponent Instance => user.menu.Screen<ProfileComponent>(UIView.Profile);

    protected override Widget Layout() => new StagePanel
    {
        Glow = new(0, 640),
        Top = new TopBar("Profile_title") { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
        Content = [profile_selector],
    };

    public void Init() => profile_selector.BindUser();

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        Init();
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        ProfileController.Instance.UpdateSelfProfile().Forget();
    }

    protected override void addListeners() => ProfileController.Instance.BeginUpdateSelfProfile += profile_selector.Reinit;

    protected override void removeListeners() => ProfileController.Instance.BeginUpdateSelfProfile -= profile_selector.Reinit;
}
