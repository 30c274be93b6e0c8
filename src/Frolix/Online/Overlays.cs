using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>Disables the header's back key while its widget is active. For pages that don't cover the header.</summary>
sealed class BackKeyBlocker(TopBar header) : Component
{
    protected override void OnEnable() => header.BackButton.Btn.Enabled = false;

    protected override void OnDisable() => header.BackButton.Btn.Enabled = true;
}

/// <summary>
/// A question before a player leaves the room. The back key closes the question, and the player stays.
/// The question also closes when the room's status changes, so that it never covers a result.
/// </summary>
static class LeaveDialog
{
    public static DialogPanel Create(string key, Action onLeave, string desc = "", Button? extraButton = null)
    {
        var guests = new GuestsWarning();
        var dialog = DialogPanel.CreateLeaveQuestion(key, "common_btn_leave", onLeave, desc, extraButton, guests);
        dialog.GetSubject = static () => user.room.connected && !user.room.HasLeft() ? user.room.roomStatus.status : null;
        dialog.Add(new GuestsWarning.Updater(guests));
        return dialog;
    }
}

/// <summary>Warns a player who is about to leave if friends are in rooms on this computer.</summary>
sealed class GuestsWarning : Widget
{
    const float Padding = 28, IconSize = 64, Gap = 24;

    readonly SurfaceLabel text = new("Room_guests")
    {
        FontSize = Theme.Body, MaxLines = 0, LineHeight = 1.35f, Align = TextAlign.Left,
        Anchor = Anchor.FillMiddle,
    };

    public GuestsWarning()
    {
        Width = 968;
        Add(text);
    }

    float TextWidth => Width - 2 * Padding - IconSize - Gap;

    protected override Vector2 MeasureContent() => new(Width, HeightFor(Width));

    protected override float HeightFor(float width) => MeasureChild(text, TextWidth).Y + 2 * Padding - 16;

    protected override void ArrangeChildren() =>
        PlaceChild(text, new Vector2((IconSize + Gap) / 2, 0), new Vector2(TextWidth, MeasureChild(text, TextWidth).Y));

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, hue.IsNight ? Theme.Veil : Theme.Paper2);
        p.Icon("laptop", Padding + IconSize / 2, Size.Y / 2, IconSize, Theme.TextOn(this));
    }

    /// <summary>Shows the warning while there are guests.</summary>
    public sealed class Updater(GuestsWarning warning) : Component
    {
        protected override void OnEnable() => OnStep();

        protected override void OnStep() => warning.Active = user.guests.Count > 0;
    }
}

/// <summary>The guide of a game, on a sheet over the screen.</summary>
sealed class GuideSheet : Panel
{
    readonly SheetPanel sheet = new("Lobby_btn_guide", 1460, 1000);
    AutoScrollGuide? guide;

    public GuideSheet()
    {
        Active = false;
        sheet.CloseButton.Tapped = () => Active = false;
        Add(sheet);
    }

    public void Open(OnlineGame game)
    {
        guide?.Destroy();
        guide = new AutoScrollGuide
        {
            Anchor = Anchor.Fill, Margin = new Edges(0, 110, 0, 0),
            timePerPage = GuidePage.ReadingTime, Pages = game.CreateGuidePages(),
        };
        sheet.Content[0].Parent!.Add(guide);
        Active = true;
    }
}
