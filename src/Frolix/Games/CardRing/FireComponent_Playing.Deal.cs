using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.CardRing;

/// <summary>Laying the ring.</summary>
partial class FireComponent_Playing
{
    /// <summary>Seconds before the first card of the first round, and between two cards.</summary>
    const float delay_card = .6f, intv_card = .05f;

    /// <summary>How often a ring is laid anew that has a gap from the beginning.</summary>
    const int MaxLayoutTries = 3;

    internal readonly List<FireCard> l_cards = [];

    void ClearTable()
    {
        // Whatever the old cards had before them.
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
        hint.Active = false;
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
    /// Which place the b-th card takes that is laid: in three rounds, so that neighbours lie now over, now under each other.
    /// </summary>
    public static int SlotOfDealtCard(int dealIndex) => dealIndex switch { <= 16 => 3 * dealIndex, <= 33 => 3 * dealIndex - 50, <= 50 => 3 * dealIndex - 100, _ => 51 };

    void Deal()
    {
        Game.StartGame();
        var places = CreateLayout();
        for (var tries = 1; tries < MaxLayoutTries && RingTest.IsOpen(places); tries++)
            places = CreateLayout();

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

    /// <summary>The cards lie, and anybody may take one.</summary>
    void FinishDeal()
    {
        go_deal.Active = false;
        hint.Active = true;
        Tween.Fade(hint, 0, 1, Motion.Quick).Play();
    }

    /// <summary>A place for each card, in the order in which they are laid.</summary>
    internal static List<CardPlace> CreateLayout() => [.. Enumerable.Range(0, FireGame.Cards).Select(i => CardPlace.CreateRandom(SlotOfDealtCard(i)))];

    /// <summary>Nobody has to wait for the rest of the cards.</summary>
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
