using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>One of the roles in play, large, with what it can do. Its card flies up from its place and back into it.</summary>
sealed class WolfCardComponent : GenericMenuViewComponent
{
    RoleSheet sheet = null!;
    CardAnimation? place;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout() => new Curtain
    {
        Content =
        [
            sheet = new RoleSheet(new Button(ButtonKind.Primary, "common_btn_back", back: true)
            {
                Height = 112, Width = 400,
                Type = nameof(UIBtn.Back),
            }),
        ],
    };

    public void Show(CardAnimation from)
    {
        place = from;
        user.menu.AddViewOnTop(UIView.Wolf_Card, false, false);
        sheet.Begin(from.job, CardAnimation.FlightTime / 2);
        sheet.Card.Translate(from, from.job, true);
    }

    protected override void OnBeginHideStartTweens()
    {
        base.OnBeginHideStartTweens();
        if (place is { IsDestroyed: false, IsActive: true })
            place.Translate(sheet.Card, sheet.Card.job, true);
        place = null;
    }
}
