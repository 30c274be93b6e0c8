using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>The door for who comes for this game alone.</summary>
public sealed class FireComponent_Title : GenericMenuViewComponent
{
    protected override Widget Layout() => new StagePanel(Theme.Game("cheers"))
    {
        Glow = new(0, 620),
        Top = new TopBar("Fire_Title_title"),
        Counter = new Counter { Children = [new PrimaryButton("common_btn_start", "play") { Name = "btn_start", Anchor = Anchor.Right, Width = 480, Height = 112, Tapped = () => user.menu.Fire_Title_Tap() }] },
        Content = [new Sprite("game/cheers") { Width = 1200, Height = 800 }],
    };
}
