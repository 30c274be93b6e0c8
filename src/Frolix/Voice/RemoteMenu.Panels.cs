using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Voice;

/// <summary>The panel of the voice room, above every screen.</summary>
sealed class VoicePanel : Panel;

/// <summary>Covers everything while the player is following a friend to a game.</summary>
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

/// <summary>Asks whether to enter the voice room of an invitation.</summary>
sealed class LinkQuestion : Panel
{
    readonly DialogPanel dialog;
    readonly CodeTiles lbl_redirect_room = new();
    readonly WaitingIndicator go_redirect_loading = new(3, 64);
    readonly PrimaryButton btn_redirect_y = new("Wolf_Join_Dlink_btn_yes");

    /// <param name="onRefused">Called when the player declines.</param>
    public LinkQuestion(Action onRefused)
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
                        onRefused();
                        dialog!.Close(() => Active = false);
                    },
                },
                btn_redirect_y,
            ],
        });
        dialog.Message.Colour = Theme.Ink;
    }

    public string Room => lbl_redirect_room.Code;

    public void Ask(string text, string code, Action onAccepted)
    {
        dialog.Message.Text = text;
        lbl_redirect_room.Code = code;
        btn_redirect_y.Tapped = onAccepted;
        IsBusy = false;
        dialog.Active = Active = true;
    }

    /// <summary>Whether the room is being checked. Meanwhile the player can only decline.</summary>
    public bool IsBusy
    {
        set
        {
            go_redirect_loading.Active = value;
            btn_redirect_y.Enabled = !value;
        }
    }
}
