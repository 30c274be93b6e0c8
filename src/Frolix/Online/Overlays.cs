using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>While its widget is shown, the back key is not for the screen below.</summary>
sealed class OwnsBack(TopBar header) : Component
{
    protected override void OnEnable() => header.BackButton.Btn.Enabled = false;

    protected override void OnDisable() => header.BackButton.Btn.Enabled = true;
}

/// <summary>Asks before a player leaves. The back key means to stay.</summary>
static class LeaveDialog
{
    /// <param name="desc">Key of what leaving means; empty for nothing.</param>
    /// <param name="more">Something else that ends the game here. It closes the dialog.</param>
    public static DialogPanel Make(TopBar header, string key, Action leave, string act = "common_btn_leave", string desc = "", Button? more = null)
    {
        DialogPanel dialog = null!;
        if (more?.Tapped is { } tapped)
            more.Tapped = () => dialog.Close(tapped);
        return dialog = new DialogPanel(key)
        {
            Active = false,
            Message = { Key = desc },
            Buttons =
            [
                .. more == null ? Array.Empty<Button>() : [more],
                new SoftButton(act, "leave") { Tapped = () => dialog.Close(leave) },
                new Button(ButtonKind.Primary, "common_btn_stay", back: true) { Tapped = () => dialog.Close() },
            ],
            Components = [new OwnsBack(header)],
        };
    }
}

/// <summary>How to play, on a sheet over a screen.</summary>
sealed class GuideSheet : Panel
{
    readonly SheetPanel sheet = new("Lobby_btn_guide", 1460, 1000);
    AutoScrollGuide? guide;

    public GuideSheet(TopBar header)
    {
        Active = false;
        sheet.Close.Tapped = () => Active = false;
        Add(sheet);
        Add(new OwnsBack(header));
    }

    public void Open(OnlineGame game)
    {
        guide?.Destroy();
        guide = new AutoScrollGuide { Anchor = Anchor.Fill, Margin = new Edges(0, 110, 0, 0), Pages = game.Guide() };
        sheet.Content[0].Parent!.Add(guide);
        Active = true;
    }
}
