using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Shows one of the roles in the game, with its description. The card flies here from its place, and back again.
/// </summary>
sealed class WolfCardComponent : GenericMenuViewComponent
{
    RoleSheet sheet = null!;
    CardAnimation? origin;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout() => new Curtain
    {
        Content =
        [
            sheet = new RoleSheet(new Button(ButtonKind.Primary, "common_btn_back", takesBackKey: true)
            {
                Height = 112, Width = 400,
                Type = nameof(UIBtn.Back),
            }),
        ],
    };

    public void Show(CardAnimation from)
    {
        origin = from;
        user.menu.AddViewOnTop(UIView.Wolf_Card, false, false);
        sheet.ShowRoleAndButtons(from.job, CardAnimation.FlightTime / 2);
        sheet.Card.Translate(from, from.job, true);
    }

    protected override void OnBeginHideStartTweens()
    {
        base.OnBeginHideStartTweens();
        if (origin is { IsDestroyed: false, IsActive: true })
            origin.Translate(sheet.Card, sheet.Card.job, true);
        origin = null;
    }
}
