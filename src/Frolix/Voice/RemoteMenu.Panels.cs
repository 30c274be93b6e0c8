using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Voice;

/// <summary>Covers every screen.</summary>
sealed class VoicePanel : Panel;

/// <summary>Covers everything while one follows a friend.</summary>
sealed class FollowingPanel : Panel
{
    public FollowingPanel()
    {
        Touchable = true;
        Add(new Box { Anchor = Anchor.Fill, Colour = Theme.Dimmer });
        Add(new Column
        {
            Gap = Theme.Gap4,
            Children = [new WaitingIndicator(3, 120), new Label("Remote_Menu_following") { FontSize = Theme.H2, Heavy = true }],
        });
    }
}

/// <summary>Asks whether to go to a voice room. The answer has to wait until the room was found.</summary>
sealed class LinkQuestion : Panel
{
    readonly DialogPanel dialog;
    readonly CodeTiles lbl_redirect_room = new();
    readonly WaitingIndicator go_redirect_loading = new(3, 64);
    readonly PrimaryButton btn_redirect_y = new("Wolf_Join_Dlink_btn_yes");

    /// <param name="refused">Called when the player doesn't want to go there.</param>
    public LinkQuestion(Action refused)
    {
        Active = false;
        Add(dialog = new DialogPanel
        {
            Extra = new Column
            {
                Gap = 12,
                Children = [new Panel { Width = 600, Height = 72, Children = [go_redirect_loading] }, lbl_redirect_room],
            },
            Buttons =
            [
                new Button(ButtonKind.Soft, "Wolf_Join_Dlink_btn_no", takesBackKey: true)
                {
                    Tapped = () =>
                    {
                        refused();
                        dialog!.Close(() => Active = false);
                    },
                },
                btn_redirect_y,
            ],
        });
        dialog.Message.Colour = Theme.Ink;
    }

    public string Room => lbl_redirect_room.Code;

    public void Ask(string text, string code, Action yes)
    {
        dialog.Message.Text = text;
        lbl_redirect_room.Code = code;
        btn_redirect_y.Tapped = yes;
        IsBusy = false;
        dialog.Active = Active = true;
    }

    /// <summary>The room is being looked into; the way back stays.</summary>
    public bool IsBusy
    {
        set
        {
            go_redirect_loading.Active = value;
            btn_redirect_y.Enabled = !value;
        }
    }
}
