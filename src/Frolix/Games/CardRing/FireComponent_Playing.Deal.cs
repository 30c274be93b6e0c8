using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.CardRing;

/// <summary>Deals the cards.</summary>
partial class FireComponent_Playing
{
    /// <summary>Seconds before the first card of the first round, and between two cards.</summary>
    const float delay_card = .6f, intv_card = .05f;

    /// <summary>How many layouts are tried to get a closed ring.</summary>
    const int MaxPlacementTries = 3;

    internal readonly List<FireCard> l_cards = [];

    void ClearTable()
    {
        // Cancels the animations that were still planned for the old cards.
        Platform.Current.Scene.Sequences.Kill(ring);
        ring.Clear();
        FireFace.ReleaseRotatedBacks();
        l_cards.Clear();

        detect_card = null;
        b_showBridge = b_shownBridge = false;
        go_card_desc.Hide();
        go_bridge.Hide();
        go_deal.Active = false;

        foreach (var king in wid_king)
            king.IsDrawnOut = false;
        cup.Fill(0);
        cup.Active = Game.HasCup;
        hint.Active = false;
        hint.Y = Game.HasCup ? HintYAboveCup : 0;
        hint.Key = "Fire_Playing_hint";
        wid_bridge.IsBroken = false;
    }

    void StartRound(float delay)
    {
        ClearTable();
        go_deal.Active = true;
        _ = new Sequence(ring).Wait(delay).Call(Deal);
    }

    /// <summary>
    /// The slot of the card that is dealt at this position. The ring is filled in three rounds,
    /// with every third slot in each. This way cards lie sometimes above and sometimes below their neighbours.
    /// </summary>
    public static int SlotOfDealtCard(int dealIndex) => dealIndex switch
    {
        <= 16 => 3 * dealIndex,
        <= 33 => 3 * dealIndex - 50,
        <= 50 => 3 * dealIndex - 100,
        _ => 51,
    };

    void Deal()
    {
        Game.StartGame();
        var places = CreatePlaces();
        for (var tries = 1; tries < MaxPlacementTries && RingGapFinder.HasGap(places); tries++)
            places = CreatePlaces();

        var dealing = new Sequence(ring);
        for (var i = 0; i < FireGame.Cards; i++)
        {
            var card = new FireCard(Game.l_cards[SlotOfDealtCard(i)], places[i])
            {
                CanTake = CanTake,
                OnSelected = OnSelected,
                OnDeselect = OnMoved,
            };
            l_cards.Add(card);
            ring.Add(card);

            var playsSound = i % 3 == 0;
            dealing.Call(() =>
            {
                card.Deal();
                if (playsSound)
                    AudioSet.playSFX("card_push");
            }).Wait(intv_card);
        }
        dealing.Call(FinishDeal);
    }

    /// <summary>Lets the players take cards.</summary>
    void FinishDeal()
    {
        go_deal.Active = false;
        hint.Active = true;
        Tween.Fade(hint, 0, 1, Motion.Quick).Play();
    }

    /// <summary>The places of all cards, in the order in which they are dealt.</summary>
    internal static List<CardPlace> CreatePlaces() =>
        [.. Enumerable.Range(0, FireGame.Cards).Select(i => CardPlace.CreateRandom(SlotOfDealtCard(i)))];

    /// <summary>Shows all remaining cards at once.</summary>
    internal void DealAtOnce()
    {
        if (l_cards.Count == 0)
            return;
        Platform.Current.Scene.Sequences.Kill(ring);
        foreach (var card in l_cards.Where(c => !c.Visible))
            card.ShowInPlace();
        FinishDeal();
    }
}
