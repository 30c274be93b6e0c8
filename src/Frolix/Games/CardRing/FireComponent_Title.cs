using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>The door for who comes for this game alone.</summary>
public sealed class FireComponent_Title : GenericMenuViewComponent
{
    protected override Widget Layout() => new StagePanel(Theme.Game("cheers"))
    {
        Glow = new(0, 560),
        Content =
        [
            new Sprite("game/cheers") { Width = 900, Height = 600, Y = 170 },
            new Label("Fire_Title_title") { FontSize = Theme.Mega, Heavy = true, Y = -230 },
            new PrimaryButton("common_btn_start", "play") { Name = "btn_start", Width = 480, Height = 112, Y = -420, Tapped = () => user.menu.Fire_Title_Tap() },
        ],
    };
}
