using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Wire;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>The form in which players write feedback. If they are in a room, a report from the room server is added.</summary>
sealed class FeedbackForm : Panel
{
    const int MaxContentLength = 4000;

    readonly InputField lbl_content, lbl_mail, lbl_tel;
    readonly PrimaryButton btn_send;
    readonly Chip go_sent;
    readonly Label status;
    bool isSending;

    public FeedbackForm()
    {
        Margin = new Edges(0, 104, 0, 0);
        Add(lbl_content = new InputField("Settings_mail_content")
        {
            Name = "lbl_content",
            Anchor = Anchor.FillTop, Height = 292,
            VisibleLines = 5, FontSize = Theme.Body, MaxLength = MaxContentLength, Padding = new Edges(28, 20),
            Changed = _ => UpdateSendButton(),
        });
        Add(lbl_mail = CreateField("lbl_mail", "Settings_mail_address", Anchor.TopLeft, 656));
        Add(lbl_tel = CreateField("lbl_tel", "Settings_mail_tel", Anchor.TopRight, 448));
        Add(status = new Label
        {
            Anchor = Anchor.BottomLeft, Y = 18, Width = 700,
            FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left, MaxLines = 2,
        });
        Add(go_sent = new Chip(ChipKind.Good, "Settings_sent", "check", Theme.Body)
        {
            Name = "go_sent",
            Anchor = Anchor.BottomLeft, Y = 24,
        });
        Add(btn_send = new PrimaryButton("Settings_btn_send")
        {
            Name = "btn_send",
            Anchor = Anchor.BottomRight, Y = 8, Width = 340, Height = 104,
            Tapped = () => Send().Forget(),
        });
    }

    static InputField CreateField(string name, string key, Anchor anchor, float width) =>
        new(key) { Name = name, Anchor = anchor, Y = -320, Width = width, FontSize = Theme.Body, MaxLength = 200 };

    /// <summary>
    /// Clears the form if its text was sent. Other text stays, because the room may have interrupted the player.
    /// </summary>
    public void Begin()
    {
        if (isSending)
            return;
        if (go_sent.Active)
            lbl_content.Text = lbl_mail.Text = lbl_tel.Text = "";
        go_sent.Active = false;
        status.Active = true;
        ShowStatus("Settings_mail_room", Theme.Ink2);
        UpdateSendButton();
    }

    void ShowStatus(string key, SKColor colour)
    {
        status.Key = key;
        status.Colour = colour;
    }

    void UpdateSendButton() => btn_send.Enabled = !isSending && !go_sent.Active && !string.IsNullOrWhiteSpace(lbl_content.Text);

    public async Task Send()
    {
        if (isSending || go_sent.Active || string.IsNullOrWhiteSpace(lbl_content.Text))
            return;

        isSending = true;
        ShowStatus("Settings_mail_room", Theme.Ink2);
        UpdateSendButton();
        try
        {
            var content = lbl_content.Text;
            var mail = lbl_mail.Text;
            var tel = lbl_tel.Text;
            var report = user.room.connected ? await InspectRoom(user.room.ID) + "\n" : "";
            var response = await Web.Post($"{Servers.App}/frolix_app.php",
            [
                new("command", "mail"),
                new("uid", $"{user.data.UID} [v{ProgramVersion.WithCommit}] [{user.regions.currentLocale}]"),
                new("tel", tel),
                new("mail", mail),
                new("content", $"{report}[Content]\n{content}"),
            ]);

            // A web page as the response confirms nothing. The address may have changed.
            var isSent = response.IsOk && !Web.IsWebPage(response.Text);
            if (isSent)
                Log.Info($"Feedback sent: {response.Text}");
            else
                Log.Warning($"Feedback not sent: {response.Error ?? response.Text}");
            ShowResult(isSent, hasResponse: response.Status != 0);
        }
        finally
        {
            isSending = false;
            UpdateSendButton();
        }
    }

    void ShowResult(bool sent, bool hasResponse)
    {
        go_sent.Active = sent;
        status.Active = !sent;
        if (sent)
            return;
        var errorKey = hasResponse ? "error"
            : Servers.HasAppServer ? "wolf_no_internet"
            : "error_server";
        ShowStatus(errorKey, Theme.Red);
        Motion.Shake(btn_send);
    }

    /// <summary>The room server's report on a room, or the reason why there is none.</summary>
    static async Task<string> InspectRoom(string id)
    {
        var response = await Web.Get($"http://{user.envars.ServerIPForJoining(id).Server}/inspect/{Web.Escape(id)}");
        Log.Info($"Room report: {response.Error ?? response.Text}");
        return response.IsOk
            ? $"[Room]\nroom request successful: {id} \n{response.Text}"
            : $"[Room]\nroom request error: {id} \n{response.Error}";
    }
}
