using System.Text.RegularExpressions;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Online;

/// <summary>
/// Asks for the code of a room, and for the player's name if it is missing. Players can also paste a whole invitation.
/// </summary>
sealed partial class JoinDialog
{
    readonly InputField lbl_join = new("Main_join_hint")
    {
        Width = 640, Height = 124,
        FontSize = Theme.H2, Align = TextAlign.Centre,
        MaxLength = 40, IgnoresInputMethod = true,
    };
    readonly InputField input_player = new("Profile_name_hint")
    {
        Width = 640, Height = 124,
        FontSize = Theme.H2, Align = TextAlign.Centre,
        MaxLength = ProfilePicSelector.MaxNameLength,
        Active = false,
    };
    readonly Row go_loading = new()
    {
        Gap = Theme.Gap4, Height = 124, Active = false,
        Children = [new WaitingIndicator(3, 84), new Label("Main_joining") { FontSize = Theme.Lead, Colour = Theme.Ink2 }],
    };
    readonly PrimaryButton btn_dialog_join = new("Main_btn_dialog_join");
    readonly ProfilePicSelector profile;
    readonly Action<string, string> onJoin;
    readonly string titleKey, descriptionKey;

    /// <summary>The last invitation that was pasted.</summary>
    Invitation? pastedInvitation;

    /// <param name="onJoin">Called with the code and the server in the pasted invitation. The server may be empty.</param>
    /// <param name="onCancel">Called when the player cancels, perhaps while a room is being joined.</param>
    /// <param name="titleKey">The key of the question.</param>
    /// <param name="descriptionKey">The key of a sentence about where to find the code; empty for none.</param>
    public JoinDialog(
        ProfilePicSelector profile,
        Action<string, string> onJoin, Action onCancel,
        string titleKey = "Main_join_title", string descriptionKey = "Main_join_desc")
    {
        this.profile = profile;
        this.onJoin = onJoin;
        this.titleKey = titleKey;
        this.descriptionKey = descriptionKey;

        lbl_join.Filter = CodeOnly;
        Panel = new DialogPanel(titleKey)
        {
            Active = false,
            Message = { Key = descriptionKey },
            Extra = new Column { Width = 640, Children = [lbl_join, input_player, go_loading] },
            Buttons =
            [
                new Button(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true)
                {
                    Tapped = () =>
                    {
                        onCancel();
                        Panel!.Close();
                    },
                },
                btn_dialog_join,
            ],
        };

        btn_dialog_join.Tapped = Submit;
        lbl_join.Submitted = input_player.Submitted = _ => btn_dialog_join.Btn.clicked();
    }

    /// <summary>Add this panel to the screen's children.</summary>
    public DialogPanel Panel { get; }

    /// <summary>Whether a room is being joined. The player can still cancel.</summary>
    public bool IsBusy
    {
        set
        {
            lbl_join.Active = !value;
            go_loading.Active = value;
            btn_dialog_join.Enabled = !value;
        }
    }

    /// <param name="code">The last code that the player entered.</param>
    public void Open(string code)
    {
        lbl_join.Text = lbl_join.Suggestion = code;
        Panel.Active = true;
        Ask(forName: false);
        lbl_join.SelectAll();
    }

    void Ask(bool forName)
    {
        (Panel.Label.Key, Panel.Message.Key) = forName ? ("Profile_title", "Profile_name_missing") : (titleKey, descriptionKey);
        lbl_join.Active = !forName;
        input_player.Active = forName;
        (forName ? input_player : lbl_join).Focus();
    }

    void Submit()
    {
        if (input_player.Active)
        {
            if (string.IsNullOrWhiteSpace(input_player.Text))
            {
                Motion.Shake(input_player);
                return;
            }
            profile.PlayerName = input_player.Text;
            Ask(forName: false);
        }

        var invitation = pastedInvitation?.Room == lbl_join.Text ? pastedInvitation : null;
        var server = invitation is { IsOnOtherServer: true } ? invitation.Server : "";
        var isOnUnknownServer = server.Length > 0 && !ServerFinder.IsInHomeNetwork(server);
        var leadsToVoiceMenu = invitation?.Game == Wolf.GameID.remote && !user.remote_menu.IsOpen;
        if (isOnUnknownServer || leadsToVoiceMenu)
        {
            // The player is asked first, like after opening an invitation.
            Panel.Active = false;
            user.links.ReceiveLink(invitation!.ToLink(""));
        }
        else if (lbl_join.Text.Length == 0)
        {
            Motion.Shake(lbl_join);
        }
        else if (profile.PlayerName.Length == 0)
        {
            Ask(forName: true);
        }
        else
        {
            onJoin(lbl_join.Text, server);
        }
    }

    /// <summary>
    /// Filters the typed text. Accepts the full-width letters and digits of Chinese keyboards too,
    /// and finds the code in a pasted message or invitation.
    /// </summary>
    string CodeOnly(string typed)
    {
        if (typed.Contains("://") && Invitation.Find(typed) is { } pasted)
        {
            pastedInvitation = pasted;
            lbl_join.SelectAll(); // selected text is replaced by the new code
            return pasted.Room;
        }

        var text = string.Concat(typed.Select(c => c is >= '！' and <= '～' ? (char)(c - '！' + '!') : c));
        var code = string.Concat(text.Where(c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_'));
        if (code.Length < text.Length && CodePattern().Matches(text) is [.., var lastCode])
        {
            // The player has pasted a friend's message. If it names two rooms, the friends have moved on to the second one.
            lbl_join.SelectAll();
            return lastCode.Value;
        }
        return code;
    }

    /// <summary>Matches five or six digits, but not parts of phone numbers such as 0912-345678 or +44 7700 900123.</summary>
    [GeneratedRegex(@"(?<![0-9]|(?:(?<![0-9])0|\+[0-9]{1,3}[ -])[0-9]{3,4}[ -])[1-9][0-9]{4,5}(?![0-9])")]
    private static partial Regex CodePattern();
}
