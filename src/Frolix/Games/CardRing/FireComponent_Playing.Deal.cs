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
    const int MostLayouts = 3;

    internal readonly List<FireCard> l_cards = [];

    void ClearTable()
    {
        // Whatever the old cards had before them.
        Platform.Current.Scene.Sequences.Kill(ring);
        ring.Clear();
        FireFace.Forget();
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
    public static int Slot(int b) => b switch { <= 16 => 3 * b, <= 33 => 3 * b - 50, <= 50 => 3 * b - 100, _ => 51 };

    void Deal()
    {
        Game.StartGame();
        var places = Lay();
        for (var tries = 1; tries < MostLayouts && RingTest.IsOpen(places); tries++)
            places = Lay();

        var dealing = new Sequence(ring);
        for (var b = 0; b < FireGame.Cards; b++)
        {
            var card = new FireCard(Game.l_cards[Slot(b)], places[b])
            {
                MayTake = MayTake,
                OnSelected = OnSelected,
                OnDeselect = OnMoved,
            };
            l_cards.Add(card);
            ring.Add(card);

            var sounds = b % 3 == 0;
            dealing.Call(() =>
            {
                card.Deal();
                if (sounds)
                    AudioSet.playSFX("card_push");
            }).Wait(intv_card);
        }
        dealing.Call(Open);
    }

    /// <summary>The cards lie, and anybody may take one.</summary>
    void Open()
    {
        go_deal.Active = false;
        hint.Active = true;
        Tween.Fade(hint, 0, 1, Motion.Quick).Play();
    }

    /// <summary>A place for each card, in the order in which they are laid.</summary>
    internal static List<CardPlace> Lay() => [.. Enumerable.Range(0, FireGame.Cards).Select(b => CardPlace.Random(Slot(b)))];

    /// <summary>Nobody has to wait for the rest of the cards.</summary>
    internal void DealAtOnce()
    {
        if (l_cards.Count == 0)
            return;
        Platform.Current.Scene.Sequences.Kill(ring);
        foreach (var card in l_cards.Where(c => !c.Visible))
            card.Lie();
        Open();
    }
}
