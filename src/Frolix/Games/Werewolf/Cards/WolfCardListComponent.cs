using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>All the roles there are. A tapped one comes up and says what it can do.</summary>
sealed class WolfCardListComponent : GenericMenuViewComponent
{
    static readonly Wolf.JobID[] jobs =
    [
        Wolf.JobID.wolf_king, Wolf.JobID.wolf, Wolf.JobID.white_wolf, Wolf.JobID.wolf_lady, Wolf.JobID.gargoyle, Wolf.JobID.oracle, Wolf.JobID.witch,
        Wolf.JobID.knight, Wolf.JobID.hunter, Wolf.JobID.guardian, Wolf.JobID.elder, Wolf.JobID.gravekeeper, Wolf.JobID.cupid, Wolf.JobID.peasant,
    ];

    Curtain go_card_real = null!;
    RoleSheet sheet = null!;

    /// <summary>The empty place of the card that is shown large.</summary>
    CardAnimation? hide_to;

    protected override Widget Layout()
    {
        var cards = jobs.Select(job =>
        {
            var card = new CardAnimation();
            card.Init(job, true);
            card.Picked = () => ShowRole(card);
            return card;
        });
        return new StagePanel(Theme.Game("werewolf"))
        {
            Top = new TopBar("Wolf_CardList_title") { Back = Back, Subtitle = { Key = "Wolf_CardList_desc" } },
            Content = [new UIGrid { Anchor = Anchor.Fill, Columns = 7, Cell = new(286, 494), Gap = Theme.Gap4, Children = [.. cards] }],
            Children =
            [
                go_card_real = new Curtain
                {
                    Active = false,
                    Content = [sheet = new RoleSheet(new Button(ButtonKind.Primary, "common_btn_back", back: true) { Height = 112, Width = 400, Tapped = Back })],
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
        sheet.Begin(card.job, CardAnimation.FlightTime / 2);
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
