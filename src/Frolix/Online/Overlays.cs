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
    public static DialogPanel Make(TopBar header, string key, Action leave, string desc = "", Button? more = null)
    {
        var dialog = DialogPanel.ByAccident(key, "common_btn_leave", leave, desc, more);
        dialog.Add(new OwnsBack(header));
        return dialog;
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
