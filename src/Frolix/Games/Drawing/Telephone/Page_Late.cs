using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>The page for a player who has returned too late to take part, and waits for the album.</summary>
sealed class Page_Late : PhonePage
{
    public override Widget Work { get; } = new PaperPanel
    {
        Anchor = Anchor.Fill,
        Children = [new Sprite("guide/relay-4") { Width = 1160 }],
    };

    public override Widget Tools { get; } = new WaitingIndicator(9, 112);

    public override string SubmitTextKey => "";

    public override string TaskTextKey => "Room_sits_out";

    protected override Wolf.PlayerActionID Action => Wolf.PlayerActionID.none;
}
