using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>The player's own card. It is face down beside the table, and a tap shows it large.</summary>
partial class WolfPlayingComponent
{
    readonly CardAnimation card = new() { Width = CardWidth, Height = 484 };

    static WolfGetCardComponent comp_card => WolfGetCardComponent.Instance;

    static WolfDeckComponent comp_deck => WolfDeckComponent.Instance;

    /// <summary>Whether the player has taken a card, and waits here for the others.</summary>
    static bool HasCard =>
        room.selfPlayerAction.id == Wolf.PlayerActionID.choose_card_confirm
        || room.roomEvents.Exists(ev => ev.id == Wolf.EventID.assign_card && ev.target == room.self_uid);

    void ShowCard()
    {
        if (CardAnimation.IsAnyMoving)
            return;
        comp_card.EnableNotes(false);
        comp_card.SetMainButton("wolf_playing_return_2", HideCardFromGetCard, hasDeck: true);
        comp_card.FlipShowFast(card, self.job);
    }

    void HideCardFromGetCard()
    {
        comp_card.FlipHide();
        card.TranslateHide(comp_card.card_real_animation, self.job);
    }

    public void HideCardFromDeck()
    {
        if (comp_deck.Hide() is { } from)
            card.TranslateHide(from, self.job);
    }

    /// <summary>Closes all cards without a movement.</summary>
    void PutCardsAway()
    {
        comp_card.Reset(notes: false);
        comp_deck.Reset();
        card.Init(self.job, false);
    }
}
