using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.CardRing;

/// <summary>
/// The table with the ring of cards. The players pull out cards, follow their rules, and try not to break the ring.
/// </summary>
public sealed partial class FireComponent_Playing : GenericMenuViewComponent
{
    /// <summary>Seconds after a card was released.</summary>
    const float FlipDelay = .1f, RuleDelay = 1.2f;

    /// <summary>The angle around a removed card in which the ring is checked for a gap. Degrees.</summary>
    const float GapSearchAngle = 90;

    bool b_start, b_showBridge, b_shownBridge;

    /// <summary>The card that a player has picked up, until its rule has been read.</summary>
    FireCard? detect_card;

    static FireGame Game => FireGame.Instance;

    /// <summary>Deals a new ring when the screen is shown next.</summary>
    public void Init() => b_start = true;

    public void Restart() => StartRound(0);

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        go_exit.Active = false;
        light.Open();
        if (b_start)
            ClearTable();
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        if (b_start)
        {
            b_start = false;
            StartRound(delay_card);
        }
        else if (detect_card is { } card && !IsPopupOpen)
        {
            // The players left the table while this card was held or being flipped.
            Platform.Current.Scene.Sequences.Kill(ring);
            RemoveCard(card);
        }
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        light.Close();
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        FireFace.ReleaseRotatedBacks();
    }

    bool IsPopupOpen => go_card_desc.Active || go_bridge.Active;

    bool CanTake() => detect_card == null && !go_deal.Active && !IsPopupOpen && !go_exit.Active;

    // ---- a drawn card

    void OnSelected(FireCard card) => detect_card = card;

    /// <summary>A released card counts as drawn, however short the drag was.</summary>
    void OnMoved(FireCard card) => _ = new Sequence(ring)
        .Wait(FlipDelay).Call(() =>
        {
            card.Flip();
            AudioSet.playSFX("card_flip");
        })
        .Wait(RuleDelay - FlipDelay).Call(() => RemoveCard(card));

    void RemoveCard(FireCard card)
    {
        Game.RemoveCard(card.data.number, card.data.pattern);
        ShowCard(card);
    }

    void ShowCard(FireCard card)
    {
        var isLast = card.data.number == FireRule.King && Game.b_fourKings;
        var rule = isLast ? FireRule.LastKing : card.data.number;
        largeCard.Data = card.data;
        go_card_desc.Show(
            Game.GetName(rule), Game.GetDesc(rule),
            card.WorldPosition, FireCard.FlippedZoom / LargeCard.CardZoom,
            kings: isLast && Game.HasCup ? FireGame.Suits : null,
            celebrates: isLast);
        card.Visible = false;

        if (isLast)
            AudioSet.playSFX("prize");
        else if (card.data.number == FireRule.King)
            AudioSet.playSFX("ding");
    }

    /// <summary>Closes the rule of the drawn card or of the broken ring.</summary>
    internal void ShowedCard()
    {
        go_card_desc.Hide();
        go_bridge.Hide();
        // A friend who also taps must not deal a new ring, and a second tap at the same place must not draw another card.
        IgnoreTaps();
        Platform.Current.Input.IgnoreRepeatedTap();
        if (detect_card == null)
            return;
        detect_card.Active = false;
        Next();
    }

    /// <summary>
    /// Shows the rule for a broken ring if the card has left a gap, but only once a round.
    /// Otherwise lets the players take the next card.
    /// </summary>
    void Next()
    {
        cup.Fill(DrawnKingCount);
        if (!b_shownBridge && detect_card is { } card && RingGapFinder.HasGap(RemainingPlaces, card.Place.Middle, GapSearchAngle))
        {
            b_showBridge = true;
            Game.CutBridge();
            ShowBridge(card.Place);
            return;
        }
        UpdateMarks();
        detect_card = null;
    }

    List<CardPlace> RemainingPlaces => [.. l_cards.Where(c => c.Active).Select(c => c.Place)];

    /// <summary>
    /// Pushes the cards apart, most of all beside the gap. The players see that before the rule covers the table.
    /// </summary>
    void ShowBridge(CardPlace gap)
    {
        b_shownBridge = true;
        AudioSet.playSFX("alert");
        foreach (var card in l_cards.Where(c => c.Active))
        {
            var angle = MathF.Abs(CardPlace.AngleBetween(gap.Middle, card.Place.Middle));
            card.PushOutwards(20 + 130 * MathF.Exp(-angle / 32));
        }

        brokenRing.SetWithoutAnimation(false);
        go_bridge.Show(
            Game.GetName(FireRule.BrokenRing), Game.GetDesc(FireRule.BrokenRing),
            ring.ToWorld(gap.Middle), .2f,
            delay: .9f,
            kings: Game.HasCup ? DrawnKingCount : null);
        _ = new Sequence(ring, unscaled: true).Wait(1.3).Call(() => brokenRing.IsBroken = true);
    }

    static int DrawnKingCount => Enumerable.Range(0, FireGame.Suits).Count(k => !Game.HasKing(k));

    void UpdateMarks()
    {
        for (var k = 0; k < FireGame.Suits; k++)
            wid_king[k].IsDrawnOut = !Game.HasKing(k);
        wid_bridge.IsBroken = b_showBridge;
        hint.Key = RemainingPlaces.Count > 0 ? "Fire_Playing_hint" : "Fire_Playing_empty";
    }
}
