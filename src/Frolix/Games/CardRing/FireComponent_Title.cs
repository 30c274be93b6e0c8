using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>A title screen for the card ring. The chooser skips it and opens the tutorial.</summary>
public sealed class FireComponent_Title : GenericMenuViewComponent
{
    readonly CrewRow crew = new(360) { Anchor = Anchor.FillBottom, Y = -56, FigureDistance = 280, ExtraMiddleGap = 1060 };

    protected override Widget Layout() => new StagePanel(Theme.Game("cheers"))
    {
        Glow = new(0, 620),
        Top = new TopBar(),
        Counter = new Counter
        {
            Children =
            [
                new PrimaryButton("common_btn_start", "play")
                {
                    Name = "btn_start",
                    Anchor = Anchor.Right, Width = 480, Height = 112,
                    Tapped = () => user.menu.Fire_Title_Tap(),
                },
            ],
        },
        Content =
        [
            new Column
            {
                Children =
                [
                    new UIAdvLabel("Fire_Title_title")
                    {
                        FontSize = Theme.Mega, Heavy = true,
                        effectList = UIAdvLabel.WinnerEffects(Theme.Game("cheers")),
                    },
                    new Sprite("game/cheers") { Width = 960, Height = 640 },
                ],
            },
            crew,
        ],
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        (string Head, string Body)[] looks = [("pig", "aloha"), ("rabbit", "tang"), ("tiger", "tee-stripes"), ("lion", "jersey")];
        crew.Show([.. looks.Select(look => new CrewMember(AvatarLook.Of(look.Head, look.Body)))]);
    }
}
