using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>
/// Tells the player that the app is too old.
/// The only button leads to the new version, or closes the app if no page for it is known.
/// </summary>
public sealed class UpdateComponent : GenericMenuViewComponent
{
    DialogPanel dialog = null!;
    PrimaryButton btn_update = null!;

    public static UpdateComponent Instance => user.menu.Screen<UpdateComponent>(UIView.Update);

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout() => dialog = new DialogPanel("Update_title")
    {
        Buttons = [btn_update = new PrimaryButton("Update_btn_store", "save") { Name = "btn_update" }],
    };

    public void Init(string text) => dialog.Message.Text = text;

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        var address = Servers.Store.Length > 0 ? Servers.Store : Servers.Site;
        var leads = address.Length > 0;
        (btn_update.Key, btn_update.Icon) = leads ? ("Update_btn_store", "save") : ("common_btn_close", "leave");
        btn_update.Tapped = () =>
        {
            if (leads)
                Platform.Current.OpenAddress(address);
            else
                Platform.Current.Quit();
        };
    }
}
