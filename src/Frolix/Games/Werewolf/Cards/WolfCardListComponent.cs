using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>The list of all roles. A tap on a card shows it large, with its description.</summary>
sealed class WolfCardListComponent : GenericMenuViewComponent
{
    Curtain go_card_real = null!;
    RoleSheet sheet = null!;

    /// <summary>The place in the list whose card is shown large. It is empty meanwhile.</summary>
    CardAnimation? hide_to;

    protected override Widget Layout()
    {
        var cards = Roles.All.Select(role =>
        {
            var card = new CardAnimation();
            card.Init(role.Job, true);
            card.Picked = () => ShowRole(card);
            return card;
        });
        return new StagePanel(Theme.Game("werewolf"))
        {
            Top = new TopBar("Wolf_CardList_title") { BackTapped = Back, Subtitle = { Key = "Wolf_CardList_desc" } },
            Content =
            [
                new UIGrid
                {
                    Anchor = Anchor.Fill, Columns = 7, CellSize = new(286, 494), Gap = Theme.Gap4,
                    Children = [.. cards],
                },
            ],
            Children =
            [
                go_card_real = new Curtain
                {
                    Active = false,
                    Content =
                    [
                        sheet = new RoleSheet(new Button(ButtonKind.Primary, "common_btn_back", takesBackKey: true)
                        {
                            Height = 112, Width = 400,
                            Tapped = Back,
                        }),
                    ],
                },
            ],
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        hide_to?.Init(hide_to.job, true);
        hide_to = null;
        go_card_real.Active = false;
    }

    void ShowRole(CardAnimation card)
    {
        if (CardAnimation.IsAnyMoving)
            return;
        hide_to = card;
        go_card_real.Open();
        sheet.ShowRoleAndButtons(card.job, CardAnimation.FlightTime / 2);
        sheet.Card.Translate(card, card.job, true);
    }

    void Back()
    {
        if (CardAnimation.IsAnyMoving)
            return;
        if (hide_to == null)
        {
            user.menu.RemoveViewOnTop();
            return;
        }

        go_card_real.Close();
        hide_to.Translate(sheet.Card, hide_to.job, true);
        hide_to = null;
    }
}
